#pragma once
// Stats of a hero or of a piece of gear, one in each line: the current value and the future one.
//
//     LIST_PROPERTY(StatRecord, Stats)          // with "cell-hero_stat", or "cell-gear_stat" for short ones
//
// A line flashes when its hero has just become stronger: FlashChanges.
#include "KeltoRules/Stats.h"
#include "toolkit/ui/ObservableList.h"
#include "ui/heroes/HeroScreen.h"

namespace heroes
{
struct HeroStatModel
{
    data::StatTypes StatType{}; // if None, the title says what it is
    std::string StatTitle;      // translated
    std::string Icon;           // replaces the icon of the type
    float CurrentValue = 0, FutureValue = 0;
    std::string CurrentValueString, FutureValueString; // shown instead of the numbers, if set
    bool IsLocked = false;                             // a piece of gear gets the stat at a later level
    int UnlockLevel = 0;
    bool LessIsBetter = false;
};

using StatRecord = std::shared_ptr<const HeroStatModel>;
using StatRecords = std::vector<StatRecord>;

StatRecord MakeStat(data::StatTypes type, float now, float then);
StatRecord MakeStat(const char* titleKey, const char* icon, int now, int then);
StatRecord MakeCost(int now, int then); // the price of placing the hero on the map

// Compare a stat with the gear that the hero wears (`now`) and with other pieces (`then`).
StatRecord CompareGear(const HeroInstance& hero, data::StatTypes label, sim::CompositeStatTypes stat,
                       const std::vector<sim::EquipmentInfo>& now, const std::vector<sim::EquipmentInfo>& then);
StatRecord CompareGear(const HeroInstance& hero, data::StatTypes stat, const std::vector<sim::EquipmentInfo>& now,
                       const std::vector<sim::EquipmentInfo>& then);

class HeroStatViewModel : public ViewModel
{
    REFLECTED(HeroStatViewModel)
  public:
    void SetModel(const Any& stat) override; // takes a StatRecord
    void PlayVFX();

    PROPERTY(std::string, Icon)
    PROPERTY(std::string, Label)
    PROPERTY(std::string, CurrentValue)
    PROPERTY(std::string, ChangeValue) // the difference
    PROPERTY(std::string, FutureValue) // coloured as better or worse; empty if nothing changes
    PROPERTY(bool, IsUpgrading)
    PROPERTY(bool, IsDowngrading)

  private:
    Ref<engine::SceneObject> _valueChangedEffect;
};

// Call RememberNumbers before a change. FlashChanges then highlights the changed lines, one after the other.
std::vector<std::string> RememberNumbers(const engine::SceneObject& lines);
Task<> FlashChanges(Ref<engine::SceneObject> lines, std::vector<std::string> before);

// One stat of a piece of gear: "Attack", "8%".
class StatViewModel : public ViewModel
{
    REFLECTED(StatViewModel)
  public:
    void SetModel(const Any& stat) override; // takes a StatRecord

    PROPERTY(std::string, Title)
    PROPERTY(std::string, Value)
};

// The page with all stats of a hero: without gear, and with it.
class HeroStatsViewModel : public HeroPage
{
    REFLECTED(HeroStatsViewModel)
  public:
    void ShowHero(const HeroModel& hero) override;

    LIST_PROPERTY(StatRecord, Stats)
};
} // namespace heroes
