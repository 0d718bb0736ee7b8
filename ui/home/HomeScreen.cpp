#include "ui/home/HomeScreen.h"
#include "KeltoGameDataTypes/runtime/ConditionsChecker.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/TimeService.h"
#include "login/SigninSignupDialog.h"
#include "services/above/ITutorials.h"
#include "services/account/AccountEvents.h"
#include "services/account/AccountService.h"
#include "services/bounties/BountyService.h"
#include "services/calendars/LiveEventService.h"
#include "services/collectibles/CollectibleEvents.h"
#include "services/heroes/HeroLook.h"
#include "services/heroes/HeroService.h"
#include "services/mail/MailService.h"
#include "services/quests/QuestService.h"
#include "services/store/StoreService.h"
#include "shell/EntryPoint.h"
#include "shell/NqtTelemetryService.h"
#include "shell/ZorvikTelemetryService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/AudioEvents.h"
#include "toolkit/ui/ZorvikText.h"
#include "ui/home/HomeButton.h"
#include "ui/home/HomeStage.h"
#include "widgets/InteractionAreaWidget.h"
#include "widgets/NavigationController.h"

using namespace engine;

namespace home
{
REFLECT(HomeScreen, ScreenController, Field(_stageTemplate, "stage"), Field(_heroViewerInteraction),
        Field(_popupBlocker), Field(_delayBetweenPopups))

static Task<> ShowByRoute(Instruction)
{
    return GoHome();
}

static const Route route{"ui-screen-home", &ShowByRoute, {.reachedFrom = Route::Elsewhere}};

// --- opening and closing

Task<> HomeScreen::OnPreloadScreen(Any)
{
    if (!_stageTemplate) throw std::invalid_argument("The home screen needs a stage");
    SceneObject* stage = Copy(*_stageTemplate->Root()); // in the 3D world, not in the flat interface
    stage->SetActive(false);
    _stage = stage->Get<HomeStage>();
    co_await TryLoadAvatar();
    co_await The<LiveEventService>().LoadActiveEventImages(GetResourceGroup());
}

Task<> HomeScreen::OnBeginScreen(Any userData)
{
    _start = userData.GetOr(HomeStart());
    _isFromEntry = _start.isFromEntry;
    AccountDetailsUpdatedEvent::RegisterListener<&HomeScreen::OnAccountDetailsUpdated>(this);
    TimeOffsetChangedEvent::RegisterListener<&HomeScreen::OnAccountLoaded>(this);
    MailboxMessagesUpdated::RegisterListener<&HomeScreen::UpdateScreen>(this);
    BountiesUpdated::RegisterListener<&HomeScreen::UpdateScreen>(this);
    BountyCompleted::RegisterListener<&HomeScreen::UpdateScreen>(this);
    DailyRolloverEvent::RegisterListener<&HomeScreen::UpdateScreen>(this);
    CalendarRecordsUpdated::RegisterListener<&HomeScreen::OnCalendarRecordsUpdated>(this);
    QuestsRefreshed::RegisterListener<&HomeScreen::OnQuestsRefreshed>(this);
    UpdatedNotifiedStoreBadges::RegisterListener<&HomeScreen::UpdateScreen>(this);
    NftsUpdated::RegisterListener<&HomeScreen::UpdateScreen>(this);
    TryLoadAvatar().Forget(); // the account may have been loaded meanwhile
    FollowInstruction(this, userData).Forget();

    _heroViewerInteraction->PointerDownAction = Delegate<void()>::To<&HomeScreen::OnAvatarTouched>(this);
    _stage->Host()->SetActive(true); // the previous screen is covered now
    _popupPrioritizer.Init();
    OnQuestsRefreshed();

    PlaylistAudioEvents::ChangeMusicTrack::Fire("music-outgame", 2, false);
    if (!_isFromEntry) return DoneTask();
    const bool isFirst = EntryPoint::IsFirstLoad();
    if (auto* telemetry = ServicesManager::Get<ZorvikTelemetryService>())
        telemetry->Send_loading("InGame", isFirst, EntryPoint::IsFirstLoadSinceUpdate());
    if (auto* partner = ServicesManager::Get<NqtTelemetryService>()) partner->Send_CONNECT("InGame", isFirst);
    return DoneTask();
}

void HomeScreen::ScreenDidAppear(bool)
{
    _stage->PlayIdle();
    UpdateScreen();
    Arrive().Forget();
}

void HomeScreen::OnEnabled()
{
    HearWhileEnabled<AccountLevelChanged, &HomeScreen::OnLevelChanged>();
    if (_stage) _stage->Host()->SetActive(true);
    The<MailService>().StartQuickRefreshTimer();
}

void HomeScreen::OnDisabled()
{
    if (_stage) _stage->Host()->SetActive(false);
    The<MailService>().StartSlowRefreshTimer();
}

void HomeScreen::OnDestroyed()
{
    if (_stage) Destroy(_stage->Host());
}

// --- the avatar

Task<> HomeScreen::TryLoadAvatar()
{
    if (!The<AccountService>().IsInitied()) co_return; // OnAccountLoaded tries again
    std::string heroId;
    bool isFallback = false;
    if (!The<AccountService>().TryGetAccountAvatar(heroId, isFallback))
        co_return Logger::Warning("HeroData not found for avatar hero ID", Owner::Tag10,
                                  {{"accountServiceInited", "true"}});
    const auto* row = Row<SO_HeroData>(heroId);
    if (!row)
    {
        Logger::Warning("Hero ID does not exist in heroes.csv", Owner::Tag10, {{"ID", heroId}});
        co_return;
    }
    const std::string avatar = heroes::InOwnLook(row->AssetName, *row);
    if (avatar == _shownAvatar) co_return;
    _shownAvatar = avatar;
    co_await _stage->ShowHero(avatar, GetResourceGroup());
}

void HomeScreen::OnAvatarTouched()
{
    if (!_stage) return;
    _stage->Greet();
    _stage->FollowFinger();
}

// --- account levels gained outside of battles

void HomeScreen::OnLevelChanged()
{
    const auto* tutorials = ServicesManager::Get<ITutorials>();
    const bool isBusy = The<ScreenDirector>().GetCurrentDialog() || (tutorials && tutorials->IsAnyTutorialRunning());
    if (!isBusy) CelebrateLevel().Forget(); // if busy, it waits for the dialog to close, or the next arrival
}

Task<> HomeScreen::CelebrateLevel()
{
    auto& account = The<AccountService>();
    return account.HasLeveledUp() && !PopupPrioritizer::isScripted ? account.ShowLevelUp() : DoneTask();
}

// --- the buttons

void HomeScreen::OnQuestsRefreshed()
{
    The<QuestService>().CheckForQuestsReadyToCollect();
    UpdateScreen();
}

void HomeScreen::UpdateScreen()
{
    for (auto* button : Host()->GetInChildren<HomeButton>(Inactive::Include)) button->Refresh();
}

bool HomeScreen::CheckUnlockCondition(const std::string& condition, bool blankConditionResult)
{
    bool hadError = false;
    return The<ConditionsChecker>().HasMetAllConditions(condition, blankConditionResult, {}, &hadError) && !hadError;
}

void HomeScreen::CheckUnlockCondition(const std::string& condition, bool blankConditionResult,
                                      const Delegate<void()>& ifUnlocked, const std::string& ifLockedTitle,
                                      const std::string& ifLockedDesc)
{
    if (CheckUnlockCondition(condition, blankConditionResult))
        ifUnlocked();
    else
        GenericDialog::Show(ifLockedTitle, ifLockedDesc);
}

Task<> HomeScreen::CreateAccountCont(ConfirmationDialog::RequestState response)
{
    co_await The<ScreenDirector>().PopAllDialogs(true);
    if (response == ConfirmationDialog::RequestState::Confirm)
        login::SigninSignupDialog::ShowSignUp(net::LoginProviderType::None);
}

// --- navigation through home

Instruction HomeScreen::ExtractNavigationInstruction(const Any& userData) const
{
    return userData.GetOr(HomeStart()).nav;
}

Task<bool> HomeScreen::TryNavigate(std::string key, Instruction instruction)
{
    if (!Route::IsReached(key, Route::Home)) co_return false;
    co_await ShowUnlockedRoute(std::move(key), std::move(instruction), Route::Home);
    co_return true;
}
} // namespace home
