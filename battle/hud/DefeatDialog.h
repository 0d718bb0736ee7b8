#pragma once
// The dialog after a defeat ("ui-screen-defeat"), or after the player has given up ("ui-screen-retry"): a tip, the
// refunded energy, and buttons to try again or to become stronger first. When its opening animation has ended, a tap
// makes the buttons usable.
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

    static Task<> Show(InitData data); // ends once the dialog is shown

    Task<> OnBeginScreen(Any userData) override;
    void ScreenDidAppear(bool isFirstAppearance) override;
    Task<bool> OnBackButtonClicked() override { return DoneTask(true); }
    void OnPointerDown(engine::PointerEvent& event) override;

    std::string TutorialScreen() const override { return GetScreenConst(); }
    ForceEndTutorialStyles TutorialStyle() const override { return ForceEndTutorialStyles::Combat; }

    // Called by templates whose opening animation is a timeline.
    void OnTimelineReady() {}
    void OnTimelineFinished();

  private:
    // --- its content
    void ShowRefund();
    void ShowLevel();
    void ShowRecommendation();
    Task<> ShowElement();

    // --- from the opening animation to the buttons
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
    std::string _recommendedLvlString; // id of the text for the recommended level
    std::vector<Ref<engine::SceneObject>> _recommendationFailed, _recommendationMet;
    Ref<engine::Image> _elementIcon, _difficultyBackground;
    Ref<engine::SceneObject> _tapArea; // covers the buttons until they can be used
    Ref<engine::SceneObject> _refundRoot, _refundEnergyIcon, _refundEquipEnergyIcon, _firstTryMarker;
    Ref<engine::Animator> _refundAnimator; // plays "RefundAway"
    Ref<engine::Animator> _animator;       // plays "DefeatAnim" or "RetryAnim"

    InitData _data;
    bool _refundPopupShowing = true; // the next tap dismisses it
    bool _defeatAnimDone = false, _refundAnimDone = false, _defeatTimelineDone = true;
    bool _exitingDialog = false;
};
} // namespace battle
