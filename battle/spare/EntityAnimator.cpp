#include "battle/spare/EntityAnimator.h"
#include <algorithm>

namespace battle
{
using engine::NameHash;

REFLECT(EntityAnimator, engine::Component, Field(AutoBlendDuration), Field(DeathSize), Field(DeathVfxDelay),
        Field(DisableOnDeath), Field(_fades), Field(_embeddedVfx))

void EntityAnimator::OnCreated()
{
    _animator = Host()->Get<engine::Animator>();
    _bones.Init(*Host());
    _matController.Init(*Host(), _fades);
}

bool EntityAnimator::HasState(NameHash state) const
{
    return _animator && _animator->HasState(state, 0);
}

void EntityAnimator::PlayAnimation(NameHash state, float blendIn)
{
    if (HasState(state)) _animator->CrossFade(state, blendIn, 0);
}

int EntityAnimator::TryPlayAnimation(std::initializer_list<NameHash> states)
{
    const auto found = std::ranges::find_if(states, [this](NameHash state) { return HasState(state); });
    if (found == states.end()) return -1;
    PlayAnimation(*found, 0);
    return static_cast<int>(found - states.begin());
}

void EntityAnimator::PlayLevelUpAnim()
{
    TryPlayAnimation({"hvlevelupascension1a", "attack"});
}

static void SetAllActive(const std::vector<Ref<engine::SceneObject>>& objects, bool areActive)
{
    for (const auto& object : objects)
        if (object) object->SetActive(areActive);
}

void EntityAnimator::PlayDeathSequence()
{
    PlayAnimation("death", 0.2f);
    _matController.PlayDeath();
    SetAllActive(DisableOnDeath, false);
}

void EntityAnimator::Reset()
{
    PlayAnimation("battle_idle", AutoBlendDuration);
    SetAllActive(DisableOnDeath, true);
}

NameHash EntityAnimator::GetActiveState() const
{
    return _animator ? _animator->CurrentState() : NameHash();
}

NameHash EntityAnimator::GetSpecialActionPrepHash(bool isBuffered, bool isCrit, NameHash prep, NameHash execute,
                                                  NameHash crit) const
{
    if (isBuffered) return prep;
    return isCrit && HasState(crit) ? crit : execute;
}

void EntityAnimator::SetTrigger(NameHash trigger)
{
    if (_animator) _animator->SetTrigger(trigger);
}

void EntityAnimator::SetBool(NameHash flag, bool isOn)
{
    if (_animator) _animator->SetFlag(flag, isOn);
}

void EntityAnimator::SetAnimMorphSpeed(float factor)
{
    if (_animator) _animator->SetSpeed(std::clamp(factor, 0.0f, 1.0f));
}
} // namespace battle
