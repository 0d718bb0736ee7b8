#pragma once
// Uses the ability of a hero or gadget. Its states lead from the tap on the button to the camera's decision whether to
// show the ability:
//
//     Inactive -> UiButtonAnim -> AwaitingInputResponse -> AwaitingCamDecision -> AbilTargetingResolved -> Inactive
//
// A second tap cancels an ability that the hero hasn't begun yet.
#include "ZorvikCore/Delegate.h"
#include "battle/client/ClientSimEvents.h"
#include "battle/visuals/HeroGameplayView.h"
#include "battle/visuals/TileObjectViews.h"

namespace battle
{
class HeroContextAbilityActivator : public Object
{
  public:
    ~HeroContextAbilityActivator() override;

    // Ignored while the ability of another unit is pending.
    void SetupForHero(HeroGameplayView& hero) { Bind(&hero, nullptr); }
    void SetupForGadget(GadgetView& gadget) { Bind(nullptr, &gadget); }

    bool IsBusy() const { return _state != State::Inactive; }
    bool ReadyForExecute() const;
    bool InCancelableState() const;

    void TryExecuteOrCancelIfQueued(Delegate<void()> onButtonAnimation, Delegate<void()> onComplete);

  private:
    enum class State
    {
        Inactive,
        UiButtonAnim,
        AwaitingInputResponse,
        AwaitingCamDecision,
        AbilTargetingResolved
    };

    void Bind(HeroGameplayView* hero, GadgetView* gadget);
    const IEntityView* Unit() const; // the hero or gadget that was set up
    void SwitchState(State state);
    void OnUpdate();
    void SendInput();
    void OnInputResponse(std::uint32_t requestId, bool success);
    bool MayBeShownByCamera() const;
    void OnActionCam(const frames::ActionCamEventDataT& data);
    void CompleteTimeline();

    State _state = State::Inactive;
    float _stateTime = 0;
    Ref<HeroGameplayView> _heroView;
    Ref<GadgetView> _gadgetView;
    Delegate<void()> _onButtonAnimation, _onComplete;
    std::uint32_t _requestId = 0;
    std::optional<bool> _response; // the simulation's answer to this request
};
} // namespace battle
