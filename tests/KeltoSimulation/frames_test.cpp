#include "KeltoRules/HeroUtility.h"
#include "KeltoSimulation/GameSim.h"
#include "KeltoSimulation/battle/AiUtility.h"
#include "KeltoSimulation/battle/Gadget.h"
#include "KeltoSimulation/entities/EntitySystem.h"
#include "KeltoSimulation/skills/SimulationProjectileSystem.h"
#include "KeltoSimulation/skills/SkillContextSystem.h"
#include "KeltoSimulation/units/HeroUnit.h"
#include "SimUpdateDataTypes/Quantization.h"
#include "tests/KeltoSimulation/TestBattle.h"
#include "tests/support/Support.h"
#include <climits>
#include <map>
#include <random>
#include <set>

using namespace sim;

namespace
{
// A view that knows the battle only from its frames.
struct View : ISimListener
{
    struct Unit
    {
        std::optional<HeroUniqueId> hero; // none: an enemy
        Vec2 position;
        std::uint8_t rotation = 0;
        frames::UnitStatsT stats;
        frames::UnitViewActivityDataT activity;
        frames::HeroOnlyStatsT heroStats;
        frames::HeroAbilStateDataT ability;
        std::map<frames::ActionSlotId, frames::ActionPhases> told; // the phase in the latest event of each action
    };

    struct Projectile
    {
        std::string definition;
        EntityHandle source;
        EntityHandle target;
        float percent = 0;
    };

    struct TileObject
    {
        std::string id;
        Int2 tile;
        frames::GadgetFrameStateT state;
    };

    void ReceiveUpdate(std::uint32_t frameNumber, std::span<const std::uint8_t> bytes) override
    {
        numbers.clear();
        frames::SimUpdateFramesT batch;
        ASSERT_TRUE(frames::ReadFrame(bytes, batch));
        for (const auto& update : batch.Updates)
        {
            ASSERT_TRUE(frames::ReadFrame(update.SerializedData, frame));
            numbers.push_back(frame.FrameNumber);
            Show();
        }
        EXPECT_EQ(frame.FrameNumber, frameNumber);
    }

    template <class Number>
    static void Update(Number& shown, Number told)
    {
        if (told != -1) shown = told;
    }

    void Show()
    {
        ShowUnits();
        ShowActions();
        ShowProjectiles();
        ShowEffects();
        for (const auto& gadget : frame.GadgetSpawnInitDataItems)
            gadgets[gadget.EntityHandle.GetId()] = {gadget.GadgetId, {gadget.TileXCoord, gadget.TileYCoord}, {}};
        for (const auto& gadget : frame.GadgetFrameStateItems) gadgets.at(gadget.EntityHandle.GetId()).state = gadget;
        for (const auto& rune : frame.RuneSpawnInitDataItems)
            runes[rune.EntityHandle.GetId()] = {rune.RuneId, {rune.TileXCoord, rune.TileYCoord}, {}};
        for (const auto& told : frame.PlayerFrameStateItems)
        {
            if (me.IsValid() && !(told.PlayerHandle == me)) continue;
            Update(player.NextDeploymentPointPercent, told.NextDeploymentPointPercent);
            Update(player.DeploymentPoints, told.DeploymentPoints);
            Update(player.Health, told.Health);
            Update(player.DeployCap, told.DeployCap);
            Update(player.SendMoreCharges, told.SendMoreCharges);
            Update(player.SendMoreCount, told.SendMoreCount);
        }
        for (const auto& answer : frame.GenericRpcResponseItems) answers[answer.RequestId] = answer.Success;
    }

    void ShowUnits()
    {
        for (const auto& spawned : frame.HeroSpawnInitDataItems)
            units[spawned.EntityHandle.GetId()].hero = spawned.HeroUniqueId;
        for (const auto& spawned : frame.EnemySpawnInitDataItems) units[spawned.EntityHandle.GetId()] = {};
        for (const auto& moved : frame.UnitPositionChangedEventDataItems)
            units.at(moved.EntityHandle.GetId()).position = frames::UnquantizeXzPos(moved.X, moved.Z);
        for (const auto& turned : frame.UnitRotationChangedEventDataItems)
            units.at(turned.EntityHandle.GetId()).rotation = turned.RotY;
        for (const auto& changed : frame.UnitStatsChangedEventDataItems)
        {
            frames::UnitStatsT& stats = units.at(changed.EntityHandle.GetId()).stats;
            Update(stats.CurHp, changed.UnitStats.CurHp);
            Update(stats.MaxHp, changed.UnitStats.MaxHp);
        }
        for (const auto& changed : frame.UnitActivityStateChangedEventDataItems)
            units.at(changed.EntityHandle.GetId()).activity = changed.ActivityState;
        for (const auto& changed : frame.HeroStatsChangedEventDataItems)
        {
            frames::HeroOnlyStatsT& stats = units.at(changed.EntityHandle.GetId()).heroStats;
            Update(stats.CurMp, changed.HeroStats.CurMp);
            Update(stats.MaxMp, changed.HeroStats.MaxMp);
            Update(stats.CurAtk, changed.HeroStats.CurAtk);
            Update(stats.SellValue, changed.HeroStats.SellValue);
            Update(stats.VisibleChargeCount, changed.HeroStats.VisibleChargeCount);
            Update(stats.MaxChargeCount, changed.HeroStats.MaxChargeCount);
            Update(stats.ChargeSlot, changed.HeroStats.ChargeSlot);
            Update(stats.TimerPercent, changed.HeroStats.TimerPercent);
        }
        for (const auto& changed : frame.HeroAbilStateChangedEventDataItems)
            units.at(changed.EntityHandle.GetId()).ability = changed.State;
        for (const auto& changed : frame.UndeployedHeroStateChangedEventDataItems)
        {
            frames::UndeployedHeroStateT& state = undeployed[changed.HeroUniqueId.ToText().Str()];
            Update(state.CooldownPercent, changed.State.CooldownPercent);
            Update(state.Cost, changed.State.Cost);
            Update(state.CooldownSeconds, changed.State.CooldownSeconds);
        }
        for (const auto& left : frame.UnitLeftPlayEventDataItems) units.erase(left.EntityHandle.GetId());
    }

    template <class Event>
    void Tell(const frames::Items<Event>& events, frames::ActionPhases phase)
    {
        for (const Event& event : events)
        {
            const auto unit = units.find(event.SourceEntityHandle.GetId());
            if (unit != units.end()) unit->second.told[event.ActionSlotId] = phase;
        }
    }

    void ShowActions()
    {
        Tell(frame.ActionInterruptedEventDataItems, frames::ActionPhases::Inactive);
        Tell(frame.ActionPrepEventDataItems, frames::ActionPhases::Preperation);
        Tell(frame.ActionBufferedEventDataItems, frames::ActionPhases::TargetingBuffer);
        Tell(frame.ActionWindupEventDataItems, frames::ActionPhases::Windup);
        Tell(frame.ActionCastEventDataItems, frames::ActionPhases::CastInterval);
    }

    void ShowProjectiles()
    {
        for (const auto& launched : frame.ProjectileInitStateItems)
            projectiles[launched.ProjectileHandle.GetId()] = {launched.ProjDefId, launched.Sourcebinding.EntityHandle,
                                                              launched.TargetBinding.EntityHandle};
        std::map<std::uint32_t, Projectile> flying;
        for (const auto& projectile : frame.ProjectileFrameStateItems)
        {
            Projectile& shown = flying[projectile.ProjectileHandle.GetId()];
            shown = projectiles.at(projectile.ProjectileHandle.GetId());
            shown.percent = projectile.PercentComplete;
        }
        projectiles = flying;
    }

    // Forgets the battle, as the client does when it asks for a restart. Runes and gadgets stay.
    void Restart()
    {
        units.clear();
        undeployed.clear();
        projectiles.clear();
        player = {};
        std::erase_if(effects, [](const auto& effect) { return !effect.second.PersistLevelRestart; });
    }

    void ShowEffects()
    {
        for (const auto& started : frame.VfxStartDataItems)
            if (started.Lifetime < 0) effects[started.SimVfxCallHandle.GetId()] = started;
        for (const auto& stopped : frame.VfxStopDataItems)
        {
            const bool isKnown = effects.erase(stopped.SimVfxCallHandle.GetId()) == 1;
            EXPECT_TRUE(isKnown || !frame.LevelRestartEventDataItems.empty());
        }
    }

    PlayerHandle me;
    frames::SimUpdateFrameT frame; // the latest
    std::vector<std::uint32_t> numbers;
    std::map<std::uint32_t, Unit> units;
    std::map<std::string, frames::UndeployedHeroStateT> undeployed;
    std::map<std::uint32_t, Projectile> projectiles;
    std::map<std::uint32_t, frames::VfxStartDataT> effects; // until they are stopped
    std::map<std::uint32_t, TileObject> gadgets;
    std::map<std::uint32_t, TileObject> runes;
    frames::PlayerFrameStateT player;
    std::map<std::uint32_t, bool> answers;
};

struct PointCounter : HubListener
{
    void Count(Vec3, PlayerHandle) { count++; }
    std::size_t count = 0;
};

struct FramesTest : testing::Test
{
    void Begin(const EnvSettings& settings, const std::string& level = "level_1_1",
               const std::vector<std::string>& team = {"hero_tide_guard", "hero_thorn_archer"}, int skill = 1)
    {
        view = {};
        sim = std::make_unique<GameSim>(gameData, abTests, settings);
        SimInitData data{.levelId = level, .players = {{.playerId = "me"}}};
        for (const std::string& hero : team)
        {
            data.players[0].heroes.push_back(HeroUtility::CreateFake(hero, 1, 0, 1, skill));
            data.players[0].heroes.back().HeroUniqueId = Hero(data.players[0].heroes.size());
        }
        if (settings.IsHostedRemotely)
        {
            data.levelId = "pvp_arena_1";
            data.mode = GameMode::PlayerVsPlayer;
            data.players.push_back({.playerId = "bot",
                                    .heroes = AiUtility::ExtractTeamFromLogicId("bot_night", gameData),
                                    .hostilityGroup = HostilityGroup::PlayerGroupB,
                                    .aiLogicId = "bot_night"});
        }
        const SimInitResultData battle = sim->Init(data);
        ASSERT_TRUE(battle.success);
        view.me = player = battle.playerInitData[0].playerHandle;
        sim->SubscribeToViewUpdates(player, view);
        sim->Start(start, onEnd);
    }

    void SetUp() override { Begin({.TimeSettings = time}); }

    static HeroUniqueId Hero(std::size_t number) { return HeroUniqueId(std::to_string(number)); }

    void Push(frames::SimInputFrameT commands, std::uint32_t number)
    {
        commands.FrameNumber = number;
        commands.PlayerInputInfoItem.PlayerHandle = player;
        sim->PushInputFrame(writer.Write(commands));
    }

    static frames::SimInputFrameT Deploy(std::size_t hero, Int2 tile, frames::FbFacing facing = frames::FbFacing::NORTH)
    {
        frames::SimInputFrameT commands;
        commands.PurchaseHeroInputItems.Add() = {static_cast<std::uint32_t>(hero), Hero(hero), tile.x, tile.y, facing};
        return commands;
    }

    TestTime time;
    NoAbTests abTests;
    SampleGameData gameData;
    View view;
    PlayerHandle player;
    frames::FrameWriter writer;
    const BattleStart start{.battleId = "battle", .seed = 7};
    const GameSim::EndCallback onEnd = [this](const BattleEndData& data) { end = data; };
    std::optional<BattleEndData> end;
    std::unique_ptr<GameSim> sim;
};

// The player sees the battle only through its frames, as on a device.
struct WholeBattle : FramesTest
{
    void SetUp() override
    {
        Begin({.TimeSettings = time}, "level_1_3",
              {"hero_tide_dancer", "hero_thorn_archer", "hero_night_blade", "hero_ember_mage", "hero_dawn_cleric"}, 5);
    }

    // Deploys the heroes that the player can afford, and uses whatever is ready. The blade is sold again and again.
    void Play()
    {
        static constexpr Int2 tiles[] = {{5, 5}, {8, 7}, {5, 3}, {6, 6}, {4, 5}};
        frames::SimInputFrameT commands;
        for (std::size_t i = 1; i <= std::size(tiles); i++)
        {
            const auto isThis = [&](const auto& unit) { return unit.second.hero == Hero(i); };
            const auto unit = std::ranges::find_if(view.units, isThis);
            const frames::UndeployedHeroStateT& rest = view.undeployed[std::to_string(i)];
            if (unit == view.units.end())
            {
                if (rest.CooldownPercent > 0 || rest.Cost > view.player.DeploymentPoints) continue;
                commands.PurchaseHeroInputItems =
                    Deploy(i, tiles[i - 1], frames::FbFacing::SOUTH).PurchaseHeroInputItems;
                break;
            }
            if (unit->second.ability.ReadyWithTargets) commands.UseHeroAbilInputItems.Add() = {100, Hero(i)};
            if (i == 3 && view.numbers[0] % 1000 == 0) commands.SellHeroInputItems.Add() = {101, Hero(i)};
        }
        for (const auto& [id, gadget] : view.gadgets)
            if (gadget.state.GadgetActionState == frames::GadgetViewActionState::ActionReady)
                commands.ActivateGadgetInputItems.Add() = {102, gadget.tile.x, gadget.tile.y};
        Push(commands, ++inputNumber);
    }

    void ExpectSameUnits()
    {
        const SkillContextSystem& skills = context().GetSkillContextSystem();
        std::vector<Unit*> units;
        context().GetEntitySystem().GetActiveEntities(units);
        ASSERT_EQ(view.units.size(), units.size());
        for (Unit* unit : units)
        {
            const View::Unit& shown = view.units.at(unit->GetEntityHandle().GetId());
            EXPECT_NEAR(shown.position.x, unit->GetPosition().x, 0.002f);
            EXPECT_NEAR(shown.position.y, unit->GetPosition().z, 0.002f);
            const Vec3 heading = frames::UnquantizeHeadingToYAxisRot(shown.rotation);
            EXPECT_GT(heading.x * unit->GetForward().x + heading.z * unit->GetForward().y, 0.99f);
            EXPECT_EQ(shown.stats.CurHp, std::ceil(unit->GetCurrentHealth()));
            EXPECT_EQ(shown.stats.MaxHp, std::ceil(unit->GetMaxHealth()));

            const bool isActing = shown.activity.ActivityState == frames::UnitViewActivityState::PerformingAction;
            EXPECT_EQ(isActing, unit->GetActionControl().GetCurrentAction() != nullptr);
            if (isActing)
            {
                auto phase = shown.activity.ActionPhase;
                if (phase == frames::ActionPhases::Backswing) phase = frames::ActionPhases::CastInterval;
                EXPECT_EQ(shown.told.at(shown.activity.ActionSlot), phase);
            }
            HeroUnit* hero = context().GetEntitySystem().GetActiveEntity<HeroUnit>(unit->GetEntityHandle());
            if (!hero) continue;
            const IAction& ability = *hero->GetCoreAbility();
            EXPECT_EQ(shown.heroStats.CurMp, ability.GetCurMana());
            EXPECT_EQ(shown.heroStats.MaxMp, ability.GetManaReq());
            EXPECT_EQ(shown.ability.ReadyWithTargets, ability.ReadyWithTargets());
            if (hero->IsDead()) continue;
            EXPECT_EQ(shown.heroStats.MaxChargeCount, skills.GetMaxCharges(ability.GetSkillHandle()));
            EXPECT_EQ(shown.heroStats.VisibleChargeCount, std::floor(skills.GetChargeCount(ability.GetSkillHandle())));
        }
    }

    void ExpectSameProjectiles()
    {
        const auto& projectiles = context().GetProjSystem().GetActiveProjectiles();
        ASSERT_EQ(view.projectiles.size(), std::distance(projectiles.begin(), projectiles.end()));
        for (const auto& [handle, projectile] : projectiles)
        {
            const View::Projectile& shown = view.projectiles.at(handle.GetId());
            EXPECT_EQ(shown.definition, projectile->GetDefinition().Id);
            EXPECT_EQ(shown.source, projectile->GetSource().entityHandle);
            EXPECT_EQ(shown.target, projectile->GetTarget().entityHandle);
            EXPECT_EQ(shown.percent, projectile->GetFlightPercentComplete());
        }
    }

    void ExpectSameBattle()
    {
        ExpectSameUnits();
        ExpectSameProjectiles();
        for (const auto& [id, effect] : view.effects)
            if (effect.EntityBinding)
                EXPECT_TRUE(view.units.contains(effect.EntityBinding->EntityHandle.GetId())) << effect.AssetAddress;
        Player& me = context().GetSimController().GetPlayer(player);
        for (const auto& hero : me.GetAllHeroInfo())
        {
            if (hero->IsDeployed()) continue;
            const auto& shown = view.undeployed.at(hero->GetIdentity().HeroInstance->HeroUniqueId.ToText().Str());
            EXPECT_EQ(shown.Cost, hero->CalculateCost());
            EXPECT_NEAR(shown.CooldownPercent, hero->GetRemainingCooldownPerc(), 1e-6);
            EXPECT_EQ(shown.CooldownSeconds, std::ceil(hero->GetRemainingDeployCooldown()));
        }
        EXPECT_EQ(view.player.Health, me.GetHealth());
        EXPECT_EQ(view.player.DeploymentPoints, me.GetCurrency().GetCurrentCurrency());
        EXPECT_EQ(view.player.DeployCap, me.GetDeploymentCap());
        EXPECT_NEAR(view.player.NextDeploymentPointPercent, me.GetCurrency().PercentProgressToNextCurrencyTick(), 1e-6);
    }

    void Remember()
    {
        const frames::SimUpdateFrameT& frame = view.frame;
        for (const auto& [id, projectile] : view.projectiles) seen.insert(projectile.definition);
        for (const auto& [id, effect] : view.effects) seen.insert(effect.AssetAddress);
        for (const auto& [id, unit] : view.units)
        {
            if (unit.activity.IsCrit) seen.insert("critical hit");
            if (unit.heroStats.VisibleChargeCount > 0 && unit.heroStats.ChargeSlot == 2) seen.insert("charge");
        }
        for (const auto& destroyed : frame.UnitDestroyedEventDataItems)
            seen.insert(EnumNameDestroyType(destroyed.DestroyType));
        for (const auto& complete : frame.ActionTargetingCompleteEventDataItems)
            if (!complete.TargetEntityHandles.empty()) seen.insert("targets");
        for (const auto& cam : frame.ActionCamEventDataItems)
            seen.insert(cam.ShouldTrigger ? "action cam begins" : "action cam ends");
        if (!frame.CurrencyProjectileEventDataItems.empty()) seen.insert("flying points");
        if (!frame.ActionManaGainSpecialEventDataItems.empty()) seen.insert("special mana");
    }

    ISimContext& context() { return sim->GetContext(); }

    std::uint32_t inputNumber = 0;
    std::set<std::string> seen;
};

// Frames as a broken or hostile client might send them: anything in every field, and wrong bytes.
struct HostileFrames : FramesTest
{
    int Number(int below) { return static_cast<int>(random() % static_cast<unsigned>(below)); }

    template <class T>
    T OneOf(std::initializer_list<T> values)
    {
        return values.begin()[Number(static_cast<int>(values.size()))];
    }

    int Whole() { return OneOf({0, 1, -1, Number(12), Number(12), Number(12), INT_MAX, INT_MIN}); }

    float Real()
    {
        using Limits = std::numeric_limits<float>;
        return OneOf({0.0f, 1.0f, -1.0f, 0.3f, 50.0f, Limits::max(), Limits::infinity(), Limits::quiet_NaN()});
    }

    EntityHandle Unit()
    {
        if (!view.units.empty() && Number(4)) return EntityHandle(view.units.begin()->first);
        return EntityHandle(OneOf({0u, static_cast<std::uint32_t>(Number(60)), 70000u, UINT_MAX}));
    }

    HeroUniqueId Owned() { return Number(9) ? Hero(1 + random() % 2) : HeroUniqueId(); }

    void AddCommand(frames::SimInputFrameT& commands)
    {
        const auto request = static_cast<std::uint32_t>(random());
        const auto facing = static_cast<frames::FbFacing>(Number(6));
        const int x = Whole();
        const int y = Whole();
        switch (Number(15))
        {
        case 0: commands.ActivateGadgetInputItems.Add() = {request, 5, 3}; break;
        case 1: commands.AddCurrencyInputItems.Add() = {Whole()}; break;
        case 2: commands.BoostHeroInputItems.Add() = {player, Unit()}; break;
        case 3: commands.CancelAutoInputItems.Add() = {request}; break;
        case 4: commands.CancelHeroAbilInputItems.Add() = {request, Owned()}; break;
        case 5: commands.PurchaseHeroInputItems.Add() = {request, Owned(), x, y, facing}; break;
        case 6: commands.SellHeroInputItems.Add() = {request, Owned()}; break;
        case 7: commands.SendMoreInputItems.Add() = {request}; break;
        case 8: commands.SetHeroAbilEnabledInputItems.Add() = {Owned(), Number(2) == 0}; break;
        case 9: commands.SetHeroCurManaPercentInputItems.Add() = {Owned(), Real()}; break;
        case 10: commands.SetHeroManaCapPercentInputItems.Add() = {Owned(), Real()}; break;
        case 11: commands.TileTargetQueryInputItems.Add() = {request, x, y}; break;
        case 12: commands.UseHeroAbilInputItems.Add() = {request, Owned()}; break;
        case 13:
            commands.ApplyStatusEffectInputItems.Add() = {
                Unit(), OneOf<const char*>({"status_burn", "status_stun", "status_slow", "nothing"}), Whole(), Real()};
            break;
        default:
            commands.ApplyCustomStatusEffectInputItems.Add() = {Unit(),
                                                                {static_cast<frames::FbStatTypes>(Number(40))},
                                                                {Real()},
                                                                static_cast<frames::FbStatusCombatEffects>(Whole()),
                                                                Real()};
        }
    }

    std::vector<std::uint8_t> Damage(frames::Bytes bytes)
    {
        std::vector<std::uint8_t> damaged(bytes.begin(), bytes.end());
        for (int i = 1 + Number(4); i > 0; i--)
            damaged[random() % damaged.size()] = OneOf({0, 1, 0xff, 0x7f, 0x80, Number(256)});
        return damaged;
    }

    std::mt19937 random{static_cast<unsigned>(GTEST_FLAG_GET(random_seed))}; // --gtest_random_seed=7 tries others
};
} // namespace

TEST_F(WholeBattle, CanBeFollowedThroughItsFrames)
{
    for (int battle = 0; battle < 2; battle++)
    {
        seen.clear();
        for (int tick = 1; tick < 20000 && !end; tick++)
        {
            sim->Tick();
            EXPECT_EQ(view.numbers, std::vector<std::uint32_t>(1, tick));
            ExpectSameBattle();
            if (battle == 0 && tick == 1) EXPECT_EQ(view.frame.HeroRuntimeModificationDataItems.size(), 5u);
            ASSERT_FALSE(HasFailure()) << "in tick " << tick;
            Remember();
            Play();
        }
        ASSERT_TRUE(end);
        ASSERT_EQ(view.runes.size(), 1u);
        EXPECT_EQ(view.runes.begin()->second.id, "rune_power");
        EXPECT_EQ(view.runes.begin()->second.tile, Int2(8, 7));
        EXPECT_EQ(view.frame.SimEndEventDataItems.size(), 1u);
        EXPECT_EQ(view.frame.GameInfoItem.SimState, frames::GameSimState::GameOver);
        EXPECT_EQ(view.player.Health, end->battleLog.playerLogs[0].keltoHealth);
        for (const char* what : {"projectile_arrow", "projectile_bolt", "vfx-rune", "vfx-whirlpool", "vfx-strength",
                                 "charge", "critical hit", "targets", "action cam begins", "flying points",
                                 "special mana", "KilledInCombat", "Sold"})
            EXPECT_TRUE(seen.contains(what)) << what;
        end.reset();
        sim->Restart(start, onEnd);
        view.Restart();
    }
}

TEST_F(FramesTest, AFailingCommandEndsItsFrameOnly)
{
    frames::SimInputFrameT commands = Deploy(1, {8, 4});
    commands.SellHeroInputItems.Add() = {.HeroUniqueId = Hero(7)};
    commands.UseHeroAbilInputItems.Add() = {.RequestId = 5, .HeroUniqueId = Hero(1)};
    commands.TileTargetQueryInputItems.Add() = {.RequestId = 6, .TilePosX = 8, .TilePoxY = 4};
    Push(commands, 1);
    Push(Deploy(2, {7, 4}), 1); // too late: frame 1 has come already
    Push(Deploy(2, {7, 4}), 3); // too early: frame 2 is missing
    frames::SimInputFrameT query;
    query.TileTargetQueryInputItems.Add() = {.RequestId = 7, .TilePosX = 8, .TilePoxY = 4};
    Push(query, 2);
    sim->Tick();

    EXPECT_EQ(TestLog::Lines("Failed to process input").size(), 1u);
    const auto& answers = view.frame.GenericRpcResponseItems;
    ASSERT_EQ(answers.size(), 2u);
    EXPECT_EQ(answers[0].RequestId, 1u);
    EXPECT_TRUE(answers[0].Success);
    EXPECT_EQ(answers[1].RequestId, 5u);
    EXPECT_FALSE(answers[1].Success);
    const auto& queries = view.frame.TargetQueryRpcResponseItems;
    ASSERT_EQ(queries.size(), 2u);
    EXPECT_TRUE(queries[0].Entities.empty());
    ASSERT_EQ(queries[1].Entities.size(), 1u);
    EXPECT_TRUE(view.units.contains(queries[1].Entities[0].GetId()));

    EXPECT_THROW(sim->PushInputFrame(std::vector<std::uint8_t>(40, 3)), std::invalid_argument);
    sim->Tick();
    EXPECT_TRUE(view.frame.GenericRpcResponseItems.empty());
}

TEST_F(FramesTest, WhatCameTooLateForABattleIsRefusedInTheNext)
{
    sim->ForceEndSim(BattleEndReason::Quit, {});
    Push(Deploy(1, {8, 4}), 1);
    sim->Restart(start, onEnd);
    Push(Deploy(2, {7, 4}), 2);
    sim->Tick();
    const auto& answers = view.frame.GenericRpcResponseItems;
    ASSERT_EQ(answers.size(), 2u);
    EXPECT_FALSE(answers[0].Success);
    EXPECT_TRUE(answers[1].Success);
}

TEST_F(FramesTest, NobodyCheatsInAMatch)
{
    for (const bool isHostedRemotely : {false, true})
    {
        Begin({.TimeSettings = time, .IsHostedRemotely = isHostedRemotely});
        sim->Tick();
        const int points = view.player.DeploymentPoints;
        frames::SimInputFrameT commands;
        commands.AddCurrencyInputItems.Add() = {3};
        Push(commands, 1);
        sim->Tick();
        EXPECT_EQ(view.player.DeploymentPoints, isHostedRemotely ? points : points + 3);
    }
}

TEST_F(FramesTest, MissingOnesAreSentAgain)
{
    SimViewDataCollector& frames = sim->GetContext().GetSimViewCollectionSystem();
    for (int i = 0; i < 9; i++) sim->Tick();
    frames.RequestFrames(view, 7);
    sim->Tick();
    EXPECT_EQ(view.numbers, (std::vector<std::uint32_t>{7, 8, 9, 10}));
    sim->Tick();
    EXPECT_EQ(view.numbers, std::vector<std::uint32_t>{11});

    for (int i = 11; i < 301; i++) sim->Tick(); // only 300 frames are kept
    frames.RequestFrames(view, 3);
    sim->Tick();
    EXPECT_EQ(view.numbers.size(), 300u);
    EXPECT_EQ(view.numbers[0], 3u);
    frames.RequestFrames(view, 3);
    sim->Tick();
    EXPECT_EQ(TestLog::Lines("Cannot request more frames than recorded history size").size(), 1u);
    EXPECT_EQ(view.frame.FrameNumber, 302u);
}

TEST_F(FramesTest, EffectsFollowUnitsUntilTheyAreStopped)
{
    Push(Deploy(1, {8, 4}), 1);
    sim->Tick();
    const EntityHandle hero(view.units.begin()->first);
    SimViewDataCollector& frames = sim->GetContext().GetSimViewCollectionSystem();
    const SimVfxCallHandle burn =
        frames.StartVfx({.assetAddress = "vfx-burn", .binding = VfxEntityBinding{.entityHandle = hero}});
    const SimVfxCallHandle smoke = frames.StartVfx({.assetAddress = "vfx-smoke", .position = {1, 2, 3}});
    EXPECT_NE(burn, smoke);
    const VfxEntityBinding nowhere{.boneMarker = data::EntityMarkers(99), .entityHandle = hero};
    EXPECT_TRUE(frames.StartVfx({.assetAddress = "vfx-burn", .binding = nowhere}).IsValid()) << "only players miss it";
    frames.StopVfx({});
    frames.PlaySfx("sfx-burn", 0.5f, 1, 0);
    sim->Tick();
    ASSERT_EQ(view.frame.SfxStartDataItems.size(), 1u);
    EXPECT_EQ(view.frame.SfxStartDataItems[0].AssetAddress, "sfx-burn");
    const auto& started = view.frame.VfxStartDataItems;
    ASSERT_EQ(started.size(), 2u);
    EXPECT_EQ(started[0].AssetAddress, "vfx-burn");
    EXPECT_EQ(started[0].EntityBinding.value().EntityHandle, hero);
    EXPECT_FALSE(started[1].EntityBinding);
    EXPECT_EQ(started[1].TransformInfo.Pos, Vec3(1, 2, 3));
    EXPECT_TRUE(view.frame.VfxStopDataItems.empty());

    frames.StopVfx(burn);
    sim->Tick();
    EXPECT_TRUE(view.frame.VfxStartDataItems.empty());
    ASSERT_EQ(view.frame.VfxStopDataItems.size(), 1u);
    EXPECT_EQ(view.frame.VfxStopDataItems[0].SimVfxCallHandle, burn);
}

// A hero kills all enemies as they come. The waves go on, and the player sees why.
TEST_F(FramesTest, EnemiesKilledOnArrivalAreSeenAndCount)
{
    using V = data::EntityContextVariables;
    const LogicStepData strike{.Data = DamageStepData{.DamageCalcType = data::DamageCalculationTypes::Custom,
                                                      .Target = V::UnitEnteringPlay,
                                                      .CustomValue = {.StaticValue = 1e6f}}};
    const LogicStepData ifEnemy{
        .Data = IfThenDoStepData{.Mode = data::IfThenDoModes::Bool,
                                 .BoolValue = {.Mode = data::ValueSources::EntityState,
                                               .EntityTarget = V::UnitEnteringPlay,
                                               .EntityToCompareWith = V::OwnerEntity,
                                               .EntityState = data::ExposedBoolEntityState::IsAllyTo},
                                 .Else = {&strike}}};
    PassiveData script;
    script.EventSteps[data::LogicEventTypes::OnUnitEnteredPlay] = {&ifEnemy};
    Player& me = sim->GetContext().GetSimController().GetPlayer(player);
    me.GetAllHeroInfo()[0]->GetHeroSpawnInstance().GetPassives().AddInnate("test", &script);
    Push(Deploy(1, {8, 4}), 1);
    std::size_t spawned = 0, fallen = 0;
    for (int tick = 0; tick < 3000 && !end; tick++)
    {
        sim->Tick();
        spawned += view.frame.EnemySpawnInitDataItems.size();
        fallen += view.frame.UnitDestroyedEventDataItems.size();
    }
    EXPECT_TRUE(end);
    EXPECT_GT(fallen, 5u);
    EXPECT_EQ(spawned, fallen);
    EXPECT_TRUE(TestLog::Lines("Exception in ReceiveUpdate").empty());
    sim.reset(); // before the script, which it uses
}

TEST_F(FramesTest, ReportRemainingEnemiesAndWhatKillsThem)
{
    Push(Deploy(1, {8, 4}), 1);
    std::vector<int> toCome;
    int fallen = 0;
    for (int tick = 0; tick < 2000 && (toCome.size() < 9 || fallen == 0); tick++)
    {
        sim->Tick();
        for (const auto& spawned : view.frame.EnemySpawnInitDataItems) toCome.push_back(spawned.RemainingSpawns);
        for (const auto& destroyed : view.frame.UnitDestroyedEventDataItems)
        {
            if (destroyed.DestroyType != frames::DestroyType::KilledInCombat) continue;
            EntityHandle latest;
            for (const auto& hit : view.frame.UnitDamagedEventDataItems)
                if (hit.AttackedEntityHandle == destroyed.DestroyedEntityHandle) latest = hit.AttackingEntityHandle;
            EXPECT_TRUE(latest.IsValid());
            EXPECT_EQ(destroyed.KillerEntityHandle, latest);
            fallen++;
        }
    }
    for (std::size_t i = 1; i < toCome.size(); i++) // how many are still to come in each wave
        EXPECT_TRUE(toCome[i] == toCome[i - 1] - 1 || toCome[i - 1] == 0);
    EXPECT_GT(fallen, 0);
}

TEST_F(FramesTest, ReportTheProgressOfAHero)
{
    sim = std::make_unique<GameSim>(gameData, abTests, EnvSettings{.TimeSettings = time});
    const HeroSnapshot hero = HeroUtility::CreateFake("hero_tide_guard", 7, 2, 3, 4);
    const auto battle = sim->Init({.levelId = "level_1_1", .players = {{.playerId = "me", .heroes = {hero}}}});
    sim->SubscribeToViewUpdates(battle.playerInitData.at(0).playerHandle, view);
    sim->Start(start, onEnd);
    sim->Tick();
    ASSERT_EQ(view.frame.HeroRuntimeModificationDataItems.size(), 1u);
    const auto& told = view.frame.HeroRuntimeModificationDataItems[0];
    EXPECT_EQ(told.HeroUniqueId, hero.HeroUniqueId);
    EXPECT_EQ(std::tuple(told.Level, told.Asc, told.Evo, told.Skill), std::tuple(7, 2, 3, 4));
}

TEST_F(FramesTest, ActionsAreKnownByTheirUnitAndSlot)
{
    Push(Deploy(1, {8, 4}), 1);
    sim->Tick();
    const EntityHandle handle(view.units.begin()->first);
    EntitySystem& entities = sim->GetContext().GetEntitySystem();
    HeroUnit& hero = *entities.GetActiveEntity<HeroUnit>(handle);
    IAction& ability = *hero.GetCoreAbility();
    const SkillHandle skill = ability.GetSkillHandle();

    EventHub& hub = sim->GetContext().GetEventHub();
    ActionTargetingCompleteEvent::Fire(hub, skill, {}, {handle, EntityHandle(65535)});
    ActionCamEvent::Fire(hub, skill, false, {});
    ManaBurnEvent::Fire(hub, skill, 2.5f);
    ActionSlotChangedBindingEvent::Fire(hub, hero, data::ActionSlots::BasicAttack, nullptr, &ability);
    std::vector<Gadget*> gadgets;
    entities.GetActiveEntities(gadgets);
    for (const SkillHandle unknown : {SkillHandle(), SkillHandle(60000), gadgets.at(0)->GetAbility().GetSkillHandle()})
        ManaBurnEvent::Fire(hub, unknown, 1);
    sim->Tick();

    using enum frames::ActionSlotId;
    const frames::SimUpdateFrameT& frame = view.frame;
    const auto& complete = frame.ActionTargetingCompleteEventDataItems;
    ASSERT_EQ(complete.size(), 1u);
    EXPECT_EQ(complete[0].SourceEntityHandle, handle);
    EXPECT_EQ(complete[0].ActionSlotId, CoreAbility);
    EXPECT_EQ(complete[0].TargetEntityHandles, (EntityHandles{handle, EntityHandle(65535)}));
    ASSERT_EQ(frame.ActionCamEventDataItems.size(), 1u);
    EXPECT_FALSE(frame.ActionCamEventDataItems[0].ShouldTrigger);
    ASSERT_EQ(frame.ActionManaBurnEventDataItems.size(), 1u);
    EXPECT_EQ(frame.ActionManaBurnEventDataItems[0].Amount, 2.5f);
    ASSERT_EQ(frame.ActionSlotChangedBindingEventDataItems.size(), 1u);
    EXPECT_EQ(frame.ActionSlotChangedBindingEventDataItems[0].AffectedSlot, BasicAttack);
    EXPECT_EQ(frame.ActionSlotChangedBindingEventDataItems[0].NewActionDataId, "tide_guard_ability");
}

TEST_F(FramesTest, BothPlayersOfAMatchSeeTheSameButForTheirOwnThings)
{
    sim = std::make_unique<GameSim>(gameData, abTests, EnvSettings{.TimeSettings = time});
    SimInitData match{.levelId = "pvp_arena_1", .mode = GameMode::PlayerVsPlayer};
    for (const char* bot : {"bot_night_west", "bot_night"})
        match.players.push_back({bot, AiUtility::ExtractTeamFromLogicId(bot, gameData), {}, bot});
    match.players[1].hostilityGroup = HostilityGroup::PlayerGroupB;
    const SimInitResultData battle = sim->Init(match);
    ASSERT_TRUE(battle.success);
    View views[2];
    for (std::size_t i = 0; i < 2; i++) sim->SubscribeToViewUpdates(battle.playerInitData[i].playerHandle, views[i]);
    sim->Start(start, onEnd);
    PointCounter flyingPoints;
    CurrencyProjectileBeginEvent::RegisterListener<&PointCounter::Count>(sim->GetContext().GetEventHub(),
                                                                         &flyingPoints);

    std::size_t ownHeroes = 0;
    std::size_t ownPoints = 0;
    for (int tick = 0; tick < 20000 && !end; tick++)
    {
        sim->Tick();
        std::vector<std::uint8_t> same[2];
        for (std::size_t i = 0; i < 2; i++)
        {
            frames::SimUpdateFrameT& frame = views[i].frame;
            ownHeroes += frame.UndeployedHeroStateChangedEventDataItems.size();
            ownPoints += frame.CurrencyProjectileEventDataItems.size();
            frame.UndeployedHeroStateChangedEventDataItems.Clear();
            frame.CurrencyProjectileEventDataItems.Clear();
            const frames::Bytes bytes = writer.Write(frame);
            same[i].assign(bytes.begin(), bytes.end());
        }
        ASSERT_EQ(same[0], same[1]) << "in tick " << tick;
    }
    EXPECT_TRUE(end);
    EXPECT_GT(ownHeroes, 0u);
    EXPECT_GT(ownPoints, 0u);
    EXPECT_EQ(ownPoints, flyingPoints.count) << "each is told to one player only";
}

TEST_F(FramesTest, AReportTellsTheirSizes)
{
    Begin({.TimeSettings = time, .ProduceSimUpdaterReport = true});
    Push(Deploy(1, {8, 4}), 1);
    for (int i = 0; i < 200; i++) sim->Tick();
    sim->ForceEndSim(BattleEndReason::Quit, {});
    const auto sizes = TestLog::Lines("data report: tag averages");
    ASSERT_EQ(sizes.size(), 1u);
    const float size = std::stof(sizes[0].Field("Unit Pos Changed"));
    EXPECT_TRUE(size > 8 && size < 40) << size;
    EXPECT_GT(std::stof(sizes[0].Field("timeData")), 0);
    const float total = std::stof(TestLog::Lines("data report: average update total").at(0).Field("bytes"));
    EXPECT_TRUE(total > 100 && total < 1000) << total;
}

TEST_F(HostileFrames, DontStopTheBattleNorTheReader)
{
    for (const bool isHostedRemotely : {false, true})
    {
        Begin({.TimeSettings = time, .IsHostedRemotely = isHostedRemotely}, "level_1_4",
              {"hero_tide_guard", "hero_ember_mage"}, 5);
        frames::SimUpdateFrameT damaged;
        for (std::uint32_t tick = 1; tick < 1500 && !end; tick++)
        {
            frames::SimInputFrameT commands;
            for (int i = Number(6); i > 0; i--) AddCommand(commands);
            commands.FrameNumber = tick;
            commands.PlayerInputInfoItem.PlayerHandle = player;
            const auto bytes = Damage(writer.Write(commands));
            try
            {
                sim->PushInputFrame(bytes);
            }
            catch (const std::invalid_argument&)
            {
            }
            Push(commands, tick); // dropped if the damaged frame was accepted
            sim->Tick();
            ASSERT_EQ(view.numbers, std::vector<std::uint32_t>(1, tick));

            if (frames::ReadFrame(Damage(writer.Write(view.frame)), damaged))
                EXPECT_TRUE(frames::ReadFrame(writer.Write(damaged), damaged));
        }
        end.reset();
        EXPECT_TRUE(TestLog::Lines("A part of the update frame is left out").empty());
        EXPECT_TRUE(TestLog::Lines("Exception in BuildUpdateFrames").empty());
    }
}
