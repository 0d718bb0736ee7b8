#include "KeltoGameDataTypes/runtime/GameplayLevelData.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"

using data::VirtualCameraTag;

static const Text none;

// Members that both kinds of rows have.
#define SHARED(Type, Member)                                                                                           \
    Type GameplayLevelData::Member() const                                                                             \
    {                                                                                                                  \
        return _match ? _match->Member : _solo->Member;                                                                \
    }
SHARED(const std::string&, Id)
SHARED(const std::string&, MapDataAsset)
SHARED(bool, ShowEndpointBoxes)
SHARED(const std::string&, LevelCombatId)
SHARED(int, SpawnLevel)
SHARED(int, CurrencyCap)
SHARED(const std::vector<Text>&, LenderHeroIds)
SHARED(bool, LenderHeroesOnly)
SHARED(const std::string&, LevelStatusEffect1)
SHARED(const std::string&, LevelStatusEffect1HeroFilter)
SHARED(const std::string&, LevelStatusEffect2)
SHARED(const std::string&, LevelStatusEffect2HeroFilter)
SHARED(const std::string&, StatSourceId)
SHARED(int, LeaksFor2StarDowngrade)
SHARED(int, LeaksFor1StarDowngrade)

// Members that a match has for each player.
#define BY_PLAYER(Type, Member, List)                                                                                  \
    Type GameplayLevelData::Member(int player) const                                                                   \
    {                                                                                                                  \
        return _match ? _match->List.at(static_cast<std::size_t>(player)) : _solo->Member;                             \
    }
BY_PLAYER(const std::string&, ViewAsset, ViewAssets)
BY_PLAYER(int, StartingHealth, StartingHealths)
BY_PLAYER(int, StartingCurrency, StartingCurrencies)
BY_PLAYER(float, DeploymentEnergyRegenPerMinute, RegenRateCurrencies)
BY_PLAYER(int, HeroLimit, HeroLimits)

VirtualCameraTag GameplayLevelData::LevelCameras(int player, bool primary) const
{
    if (!_match) return _solo->LevelCameras.at(primary ? 0 : 1);
    return primary ? _match->PlayerLevelCameras.at(static_cast<std::size_t>(player)) : _match->SecondaryLevelCamera;
}

// Members that only one kind of row has.
#define ONLY(Type, Member, row, Otherwise)                                                                             \
    Type GameplayLevelData::Member() const                                                                             \
    {                                                                                                                  \
        return row ? row->Member : Otherwise;                                                                          \
    }
ONLY(int, MatchSeconds, _match, -1)
ONLY(int, CpRewardOnLeak, _match, 0)
ONLY(const std::string&, SuddenDeathLevelCombatId, _match, none)
ONLY(int, HeroLimitFirstClearOverride, _solo, -1)
ONLY(bool, IsTutorial, _solo, false)
ONLY(bool, SandboxMode, _solo, false)
ONLY(bool, WaveStartsImmediately, _solo, false)
