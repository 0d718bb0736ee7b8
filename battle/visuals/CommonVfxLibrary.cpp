#include "battle/visuals/CommonVfxLibrary.h"
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "toolkit/ResourceCache.h"
#include "toolkit/StartupManager.h"

namespace battle
{
REFLECT(HitVfxColorProfile, void, Field(EffectPriority), Field(StrengthCurve), Field(FresnelMaxStrength),
        Field(FresnelOuterColor), Field(HPBarMemoryColor), Field(HPBarMemoryDuration), Field(FlashHPBarRim),
        Field(PushBack), Field(ImpactVfx))
REFLECT(SO_CommonVfxLibrary, void, Field(NatureTrailVfxGround), Field(NatureTrailVfxAir), Field(WaterTrailVfxGround),
        Field(WaterTrailVfxAir), Field(FireTrailVfxGround), Field(FireTrailVfxAir), Field(DarkTrailVfxGround),
        Field(DarkTrailVfxAir), Field(LightTrailVfxGround), Field(LightTrailVfxAir), Field(CreepNeutralHitProfile),
        Field(CreepStrongHitProfile), Field(HeroNeutralHitProfile), Field(HeroStrongHitProfile),
        Field(CurrencyProjectileDelay), Field(ProjectileDuration), Field(DeploymentCurrencyPopupVfx),
        Field(DeploymentCurrencyProjectile), Field(SmallDeathVfx), Field(MediumDeathVfx), Field(LargeDeathVfx),
        Field(InvisibilityVfx), Field(SpawnVfxNature), Field(SpawnVfxFire), Field(SpawnVfxWater), Field(SpawnVfxDark),
        Field(SpawnVfxLight), Field(AbilityBufferedVfx), Field(AbilityTellVfx), Field(SelectionCircleStart),
        Field(SelectionCircleLoop), Field(SelectionCircleEnd))

static const std::string none;

const std::string& SO_CommonVfxLibrary::GetDeathVfx(UnitDeathSizes size) const
{
    return size == UnitDeathSizes::Large    ? LargeDeathVfx
           : size == UnitDeathSizes::Medium ? MediumDeathVfx
                                            : SmallDeathVfx;
}

const std::string& SO_CommonVfxLibrary::GetSpawnVfx(data::ElementSystemTypes element) const
{
    switch (element)
    {
    case data::ElementSystemTypes::Fire: return SpawnVfxFire;
    case data::ElementSystemTypes::Nature: return SpawnVfxNature;
    case data::ElementSystemTypes::Water: return SpawnVfxWater;
    case data::ElementSystemTypes::Light: return SpawnVfxLight;
    case data::ElementSystemTypes::Dark: return SpawnVfxDark;
    default: return none;
    }
}

const std::string& SO_CommonVfxLibrary::GetPathVisualTemplate(bool isAir, data::ElementSystemTypes element) const
{
    switch (element)
    {
    case data::ElementSystemTypes::Fire: return isAir ? FireTrailVfxAir : FireTrailVfxGround;
    case data::ElementSystemTypes::Nature: return isAir ? NatureTrailVfxAir : NatureTrailVfxGround;
    case data::ElementSystemTypes::Water: return isAir ? WaterTrailVfxAir : WaterTrailVfxGround;
    case data::ElementSystemTypes::Light: return isAir ? LightTrailVfxAir : LightTrailVfxGround;
    case data::ElementSystemTypes::Dark: return isAir ? DarkTrailVfxAir : DarkTrailVfxGround;
    default: return none;
    }
}

const HitVfxColorProfile& SO_CommonVfxLibrary::GetHitProfile(bool isHero, bool isStrong) const
{
    if (isHero) return isStrong ? HeroStrongHitProfile : HeroNeutralHitProfile;
    return isStrong ? CreepStrongHitProfile : CreepNeutralHitProfile;
}

std::vector<std::string> SO_CommonVfxLibrary::GetCommonAssets() const
{
    std::vector<std::string> assets = {DeploymentCurrencyPopupVfx,
                                       DeploymentCurrencyProjectile,
                                       AbilityBufferedVfx,
                                       SpawnVfxNature,
                                       SpawnVfxWater,
                                       SpawnVfxFire,
                                       SpawnVfxDark,
                                       SpawnVfxLight,
                                       SelectionCircleStart,
                                       SelectionCircleLoop,
                                       SelectionCircleEnd};
    std::erase(assets, "");
    return assets;
}

// --- loading

const data::Family& FamilyOf(const SO_CommonVfxLibrary*)
{
    static const data::Family family{"CommonVfxLibrary", nullptr}; // an asset, not a file of rows
    return family;
}

const SO_CommonVfxLibrary& CommonVfx()
{
    static const SO_CommonVfxLibrary nothing;
    const auto* library = The<GameDataService>().GetResource<SO_CommonVfxLibrary>(false);
    return library ? *library : nothing;
}

static const bool registered = engine::Assets::RegisterRecord<SO_CommonVfxLibrary>();

static Task<TaskResult> LoadLibrary()
{
    auto asset = The<ResourceCache>().LoadAssetToGroup<SO_CommonVfxLibrary>("common-vfx", "game_data");
    const bool isLoaded = co_await The<GameDataService>().LoadSOResource<SO_CommonVfxLibrary>(std::move(asset));
    co_return isLoaded ? TaskResult::Success() : TaskResult::Failure("CommonVfxLibrary", TaskResult::criticalAsset);
}

static const StartStep step{"CommonVfxLibrary", &LoadLibrary, {.after = {"GameData"}}};
} // namespace battle
