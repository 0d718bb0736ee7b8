#pragma once
// Shows that a unit is hit, healed, stunned or gets through, with sparks, a flash and numbers. It listens to the
// battle's events by itself, and notifies the bars over units:
//
//     OnHitVfx::RegisterListener<&UnitHUDService::OnHit>(this);
#include "KeltoRules/Handles.h"
#include "SimUpdateDataTypes/records_generated.h"
#include "ZorvikCore/Event.h"
#include "ZorvikCore/Reflect.h"
#include "engine/motion/Curve.h"
#include <unordered_map>

namespace battle
{
class IEntityView;
class UnitGameplayView;

// The look of a hit, stored in the CommonVfxLibrary.
struct HitVfxColorProfile
{
    RECORD(HitVfxColorProfile)
    int EffectPriority = 0;      // a hit of lower priority doesn't replace a flash that has just begun
    engine::Curve StrengthCurve; // of the flash, by seconds
    float FresnelMaxStrength = 0;
    Color FresnelOuterColor;
    Color HPBarMemoryColor; // colour of the part that the hit took off the bar
    float HPBarMemoryDuration = 0.15f;
    bool FlashHPBarRim = false;
    float PushBack = 0; // how far the figure recoils
    std::string ImpactVfx;
};

struct OnHitVfx : Event<OnHitVfx, sim::EntityHandle, const HitVfxColorProfile&>
{
};

// Made by the VfxService.
class HitVfxDispatcher : public Service
{
  public:
    HitVfxDispatcher();

  private:
    struct HitVfxData
    {
        double LastProcessedHitTimestamp = 0; // in real time
        int EffectPriority = 0;
    };

    void CheckForHitVfx(const frames::UnitDamagedEventDataT& damage);
    void PlayHitVfx(UnitGameplayView& unit, const HitVfxColorProfile& profile, Vec3 direction);
    static void PlayDamageText(const IEntityView* source, const UnitGameplayView& target,
                               const frames::UnitDamagedEventDataT& damage);
    void ShowHealText(const frames::UnitHealedEventDataT& healing);
    void ShowEvasionText(const frames::UnitEvadeEventDataT& evasion);
    void CheckForManaBurnVfx(const frames::ActionManaBurnEventDataT& burn);
    void CheckForManaGainVfx(const frames::ActionManaGainSpecialEventDataT& gain);
    void HandleBuffer(const frames::ActionBufferedEventDataT& buffered);
    void HandleStun(const frames::UnitStunnedEventDataT& stun);
    void OnPlayerDamage(const frames::PlayerDamageEventDataT& damage);

    std::unordered_map<sim::EntityHandle, HitVfxData> _lastHitEventInfo;
};
} // namespace battle
