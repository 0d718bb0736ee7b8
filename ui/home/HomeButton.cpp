#include "ui/home/HomeButton.h"
#include "ZorvikCore/ClosestWord.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Words.h"
#include "engine/assets/Template.h"
#include "engine/scene/Engine.h"
#include "widgets/Navigation.h"

namespace home
{
REFLECT(HomeButton, engine::Component, Field(_goTo), Field(_dot), Field(_lock), Method(OnPressed))
REFLECT(HomeShortcuts, engine::LayoutGroup, Field(_side), Field(_cellSize))

void HomeButton::Refresh()
{
    const bool isShown = Route::IsShown(_goTo);
    Host()->SetActive(isShown);
    if (!isShown) return;
    if (_dot) _dot->SetActive(Route::HasDot(_goTo));
    if (_lock) _lock->SetActive(Route::IsLocked(_goTo, Route::Buttons));
}

Task<> HomeButton::OnPressed()
{
    const Instruction way = NavigationInstruction::From(_goTo);
    std::string address = way->Dequeue();
    return ShowUnlockedRoute(std::move(address), way->IsEmpty() ? nullptr : way, Route::Buttons);
}

void HomeShortcuts::OnCreated()
{
    static const std::vector<std::string> sides = {"left", "right"};
    auto& assets = engine::Engine::Current()->Part<engine::Assets>();
    for (const std::string& address : assets.Addresses<engine::Template>())
    {
        const auto words = Split(address, "-");
        if (words.size() < 3 || words[0] != "home") continue;
        if (_side == sides.front() && std::ranges::find(sides, words[1]) == sides.end()) // warn only once
            Logger::Warning(
                "A button has no place on home", Owner::Tag10,
                {{"address", address}, {"error", "there is no side " + words[1] + DidYouMean(words[1], sides)}});
        if (words[1] != _side) continue;
        const auto shortcut = assets.LoadNow<engine::Template>(address);
        if (shortcut)
            Copy(*shortcut->Root(), Host())->SetName(shortcut->Root()->Name());
        else
            Logger::Warning("An asset is missing", Owner::Tag10, {{"error", shortcut.error}});
    }
}

void HomeShortcuts::Arrange(engine::Axis axis)
{
    const int count = ChildCount();
    const int inColumn = std::max(1, static_cast<int>(RoomOn(engine::Axis::Y) / _cellSize.y));
    int index = 0;
    EachChild([&](engine::SceneObject& child) {
        const int column = index / inColumn, last = std::min(count, (column + 1) * inColumn);
        if (axis == engine::Axis::X)
            PlaceChild(child, axis, static_cast<float>(_side == "left" ? column : -column) * _cellSize.x,
                       child.LocalRect().width);
        else
        {
            const auto above = static_cast<float>(inColumn - (last - column * inColumn)) / (column == 0 ? 1 : 2);
            const float row = above + static_cast<float>(index % inColumn);
            PlaceChild(child, axis, RoomOn(axis) + (row - static_cast<float>(inColumn)) * _cellSize.y,
                       child.LocalRect().height);
        }
        index++;
    });
}
} // namespace home
