#include "battle/client/UpdateState.h"
#include "KeltoRules/GridRanges.h"
#include "SimUpdateDataTypes/EnumConversion.h"
#include "SimUpdateDataTypes/Quantization.h"
#include "ZorvikCore/Logger.h"

namespace battle
{
using namespace frames;

// Stores a number of a frame, where -1 means that it hasn't changed.
static void Update(std::int32_t& value, std::int32_t changed)
{
    if (changed != -1) value = changed;
}

static void Update(float& value, float changed)
{
    if (std::abs(changed + 1) >= std::numeric_limits<float>::epsilon()) value = changed;
}

template <class Record>
static void Remove(Items<Record>& records, Record& gone)
{
    std::rotate(&gone, &gone + 1, records.end());
    records.resize(records.size() - 1);
}

template <class Unit>
using UnitFinder = RecordFinder<Unit, sim::EntityHandle>;

// --- as the player sees it

static void Mirror(SimUpdateFrameT& frame, CoordinateMirror mirror)
{
    for (auto& damaged : frame.UnitDamagedEventDataItems)
        damaged.DamageImpactDirection = mirror.Reflect(damaged.DamageImpactDirection);
    for (auto& effect : frame.VfxStartDataItems)
    {
        effect.TransformInfo.Pos = mirror.Reflect(effect.TransformInfo.Pos);
        effect.TransformInfo.Rot = mirror.Reflect(effect.TransformInfo.Rot);
        if (auto& binding = effect.EntityBinding)
        {
            binding->PosOffset = mirror.Reflect(binding->PosOffset);
            binding->OrientationForwardDir = mirror.Reflect(binding->OrientationForwardDir);
        }
    }
    for (auto& hero : frame.HeroSpawnInitDataItems)
    {
        hero.TileXCoord = mirror.ReflectTileXCoord(hero.TileXCoord);
        hero.SpawnFacing = Convert(mirror.ReflectFacing(Convert(hero.SpawnFacing)));
    }
    for (auto& enemy : frame.EnemySpawnInitDataItems) enemy.InitialPos = mirror.Reflect(enemy.InitialPos);
    for (auto& rune : frame.RuneSpawnInitDataItems) rune.TileXCoord = mirror.ReflectTileXCoord(rune.TileXCoord);
    for (auto& gadget : frame.GadgetSpawnInitDataItems) gadget.TileXCoord = mirror.ReflectTileXCoord(gadget.TileXCoord);
    for (auto& points : frame.CurrencyProjectileEventDataItems) points.SourcePos = mirror.Reflect(points.SourcePos);
}

// Removes heroes with an undefined facing, which a server may send.
static void DropUnknownFacings(SimUpdateFrameT& frame)
{
    auto& heroes = frame.HeroSpawnInitDataItems;
    for (std::size_t i = heroes.size(); i-- > 0;)
        if (!IsDefined<FbFacing>(static_cast<int>(heroes[i].SpawnFacing)))
        {
            Logger::Error("A hero with an unknown facing made it to client buffer", Owner::Tag10,
                          {{"hero", heroes[i].HeroUniqueId.ToText()}});
            Remove(heroes, heroes[i]);
        }
}

// --- which units there are

static void AddHeroes(Items<ClientDeployedHeroStateT>& heroes, const SimUpdateFrameT& frame, const MapOfPlayer& view)
{
    for (const auto& spawned : frame.HeroSpawnInitDataItems)
    {
        ClientDeployedHeroStateT& hero = heroes.Add();
        hero.EntityHandle = spawned.EntityHandle;
        if (view.map) hero.State.Pos = view.map->ComputeTileWorldPos({spawned.TileXCoord, spawned.TileYCoord});
        const Vec2 direction = sim::GridMath::GetFacingXZDirection(Convert(spawned.SpawnFacing));
        hero.State.Rot = Quat::LookRotation({direction.x, 0, direction.y});
    }
}

static void AddEnemies(Items<ClientEnemyStateT>& enemies, const SimUpdateFrameT& frame)
{
    for (const auto& spawned : frame.EnemySpawnInitDataItems)
    {
        if (!spawned.EntityHandle.IsValid())
        {
            Logger::Error("An enemy with an invalid entity id made it to client buffer", Owner::Tag10,
                          {{"unit_id", spawned.UnitId}});
            continue;
        }
        if (UnitFinder<ClientEnemyStateT>(enemies, &ClientEnemyStateT::EntityHandle).Find(spawned.EntityHandle))
        {
            Logger::Error(
                "A duplicate enemy init state made it to client buffer", Owner::Tag10,
                {{"unit_id", spawned.UnitId}, {"entity_handle", std::to_string(spawned.EntityHandle.GetId())}});
            continue;
        }
        ClientEnemyStateT& enemy = enemies.Add();
        enemy.EntityHandle = spawned.EntityHandle;
        enemy.State.Pos = spawned.InitialPos;
    }
}

template <class Unit>
static void RemoveMissingUnits(Items<Unit>& units, const SimUpdateFrameT& frame)
{
    for (const auto& left : frame.UnitLeftPlayEventDataItems)
        if (Unit* unit = UnitFinder<Unit>(units, &Unit::EntityHandle).Find(left.EntityHandle)) Remove(units, *unit);
}

// --- their states

// Returns whether the value is defined. An undefined one is logged, and the state stays as it was.
template <class Enum>
static bool IsKnown(Enum value)
{
    const bool isKnown = IsDefined<Enum>(static_cast<int>(value));
    if (!isKnown)
        Logger::Error("An unknown state made it to client buffer", Owner::Tag10,
                      {{"value", std::to_string(static_cast<int>(value))}});
    return isKnown;
}

static bool IsKnown(const UnitViewActivityDataT& activity)
{
    return IsKnown(activity.ActivityState) && IsKnown(activity.ActionSlot) && IsKnown(activity.ActionPhase);
}

template <class Unit>
static void UpdateUnits(Items<Unit>& units, const SimUpdateFrameT& frame, CoordinateMirror mirror)
{
    if (units.empty()) return;
    UnitFinder<Unit> finder(units, &Unit::EntityHandle);
    for (const auto& moved : frame.UnitPositionChangedEventDataItems)
        if (Unit* unit = finder.Find(moved.EntityHandle))
        {
            const Vec2 xz = UnquantizeXzPos(moved.X, moved.Z);
            unit->State.Pos = mirror.Reflect(::Vec3{xz.x, unit->State.Pos.y, xz.y});
        }
    for (const auto& turned : frame.UnitRotationChangedEventDataItems)
        if (Unit* unit = finder.Find(turned.EntityHandle))
            unit->State.Rot = mirror.Reflect(Quat::LookRotation(UnquantizeHeadingToYAxisRot(turned.RotY)));
    for (const auto& changed : frame.UnitActivityStateChangedEventDataItems)
        if (Unit* unit = finder.Find(changed.EntityHandle); unit && IsKnown(changed.ActivityState))
            unit->State.ActivityData = changed.ActivityState;
    for (const auto& changed : frame.UnitStatsChangedEventDataItems)
        if (Unit* unit = finder.Find(changed.EntityHandle))
        {
            Update(unit->State.UnitStats.CurHp, changed.UnitStats.CurHp);
            Update(unit->State.UnitStats.MaxHp, changed.UnitStats.MaxHp);
        }
}

static void Update(HeroOnlyStatsT& stats, const HeroOnlyStatsT& changed)
{
    Update(stats.BoostLevel, changed.BoostLevel);
    Update(stats.CurMp, changed.CurMp);
    Update(stats.MaxMp, changed.MaxMp);
    Update(stats.CurAtk, changed.CurAtk);
    Update(stats.SellValue, changed.SellValue);
    Update(stats.TimerPercent, changed.TimerPercent);
    Update(stats.VisibleChargeCount, changed.VisibleChargeCount);
    Update(stats.ChargeSlot, changed.ChargeSlot);
    Update(stats.MaxChargeCount, changed.MaxChargeCount);
}

static void UpdateHeroes(Items<ClientDeployedHeroStateT>& heroes, const SimUpdateFrameT& frame)
{
    UnitFinder<ClientDeployedHeroStateT> finder(heroes, &ClientDeployedHeroStateT::EntityHandle);
    const auto find = [&finder](sim::EntityHandle handle) {
        auto* hero = finder.Find(handle);
        if (!hero) Logger::Error("Failed to find Deployed hero lookup in ProcessDeployedHeroes", Owner::Tag10);
        return hero;
    };
    for (const auto& changed : frame.HeroStatsChangedEventDataItems)
        if (auto* hero = find(changed.EntityHandle)) Update(hero->HeroStats, changed.HeroStats);
    for (const auto& changed : frame.HeroAbilStateChangedEventDataItems)
        if (auto* hero = find(changed.EntityHandle); hero && IsKnown(changed.State.AbilState))
            hero->AbilState = changed.State;
}

static void UpdateUndeployedHeroes(Items<ClientUndeployedHeroStateT>& heroes, const SimUpdateFrameT& frame)
{
    RecordFinder finder(heroes, &ClientUndeployedHeroStateT::HeroUniqueId);
    for (const auto& changed : frame.UndeployedHeroStateChangedEventDataItems)
    {
        ClientUndeployedHeroStateT* hero = finder.Find(changed.HeroUniqueId);
        if (!hero)
        {
            hero = &heroes.Add();
            hero->HeroUniqueId = changed.HeroUniqueId;
        }
        Update(hero->Cost, changed.State.Cost);
        Update(hero->CdPercent, changed.State.CooldownPercent);
        Update(hero->CdSeconds, changed.State.CooldownSeconds);
    }
}

static void UpdatePlayers(Items<PlayerFrameStateT>& players, const SimUpdateFrameT& frame)
{
    for (const auto& changed : frame.PlayerFrameStateItems)
    {
        PlayerFrameStateT* player = RecordFinder(players, &PlayerFrameStateT::PlayerHandle).Find(changed.PlayerHandle);
        if (!player)
        {
            players.Add() = changed;
            continue;
        }
        Update(player->DeploymentPoints, changed.DeploymentPoints);
        Update(player->Health, changed.Health);
        Update(player->DeployCap, changed.DeployCap);
        Update(player->SendMoreCharges, changed.SendMoreCharges);
        Update(player->SendMoreCount, changed.SendMoreCount);
        Update(player->NextDeploymentPointPercent, changed.NextDeploymentPointPercent);
        Update(player->NextSendMoreChargePercent, changed.NextSendMoreChargePercent);
    }
}

void UpdateState::BuildFromUpdate(const SimUpdateFrameT& frame, const MapOfPlayer& view)
{
    BaseFrame = frame;
    DropUnknownFacings(BaseFrame);
    if (view.mirror) Mirror(BaseFrame, view.mirror);

    // Adds and removes units first: those that appear get the changes of the same frame, those that leave don't.
    AddHeroes(DeployedHeroState, BaseFrame, view);
    RemoveMissingUnits(DeployedHeroState, BaseFrame);
    AddEnemies(EnemyStateData, BaseFrame);
    RemoveMissingUnits(EnemyStateData, BaseFrame);

    UpdateUndeployedHeroes(UndeployedHeroState, BaseFrame);
    UpdateUnits(DeployedHeroState, BaseFrame, view.mirror);
    UpdateHeroes(DeployedHeroState, BaseFrame);
    UpdateUnits(EnemyStateData, BaseFrame, view.mirror);

    AlteredTimestreamState = BaseFrame.GameTimeInfoItem.AlteredStreams;
    MainTimeStreamState = BaseFrame.GameTimeInfoItem.MainSimStream;
    ProjectileState = BaseFrame.ProjectileFrameStateItems;
    UpdatePlayers(PlayerState, BaseFrame);
}
} // namespace battle
