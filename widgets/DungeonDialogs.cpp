#include "widgets/DungeonDialogs.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "KeltoGameDataTypes/schema/timespans_generated.h"
#include "KeltoNetworking/game/battles_generated.h"
#include "KeltoNetworking/game/campaigns_generated.h"
#include "ZorvikCore/TimeService.h"
#include "ZorvikCore/Words.h"
#include "services/Mark.h"
#include "services/above/IDialogs.h"
#include "services/calendars/TimeSpanHelper.h"
#include "services/campaigns/Level.h"
#include "services/campaigns/WorldService.h"
#include "services/wallet/Currency.h"
#include "services/wallet/WalletService.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"
#include "widgets/ShowDialog.h"

REFLECT(UnlockDungeonDialog, ScreenDialogController, Field(_bodyText), Method(ConfirmPressed), Field(_confirmButton))

static const data::CampaignDataT* FindCampaign(const std::string& id)
{
    return Row<SO_CampaignData>(id);
}

// --- the pass to a dungeon

void UnlockDungeonDialog::Show(std::string campaignId)
{
    ShowDialog("ui-screen-unlock_dungeon", std::move(campaignId));
}

std::string UnlockDungeonDialog::GetDuration(TimeSpan span)
{
    const int days = span.Days(), hours = span.Hours(), minutes = span.Minutes();
    if (days == 1 && hours == 0 && minutes == 0) return Translate("duration_hours", 24);
    if (days >= 2 && hours == 0 && minutes == 0) return Translate("duration_days", days);
    if (days == 0 && hours == 1 && minutes == 0) return Translate("duration_minutes", 60);
    if (days == 0 && hours >= 2 && minutes == 0) return Translate("duration_hours", hours);
    if (days == 0 && hours == 0 && minutes >= 1) return Translate("duration_minutes", minutes);
    return TimeService::GetDynamicTimeLeft(span);
}

// Parses "30", "1:30" or "2:0:0": minutes come last. What isn't a number counts as 0.
static TimeSpan ParseDuration(const std::string& text)
{
    const auto parts = Split(text, ":");
    const auto part = [&](std::size_t i) { return std::atoi(parts[i].c_str()); };
    if (parts.empty()) return {};
    if (parts.size() == 1) return TimeSpan::FromMinutes(part(0));
    if (parts.size() == 2) return TimeSpan::FromMinutes(part(0) * 60 + part(1));
    return TimeSpan::FromMinutes(part(0) * 1440 + part(1) * 60 + part(2));
}

static CurrencyPairs PriceOf(const std::string& campaignId)
{
    const auto* campaign = FindCampaign(campaignId);
    return campaign ? Currency::ParseCurrencyRequirements(campaign->UnlockCost.Str()) : CurrencyPairs();
}

Task<> UnlockDungeonDialog::OnBeginScreen(Any userData)
{
    _campaignId = userData.GetOr(std::string());
    const auto* campaign = FindCampaign(_campaignId);
    if (!campaign) return DoneTask();
    _bodyText->SetText(Translate("desc_open_dungeon", Translate(campaign->TitleId.Str()),
                                 GetDuration(ParseDuration(campaign->UnlockDuration.Str()))));
    _confirmButton->SetText(
        Translate("label_purchase_dungeon_unlock",
                  Currency::BuildCostString(PriceOf(_campaignId), &Currency::SpritedCurrencyCostBuilder, false, ", ")));
    return DoneTask();
}

void UnlockDungeonDialog::ConfirmPressed()
{
    if (!_isBuying) Buy().Forget();
}

Task<> UnlockDungeonDialog::Buy()
{
    const Mark buying(_isBuying);
    const CurrencyPairs price = PriceOf(_campaignId);
    const auto canPay = [&price] { return price.empty() || The<WalletService>().HasCurrencies(price); };
    // When the shop closes, it closes this dialog too, so GoOnAfter keeps this flow running.
    const CurrencyPair due = price.empty() ? CurrencyPair{"hard_currency", 0} : price.front();
    if (!canPay()) co_await GoOnAfter{The<IDialogs>().ShowNotEnoughCurrency(due.id, due.quantity)};
    while (canPay())
    {
        auto circle = The<ScreenDirector>().ShowLoadingCircle(true);
        const auto result = co_await GoOnAfter{The<WorldService>().BuyDungeonPass(_campaignId)};
        circle.reset();
        if (result != gamemsg::BuyDungeonPassResult::ErrorInsufficentCurrency)
        {
            if (result == gamemsg::BuyDungeonPassResult::Success ||
                result == gamemsg::BuyDungeonPassResult::ErrorPassAlreadyActive)
                PopDialog(true).Forget();
            co_return;
        }
        const int owned = The<WalletService>().GetCurrency(due.id);
        co_await GoOnAfter{The<IDialogs>().ShowNotEnoughCurrency(due.id, due.quantity)};
        if (The<WalletService>().GetCurrency(due.id) <= owned) co_return; // the player has bought none
    }
}

// --- closed dungeons

DungeonClosedDialog::Text DungeonClosedDialog::GetDungeonClosedDialogText(const std::string& campaignId)
{
    Text text{Translate("title_dungeon_closed"), Translate("desc_dungeon_closed")};
    const auto* campaign = FindCampaign(campaignId);
    const auto next = campaign ? TimeSpanHelper::TryGetCurrentOrNextActiveTimespan(campaign->Timespan) : nullptr;
    if (!next) return text;
    const std::string start = next->StartDate.Str();
    int weekday = 0, hour = 0;
    if (TimeSpanHelper::IsDayOfTheWeek(start) && TimeSpanHelper::ParseDayOfTheWeek(start, weekday, hour))
        text.body +=
            " " + Translate("desc_add_dungeon_closed_open_day", Translate(TimeSpanHelper::GetDayStringId(weekday)));
    else
        text.body +=
            " " + Translate("desc_add_dungeon_closed_open_time",
                            TimeSpanHelper::GetTimeFromNowUntilDateText(TimeSpanHelper::ParseDate(start), true));
    return text;
}

void DungeonClosedDialog::Show(const std::string& campaignId, Delegate<void()> onDone)
{
    const Text text = GetDungeonClosedDialogText(campaignId);
    GenericDialog::Show(text.title, text.body, true, false, true, std::move(onDone));
}

// --- levels that can't start

void ExplainBattleRefusal(const data::LevelDataT& level, gamemsg::StartBattleResult reason)
{
    using enum gamemsg::StartBattleResult;
    const CurrencyPairs price = Currency::ParseCurrencyRequirements(level.Cost.Str());
    if (reason == ErrorNotEnoughCurrency && !price.empty())
    {
        // If the wallet lacks nothing, the server's balance must be lower: then name the first currency of the price.
        const CurrencyPair missing = The<WalletService>().FindMissing(price).value_or(price.front());
        The<IDialogs>().ShowNotEnoughCurrency(missing.id, missing.quantity).Forget();
    }
    else if (reason == ErrorLevelLocked && Level::IsDungeon(level) &&
             !The<WorldService>().IsCampaignAvailable(level.CampaignId))
        DungeonClosedDialog::Show(level.CampaignId);
    else
        GenericDialog::Show("cannot_start_level_title", "cannot_start_level_body");
}
