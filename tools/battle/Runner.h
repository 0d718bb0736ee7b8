#pragma once
// Runs one of the battles of `sample/battles/` headless: see main.cpp beside this file.
#include "KeltoRules/HeroUtility.h"
#include "KeltoSimulation/GameSim.h"
#include "KeltoSimulation/SimContext.h"
#include "KeltoSimulation/battle/AiUtility.h"
#include "KeltoSimulation/battle/Gadget.h"
#include "KeltoSimulation/combat/StatusEffects.h"
#include "KeltoSimulation/map/LevelMap.h"
#include "KeltoSimulation/units/CreepUnit.h"
#include "KeltoSimulation/units/HeroUnit.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Reflect.h"
#include "tests/support/SampleGameData.h"
#include "tools/battle/Balance.h"
#include "tools/battle/HeroTally.h"
#include "tools/battle/Script.h"
#include <iostream>
#include <sstream>

namespace sim
{
REFLECT_ENUM(DestroyType, KilledInCombat, Leaked, Cleanup, Sold, Wiped)
REFLECT_ENUM(BattleEndReason, Finished, Quit, Disconnected)

class Runner : public HubListener, IMasterClientTimeSettings, IHasAbDataConfig
{
  public:
    explicit Runner(const Script& script) : _script(script)
    {
        EventHub& hub = _sim.GetContext().GetEventHub();
        CombatStepAdvancedEvent::RegisterListener<&Runner::HandleStep>(hub, this);
        EnemySpawnedEvent::RegisterListener<&Runner::HandleEnemySpawned>(hub, this);
        HeroDeployedEvent::RegisterListener<&Runner::HandleHeroDeployed>(hub, this);
        UnitWillBeDestroyedEvent::RegisterListener<&Runner::HandleUnitDestroyed>(hub, this);
        PlayerDamageEvent::RegisterListener<&Runner::HandlePlayerDamage>(hub, this);
        StatusEffectAppliedEvent::RegisterListener<&Runner::HandleStatusEffect>(hub, this);
    }

    // Plays the battle to its end.
    const BattleEndData& Fight()
    {
        const GameMode gameMode = _script.bots.empty() ? GameMode::SinglePlayer : GameMode::PlayerVsPlayer;
        if (!_sim.Init({.levelId = _script.level, .mode = gameMode, .players = MakePlayers()}).success)
            throw std::invalid_argument("There is no such level: " + _script.level);
        _sim.Start(GetStart(), [this](const BattleEndData& end) { _end = end; });
        Run(_script.commands);
        return *_end;
    }

    std::vector<HeroSnapshot> GetTeam() const
    {
        std::vector<HeroSnapshot> heroes;
        for (const std::string& id : _script.team)
        {
            heroes.push_back(RaisedHero(id, _script.heroLevel, _script.heroSkill, _gameData));
            const auto own = _script.ids.find(id);
            heroes.back().HeroUniqueId =
                own == _script.ids.end() ? ::HeroUniqueId(std::to_string(heroes.size())) : own->second;
        }
        return heroes;
    }

    void Play(std::string_view mode)
    {
        const auto onEnd = [this](const BattleEndData& end) { _end = end; };
        Fight();
        if (mode == "again")
        {
            _before = std::move(_states);
            _sim.Restart(GetStart(), onEnd);
            Run(_script.commands);
        }
        else if (mode == "replay")
        {
            const AutoplayLog recording = _end->autoLog;
            _sim.Restart({.battleId = "replay", .autoLog = &recording}, onEnd);
            Run({});
            const AutoPlayDirector& director = _sim.GetContext().GetAutoplaySystem().GetDirector();
            Line() << director.GetDeathsDiverged() << " deaths at another time, " << director.GetCommandsDiverged()
                   << " ticks with a late command\n";
        }
        std::cout << _lines.str();
        PrintLog(_end->battleLog);
        for (const auto& [hero, deeds] : _tally.deeds)
            std::cout << Format("{0}: {1:F0} damage, {2:F0} healing, {3} abilities\n", hero, deeds.damage,
                                deeds.healing, deeds.abilities);
        std::cout << "checksum " << std::hex << GetChecksum() << std::dec << "\n";
    }

  private:
    static constexpr float longestBattle = 1800; // seconds

    BattleStart GetStart() const { return {.battleId = "battle", .seed = _script.seed}; }

    std::vector<SimInitPlayerInfo> MakePlayers() const
    {
        std::vector<SimInitPlayerInfo> players;
        for (const std::string& bot : _script.bots)
            players.push_back(
                {.playerId = bot,
                 .heroes = AiUtility::ExtractTeamFromLogicId(bot, _gameData),
                 .hostilityGroup = players.empty() ? HostilityGroup::PlayerGroupA : HostilityGroup::PlayerGroupB,
                 .aiLogicId = bot});
        if (!players.empty()) return players;
        return {{.playerId = "player", .heroes = GetTeam()}};
    }

    void Run(const std::vector<Command>& commands)
    {
        _lines.str({});
        _end.reset();
        _tally.deeds.clear();
        _states.clear();
        _ticks = 0;
        std::size_t next = 0;
        for (; !_end; _ticks++)
        {
            for (; next < commands.size() && commands[next].time <= Now(); next++)
                if (!TryApply(commands[next]))
                    Line() << commands[next].name << (commands[next].hero.empty() ? "" : " ") << commands[next].hero
                           << " is refused\n";
            _sim.Tick();
            _states.push_back(DescribeState());
            if (!_before.empty()) CompareState();
            if (Now() > longestBattle) _sim.ForceEndSim(BattleEndReason::Quit, {});
        }
    }

    float Now() const { return static_cast<float>(_ticks) * 0.05f * _script.speed; }
    Player& GetPlayer() const { return *_sim.GetContext().GetSimController().GetPlayers().at(0); }

    bool TryApply(const Command& command)
    {
        if (command.name == "gadget") return TryUseGadget(command.tile);
        const auto& team = _script.team;
        const auto index = static_cast<std::size_t>(std::ranges::find(team, command.hero) - team.begin());
        if (index == team.size()) throw std::invalid_argument("There is no such hero in the team: " + command.hero);
        PlayerHero& hero = *GetPlayer().GetAllHeroInfo().at(index);
        HeroUnit& unit = hero.GetHeroSpawnInstance();
        if (command.name == "deploy")
        {
            Tile* tile = _sim.GetContext().GetSimController().GetLevelMap().GetTile(command.tile);
            if (!tile) throw std::invalid_argument("There is no such tile for " + command.hero);
            return GetPlayer().TryPlaceAndPurchaseHero(*tile, hero.GetIdentity().HeroInstance->HeroUniqueId,
                                                       command.facing);
        }
        if (command.name == "sell")
        {
            if (!unit.IsInPlay()) return false;
            _sim.GetContext().GetCombatManager().ProcessOperation(SellData{.hero = unit.GetEntityHandle()});
            return true;
        }
        if (command.name == "ability") return unit.IsInPlay() && TryUseAbility(unit);
        if (command.name == "boost") return GetPlayer().TryBoostHero(unit.GetEntityHandle());
        throw std::invalid_argument("There is no such command: " + command.name);
    }

    bool TryUseAbility(HeroUnit& unit)
    {
        if (unit.TryUseAbility()) return true;
        const IAction* ability = unit.GetCoreAbility();
        if (ability && ability->GetCurMana() < ability->GetManaReq())
            Line() << "only " << ability->GetCurMana() << " of " << ability->GetManaReq() << " mana\n";
        else if (ability && !ability->CurrentlyHasTargets())
            Line() << "nobody is in reach\n";
        return false;
    }

    bool TryUseGadget(Int2 coord)
    {
        ISimContext& context = _sim.GetContext();
        const Tile* tile = context.GetSimController().GetLevelMap().GetTile(coord);
        Gadget* gadget =
            tile ? context.GetEntitySystem().GetActiveEntity<Gadget>(tile->GetTileObjectHandle()) : nullptr;
        if (!gadget) throw std::invalid_argument("There is no gadget on that tile");
        return gadget->TryUseAbility(GetPlayer());
    }

    // --- the state that a repeated battle must reproduce

    std::string DescribeState() const
    {
        std::ostringstream state;
        state.precision(std::numeric_limits<float>::max_digits10);
        for (const auto& player : _sim.GetContext().GetSimController().GetPlayers())
            state << player->GetPlayerId() << " " << player->GetHealth() << " "
                  << player->GetCurrency().GetCurrentCurrency() << "\n";
        std::vector<IUnit*> units;
        _sim.GetContext().GetEntitySystem().GetActiveEntities(units);
        for (const IUnit* unit : units)
            state << unit->GetDataId() << " " << unit->GetPosition().x << " " << unit->GetPosition().z << " "
                  << unit->GetCurrentHealth() << " " << unit->GetForward().x << " " << unit->GetForward().y << "\n";
        return state.str();
    }

    void CompareState() const
    {
        const std::string before = _states.size() > _before.size() ? "the end\n" : _before[_states.size() - 1];
        if (_states.back() == before) return;
        throw std::runtime_error(
            Format("{0:F2} went another way. Before:\n{1}Now:\n{2}", Now(), before, _states.back()));
    }

    std::uint64_t GetChecksum() const
    {
        std::uint64_t checksum = 0xcbf29ce484222325;
        for (const std::string& state : _states)
            for (const char letter : state) checksum = (checksum ^ static_cast<unsigned char>(letter)) * 0x100000001b3;
        return checksum;
    }

    // --- the lines of the output

    std::ostream& Line() { return _lines << Format("{0:F2} ", Now()); }

    void HandleStep(const data::LevelCombatControllerDataT&, int, const std::string& step, PlayerHandle)
    {
        Line() << "step " << step << "\n";
    }

    void HandleEnemySpawned(CreepUnit& creep, int, bool) { Line() << creep.GetDataId() << " comes\n"; }

    void HandleHeroDeployed(PlayerHero& hero)
    {
        Line() << hero.GetIdentity().HeroInstance->Id.Str() << " deployed for " << hero.GetPaidCost() << "\n";
    }

    void HandleUnitDestroyed(EntityHandle handle, DestroyType type, SkillContextHandle)
    {
        const IUnit* unit = _sim.GetContext().GetEntitySystem().GetActiveEntity<IUnit>(handle);
        Line() << unit->GetDataId() << " " << ToText(type) << "\n";
    }

    void HandlePlayerDamage(Player& player, int, data::PathEnum, CreepUnit*)
    {
        Line() << player.GetPlayerId() << "'s kelto at " << player.GetHealth() << "\n";
    }

    void HandleStatusEffect(IUnit& unit, StatusEffectApplication& effect)
    {
        if (effect.GetApplicationContext().sourceSkillContext.IsValid()) // skips the level's own effects
            Line() << unit.GetDataId() << " gets " << effect.GetDefinition().Id << "\n";
    }

    static void PrintLog(const BattleLog& log)
    {
        std::cout << ToText(log.endReason) << " after " << log.durationInSecs << " s\n";
        for (const PlayerLog& player : log.playerLogs)
            std::cout << player.playerId << " " << (player.won ? "won" : "lost") << " with " << player.starsEarned
                      << " stars, kelto at " << player.keltoHealth << "\n"
                      << player.totalLevelEnemies << " enemies, " << player.enemiesKilled << " killed, "
                      << player.enemiesLeaked << " leaked\n"
                      << player.heroDeploys << " deployments, " << player.heroSells << " sales, " << player.heroDeaths
                      << " deaths, " << player.abilityActivations << " abilities, " << player.cpSpent
                      << " points spent\n";
    }

    TickModePreferences GetMasterClientTickPref() const override { return TickModePreferences::NoPreference; }
    float GetMasterClientGameTimeScale() const override { return _script.speed; }
    const AbTests& GetActiveNonDefaultTestTypes() const override { return _noTests; }

    const Script& _script;
    const AbTests _noTests;
    SampleGameData _gameData;
    GameSim _sim{_gameData, *this, {.TimeSettings = *this}};
    HeroTally _tally{_sim.GetContext()};
    std::optional<BattleEndData> _end;
    std::ostringstream _lines;
    std::vector<std::string> _states; // after each tick
    std::vector<std::string> _before; // states of the battle that is repeated
    int _ticks = 0;
};
} // namespace sim
