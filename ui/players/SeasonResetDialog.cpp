#include "ui/players/SeasonResetDialog.h"
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "ZorvikCore/TimeService.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"

using data::QuestResetType;
using gamemsg::PromotionStatusCode;

namespace players
{
REFLECT(SeasonResetViewModel, ViewModel, Prop(Title), Prop(PromotionStatus), Prop(TierTitle), Prop(TierIcon),
        Prop(IsRunning), Prop(SeasonEndTime), Prop(CloseCommand))
REFLECT(SeasonResetDialogController, ScreenDialogController)

static constexpr const char* address = "ui-screen-season_reset";

static std::string TitleOf(const LeaderboardSeasonStatusModel& status, bool isSeasonEnd)
{
    if (isSeasonEnd)
    {
        const std::string season = Translate(status.SeasonName);
        return TranslateOr("title_season_end", season, season);
    }
    switch (status.ResetFrequency)
    {
    case QuestResetType::Daily: return Translate("title_season_daily_reset");
    case QuestResetType::Weekly: return Translate("title_season_weekly_reset");
    case QuestResetType::Monthly: return Translate("title_season_monthly_reset");
    default: return "";
    }
}

static std::string TextOf(PromotionStatusCode status)
{
    switch (status)
    {
    case PromotionStatusCode::Unchanged: return Translate("title_leaderboard_same");
    case PromotionStatusCode::Demoted: return Translate("title_leaderboard_demoted");
    case PromotionStatusCode::Promoted: return Translate("title_leaderboard_promoted");
    default: return "";
    }
}

void SeasonResetViewModel::OnCreated()
{
    SetCloseCommand(engine::Command::To<&SeasonResetViewModel::OnClose>(this));
}

void SeasonResetViewModel::SetModel(const Any& model)
{
    ViewModel::SetModel(model);
    _status = model.GetOr(SeasonStatus());
    if (!_status) return;
    const bool isSeasonEnd = TimeService::UTCNow() >= _status->SeasonEndTime;
    const int tier = isSeasonEnd ? _status->PreviousTier : _status->CurrentTier;
    SetTierIcon(Constants().GetLeaderboardTierIcon(_status->CurrentTier));
    SetTierTitle(Translate("label_tier_" + std::to_string(tier)));
    SetTitle(TitleOf(*_status, isSeasonEnd));
    SetPromotionStatus(TextOf(_status->PromotionStatus));
    SetIsRunning(!isSeasonEnd);
    SetSeasonEndTime(_status->SeasonEndTime);
}

// Acknowledges the result, and closes the dialog without waiting for the server.
Task<> SeasonResetViewModel::OnClose()
{
    if (_status) The<LeaderboardService>().AcknowledgeLeaderboardPromotion(_status->Id).Forget();
    return The<ScreenDirector>().PopDialog(address, false);
}

Task<> SeasonResetDialogController::Show(SeasonStatus seasonStatus)
{
    return The<ScreenDirector>().PushDialogWithAddress(address, false, std::move(seasonStatus));
}

Task<> SeasonResetDialogController::DialogDidCancel()
{
    const auto* model = Host()->Get<SeasonResetViewModel>();
    return model ? model->CloseCommand()->ExecuteAsync() : ScreenDialogController::DialogDidCancel();
}
} // namespace players
