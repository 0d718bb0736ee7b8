#pragma once
// What is seen when somebody is hit, healed, stunned or gets through: sparks, a flash, numbers. All of it comes from the
// battle's events by itself; bars over units hear of the hits here.
//
//     OnHitVfx::RegisterListener<&UnitOverheadUI::OnHit>(this);
#include "KeltoRules/Handles.h"
#include "ZorvikCore/Event.h"
#include "engine/motion/Curve.h"

namespace battle
{
// One look of a hit; a record among the assets.
struct HitVfxColorProfile
{
    RECORD(HitVfxColorProfile)
    int EffectPriority = 0;      // a lesser one doesn't replace one that has just begun
    engine::Curve StrengthCurve; // of the flash, by seconds
    float FresnelMaxStrength = 0;
    Color FresnelOuterColor;
    Color HPBarMemoryColor; // of what the hit took off the bar
    float HPBarMemoryDuration = 0.15f;
    bool FlashHPBarRim = false;
    std::string ImpactVfx;
};

struct OnHitVfx : Event<OnHitVfx, sim::EntityHandle, const HitVfxColorProfile&>
{
};
} // namespace battle
