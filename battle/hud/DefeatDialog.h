#pragma once
// The level was lost ("ui-screen-defeat"), or the player gave up ("ui-screen-retry"): a tip, the energy that comes back,
// and ways to try again or to become stronger first. One tap after its entry shows the buttons.
#include "battle/above/IBattleScreens.h"
#include "engine/ui/Pointers.h"
#include "services/above/ITutorialLoader.h"
#include "toolkit/screens/ScreenController.h"

class CurrencyWidget;
class ThemedZorvikTextButton;
class ZorvikText;

namespace engine
{
class Animator;
class Image;
} // namespace engine

namespace battle
{
class DefeatDialog : public ScreenDialogController, public ITutorialLoader, public engine::IPointerDown
{
    REFLECTED(DefeatDialog)
  public:
    using InitData = DefeatData;
    using RequestState = InitData::RequestState;

    static Task<> Show(InitData data); // ends when the dialog is there

    Task<> OnBeginScreen(Any userData) override;
    void ScreenDidAppear(bool isFirstAppearance) override;
    Task<bool> OnBackButtonClicked() override { return DoneTask(true); }
    void OnPointerDown(engine::PointerEvent& event) override;

    std::string TutorialScreen() const override { return GetScreenConst(); }
    ForceEndTutorialStyles TutorialStyle() const override { return ForceEndTutorialStyles::Combat; }

    // For templates whose entry is a timeline.
    void OnTimelineReady() {}
    void OnTimelineFinished();

  private:
    // --- what it tells
    void ShowRefund();
    void ShowLevel();
    void ShowRecommendation();
    Task<> ShowElement();

    // --- the way to its buttons
    Task<> PlayAnim();
    Task<> HideRefund();
    void CheckAnimsDone();

    void SetUpButtons();
    void SetButtonsInteractable(bool isInteractable);
    void Leave(RequestState request);
    void RestartPressed() { Leave(RequestState::Restart); }
    void HomePressed() { Leave(RequestState::Home); }
    void MapPressed() { Leave(RequestState::Map); }
    void TeamSelectPressed() { Leave(RequestState::TeamSelect); }
    void ImproveBy(const char* screen);
    void LevelUpPressed() { ImproveBy("ui-screen-barracks"); }
    void QuestsPressed() { ImproveBy("ui-screen-objectives"); }
    void SummonPressed() { ImproveBy("ui-screen-summon"); }
    void OnNotEnoughCurrency() { _exitingDialog = false; }

    Ref<ZorvikButton> _homeButton, _mapButton, _teamSelectButton, _questsButton, _levelUpButton, _summonButton;
    Ref<ThemedZorvikTextButton> _restartButton;
    Ref<CurrencyWidget> _currencyWidget;
    Ref<ZorvikText> _recommendedLvlText, _tipText, _levelNameText, _difficultyText, _refundText;
    std::string _recommendedLvlString; // a text's id
    std::vector<Ref<engine::SceneObject>> _recommendationFailed, _recommendationMet;
    Ref<engine::Image> _elementIcon, _difficultyBackground;
    Ref<engine::SceneObject> _tapArea; // over the buttons, as long as they do nothing
    Ref<engine::SceneObject> _refundRoot, _refundEnergyIcon, _refundEquipEnergyIcon, _firstTryMarker;
    Ref<engine::Animator> _refundAnimator; // "RefundAway"
    Ref<engine::Animator> _animator;       // "DefeatAnim" and "RetryAnim"

    InitData _data;
    bool _refundPopupShowing = true; // the next tap dismisses it
    bool _defeatAnimDone = false, _refundAnimDone = false, _defeatTimelineDone = true;
    bool _exitingDialog = false;
};
} // namespace battle
