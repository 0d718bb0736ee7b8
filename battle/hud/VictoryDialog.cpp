#include "battle/hud/VictoryDialog.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "KeltoNetworking/game/rewardrecords_generated.h"
#include "ZorvikCore/DateTime.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "battle/game/AutoPlayService.h"
#include "battle/hud/RunningBattle.h"
#include "engine/motion/Animator.h"
#include "engine/motion/TimelinePlayer.h"
#include "engine/ui/Image.h"
#include "services/account/AccountService.h"
#include "services/campaigns/Level.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroService.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/Shown.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"
#include "widgets/CurrencyWidget.h"
#include "widgets/Navigation.h"
#include <algorithm>

namespace battle
{
using TutorialEvents::VictoryButtons;

REFLECT(StarToggle, engine::Component, Field(_activatedImageObj))
REFLECT(VictoryDialog, ScreenDialogController, Field(_homeButton), Field(_mapButton), Field(_teamSelectButton),
        Field(_nextLevelButton), Field(_restartButton), Field(_restartAutoButton), Field(_updateTeamButton),
        Field(_currencyWidget), Field(_mainButtonsContainer), Field(_updateTeamButtonContainer),
        Field(_autobattleUnlockedObject), Field(_completionTimeStringId), Field(_completionTimeText), Field(_stars),
        Field(_levelInfoPopup), Field(_timelineInterface), Field(_newHeroIcon), Method(NextLevelPressed),
        Method(RestartPressed), Method(HomePressed), Method(MapPressed), Method(TeamSelectPressed), Method(SaveAutoLog),
        Method(ProcessAutoReplay))
REFLECT(VictoryScreenTimelineInterface, engine::Component, Field(_parent), Field(_director),
        Field(_starsRevealAnimations), Field(_heroDisplayAnimations), Field(_starsRevealTrackName),
        Field(_heroDisplayTrackName), Method(OnNewHeroCheckMarker))

constexpr int starsForAuto = 3;

template <class T>
static void SetInteractable(const Ref<T>& button, bool isInteractable)
{
    if (button) button->SetInteractable(isInteractable);
}

void StarToggle::SetActive(bool isActive)
{
    SetShown(_activatedImageObj, isActive);
}

// --- opening it

Task<> VictoryDialog::Show(InitData data)
{
    if (data.levelData) data.wasAutoTeamUsed = co_await DidUseSameTeamAsAuto(data.levelData->Id, data.team);
    co_await The<ScreenDirector>().PushDialogUnblockedWithAddress("ui-screen-victory", std::move(data));
}

Task<bool> VictoryDialog::DidUseSameTeamAsAuto(std::string levelId, HeroRecords team)
{
    const TeamRecord autoTeam =
        co_await The<AutoPlayService>().GetTeamInstanceForAutoLog(std::move(levelId), "VictoryDefeat", false);
    if (!autoTeam || autoTeam->HeroUniqueIds.empty() || autoTeam->HeroUniqueIds.size() != team.size()) co_return false;
    co_return std::ranges::all_of(autoTeam->HeroUniqueIds, [&](const HeroUniqueId& id) {
        return std::ranges::any_of(team, [&](const HeroRecord& hero) { return hero->HeroUniqueId == id; });
    });
}

Task<> VictoryDialog::OnBeginScreen(Any userData)
{
    _data = userData.GetOr(InitData());
    _data.onShown();
    NotEnoughCurrencyEvent::RegisterListener<&VictoryDialog::OnNotEnoughCurrency>(this);

    DisplayStars(_data.numOfStarsToDisplay);
    SetShown(_mainButtonsContainer, false);
    SetShown(_newHeroIcon, false);
    const std::string time = CompletionTime();
    _completionTimeText->SetText(time);
    SetShown(_completionTimeText, !time.empty());
    SetShown(_autobattleUnlockedObject, _data.autoUnlocked);
    SetShown(_updateTeamButtonContainer, OffersTeamUpdate());
    SetUpButtons();
    SetButtonsInteractability(false);
    _timelineInterface->Prepare(_data.numOfStarsToDisplay, _data.showAnimation);

    if (!_data.levelData) co_return;
    _currencyWidget->ResetTargetCurrency(Level::GetLevelEnergyType(*_data.levelData));
    if (_levelInfoPopup) co_await _levelInfoPopup->ShowAsync(_data.levelData->Id, _data.rewards);
}

void VictoryDialog::ScreenDidAppear(bool isFirstAppearance)
{
    _exitingDialog = false;
    if (!isFirstAppearance) return;
    _timelineInterface->StartTimeline(_data.numOfStarsToDisplay, _data.showAnimation);
    if (!_data.showAnimation) ShowLevelUpWithoutAnimation().Forget();
}

bool VictoryDialog::OffersTeamUpdate() const
{
    return _data.levelData && _data.levelData->Autoplayable && !_data.wasAuto &&
           The<AutoPlayService>().LogReadyForSaving() && !_data.autoUnlocked &&
           _data.numOfStarsToDisplay >= starsForAuto;
}

void VictoryDialog::DisplayStars(int stars)
{
    if (_stars.empty())
        Logger::Warning("Victory stars are not set up properly.", Owner::Default, {}, ReportingMethod::LocalOnly);
    for (std::size_t i = 0; i < _stars.size(); i++)
        if (_stars[i]) _stars[i]->SetActive(static_cast<int>(i) < stars);
}

std::string VictoryDialog::CompletionTime() const
{
    return _data.duration > 0 ? Translate(_completionTimeStringId, _data.duration / 60 % 60, _data.duration % 60) : "";
}

// --- buttons

void VictoryDialog::SetUpButtons()
{
    const auto caption = [&](const char* textId) {
        return Level::ReplaceEnergyTextVariables(Translate(textId), _data.levelData);
    };
    if (!_data.showNextLevel) _nextLevelButton->SetTheme("button-off");
    _restartButton->SetText(caption("label_replay"));
    SetShown(_restartButton, !_data.wasAuto);
    _restartAutoButton->SetText(caption("label_replay_auto"));
    SetShown(_restartAutoButton, _data.wasAuto || _data.autoUnlocked || OffersTeamUpdate());
}

bool VictoryDialog::IsRestricted(VictoryButtons button) const
{
    return static_cast<int>(_data.restrictVictoryButtons.flags) & static_cast<int>(button);
}

void VictoryDialog::SetButtonsInteractability(bool isInteractable)
{
    const auto isFree = [&](VictoryButtons button) { return isInteractable && !IsRestricted(button); };
    SetInteractable(_mapButton, isFree(VictoryButtons::Map));
    SetInteractable(_restartButton, isFree(VictoryButtons::Restart));
    SetInteractable(_teamSelectButton, isFree(VictoryButtons::TeamSelect));
    SetInteractable(_nextLevelButton, isFree(VictoryButtons::NextLevel) && _data.showNextLevel);
    SetInteractable(_homeButton, isFree(VictoryButtons::Home));
    SetInteractable(_updateTeamButton, isInteractable);
    SetInteractable(_restartAutoButton,
                    isInteractable && (_data.wasAutoTeamUsed || _data.autoUnlocked || _logManuallySaved));
}

void VictoryDialog::Leave(RequestState request)
{
    if (!std::exchange(_exitingDialog, true)) _data.callback(request, 0);
}

// Sets the mode again: an earlier restart in the other mode may have been refused.
void VictoryDialog::PlayAgain(bool isAuto)
{
    if (_exitingDialog) return;
    Battle::Game().SetAuto(isAuto);
    Leave(RequestState::Restart);
}

void VictoryDialog::MapPressed()
{
    _data.callback(RequestState::Map, 0);
}

// --- the recording for automatic play

void VictoryDialog::SaveAutoLog()
{
    _saving = Save();
    if (auto* toast = _updateTeamButtonContainer->Get<engine::Animator>()) toast->Play("AutobattleTeamUpdateToastExit");
}

Task<> VictoryDialog::Save()
{
    _logManuallySaved = co_await The<AutoPlayService>().SaveCurrentLog();
    if (_logManuallySaved) SetInteractable(_restartAutoButton, true);
}

Task<> VictoryDialog::ProcessAutoReplay()
{
    {
        const auto circle = The<ScreenDirector>().ShowLoadingCircle(true);
        if (_saving) co_await *_saving;
    }
    if (!_data.wasAutoTeamUsed && !_data.autoUnlocked && !_logManuallySaved)
        co_return Leave(RequestState::TeamSelect); // the server has no recording of the level yet
    PlayAgain(true);
}

// --- a new hero, a new level of the account, and then the buttons

Task<bool> VictoryDialog::OnCheckForNewHero()
{
    for (std::size_t i = static_cast<std::size_t>(_data.rewardIndex); i < _data.rewards.size(); i++)
    {
        const auto& reward = _data.rewards[i];
        if (!reward)
            Logger::Warning("HeroRewardsCheck: rewards data is null!", Owner::Default, {{"location", "2"}});
        else if (reward->RewardType == gamemsg::RewardType::Hero)
        {
            _heroRewardIndex = static_cast<int>(i);
            ShowNewHeroIcon(reward->Id).Forget();
            co_return true;
        }
    }
    co_await The<AccountService>().ShowLevelUp();
    UnlockButtons();
    co_return false;
}

Task<> VictoryDialog::ShowNewHeroIcon(std::string heroId)
{
    const auto icon = co_await Hero::LoadHeroIcon(Hero::GetHeroData(heroId));
    if (!icon) co_return;
    _newHeroIcon->SetSprite(icon);
    _newHeroIcon->Host()->SetActive(true);
}

void VictoryDialog::OnTimelineShowHero()
{
    if (_heroRewardIndex) _data.callback(RequestState::HeroReward, *_heroRewardIndex);
}

Task<> VictoryDialog::ShowLevelUpWithoutAnimation()
{
    co_await AwaitLoadFinish();
    if (!_mainButtonsContainer) Logger::Warning("HeroRewardsCheck: mainButtonsContainer is null!", Owner::Default);
    SetShown(_mainButtonsContainer, true);
    co_await The<AccountService>().ShowLevelUp();
    UnlockButtons();
}

void VictoryDialog::UnlockButtons()
{
    const Delegate<void()> unlock(this, [this] {
        SetButtonsInteractability(true);
        TutorialEvents::BasicWait::Fire(TutorialEvents::BasicWaitEventType::VictoryDialogInitialized);
    });
    if (TutorialEvents::VictoryDialogInitialized::HasListeners())
        TutorialEvents::VictoryDialogInitialized::Fire(unlock);
    else
        unlock();
}

// --- its timeline

void VictoryScreenTimelineInterface::Use(const std::string& trackName,
                                         const std::vector<engine::Share<engine::Clip>>& clips, int stars)
{
    if (clips.empty()) return;
    const auto index = static_cast<std::size_t>(std::clamp(stars, 1, static_cast<int>(clips.size())) - 1);
    for (auto* track : _director->Tracks<engine::AnimationTrack>())
        if (track->Name() == trackName && !track->clips.empty()) track->clips.front().clip = clips[index];
}

void VictoryScreenTimelineInterface::Prepare(int stars, bool showAnimation)
{
    Use(_starsRevealTrackName, _starsRevealAnimations, stars);
    Use(_heroDisplayTrackName, _heroDisplayAnimations, stars);
    _director->Rebuild();
    _director->SetTime(showAnimation ? 0 : _director->Duration());
    _director->Evaluate();
}

void VictoryScreenTimelineInterface::StartTimeline(int stars, bool showAnimation)
{
    Prepare(stars, showAnimation);
    _director->Play();
}

void VictoryScreenTimelineInterface::OnNewHeroCheckMarker()
{
    CheckForNewHero().Forget();
}

Task<> VictoryScreenTimelineInterface::CheckForNewHero()
{
    _director->Pause();
    const bool hasNewHero = co_await _parent->OnCheckForNewHero();
    if (hasNewHero)
        _parent->OnTimelineShowHero();
    else
        _director->SetTime(_director->Duration());
    _director->Play();
}
} // namespace battle
