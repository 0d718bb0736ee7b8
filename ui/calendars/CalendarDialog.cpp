#include "ui/calendars/CalendarDialog.h"
#include "services/above/TutorialEvents.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ZorvikButton.h"
#include "widgets/GrantedRewards.h"
#include <algorithm>

namespace calendars
{
REFLECT(CalendarDialog, ScreenDialogController, Field(_blocker))

void CalendarDialog::OnCreated()
{
    _blocker->SetActive(false);
}

static int endedDialogs = 0;

Task<bool> CalendarDialog::ShowUntilGone(std::string address, Any userData)
{
    const int before = endedDialogs;
    co_await The<ScreenDirector>().ShowDialogUntilGone(std::move(address), std::move(userData));
    co_return endedDialogs != before;
}

void CalendarDialog::EndScreen()
{
    endedDialogs++;
    LastSeen::Remember(SeenKey());
    TutorialEvents::BasicWait::Fire(EndEvent());
    ScreenDialogController::EndScreen();
}

Task<> CalendarDialog::Claim(CalendarDays days)
{
    if (!_claim.IsRunning() && !_isClosing) _claim = ClaimAndShow(std::move(days));
    return _claim;
}

Task<> CalendarDialog::ClaimAndShow(CalendarDays days)
{
    LootRewards rewards = co_await ClaimDays(std::move(days));
    if (rewards.empty()) co_return;
    const bool hasHero = std::ranges::count(rewards, LootReward::LootType::Hero, &LootReward::Type) > 0;
    const Task<> showing = Show(std::move(rewards));
    if (hasHero) _heroReveal = showing;
}

Task<> CalendarDialog::Show(LootRewards rewards)
{
    co_await GrantedRewards::Float(rewards, nullptr, false); // without amounts, which the days already show
    co_await GrantedRewards::RevealHero(rewards);
    co_await Delay(0.2f);
    if (!_isClosing) OnRewardsShown();
}

Task<> CalendarDialog::DialogDidCancel()
{
    if (std::exchange(_isClosing, true)) co_return;
    co_await _claim;
    co_await _heroReveal;
    if (LootRewards rewards = co_await ClaimDays(Claimable()); !rewards.empty())
    {
        _blocker->SetActive(true);
        co_await Show(std::move(rewards));
    }
    co_await GoOnAfter{PopDialog(true)};
}
} // namespace calendars
