#include "ui/quests/QuestRow.h"
#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "KeltoGameDataTypes/schema/timespans_generated.h"
#include "ZorvikCore/TimeService.h"
#include "ZorvikCore/Words.h"
#include "engine/ui/Canvas.h"
#include "services/account/FeatureUnlocks.h"
#include "services/wallet/Currency.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/Tagger.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"
#include "widgets/CountdownText.h"
#include "widgets/GenericDialog.h"
#include "widgets/NavigationController.h"
#include "widgets/Rewards.h"

using engine::Command;

namespace quests
{
REFLECT(ObjectivesQuestViewModel, ViewModel, Prop(Id), Prop(Title), Prop(BackgroundImage), Prop(Icon),
        Prop(RewardImage), Prop(Progress), Prop(ProgressText), Prop(IsUnlocked), Prop(HasCodex), Prop(HasInfo),
        Prop(CanClaim), Prop(HasBeenClaimed), Prop(IsGroupChild), Prop(IsLastGroupChild), Prop(EndTime), Read(Rewards),
        Prop(ShowInfoCommand), Prop(GoToCodexCommand), Prop(ClaimQuestCommand), Prop(GoToLocationCommand))
REFLECT(ObjectivesQuestView, UIViewBase, Field(_descriptionText), Field(_ctaButton), Field(_canvasGroup),
        Field(_ctaButtonCollectTheme), Field(_ctaButtonGoToTheme), Field(_ctaButtonGoToDisabledTheme),
        Field(_singleLineOnly), Field(_waitsWithoutWay), Method(OnButton))

void ObjectivesQuestViewModel::OnCreated()
{
    SetShowInfoCommand(Command::To<&ObjectivesQuestViewModel::ShowInfo>(this));
    SetGoToCodexCommand(Command::To<&ObjectivesQuestViewModel::OnGoToCodex>(this));
    SetClaimQuestCommand(
        Command::To<&ObjectivesQuestViewModel::OnClaimQuest, &ObjectivesQuestViewModel::CanClaimQuest>(this));
    SetGoToLocationCommand(
        Command::To<&ObjectivesQuestViewModel::OnGoToLocation, &ObjectivesQuestViewModel::CanGoToLocation>(this));
    LanguageChanged::RegisterListener<&ObjectivesQuestViewModel::Refresh>(this);
}

void ObjectivesQuestViewModel::SetModel(const Any& model)
{
    ViewModel::SetModel(model);
    _quest = model.GetOr(QuestRow());
    Refresh();
}

static DateTime EndOf(const data::QuestDataT& row)
{
    const DateTime now = TimeService::UTCNow();
    if (const TimespanRow span = TimeSpanHelper::GetCurrentActiveTimespan(row.Timespans))
        return now + TimeSpanHelper::GetRemainingActiveTimeSpan(span);
    const auto reset = The<QuestService>().GetNextReset(row.ResetFreq);
    return reset && *reset > now ? *reset : DateTime();
}

static std::string IconOf(const data::QuestDataT& row)
{
    const bool isOfFirstDays = row.Category == data::QuestCategory::NewPlayer;
    const bool isMilestone = row.ProgressMeterParent != data::QuestProgressMeter::None; // milestones have a text there
    if (isOfFirstDays && !row.Image.Str().empty()) return row.Image;
    return !isMilestone && !row.Icon.Str().empty() ? row.Icon.Str() : "atlas-icons[icon_objectives_energy]";
}

void ObjectivesQuestViewModel::Refresh()
{
    if (!_quest) return;
    const QuestModel& quest = *_quest;
    const bool isEventHeader = quest.LiveEventModel && quest.Data->IsUberHeader;
    SetId(quest.Id);
    SetTitle(isEventHeader ? Translate(quest.LiveEventModel->Title) : "");
    SetBackgroundImage(isEventHeader ? quest.LiveEventModel->ImageLarge : "");
    SetHasCodex(isEventHeader && !quest.LiveEventModel->PreviewLocation.empty());
    SetHasInfo(isEventHeader && !quest.LiveEventModel->InfoLocKey.empty());
    SetIcon(IconOf(*quest.Data));
    SetRewardImage(quest.Rewards.empty() ? "" : quest.Rewards.front()->IconKey);
    SetProgress(quest.MaxProgress > 0 ? quest.CurrentProgress / quest.MaxProgress : 1);
    SetProgressText(Translate("label_progress_ratio", Currency::PrettifyQuantity(quest.CurrentProgress, true),
                              Currency::PrettifyQuantity(quest.MaxProgress, true)));
    SetIsUnlocked(quest.IsUnlocked);
    SetCanClaim(quest.CanBeCollected());
    SetHasBeenClaimed(quest.HasBeenClaimed);
    SetIsGroupChild(quest.IsGroupChild && !quest.IsLastGroupChild);
    SetIsLastGroupChild(quest.IsLastGroupChild);
    SetEndTime(EndOf(*quest.Data));
    Rewards()->Assign(quest.Rewards);
    ClaimQuestCommand()->NotifyCanExecuteChanged();
    GoToLocationCommand()->NotifyCanExecuteChanged();
    refreshed.Fire();
}

// --- what the buttons do

Task<> ObjectivesQuestViewModel::ShowInfo()
{
    GenericDialog::Show({.title = "title_event_info",
                         .body = _quest->LiveEventModel->InfoLocKey,
                         .showsCloseButton = true,
                         .showsConfirmButton = true,
                         .cancelOnDividerClick = true});
    return DoneTask();
}

Task<> ObjectivesQuestViewModel::OnGoToCodex()
{
    FeatureUnlocks::AttemptUnlockableFeatureAction(
        data::SystemId::Codex,
        [&] { NavigationController::DirectNavigationCheck(_quest->LiveEventModel->PreviewLocation).Forget(); },
        "codex_unlock_title", "codex_unlock_desc");
    return DoneTask();
}

// Claims the rewards. The screen listens to QuestRewardsReceived, and shows them.
Task<> ObjectivesQuestViewModel::OnClaimQuest()
{
    auto& service = The<QuestService>();
    if (!CanClaimQuest()) co_return;
    const auto circle = The<ScreenDirector>().ShowLoadingCircle(true);
    service.FakeCompleteQuest(_quest->Id);
    co_await service.CompleteQuest(_quest->Id);
}

bool ObjectivesQuestViewModel::CanGoToLocation() const
{
    return _quest && !_quest->GoToLocation.empty() && _quest->LocationLockedMessage.empty();
}

Task<> ObjectivesQuestViewModel::OnGoToLocation()
{
    NavigationController::DirectNavigationCheck(_quest->GoToLocation).Forget();
    return DoneTask();
}

// --- how the row looks

void ObjectivesQuestView::OnInitialize()
{
    ObjectivesQuestViewModel* quest = BindingContext();
    if (!quest) return;
    quest->refreshed.Add<&ObjectivesQuestView::Show>(this);
    Show();
}

void ObjectivesQuestView::Show()
{
    const ObjectivesQuestViewModel* quest = BindingContext();
    if (!quest || !quest->Quest()) return;
    ShowDescription(*quest);
    ShowButton(*quest);
    if (_canvasGroup) _canvasGroup->SetOpacity(quest->IsUnlocked() ? 1 : 0.25f);
}

void ObjectivesQuestView::ShowDescription(const ObjectivesQuestViewModel& quest)
{
    if (!_descriptionText) return;
    std::string text = Translate(quest.Quest()->Data->Description.Str());
    if (_singleLineOnly) text = text.substr(0, ToLower(text).find("<br>"));
    const float most = quest.Quest()->MaxProgress;
    auto* countdown = _descriptionText->Host()->Get<CountdownText>();
    const bool countsDown = countdown && quest.EndTime() != DateTime() && text.find("{1}") != std::string::npos;
    if (countdown) countdown->SetEndTime(countsDown ? quest.EndTime() : DateTime());
    if (countsDown)
        countdown->SetFormat(Format(text, most, "{0}"));
    else
        _descriptionText->SetText(Format(text, most, ""));
}

bool ObjectivesQuestView::WaitsForCollecting(const QuestModel& quest) const
{
    if (quest.IsFinished || !_waitsWithoutWay) return quest.IsFinished;
    return quest.Data->GoToLocation.Str().empty() || (The<QuestService>().IsGroupParent(quest.Id));
}

void ObjectivesQuestView::ShowButton(const ObjectivesQuestViewModel& quest)
{
    if (!_ctaButton) return;
    ThemedZorvikTextButton& button = *_ctaButton.Get();
    const bool collects = WaitsForCollecting(*quest.Quest());
    const bool isOpen = collects ? quest.CanClaim() : quest.GoToLocationCommand()->CanExecute();
    button.SetText(Translate(collects ? "label_collect" : "label_show_me"));
    button.SetTheme(!isOpen ? _ctaButtonGoToDisabledTheme : collects ? _ctaButtonCollectTheme : _ctaButtonGoToTheme);
    button.SetInteractable(isOpen || !quest.Quest()->IsFinished); // an unfinished quest says why its place is locked
    if (auto* tag = button.Host()->Get<TaggedButton>()) tag->SetTagInfo(Tag::Quest_CellButton, quest.Id());
}

Task<> ObjectivesQuestView::OnButton()
{
    const ObjectivesQuestViewModel* quest = BindingContext();
    if (!quest || !quest->Quest()) return DoneTask();
    if (quest->CanClaim()) return quest->ClaimQuestCommand()->ExecuteAsync();
    if (quest->GoToLocationCommand()->CanExecute()) return quest->GoToLocationCommand()->ExecuteAsync();
    const std::string& reason = quest->Quest()->LocationLockedMessage;
    GenericDialog::Show({.title = "title_showme_locked",
                         .body = reason.empty() ? "desc_showme_locked_default" : reason,
                         .showsCloseButton = true,
                         .showsConfirmButton = true,
                         .cancelOnDividerClick = true});
    return DoneTask();
}
} // namespace quests
