#include "battle/visuals/CombatFloatyService.h"
#include "ZorvikCore/Logger.h"
#include "battle/client/GameEvents.h"
#include "battle/client/TickManager.h"
#include "battle/visuals/GamespaceUI.h"
#include "engine/assets/Template.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Rectangles.h"
#include "toolkit/ResourceCache.h"
#include "widgets/FloatyText.h"
#include <algorithm>
#include <array>
#include <span>

namespace battle
{
static constexpr std::array templates = {"floaty-text_normal", "floaty-text_normal_static", "floaty-text_battle"};

struct CombatFloatyService::Floaties
{
    struct Floaty
    {
        std::uint32_t id;
        Ref<FloatyText> text;
        std::size_t style;
        float timeLeft; // seconds of the battle; 0: until it is disposed
        bool isInWorld;
        Vec2 place;    // on the canvas, where the text appeared
        float width;   // of the text, to place others beside it
        float age = 0; // in seconds of the battle
    };

    std::array<engine::Share<engine::Template>, templates.size()> loaded;
    std::array<std::vector<Ref<FloatyText>>, templates.size()> free;
    std::vector<Floaty> shown;
    std::map<std::string, std::uint32_t> tagged; // by the name of the tag
    std::uint32_t nextId = 0;

    Floaty* Find(std::uint32_t id)
    {
        const auto found = std::ranges::find(shown, id, &Floaty::id);
        return found == shown.end() ? nullptr : &*found;
    }
};

CombatFloatyService::CombatFloatyService() : _floaties(std::make_unique<Floaties>())
{
    OnGameTick::RegisterListener<&CombatFloatyService::OnTick>(this);
    for (std::size_t style = 0; style < templates.size(); style++) Load(style).Forget();
}

CombatFloatyService::~CombatFloatyService() = default;

Task<> CombatFloatyService::Load(std::size_t style)
{
    _floaties->loaded[style] =
        co_await The<ResourceCache>().LoadAssetToGroup<engine::Template>(templates[style], "main_combat");
}

void CombatFloatyService::OnDestroy()
{
    for (const auto& floaty : _floaties->shown)
        if (floaty.text) engine::Destroy(floaty.text->Host());
    for (const auto& texts : _floaties->free)
        for (const auto& text : texts)
            if (text) engine::Destroy(text->Host());
    _floaties = std::make_unique<Floaties>();
}

// Returns an unused text, or null while the style's template is loading. The caller sets the parent.
FloatyText* CombatFloatyService::Take(std::size_t style)
{
    auto& free = _floaties->free[style];
    while (!free.empty())
    {
        const Ref<FloatyText> text = free.back();
        free.pop_back();
        if (text) return text.Get();
    }
    const auto& loaded = _floaties->loaded[style];
    if (!loaded || !loaded->Root()->Get<FloatyText>()) return nullptr;
    return engine::Copy(*loaded->Root())->Get<FloatyText>();
}

static constexpr float numberWidth = 84;

// Finds a place where a new text covers no recent one: around the unit for a number, above it for words. If no place is
// free, it covers the oldest text.
Vec2 CombatFloatyService::BesideOthers(Vec2 place, float scale, float width) const
{
    constexpr float beside = numberWidth, height = 50, seen = 1;
    constexpr Vec2 around[] = {{0, 0},           {-beside, 12},     {beside, 12},    {0, height},
                               {-beside, 62},    {beside, 62},      {0, height * 2}, {-beside * 2, 24},
                               {beside * 2, 24}, {-beside * 2, 74}, {beside * 2, 74}};
    constexpr Vec2 above[] = {{0, 0}, {0, height}, {0, height * 2}, {0, height * 3}};
    const std::span<const Vec2> offsets = width > numberWidth ? std::span<const Vec2>(above) : around;
    const auto youngestAt = [&](Vec2 offset) {
        float age = seen;
        for (const Floaties::Floaty& other : _floaties->shown)
        {
            const Vec2 way = (place + offset * scale - other.place) / scale;
            if (other.isInWorld && std::abs(way.x) < (width + other.width) * 0.45f && std::abs(way.y) < height * 0.9f)
                age = std::min(age, other.age);
        }
        return age;
    };
    return *std::ranges::max_element(offsets, {}, youngestAt);
}

std::uint32_t CombatFloatyService::Request(FloatyStyle style, const std::string& text, const TargetingInfo& target,
                                           const FloatyLook& look)
{
    FloatyText* floaty = Take(static_cast<std::size_t>(style));
    if (!floaty) return NoFloaty;
    const std::uint32_t id = _floaties->nextId++;
    floaty->SetText(text, look.size);
    GamespaceUIEvents::Create::Fire({.id = IdForGamespaceUI(id),
                                     .sceneObject = floaty->Host(),
                                     .target = target,
                                     .scale = Vec3{1, 1, 1} * look.scale,
                                     .prepooled = true});
    floaty->Host()->SetSiblingIndex(~std::size_t{0}); // in front of the bars
    const Vec2 place = GamespaceUI::WorldToCanvasPoint(target.GetPosition());
    const float scale = floaty->OffsetScale();
    const float width = std::max(floaty->Width(), numberWidth);
    const Vec2 offset = style == FloatyStyle::Battle ? BesideOthers(place, scale, width) : Vec2{};
    floaty->SetOffset(offset);
    _floaties->shown.push_back(
        {id, floaty, static_cast<std::size_t>(style), look.lifetime, true, place + offset * scale, width});
    floaty->Show(look.lifetime > 0);
    return id;
}

std::uint32_t CombatFloatyService::RequestUI(FloatyStyle style, const std::string& text, engine::SceneObject& parent,
                                             const FloatyLook& look)
{
    FloatyText* floaty = Take(static_cast<std::size_t>(style));
    if (!floaty) return NoFloaty;
    const std::uint32_t id = _floaties->nextId++;
    _floaties->shown.push_back({id, floaty, static_cast<std::size_t>(style), look.lifetime, false, {}, 0});
    floaty->SetOffset({});
    if (!text.empty()) floaty->SetLocalizedText(text, look.size);
    floaty->Host()->SetParent(&parent, engine::Keep::LocalPlace);
    floaty->Host()->SetAnchoredPosition(look.offset);
    floaty->Host()->SetLocalScale(Vec3{1, 1, 1} * look.scale);
    floaty->Show(look.lifetime > 0);
    return id;
}

// Moves a text that reaches over a side of the screen back inside.
static void KeepOnScreen(engine::SceneObject& floaty)
{
    const auto* canvas = floaty.GetInParents<engine::Canvas>();
    if (!canvas) return;
    constexpr float margin = 20;
    const auto corners = engine::WorldCorners(*canvas->Outermost().Host());
    const float half = floaty.LocalRect().width / 2 * floaty.WorldScale().x;
    Vec3 place = floaty.Position();
    place.x += engine::WayInside(place.x - half, place.x + half, corners[0].x + margin, corners[2].x - margin);
    floaty.SetPosition(place);
}

void CombatFloatyService::ShowForTag(const TagInfo& tag, FloatyStyle style, const std::string& text,
                                     const FloatyLook& look)
{
    Tagger* tagged = The<TagRegistry>().Find(tag.tag, tag.key);
    if (!tagged) return;
    const std::string name = TagRegistry::NameOf(tag.tag, tag.key);
    for (const auto& [other, id] : _floaties->tagged)
        if (other != name) Dispose(id);
    const auto known = _floaties->tagged.find(name);
    Floaties::Floaty* floaty = known == _floaties->tagged.end() ? nullptr : _floaties->Find(known->second);
    if (!floaty || !floaty->text)
    {
        _floaties->tagged[name] = RequestUI(style, text, *tagged->Pivot(), look);
        floaty = _floaties->Find(_floaties->tagged[name]);
    }
    if (!floaty) return;
    floaty->timeLeft = look.lifetime;
    floaty->text->SetLocalizedText(text, look.size);
    floaty->text->Show(true);
    floaty->text->Host()->SetAnchoredPosition(look.offset);
    KeepOnScreen(*floaty->text->Host());
}

void CombatFloatyService::Tell(Tag anchor, const std::string& textId)
{
    ShowForTag({anchor}, FloatyStyle::NormalStatic, textId, {.size = 40, .lifetime = 7});
}

void CombatFloatyService::OnTick(float seconds)
{
    auto& shown = _floaties->shown;
    for (auto& floaty : shown) floaty.age += seconds;
    for (std::size_t i = shown.size(); i-- > 0;)
        if (shown[i].timeLeft > 0 && (shown[i].timeLeft -= seconds) <= 0) Dispose(shown[i].id);
}

void CombatFloatyService::Dispose(std::uint32_t id)
{
    auto& shown = _floaties->shown;
    const auto found = std::ranges::find(shown, id, &Floaties::Floaty::id);
    if (found == shown.end()) return;
    const Floaties::Floaty floaty = *found;
    shown.erase(found);
    if (floaty.isInWorld) GamespaceUIEvents::Destroy::Fire(IdForGamespaceUI(id));
    if (!floaty.text) return;
    floaty.text->Hide();
    _floaties->free[floaty.style].push_back(floaty.text);
}

std::string CombatFloatyService::IdForGamespaceUI(std::uint32_t id)
{
    return "floaty-" + std::to_string(id);
}
} // namespace battle
