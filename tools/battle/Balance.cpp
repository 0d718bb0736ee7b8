#include "tools/battle/Balance.h"
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/runtime/HeroScore.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/maps_generated.h"
#include "KeltoRules/GridRanges.h"
#include "KeltoRules/HeroUtility.h"
#include "KeltoRules/PathMath.h"
#include "KeltoSimulation/GameSim.h"
#include "KeltoSimulation/battle/Player.h"
#include "KeltoSimulation/battle/SimController.h"
#include "KeltoSimulation/map/LevelMap.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/PcgRandom.h"
#include "ZorvikCore/Places.h"
#include "tests/support/SampleGameData.h"
#include "tools/battle/HeroTally.h"
#include "tools/battle/Script.h"
#include <iostream>

namespace sim
{
namespace
{
constexpr int teamSize = 5;
constexpr float longestBattle = 900; // seconds

struct Settings : IMasterClientTimeSettings, IHasAbDataConfig
{
    TickModePreferences GetMasterClientTickPref() const override { return TickModePreferences::NoPreference; }
    float GetMasterClientGameTimeScale() const override { return 1; }
    const AbTests& GetActiveNonDefaultTestTypes() const override { return tests; }
    const AbTests tests;
};

// Deploys the heroes in turn, each as soon as it can be paid for: blockers onto the path, others where they cover much
// of it, shooters also against flying enemies, healers beside the others. Uses abilities once they have targets.
class SensiblePlayer
{
  public:
    SensiblePlayer(ISimContext& context, PcgRandom& random)
        : _context(context), _random(random), _player(*context.GetSimController().GetPlayers().at(0))
    {
        LevelMap& map = context.GetSimController().GetLevelMap();
        for (Tile& tile : map.GetTiles())
            for (int id = 0; id <= 10; id++)
                if (const Path* path = map.TryGetPathById(static_cast<data::PathEnum>(id));
                    path && Crosses(*path, tile))
                    _ways[tile.GetCoord()]++;
        for (int id = -10; id < 0; id++)
            if (const Path* path = map.TryGetPathById(static_cast<data::PathEnum>(id)))
                for (Tile& tile : map.GetTiles())
                    if (FliesOver(*path, tile)) _airWays[tile.GetCoord()]++;
    }

    void Update()
    {
        for (const auto& hero : _player.GetAllHeroInfo())
        {
            HeroUnit& unit = hero->GetHeroSpawnInstance();
            if (unit.IsInPlay() && unit.AbilityReadyWithTargets()) unit.TryUseAbility();
        }
        for (const auto& hero : _player.GetAllHeroInfo())
        {
            if (hero->IsDeployed() || hero->GetRemainingDeployCooldown() > 0) continue;
            if (_player.CanPurchaseHero(*hero)) Deploy(*hero);
            return; // the points are saved for this hero
        }
    }

  private:
    static bool Crosses(const Path& path, const Tile& tile)
    {
        const Vec3 place = tile.GetPosition();
        for (std::size_t i = 1; i < path.Points.size(); i++)
        {
            const auto [lowX, highX] = std::minmax(path.Points[i - 1].x, path.Points[i].x);
            const auto [lowZ, highZ] = std::minmax(path.Points[i - 1].z, path.Points[i].z);
            if (place.x > lowX - 0.5f && place.x < highX + 0.5f && place.z > lowZ - 0.5f && place.z < highZ + 0.5f)
                return true;
        }
        return false;
    }

    static bool FliesOver(const Path& path, const Tile& tile)
    {
        const CatmullRomSpline way(path.Points);
        const float length = path.ComputeXZLength();
        for (float distance = 0; distance < length; distance += 0.25f)
        {
            const Vec3 place = way.Evaluate(distance) - tile.GetPosition();
            if (std::abs(place.x) < 0.5f && std::abs(place.z) < 0.5f) return true;
        }
        return false;
    }

    void Deploy(PlayerHero& hero)
    {
        HeroUnit& unit = hero.GetHeroSpawnInstance();
        const HeroIdentity& identity = hero.GetIdentity();
        const GridRange* range = _context.GetGridRangeLibrary().TryGetRange(
            unit.GetBasicAttack()->GetActionData().TargetingGrid, identity.HeroInstance);
        if (!range) return;
        const bool heals = identity.HeroData->Role == data::Role::Healer;
        const bool shoots = !heals && identity.HeroData->Block == 0;
        Tile* best = nullptr;
        auto bestFacing = data::Facing::NORTH;
        double most = 0;
        LevelMap& map = _context.GetSimController().GetLevelMap();
        for (Tile& tile : map.GetTiles())
        {
            if (tile.GetOccupyingHero() || !tile.PlacementTypeMatches(unit)) continue;
            for (const auto facing : {data::Facing::NORTH, data::Facing::EAST, data::Facing::SOUTH, data::Facing::WEST})
            {
                double worth = _random.Sample() * 3;
                if (identity.HeroData->Block > 0 && _ways.Find(tile.GetCoord())) worth += 3;
                for (const Int2 offset : range->GetCoordinates())
                {
                    const Int2 turned = GridMath::ReorientOffset(offset, facing);
                    const Int2 coord{tile.GetCoord().x + turned.x, tile.GetCoord().y + turned.y};
                    const Tile* reached = map.GetTile(coord);
                    if (heals && reached && reached->GetOccupyingHero()) worth += 4;
                    if (const int* ways = _ways.Find(coord)) worth += *ways * (heals ? 0.2 : 1);
                    if (const int* ways = shoots ? _airWays.Find(coord) : nullptr) worth += *ways;
                }
                if (worth <= most) continue;
                most = worth;
                best = &tile;
                bestFacing = facing;
            }
        }
        if (best) _player.TryPlaceAndPurchaseHero(*best, identity.HeroInstance->HeroUniqueId, bestFacing);
    }

    ISimContext& _context;
    PcgRandom& _random;
    Player& _player;
    PlaceMap<Int2, int> _ways, _airWays; // the number of paths over each tile
};

struct Record
{
    int battles = 0, wins = 0, stars = 0;
    HeroDeeds deeds;
};

int Percent(int part, int whole)
{
    return whole == 0 ? 0 : part * 100 / whole;
}
} // namespace

// Chooses a random team, with a hero that blocks enemies if there is one.
static std::vector<HeroSnapshot> ChooseTeam(const IGameDataProvider& gameData, PcgRandom& random,
                                            const BalanceOptions& options)
{
    const auto* rows = gameData.GetResource<SO_HeroData>();
    std::vector<std::string> ids = options.heroes;
    if (ids.empty())
        for (const std::string_view id : rows->GetKeys()) ids.emplace_back(id);
    for (std::size_t i = ids.size() - 1; i > 0; i--)
        std::swap(ids[i], ids[static_cast<std::size_t>(random.Next(static_cast<int>(i) + 1))]);
    const auto blocks = [&](const std::string& id) { return rows->GetItem(id) && rows->GetItem(id)->Block > 0; };
    if (const auto first = std::ranges::find_if(ids, blocks); first != ids.end()) std::iter_swap(ids.begin(), first);

    std::vector<HeroSnapshot> team;
    for (const std::string& id : ids)
    {
        if (team.size() == teamSize) break;
        team.push_back(RaisedHero(id, options.heroLevel, options.heroSkill, gameData));
        team.back().HeroUniqueId = ::HeroUniqueId(std::to_string(team.size()));
    }
    return team;
}

// Returns the team's power, as the game shows it beside the power that a level recommends.
static int PowerOf(const std::vector<HeroSnapshot>& team, const IGameDataProvider& gameData)
{
    int power = 0;
    for (const HeroSnapshot& hero : team)
        power += KeltoSystems::HeroScore::CalculateVarnoScore(gameData, hero.Id.Str(), hero.Evo, hero.Level,
                                                              hero.Ascension, hero.Skill, {}, {});
    return power;
}

void Balance(const BalanceOptions& options)
{
    if (options.battles < 1) throw std::invalid_argument("It takes at least one battle");
    const SampleGameData gameData;
    const Settings settings;
    std::map<std::string, Record> heroes;
    std::map<std::string, int> leaks;
    int stars[4] = {};
    double seconds = 0;
    std::vector<int> powers;
    for (int seed = 1; seed <= options.battles; seed++)
    {
        PcgRandom random(seed);
        const auto team = ChooseTeam(gameData, random, options);
        powers.push_back(PowerOf(team, gameData));
        GameSim sim(gameData, settings, {.TimeSettings = settings});
        if (!sim.Init({.levelId = options.level, .players = {{.playerId = "player", .heroes = team}}}).success)
            throw std::invalid_argument("There is no such level: " + options.level);
        HeroTally tally(sim.GetContext());
        SensiblePlayer player(sim.GetContext(), random);
        std::optional<PlayerLog> log;
        sim.Start({.battleId = "battle", .seed = seed}, [&](const BattleEndData& end) {
            log = end.battleLog.playerLogs[0];
            seconds += end.battleLog.durationInSecs;
        });
        for (int tick = 0; !log; tick++)
        {
            if (tick % 10 == 0) player.Update();
            sim.Tick();
            if (!log && static_cast<float>(tick) * 0.05f > longestBattle) sim.ForceEndSim(BattleEndReason::Quit, {});
        }
        const int earned = log->won ? log->starsEarned : 0;
        stars[earned]++;
        for (const auto& [enemy, count] : tally.leaks) leaks[enemy] += count;
        for (const HeroSnapshot& hero : team)
        {
            Record& record = heroes[hero.Id];
            const HeroDeeds& deeds = tally.deeds[hero.Id];
            record.battles++;
            record.wins += log->won;
            record.stars += earned;
            record.deeds.damage += deeds.damage;
            record.deeds.healing += deeds.healing;
            record.deeds.abilities += deeds.abilities;
        }
    }

    const int battles = options.battles;
    std::cout << Format("{0}, heroes of level {1}: {2} % won, after {3} s. Stars: {4} % three, {5} % two, {6} % one\n",
                        options.level, options.heroLevel, Percent(battles - stars[0], battles),
                        static_cast<int>(seconds / battles), Percent(stars[3], battles), Percent(stars[2], battles),
                        Percent(stars[1], battles));
    std::ranges::sort(powers);
    std::cout << Format("  teams of power {0} to {1}, half of them above {2}\n", powers.front(), powers.back(),
                        powers[powers.size() / 2]);
    for (const auto& [id, count] : leaks)
        std::cout << Format("  {0,-20} {1:F1} got through\n", id, static_cast<double>(count) / battles);
    for (const auto& [id, record] : heroes)
    {
        const double all = record.battles;
        std::cout << Format(
            "  {0,-20} {1,3} % won  {2:F1} stars  {3,6:F0} damage  {4,6:F0} healing  {5,4:F1} abilities\n", id,
            Percent(record.wins, record.battles), record.stars / all, record.deeds.damage / all,
            record.deeds.healing / all, record.deeds.abilities / all);
    }
}
} // namespace sim
