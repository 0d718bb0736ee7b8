#pragma once
// Addresses of the effects that aren't specific to a hero or enemy. They come from the asset
// "common-vfx.SO_CommonVfxLibrary.json".
//
//     vfx->Spawn(CommonVfx().GetDeathVfx(UnitDeathSizes::Large), target);      // empty if there is none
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

// Lets the GameDataService provide this library like a family of game data.
const data::Family& FamilyOf(const SO_CommonVfxLibrary*);

// Its addresses are empty until it is loaded.
const SO_CommonVfxLibrary& CommonVfx();
} // namespace battle
