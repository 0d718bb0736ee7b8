#include "battle/visuals/AnimationStates.h"
#include "battle/visuals/UnitGameplayView.h"
#include "engine/motion/Curve.h"

namespace battle
{
// Changes the speed of a unit's animation during a state of its animator, as one of the state's behaviours:
// { "type": "PlaySpeedAnimationStateData", "TimeCurve": "0 2, 0.5 1" }
class PlaySpeedAnimationStateData : public FigureStateBehaviour
{
    REFLECTED(PlaySpeedAnimationStateData)
  public:
    void OnEnter(engine::Animator& animator) override { FindView(animator); }
    void OnStep(engine::Animator& animator, float normalizedTime) override;
    void OnExit(engine::Animator&) override { SetFactor(1); }
    void OnDisabled(engine::Animator& animator) override { OnExit(animator); } // disabling doesn't exit a state

  private:
    void SetFactor(float factor);

    engine::Curve TimeCurve;
};

REFLECT(PlaySpeedAnimationStateData, engine::StateBehaviour, Field(TimeCurve))

void PlaySpeedAnimationStateData::OnStep(engine::Animator&, float normalizedTime)
{
    SetFactor(TimeCurve.At(normalizedTime));
}

void PlaySpeedAnimationStateData::SetFactor(float factor)
{
    if (auto* unit = dynamic_cast<UnitGameplayView*>(_entity.Get())) unit->SetAnimMorphSpeed(factor);
}
} // namespace battle
