#pragma once
// The setup of a level's battle, with one interface for battles against the computer and for matches:
//
//     const auto level = LevelUtility::GetGameplayLevelData(levelId, *abGameData);
//     hp = level->StartingHealth(playerIndex);
//
// A GameplayLevelData only refers to its row, which must outlive it; a data set's rows do. A level against the computer
// returns the same values for every player. A match throws std::out_of_range for a player that isn't in its row.
#include "KeltoGameDataTypes/Enums.h"
#include "ZorvikCore/Text.h"
#include <vector>

namespace data
{
struct RawGameplayLevelDataT;
struct RawGameplayLevelDataPvpT;
} // namespace data

class GameplayLevelData
{
  public:
    explicit GameplayLevelData(const data::RawGameplayLevelDataT& row) : _solo(&row) {}
    explicit GameplayLevelData(const data::RawGameplayLevelDataPvpT& row) : _match(&row) {}

    bool IsPvp() const { return _match; }
    const std::string& Id() const;

    // The battlefield.
    const std::string& MapDataAsset() const;
    const std::string& ViewAsset(int player) const;
    data::VirtualCameraTag LevelCameras(int player, bool primary) const;
    bool ShowEndpointBoxes() const;

    // The enemies.
    const std::string& LevelCombatId() const;
    int SpawnLevel() const;
    bool WaveStartsImmediately() const;
    int MatchSeconds() const;                            // -1 outside matches
    const std::string& SuddenDeathLevelCombatId() const; // empty outside matches

    // The players.
    int StartingHealth(int player) const;
    int StartingCurrency(int player) const;
    int CurrencyCap() const;
    float DeploymentEnergyRegenPerMinute(int player) const;
    int CpRewardOnLeak() const; // 0 outside matches
    int HeroLimit(int player) const;
    int HeroLimitFirstClearOverride() const; // 0 or less if there is no override
    const std::vector<Text>& LenderHeroIds() const;
    bool LenderHeroesOnly() const;

    // The level's own effects.
    const std::string& LevelStatusEffect1() const;
    const std::string& LevelStatusEffect1HeroFilter() const;
    const std::string& LevelStatusEffect2() const;
    const std::string& LevelStatusEffect2HeroFilter() const;
    const std::string& StatSourceId() const;

    int LeaksFor2StarDowngrade() const;
    int LeaksFor1StarDowngrade() const;
    bool IsTutorial() const;
    bool SandboxMode() const;

  private:
    const data::RawGameplayLevelDataT* _solo = nullptr;
    const data::RawGameplayLevelDataPvpT* _match = nullptr;
};
