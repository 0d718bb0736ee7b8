#include "ui/home/HomeButton.h"
#include "engine/assets/Template.h"
#include "engine/scene/Engine.h"
#include "ui/home/HomeScreen.h"
#include "widgets/Navigation.h"

namespace home
{
REFLECT(HomeButton, engine::Component, Field(_goTo), Field(_shownIf), Field(_dot), Method(OnPressed))
REFLECT(HomeShortcuts, engine::Component, Field(_side))

void HomeButton::Refresh()
{
    const bool isShown = HomeScreen::CheckUnlockCondition(_shownIf, true) && Route::IsShown(_goTo);
    Host()->SetActive(isShown);
    if (isShown && _dot) _dot->SetActive(Route::HasDot(_goTo));
}

Task<> HomeButton::OnPressed()
{
    const Instruction way = NavigationInstruction::From(_goTo);
    std::string address = way->Dequeue();
    return ShowUnlockedRoute(std::move(address), way->IsEmpty() ? nullptr : way, Route::Buttons);
}

void HomeShortcuts::OnCreated()
{
    auto& assets = engine::Engine::Current()->Part<engine::Assets>();
    for (const std::string& address : assets.Addresses<engine::Template>())
        if (address.starts_with("home-" + _side + "-"))
            if (const auto shortcut = assets.LoadNow<engine::Template>(address))
                Copy(*shortcut->Root(), Host())->SetName(shortcut->Root()->Name());
}
} // namespace home
