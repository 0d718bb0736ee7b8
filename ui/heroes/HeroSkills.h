#pragma once
// Skills: a cell for lists of them, the page with the next rank, and the dialog with all ranks.
//
//     LIST_PROPERTY(HeroSkillRecord, Skills)    // and the template binds it with "cell-hero_skill"
//     HeroSkillsPreviewDialog::Show(model);
#include "toolkit/screens/ScreenController.h"
#include "toolkit/ui/ObservableList.h"
#include "ui/heroes/HeroScreen.h"
#include "widgets/TooltipManager.h"

class ScrollRectHelpers;
class ZorvikButton;

namespace heroes
{
// Fired when a skill is selected. All lists mark it.
struct HeroSkillListItemSelected : Event<HeroSkillListItemSelected, const HeroSkillRecord&>
{
};

// A skill in a list. A tap shows its tooltip, or selects it if the template says so.
class HeroSkillItemViewModel : public ViewModel, public ITooltipable
{
    REFLECTED(HeroSkillItemViewModel)
  public:
    void OnCreated() override;
    void SetModel(const Any& skill) override; // takes a HeroSkillRecord; null if the hero has no such skill
    void TriggerTooltip() override;

    PROPERTY(std::string, SkillName)
    PROPERTY(std::string, SkillDescription)
    PROPERTY(std::string, SkillShortDescription)
    PROPERTY(std::string, SkillAbilityType)
    PROPERTY(std::string, SkillBannerLabel)
    PROPERTY(std::string, SkillRankTitle)
    PROPERTY(std::string, SkillTooltip)
    PROPERTY(std::string, SkillSprite)
    PROPERTY(std::string, SkillSpriteFrame)
    PROPERTY(std::string, StateIcon) // a check, or a lock
    PROPERTY(bool, IsUnlocked)
    PROPERTY(bool, IsSelected)
    PROPERTY(bool, AreTagsVisible) // shown for an ability only
    PROPERTY(bool, HasBanner)
    PROPERTY(bool, IsSkillSet)

  private:
    void OnTapped();
    void OnSelected(const HeroSkillRecord& skill);

    bool _selects = false;
    HeroSkillRecord _skill;
};

class HeroSkillViewModel : public HeroPage
{
    REFLECTED(HeroSkillViewModel)
  public:
    void ShowHero(const HeroModel& hero) override;
    bool HasDot(const HeroInstance& hero) const override;

    PROPERTY(std::string, SkillCurrentRank)  // the current rank and the next one
    PROPERTY(HeroSkillRecord, NextSkill)     // after the last rank, the skill at that rank
    PROPERTY(std::string, LockedByEvolution) // what the hero needs before the next rank
    PROPERTY(bool, IsAtMaxSkillRank)         // until the hero evolves or ascends
    PROPERTY(bool, HasNextSkill)
    PROPERTY(bool, CanRankUp)
    LIST_PROPERTY(CostRecord, SkillCost)

  private:
    Task<> OnRankUp();
    void OnPreview();

    Ref<ZorvikButton> _rankUp;
    std::vector<Ref<engine::SceneObject>> _effects; // one on the rank, one on the skill
};

// The ranks that one evolution unlocks.
struct SkillRanks
{
    std::string Title;
    HeroSkillRecords Skills;
};

class RankUpSegment : public ViewModel
{
    REFLECTED(RankUpSegment)
  public:
    void SetModel(const Any& ranks) override; // takes a std::shared_ptr<const SkillRanks>

    PROPERTY(std::string, Title)
    PROPERTY(bool, HasNewTalent)
    LIST_PROPERTY(HeroSkillRecord, Skills)
};

class HeroSkillsPreviewViewModel : public ViewModel
{
    REFLECTED(HeroSkillsPreviewViewModel)
  public:
    void FetchData(const HeroModelRecord& hero);

    void OnCreated() override;

    LIST_PROPERTY(std::shared_ptr<const SkillRanks>, Skills)
    LIST_PROPERTY(CostRecord, SkillCost)
    PROPERTY(HeroSkillRecord, CurrentSkill)
    PROPERTY(std::string, StateText) // says that the rank or all ranks are reached; empty while costs are shown
    PROPERTY(bool, IsAtMaxRank)
    PROPERTY(bool, IsCurrentRankUnlocked)
    PROPERTY(bool, ShouldShowCosts)

  private:
    void OnSelected(const HeroSkillRecord& skill);
    void OnListUpdated(const std::string& name);

    HeroModelRecord _hero;
};

class HeroSkillsPreviewDialog : public ScreenDialogController
{
    REFLECTED(HeroSkillsPreviewDialog)
  public:
    static void Show(HeroModelRecord hero);

    Task<> OnBeginScreen(Any userData) override;

  private:
    Task<> ScrollToChosen();

    Ref<ScrollRectHelpers> _ranks;
};
} // namespace heroes
