#pragma once
// What can be done with a piece of gear, and what that costs: swapping it for another, taking it off, or levelling it
// up by consuming others.
//
//     EquipmentSwapDialog::Show(hero, worn, other);
//     EquipmentUnequipDialog::Show(worn);
//     EquipmentLevelUpDialog::Show(piece);
#include "toolkit/screens/ScreenController.h"
#include "ui/heroes/Equipment.h"
#include "ui/heroes/HeroCosts.h"

class ThemedZorvikTextButton;

namespace heroes
{
class EquipmentSwapDialog : public ScreenDialogController
{
    REFLECTED(EquipmentSwapDialog)
  public:
    struct InitData
    {
        HeroModelRecord hero;
        EquipmentRecord previous, next;
    };

    static void Show(HeroModelRecord hero, EquipmentRecord previous, EquipmentRecord next);

    Task<> OnBeginScreen(Any userData) override;
    void OnEnabled() override;

  private:
    Task<> OnSwap();
    void OnBurn();
    void OnEquipmentRemoved(const std::string& id);
    void OnHeroesRemoved(const std::vector<HeroUniqueId>& ids);

    Ref<ThemedZorvikTextButton> _swap;
    InitData _init;
};

class EquipmentSwapViewModel : public ViewModel
{
    REFLECTED(EquipmentSwapViewModel)
  public:
    void Show(const EquipmentSwapDialog::InitData& init);

    PROPERTY(EquipmentModelRecord, PreviousModel)
    PROPERTY(EquipmentModelRecord, NewModel)
    PROPERTY(std::string, PreviousTitle)
    PROPERTY(std::string, NewTitle)
    PROPERTY(std::string, VarnoPower) // the scores of both pieces; only one if they are equal
    LIST_PROPERTY(StatRecord, Stats)
};

class EquipmentUnequipDialog : public ScreenDialogController
{
    REFLECTED(EquipmentUnequipDialog)
  public:
    static void Show(EquipmentRecord piece);

    Task<> OnBeginScreen(Any userData) override;
    void OnEnabled() override;

  private:
    Task<> OnUnequip();
    void OnEquipmentRemoved(const std::string& id);

    Ref<ThemedZorvikTextButton> _unequip;
    EquipmentRecord _piece;
};

// The levels that a piece gains with a given amount of experience.
struct EquipmentProgress
{
    int levelsGained = 0;
    int needed = 0, held = 0; // experience for the level that is being filled; 0 needed: there is none
    CurrencyPairs cost;       // of all levels up to and including that one

    static EquipmentProgress Of(const EquipmentInstance& piece, int experience);
};

class EquipmentLevelUpViewModel : public ViewModel, public IEquipmentList
{
    REFLECTED(EquipmentLevelUpViewModel)
  public:
    void OnEnabled() override;
    void SetModel(const Any& piece) override; // takes an EquipmentRecord
    void OnItemTapped(EquipmentModelRecord item) override;

    PROPERTY(float, ProgressBarPercent)
    PROPERTY(std::string, LevelUpCountText)
    PROPERTY(std::string, ExperienceRatioText)
    PROPERTY(std::string, Level) // the current level and the one to be reached
    PROPERTY(bool, HasFodder)
    LIST_PROPERTY(EquipmentModelRecord, OwnedEquipment) // pieces that may be consumed
    LIST_PROPERTY(CostRecord, LevelUpCost)

  private:
    void Refresh();
    void ShowProgress();
    Task<> OnLevelUp();
    void OnEquipmentUpdated(const EquipmentRecord& piece);
    void OnEquipmentRemoved(const std::string& id);

    Ref<EquipmentExaminationViewModel> _card;
    Ref<ThemedZorvikTextButton> _levelUp;
    Ref<engine::SceneObject> _effect;
    EquipmentRecord _piece;
    std::vector<std::string> _chosenToConsume;
};

class EquipmentLevelUpDialog : public ScreenDialogController
{
    REFLECTED(EquipmentLevelUpDialog)
  public:
    static void Show(EquipmentRecord piece);
};
} // namespace heroes
