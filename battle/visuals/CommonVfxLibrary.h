#pragma once
// The effects that belong to no hero or enemy: addresses in an asset, "common-vfx.SO_CommonVfxLibrary.json".
//
//     vfx->Spawn(CommonVfx().GetDeathVfx(UnitDeathSizes::Large), target);      // empty where there is none
#include "KeltoGameDataTypes/Enums.h"
#include "battle/visuals/HitVfxDispatcher.h"
#include "engine/assets/Assets.h"

namespace data
{
struct Family;
}

namespace battle
{
enum class UnitDeathSizes : std::int32_t
{
    Small,
    Medium,
    Large
};

struct SO_CommonVfxLibrary : engine::Asset
{
    RECORD(SO_CommonVfxLibrary)

    std::string NatureTrailVfxGround, NatureTrailVfxAir, WaterTrailVfxGround, WaterTrailVfxAir, FireTrailVfxGround,
        FireTrailVfxAir, DarkTrailVfxGround, DarkTrailVfxAir, LightTrailVfxGround, LightTrailVfxAir;

    HitVfxColorProfile CreepNeutralHitProfile, CreepStrongHitProfile, HeroNeutralHitProfile, HeroStrongHitProfile;

    // For deployment points, which fly to their counter.
    float CurrencyProjectileDelay = 0.5f; // seconds
    float ProjectileDuration = 0.4f;
    std::string DeploymentCurrencyPopupVfx, DeploymentCurrencyProjectile;

    std::string SmallDeathVfx, MediumDeathVfx, LargeDeathVfx;
    std::string InvisibilityVfx;
    std::string SpawnVfxNature, SpawnVfxFire, SpawnVfxWater, SpawnVfxDark, SpawnVfxLight;
    std::string AbilityBufferedVfx, AbilityTellVfx;
    std::string SelectionCircleStart, SelectionCircleLoop, SelectionCircleEnd;

    const std::string& GetDeathVfx(UnitDeathSizes size) const;
    const std::string& GetSpawnVfx(data::ElementSystemTypes element) const;
    const HitVfxColorProfile& GetHitProfile(bool isHero, bool isStrong) const;
    const std::string& GetPathVisualTemplate(bool isAir, data::ElementSystemTypes element) const;
    std::vector<std::string> GetCommonAssets() const; // to be loaded before each battle
};

// Handed out by the GameDataService like the data sets.
const data::Family& FamilyOf(const SO_CommonVfxLibrary*);

// All of it is empty before it is loaded.
const SO_CommonVfxLibrary& CommonVfx();
} // namespace battle
