#include "battle/hud/DefeatDialog.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "KeltoNetworking/game/rewardrecords_generated.h"
#include "ZorvikCore/Format.h"
#include "battle/game/BattleReturn.h"
#include "battle/hud/RunningBattle.h"
#include "engine/ui/Image.h"
#include "services/campaigns/Campaigns.h"
#include "services/campaigns/Level.h"
#include "services/heroes/Hero.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/Animations.h"
#include "toolkit/ui/Shown.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"
#include "widgets/CurrencyWidget.h"
#include <algorithm>
#include <cmath>

namespace battle
{
REFLECT(DefeatDialog, ScreenDialogController, Field(_homeButton), Field(_mapButton), Field(_teamSelectButton),
        Field(_questsButton), Field(_levelUpButton), Field(_summonButton), Field(_restartButton),
        Field(_currencyWidget), Field(_recommendedLvlText), Field(_tipText), Field(_levelNameText),
        Field(_difficultyText), Field(_refundText), Field(_recommendedLvlString), Field(_recommendationFailed),
        Field(_recommendationMet), Field(_elementIcon), Field(_difficultyBackground), Field(_tapArea),
        Field(_refundRoot), Field(_refundEnergyIcon), Field(_refundEquipEnergyIcon), Field(_firstTryMarker),
        Field(_refundAnimator), Field(_animator), Method(OnTimelineReady), Method(OnTimelineFinished),
        Method(RestartPressed), Method(HomePressed), Method(MapPressed), Method(TeamSelectPressed),
        Method(LevelUpPressed), Method(QuestsPressed), Method(SummonPressed))

static void SetText(const Ref<ZorvikText>& text, std::string value)
{
    if (text) text->SetText(std::move(value));
}

// --- opening it

Task<> DefeatDialog::Show(InitData data)
{
    const char* address = data.didQuit ? "ui-screen-retry" : "ui-screen-defeat";
    return The<ScreenDirector>().PushDialogWithAddress(address, false, std::move(data));
}

Task<> DefeatDialog::OnBeginScreen(Any userData)
{
    _data = userData.GetOr(InitData());
    _data.onShown();
    NotEnoughCurrencyEvent::RegisterListener<&DefeatDialog::OnNotEnoughCurrency>(this);
    ShowRefund();
    ShowLevel();
    ShowRecommendation();
    SetUpButtons();
    if (auto* tutorials = ServicesManager::Get<ITutorials>()) tutorials->CheckLoadTutorial(*this, "").started.Forget();
    PlayAnim().Forget();
    return DoneTask();
}

void DefeatDialog::ScreenDidAppear(bool)
{
    _exitingDialog = false;
}

// --- its content

void DefeatDialog::ShowRefund()
{
    SetShown(_refundRoot, false);
    SetShown(_firstTryMarker, false);
    const auto refund = std::ranges::find_if(_data.rewards, [](const std::shared_ptr<gamemsg::RewardT>& reward) {
        return reward && reward->RewardType == gamemsg::RewardType::Currency &&
               (reward->Id == "energy" || reward->Id == "equip_energy");
    });
    if (refund == _data.rewards.end() || (*refund)->Amount < 1 || !_data.levelData) return;
    const std::string energy = Level::GetLevelEnergyType(*_data.levelData);
    SetShown(_refundRoot, true);
    SetShown(_refundEnergyIcon, energy == "energy");
    SetShown(_refundEquipEnergyIcon, energy == "equip_energy");
    SetText(_refundText, Translate("label_refunded_energy", energy, (*refund)->Amount));
    SetShown(_firstTryMarker, (*refund)->Amount == Level::GetLevelEnergyCost(*_data.levelData));
}

void DefeatDialog::ShowLevel()
{
    const data::LevelDataT* level = _data.levelData;
    SetText(_levelNameText, level ? Level::GetLevelNumberAndTitle(*level) : "");
    SetText(_tipText, !level                                   ? ""
                      : level->DefeatTipStringId.Str().empty() ? Level::GetLevelDescription(*level)
                                                               : Translate(level->DefeatTipStringId));
    const auto tag = level ? Level::GetDifficultyTag(*level) : std::nullopt;
    SetShown(_difficultyBackground, tag.has_value());
    if (tag) _difficultyBackground->SetColor(tag->background);
    SetText(_difficultyText, tag ? tag->text : "");
    if (!level) return;
    ShowElement().Forget();
    _currencyWidget->ResetTargetCurrency(Level::GetLevelEnergyType(*level));
}

Task<> DefeatDialog::ShowElement()
{
    const auto icon = co_await Hero::LoadAttributeIcon(_data.levelData->Element);
    if (icon) _elementIcon->SetSprite(icon);
}

void DefeatDialog::ShowRecommendation()
{
    const bool isMet = _data.levelData && Campaigns::DoesMeetRecomendations(*_data.levelData);
    SetShown(_recommendationFailed, !isMet);
    SetShown(_recommendationMet, isMet);
    if (_data.levelData)
        SetText(_recommendedLvlText,
                Translate(_recommendedLvlString, static_cast<int>(std::lround(_data.levelData->PowerScore))));
}

// --- from the opening animation to the buttons

Task<> DefeatDialog::PlayAnim()
{
    co_await PlayAndWaitForAnimation(_animator, _data.didQuit ? "RetryAnim" : "DefeatAnim");
    _defeatAnimDone = true;
    CheckAnimsDone();
}

void DefeatDialog::OnPointerDown(engine::PointerEvent&)
{
    if (_defeatAnimDone && std::exchange(_refundPopupShowing, false)) HideRefund().Forget();
}

Task<> DefeatDialog::HideRefund()
{
    SetShown(_tapArea, false);
    co_await PlayAndWaitForAnimation(_refundAnimator, "RefundAway");
    _refundAnimDone = true;
    CheckAnimsDone();
}

void DefeatDialog::CheckAnimsDone()
{
    if (!_defeatAnimDone || !_refundAnimDone || !_defeatTimelineDone) return;
    TutorialEvents::LevelDefeatRefundHidden::Fire();
    SetButtonsInteractable(true);
}

void DefeatDialog::OnTimelineFinished()
{
    _defeatTimelineDone = true;
    CheckAnimsDone();
}

// --- buttons

void DefeatDialog::SetUpButtons()
{
    _restartButton->SetText(Level::ReplaceEnergyTextVariables(Translate("label_retry"), _data.levelData));
    SetShown(_restartButton, _data.showRetry);
    SetShown(_homeButton, !_data.forceRetryIfLoss);
    SetShown(_mapButton, !_data.forceRetryIfLoss);

    SetButtonsInteractable(false);
    // If the level can't be tried again, the player may go home at once.
    const bool mayGoHome = !_data.levelData || Battle::Game().IsPvp();
    if (mayGoHome) _homeButton->SetInteractable(true);
    SetShown(_tapArea, !mayGoHome);
}

void DefeatDialog::SetButtonsInteractable(bool isInteractable)
{
    for (const auto& button :
         {_homeButton, _mapButton, _teamSelectButton, _questsButton, _levelUpButton, _summonButton})
        if (button) button->SetInteractable(isInteractable);
    _restartButton->SetInteractable(isInteractable);
}

void DefeatDialog::Leave(RequestState request)
{
    if (!std::exchange(_exitingDialog, true)) _data.callback(request);
}

void DefeatDialog::ImproveBy(const char* screen)
{
    if (!Route::LetsIn(screen, Route::Elsewhere) || _exitingDialog) return;
    Leave(RequestState::Custom);
    The<BattleReturn>().GoToHome(std::make_shared<NavigationInstruction>(screen)).Forget();
}
} // namespace battle
