#include "battle/hud/HeroContextAbilityActivator.h"
#include "KeltoRules/SkillData.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/above/Contingencies.h"
#include "battle/hud/RunningBattle.h"
#include "services/GameDefs.h"
#include "toolkit/AppLoopEvents.h"

namespace battle
{
using namespace TutorialEvents::Contingency;

constexpr float longestWaitForResponse = 1, longestWaitForCamera = 2.5f; // seconds

HeroContextAbilityActivator::~HeroContextAbilityActivator() = default;

void HeroContextAbilityActivator::Bind(HeroGameplayView* hero, GadgetView* gadget)
{
    if (IsBusy()) return;
    _heroView = hero;
    _gadgetView = gadget;
}

const IEntityView* HeroContextAbilityActivator::Unit() const
{
    if (const HeroGameplayView* hero = _heroView.Get()) return hero;
    return _gadgetView.Get();
}

bool HeroContextAbilityActivator::ReadyForExecute() const
{
    if (const HeroGameplayView* hero = _heroView.Get())
        return hero->State().AbilState == sim::HeroAbilState::Activateable;
    const GadgetView* gadget = _gadgetView.Get();
    const PlayerView* player = Battle::LocalPlayer();
    return gadget && player && gadget->ActionCooldownProgressPercent() >= 1 &&
           player->DeploymentCurrency() >= gadget->CpCost();
}

bool HeroContextAbilityActivator::InCancelableState() const
{
    return _heroView && _heroView->State().AbilState == sim::HeroAbilState::Cancelable;
}

void HeroContextAbilityActivator::TryExecuteOrCancelIfQueued(Delegate<void()> onButtonAnimation,
                                                             Delegate<void()> onComplete)
{
    if (IsBusy() || !Unit()) return;
    _onButtonAnimation = std::move(onButtonAnimation);
    _onComplete = std::move(onComplete);
    _response.reset();
    if (InCancelableState())
    {
        if (auto* commands = Battle::Commands()) commands->CancelHeroAbil(_heroView->State().Progress.HeroUniqueId);
        CompleteTimeline();
    }
    else if (ReadyForExecute())
        SwitchState(State::UiButtonAnim);
    else if (_heroView)
        UnreadyAbilityTapped::Fire(_heroView->State().Progress.Id.Str());
}

void HeroContextAbilityActivator::SwitchState(State state)
{
    _state = state;
    _stateTime = 0;
    switch (state)
    {
    case State::UiButtonAnim:
        AppLoopEvents::OnUpdate::RegisterListener<&HeroContextAbilityActivator::OnUpdate>(this);
        _onButtonAnimation();
        break;
    case State::AwaitingInputResponse:
        // Listens to the camera first: its decision may come in the same frame as the response, and before it.
        ClientActionCamEvent::RegisterListener<&HeroContextAbilityActivator::OnActionCam>(this);
        SendInput();
        break;
    case State::AwaitingCamDecision:
    case State::AbilTargetingResolved:
    case State::Inactive: break;
    }
}

void HeroContextAbilityActivator::OnUpdate()
{
    if (!ServicesManager::Has<GameController>() || Battle::IsPaused()) return; // the screen outlives the battle
    if (!Unit()) return CompleteTimeline();                                    // the unit has left the battle
    _stateTime += static_cast<float>(MainLoop::FrameTime());
    switch (_state)
    {
    case State::UiButtonAnim:
        if (_stateTime * 1000 > static_cast<float>(SO_GameDefs::Current().CONTEXT_MENU_HIDE_DELAY_MS))
            SwitchState(State::AwaitingInputResponse);
        break;
    case State::AwaitingInputResponse:
        if (_response == true && MayBeShownByCamera())
            SwitchState(State::AwaitingCamDecision);
        else if (_response || _stateTime > longestWaitForResponse)
            CompleteTimeline();
        break;
    case State::AwaitingCamDecision:
        if (_stateTime > longestWaitForCamera) CompleteTimeline();
        break;
    case State::AbilTargetingResolved:
        // No event reports the end of an ability, so this waits until the camera no longer shows it.
        if (!Battle::InActionCamState()) CompleteTimeline();
        break;
    case State::Inactive: break;
    }
}

// --- the simulation's answer

void HeroContextAbilityActivator::SendInput()
{
    auto* commands = Battle::Commands();
    if (!commands) return;
    const auto reply = ClientInputBuffer::Reply::To<&HeroContextAbilityActivator::OnInputResponse>(this);
    if (HeroGameplayView* hero = _heroView.Get())
    {
        _requestId = commands->UseHeroAbil(hero->State().Progress.HeroUniqueId, reply);
        FullyDecay::Fire(ContingencyType::AbilityNeglect);
        ClientHeroAbilityButtonPressed::Fire(*hero);
    }
    else if (const GadgetView* gadget = _gadgetView.Get(); gadget && gadget->GetTile())
        _requestId = commands->ActivateGadget(gadget->GetTile()->GetCoord(), reply);
}

void HeroContextAbilityActivator::OnInputResponse(std::uint32_t requestId, bool success)
{
    if (requestId == _requestId) _response = success;
}

// --- the camera's decision

bool HeroContextAbilityActivator::MayBeShownByCamera() const
{
    const HeroGameplayView* hero = _heroView.Get();
    const sim::ActionData* ability = hero ? hero->State().AbilData : nullptr;
    return ability && !ability->IsAutocast && Battle::Game().AllowActionCams();
}

void HeroContextAbilityActivator::OnActionCam(const frames::ActionCamEventDataT& data)
{
    if (data.ActionSlotId != frames::ActionSlotId::CoreAbility || !_heroView ||
        data.SourceEntityHandle != _heroView->EntityHandle())
        return;
    if (data.ShouldTrigger)
        SwitchState(State::AbilTargetingResolved);
    else
        CompleteTimeline();
}

void HeroContextAbilityActivator::CompleteTimeline()
{
    AppLoopEvents::OnUpdate::UnregisterListener<&HeroContextAbilityActivator::OnUpdate>(this);
    ClientActionCamEvent::UnregisterListener<&HeroContextAbilityActivator::OnActionCam>(this);
    _state = State::Inactive;
    const Delegate<void()> onComplete = std::exchange(_onComplete, {}); // the callback may bind another unit
    onComplete();
}
} // namespace battle
