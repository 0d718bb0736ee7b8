#include "tutorial/Reach.h"
#include "engine/draw/Screen.h"
#include "engine/scene/Engine.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Rectangles.h"
#include "engine/ui/RecyclingGrid.h"
#include "toolkit/screens/ScreenDirector.h"
#include "widgets/ScrollRectHelpers.h"
#include <algorithm>

using namespace engine;

namespace tutorial
{
static Rect RectOnScreen(const SceneObject& object)
{
    const Rect rect = object.LocalRect();
    const auto low = LocalToScreen(object, rect.Min()), high = LocalToScreen(object, rect.Min() + rect.Size());
    return low && high ? Rect{low->x, low->y, high->x - low->x, high->y - low->y} : Rect{};
}

static Rect Common(const Rect& a, const Rect& b)
{
    const float x = std::max(a.x, b.x), y = std::max(a.y, b.y);
    return {x, y, std::min(a.Right(), b.Right()) - x, std::min(a.Top(), b.Top()) - y};
}

template <class F>
static void EachListAround(const SceneObject& element, F&& visit)
{
    for (const SceneObject* at = element.Parent(); at; at = at->Parent())
        if (auto* scroll = at->Get<ScrollView>()) visit(*scroll);
}

static bool IsHidden(const SceneObject& element)
{
    const auto* fader = element.Get<GroupFader>();
    const bool isDeaf = fader && fader->Enabled() && !fader->TakesInput();
    return isDeaf || (element.Parent() && IsHidden(*element.Parent()));
}

bool IsWithinReach(const SceneObject& element)
{
    if (IsHidden(element)) return false;
    const Vec2 screen = Engine::Current()->Part<Screen>().Size();
    Rect seen = Common(RectOnScreen(element), {0, 0, screen.x, screen.y});
    EachListAround(element, [&seen](const ScrollView& list) { seen = Common(seen, RectOnScreen(*list.Viewport())); });
    return seen.width > 0 && seen.height > 0;
}

void BringIntoView(const SceneObject& element)
{
    EachListAround(element, [&element](const ScrollView& list) {
        const Rect rect = RectOnScreen(element);
        if (Common(rect, RectOnScreen(*list.Viewport())) != rect)
            list.Host()->GetOrAdd<ScrollRectHelpers>()->CenterItem(&element, false);
    });
}

static bool HasCellsOf(const RecyclingGrid& list, Tag tag)
{
    bool found = false;
    list.EachCell([&](const SceneObject& cell, int) {
        found = found || std::ranges::any_of(cell.GetInChildren<Tagger>(),
                                             [tag](const Tagger* tagger) { return tagger->GetTag() == tag; });
    });
    return found;
}

Tagger* ListSearch::Find(Tag tag, const std::string& key)
{
    const auto& registry = The<TagRegistry>();
    const auto& director = The<ScreenDirector>();
    Tagger* found = registry.Find(tag, key);
    const ScreenController* top = director.GetCurrentDialog();
    if (!top) top = director.GetCurrentScreen();
    if (found || !top) return found;
    std::vector<RecyclingGrid*> lists = top->Host()->GetInChildren<RecyclingGrid>();
    std::erase_if(lists, [tag](const RecyclingGrid* list) { return !HasCellsOf(*list, tag); });
    int items = 0;
    for (const RecyclingGrid* list : lists) items += list->Count();
    if (std::exchange(_searched, items) == items) return nullptr;
    for (RecyclingGrid* list : lists)
    {
        for (int i = 0; i < list->Count() && !found; i++)
            if (!list->CellOf(i))
            {
                list->ScrollTo(i);
                found = registry.Find(tag, key);
            }
        if (found) return found;
        list->ScrollTo(0);
    }
    return nullptr;
}
} // namespace tutorial
