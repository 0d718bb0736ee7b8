#pragma once
// What both players did in a battle, side by side: the template "panel-match_statistics".
#include "KeltoRules/BattleLog.h"
#include "toolkit/ui/ViewModel.h"
#include <memory>

namespace matchmaking
{
using BattleRecord = std::shared_ptr<const sim::BattleLog>;
using PlayerRecord = std::shared_ptr<const sim::PlayerLog>;

// The player's column and the opponent's. A player missing from the log has an empty column.
class BattleRecorderLogViewModel : public ViewModel
{
    REFLECTED(BattleRecorderLogViewModel)
  public:
    void SetModel(const Any& log) override; // takes a BattleRecord

    PROPERTY(PlayerRecord, LocalLog)
    PROPERTY(PlayerRecord, RemoteLog)
};

class BattleRecorderLogPlayerViewModel : public ViewModel
{
    REFLECTED(BattleRecorderLogPlayerViewModel)
  public:
    void SetModel(const Any& log) override; // takes a PlayerRecord

    PROPERTY(std::string, HeroDeaths)
    PROPERTY(std::string, HeroSells)
    PROPERTY(std::string, HeroDeploys)
    PROPERTY(std::string, EnemiesKilled)
    PROPERTY(std::string, EnemiesLeaked)
    PROPERTY(std::string, CpSpent)
    PROPERTY(std::string, AbilityActivations)
    PROPERTY(std::string, KeltoHealth)
};
} // namespace matchmaking
