// Debug commands with which a script can play the game, and see what is on the screen.
#include "ZorvikCore/ClosestWord.h"
#include "ZorvikCore/DebugCommand.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/StandardParser.h"
#include "ZorvikCore/Words.h"
#include "engine/draw/Screen.h"
#include "engine/input/Input.h"
#include "engine/ui/Pointers.h"
#include "engine/ui/Rectangles.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/Tagger.h"
#include "toolkit/ui/ZorvikText.h"
#include <stdexcept>

using namespace engine;

namespace debug
{
static Task<> Touch(Vec2 place)
{
    auto& input = Engine::Current()->Part<Input>();
    constexpr int finger = 7;
    input.Touch(finger, TouchPhase::Began, place);
    co_await NextFrame();
    co_await NextFrame();
    input.Touch(finger, TouchPhase::Ended, place);
    co_await Delay(0.7); // until a newly opened screen has finished appearing
    auto& director = The<ScreenDirector>();
    while (director.IsLoadingScreenOrDialog()) co_await director.Changed();
}

// Returns whether the object has this name. Copies match without their suffix: "Row" finds "Row(Clone)".
static bool IsCalled(const SceneObject& object, std::string_view name)
{
    static constexpr std::string_view clone = "(Clone)";
    const std::string_view own = object.Name();
    return own == name || (own.ends_with(clone) && own.substr(0, own.size() - clone.size()) == name);
}

// The deepest point that a failed search along a path has reached, and a message about what is missing there.
struct Search
{
    std::size_t depth = 0;
    std::string missing;
};

static const SceneObject* Follow(const SceneObject& from, const std::vector<std::string>& way, std::size_t depth,
                                 Search& search)
{
    if (depth == way.size()) return &from;
    std::vector<std::string> names;
    for (std::size_t i = 0; i < from.ChildCount(); i++)
    {
        const SceneObject& child = *from.Child(i);
        names.push_back(child.Name());
        if (!IsCalled(child, way[depth])) continue;
        if (const SceneObject* found = Follow(child, way, depth + 1, search)) return found;
    }
    if (search.missing.empty() || depth > search.depth)
    {
        std::string there;
        for (const std::string& name : names) there += (there.empty() ? "" : ", ") + name;
        search = {depth, "there is no " + way[depth] + " in " + from.Name() + DidYouMean(way[depth], names) +
                             (there.empty() ? ", nor anything else" : "; there are " + there)};
    }
    return nullptr;
}

static std::string PathOf(const SceneObject& object)
{
    std::string path;
    for (const SceneObject* at = &object; at; at = at->Parent()) path = "/" + at->Name() + path;
    return path;
}

// Returns a point where a touch hits the element, or nullopt if there is none; `obstacle` then says why.
static std::optional<Vec2> FindPlace(const std::string& what, std::string& obstacle)
{
    const auto words = Split(what, " ");
    const SceneObject* element = nullptr;
    auto tag = Tag::None;
    if (const auto known = FromText<Tag>(words.empty() ? "" : words[0])) tag = *known;
    Search search;
    if (tag != Tag::None)
    {
        const auto& tags = The<TagRegistry>();
        if (const Tagger* tagger = tags.Find(tag, words.size() > 1 ? words[1] : "")) element = tagger->Host();
        for (const Tagger* other : tags.FindAll({tag, {}}))
            search.missing += (search.missing.empty() ? "there are " : ", ") + words[0] + " " + other->Key();
    }
    const auto& director = The<ScreenDirector>();
    for (ScreenController* top :
         {static_cast<ScreenController*>(director.GetCurrentDialog()), director.GetCurrentScreen()})
        if (!element && top) element = Follow(*top->Host(), Split(what, "/"), 0, search);
    const auto place = element ? LocalToScreen(*element, element->LocalRect().Center()) : std::nullopt;
    obstacle = element ? "it can't be seen" : search.missing;
    if (!place) return {};
    std::vector<SceneObject*> hits;
    Pointers::HitTest(*place, hits);
    if (hits.empty() || hits[0]->IsBelow(*element) || element->IsBelow(*hits[0])) return place;
    const auto* dialog = director.GetCurrentDialog();
    const bool isDialog = dialog && !element->IsBelow(*dialog->Host());
    obstacle = (isDialog ? "the dialog " + dialog->ScreenKey() : PathOf(*hits[0])) + " lies above it";
    return {};
}

// Taps an element: "LevelSelect_Node level_1_1" is its tag, "Panel/Close" its path in the top screen or dialog.
static Task<DebugResult> TapOn(std::string what)
{
    std::string obstacle;
    auto place = FindPlace(what, obstacle);
    for (int i = 0; i < 30 && !place; i++) // a screen that has just opened may not take touches yet
    {
        co_await Delay(0.1);
        place = FindPlace(what, obstacle);
    }
    if (!place) co_return DebugResult{false, obstacle};
    co_await Touch(*place);
    const auto& director = The<ScreenDirector>();
    co_return DebugResult{true, director.GetCurrentScreenKey() + " " + director.GetCurrentDialogKey()};
}

static Task<DebugResult> TapAt(int x, int y)
{
    co_await Touch({static_cast<float>(x), static_cast<float>(y)});
    co_return DebugResult{};
}

static Task<> DragFrom(int fromX, int fromY, int toX, int toY)
{
    auto& input = Engine::Current()->Part<Input>();
    constexpr int finger = 7, steps = 12;
    const Vec2 from{static_cast<float>(fromX), static_cast<float>(fromY)};
    const Vec2 to{static_cast<float>(toX), static_cast<float>(toY)};
    input.Touch(finger, TouchPhase::Began, from);
    for (int i = 1; i <= steps; i++)
    {
        co_await Delay(0.03);
        input.Touch(finger, TouchPhase::Moved, from + (to - from) * (static_cast<float>(i) / steps));
    }
    co_await Delay(0.2);
    input.Touch(finger, TouchPhase::Ended, to);
    co_await Delay(0.3);
}

// Lists the objects that a touch at this point hits, topmost first, each with its path from the root.
static Task<DebugResult> WhatIsAt(int x, int y)
{
    std::vector<SceneObject*> hits;
    Pointers::HitTest({static_cast<float>(x), static_cast<float>(y)}, hits);
    std::string text;
    for (const SceneObject* hit : hits) text += "\n  " + PathOf(*hit);
    return DoneTask(DebugResult{!hits.empty(), hits.empty() ? "nothing" : text});
}

// Lists the tags of active objects, by which tutorials and scripts refer to them.
static Task<DebugResult> WhatIsHere()
{
    const auto& director = The<ScreenDirector>();
    std::string text = "ui-screen-" + director.GetCurrentScreenKey();
    if (const std::string dialog = director.GetCurrentDialogKey(); !dialog.empty()) text += ", ui-screen-" + dialog;
    Engine::Current()->Walk(Inactive::Skip, [&](const SceneObject& object) {
        const auto* tagger = object.Get<Tagger>();
        if (!tagger || tagger->GetTag() == Tag::None) return;
        text += "\n  " + ToText(tagger->GetTag());
        if (!tagger->Key().empty()) text += " " + tagger->Key();
        if (const auto words = object.GetInChildren<ZorvikText>(); !words.empty()) text += ": " + words[0]->Text();
    });
    return DoneTask(DebugResult{true, text});
}

static Task<> Wait(std::string seconds)
{
    float time = 1;
    if (!seconds.empty() && !StandardParser::ParseFloat(seconds, time))
        throw std::invalid_argument("'" + seconds + "' is no number of seconds");
    co_await Delay(time);
}

static Bitmap lastPicture;

static Task<> AddPicture(std::string file)
{
    co_await NextFrame();
    const Bitmap seen = Engine::Current()->Part<Screen>().TakePicture();
    Bitmap both(lastPicture.Width() + seen.Width(), std::max(lastPicture.Height(), seen.Height()));
    PutOver(both, lastPicture, 0, 0);
    PutOver(both, seen, lastPicture.Width(), 0);
    lastPicture = std::move(both);
    lastPicture.SavePng(file);
}

static Task<> TakePicture(std::string file)
{
    lastPicture = {};
    return AddPicture(std::move(file));
}

static const DebugCommand picture{"Picture", "Draws what is seen now into a PNG file", &TakePicture};
static const DebugCommand addPicture{"Add Picture", "The same, to the right of the last picture", &AddPicture};
static const DebugCommand tap{"Tap", "Format is 'TAG key', or the path of an element: 'Panel/Close'", &TapOn};
static const DebugCommand tapAt{"Tap At", "Format is 'x y', in pixels from the lower left", &TapAt};
static const DebugCommand drag{"Drag", "Format is 'x y x y': from where to where, in pixels from the lower left",
                               &DragFrom};
static const DebugCommand whatIsAt{"What Is At", "Format is 'x y', in pixels from the lower left", &WhatIsAt};
static const DebugCommand whatIsHere{"What Is Here", "Lists the screen and what has a tag on it", &WhatIsHere};
static const DebugCommand wait{"Wait", "Lets some seconds pass, one by default", &Wait};
} // namespace debug
