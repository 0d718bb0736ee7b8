#pragma once
// The pages on which a hero consumes others: evolution and ascension. Tapping a place for a hero in the price opens the
// picker. Heroes chosen there stay chosen until they can't be consumed any more, or another hero is shown.
#include "battle/hud/RangeGrid.h"
#include "ui/heroes/HeroCards.h"
#include "ui/heroes/HeroCosts.h"
#include "ui/heroes/HeroStats.h"

class ZorvikButton;

namespace heroes
{
// Defines which heroes may be consumed: those of a family or, without one, all with the same evolution.
struct FusionRule
{
    HeroUniqueId UniqueId; // the hero itself, which can't be consumed
    std::string HeroFamily;
    int StarLevel = 0;

    bool Allows(const HeroInstance& other) const;
};

class HeroFusionPage : public HeroPage
{
    REFLECTED(HeroFusionPage)
  public:
    void OnEnabled() override;
    void ShowHero(const HeroModel& hero) override;
    bool HasDot(const HeroInstance& hero) const override { return CanImprove(hero); }

    PROPERTY(std::string, Progress) // the stars before and after
    PROPERTY(std::string, Missing)  // what the hero still needs
    PROPERTY(bool, IsAtMax)
    PROPERTY(bool, HasStep)
    LIST_PROPERTY(StatRecord, Stats)
    LIST_PROPERTY(CostRecord, Cost) // currencies first, then the places for heroes

  protected:
    struct Step
    {
        CurrencyPairs price;
        int heroes = 0;
        std::string missing; // the level or evolution that the hero lacks
        StatRecords stats;
    };

    virtual bool CanImprove(const HeroInstance& hero) const = 0;
    virtual bool CanChoose(const HeroModel& hero) const = 0; // whether the hero has come far enough to consume others
    virtual std::optional<Step> FindStep(const HeroModel& hero) = 0;
    virtual FusionRule Rule(const HeroModel& hero) const = 0;
    virtual Task<bool> Request(HeroModelRecord hero, std::vector<HeroUniqueId> consumed) = 0;
    virtual const char* Name() const = 0; // "evolution"
    virtual std::string NextStars(const HeroModel& hero) const = 0;

  private:
    void OnCostItemTapped(const CostRecord& cost);
    void OnHeroesChosen(const std::vector<HeroUniqueId>& ids);
    void ShowPlaces();
    void OnButton() { AskAndImprove().Forget(); }
    Task<> AskAndImprove();

    Ref<ZorvikButton> _button;
    Ref<engine::SceneObject> _stats, _effect;
    CostRecords _price;
    std::vector<HeroUniqueId> _chosen; // the hero in each place; an invalid id if it is free
    HeroUniqueId _for;
    bool _hasEnoughHeroes = false;
};

class HeroEvolutionViewModel : public HeroFusionPage
{
    REFLECTED(HeroEvolutionViewModel)
  protected:
    bool CanImprove(const HeroInstance& hero) const override;
    bool CanChoose(const HeroModel& hero) const override { return hero.Level == hero.MaxLevel; }
    std::optional<Step> FindStep(const HeroModel& hero) override;
    FusionRule Rule(const HeroModel& hero) const override;
    Task<bool> Request(HeroModelRecord hero, std::vector<HeroUniqueId> consumed) override;
    const char* Name() const override { return "evolution"; }
    std::string NextStars(const HeroModel& hero) const override;
};

class HeroAscensionViewModel : public HeroFusionPage
{
    REFLECTED(HeroAscensionViewModel)
  public:
    void ShowHero(const HeroModel& hero) override;

    PROPERTY(std::string, AscensionDescription)
    PROPERTY(std::string, RangeDisplayText)
    PROPERTY(battle::RangeMarks, CurrentRange)
    PROPERTY(battle::RangeMarks, NextRange)
    PROPERTY(bool, HasAttackRangeChanges)

  protected:
    bool CanImprove(const HeroInstance& hero) const override;
    bool CanChoose(const HeroModel& hero) const override { return hero.Ascension < hero.Evolution; }
    std::optional<Step> FindStep(const HeroModel& hero) override;
    FusionRule Rule(const HeroModel& hero) const override;
    Task<bool> Request(HeroModelRecord hero, std::vector<HeroUniqueId> consumed) override;
    const char* Name() const override { return "ascension"; }
    std::string NextStars(const HeroModel& hero) const override;

  private:
    void ShowRange(const HeroModel& hero);
};

// --- the picker

class HeroFusionViewModel : public HeroSelectorViewModelBase
{
    REFLECTED(HeroFusionViewModel)
};

class HeroFusionDialog : public ScreenDialogController
{
    REFLECTED(HeroFusionDialog)
  public:
    struct InitData
    {
        FusionRule rule;
        std::vector<HeroUniqueId> heroesNeededToFuse; // the hero in each place, or an invalid id
    };

    static void Show(InitData init); // HeroFusionSelectedEvent reports the chosen heroes

    Task<> OnBeginScreen(Any userData) override;
};
} // namespace heroes
