#pragma once
// The page with the gear that a hero wears, and a bag for each place. A tapped piece is shown beside the one worn
// there, with the changes to the hero's stats; it can be put on, taken off, levelled up, locked or dismantled.
#include "ui/heroes/Equipment.h"

class ZorvikButton;

namespace engine
{
class ScrollView;
}

namespace heroes
{
class SetBonusStatViewModel : public ViewModel
{
    REFLECTED(SetBonusStatViewModel)
  public:
    void SetModel(const Any& bonus) override; // takes a SetBonusRecord

    PROPERTY(std::string, Name)
    PROPERTY(std::string, Description) // what the set does; green if the selected piece would complete it
    PROPERTY(std::string, SetIcon)

  private:
    void OnTapped();
};

// The card of a piece, with its buttons.
class EquipmentCardViewModel : public EquipmentExaminationViewModel
{
    REFLECTED(EquipmentCardViewModel)
  public:
    void ShowButtons(bool isWorn, bool canWear);

    PROPERTY(std::string, WearText)

  private:
    Task<> OnWear();
    void OnLevelUp();
    void OnDismantle();
    Task<> OnLock();

    Ref<ZorvikButton> _wear;
};

class EquipmentPanelViewModel : public HeroPage, public IEquipmentList
{
    REFLECTED(EquipmentPanelViewModel)
  public:
    void OnEnabled() override;
    void OnDisabled() override;
    void ShowHero(const HeroModel& hero) override;
    void OnItemTapped(EquipmentModelRecord item) override;
    Task<> Wear(EquipmentRecord piece); // puts the piece on, or takes it off

    PROPERTY(std::string, Title)          // the name of the selected place
    PROPERTY(std::string, InventoryCount) // "14 / 100"
    PROPERTY(std::string, Guidance)       // a hint, shown while no piece is selected
    PROPERTY(bool, WindowIsVisible)       // whether the bag is open
    PROPERTY(bool, HasPrimary)
    PROPERTY(bool, HasSecondary)
    PROPERTY(bool, IsInventoryEmpty)
    PROPERTY(bool, HasBonusStats)
    LIST_PROPERTY(EquipmentModelRecord, Places)
    LIST_PROPERTY(EquipmentModelRecord, Inventory)
    LIST_PROPERTY(StatRecord, Stats)
    LIST_PROPERTY(SetBonusRecord, BonusStats)

  private:
    void Refresh();
    void ShowWindow(bool isVisible);
    void OnHideWindow();
    void ShowStats();
    void ShowCard(EquipmentCardViewModel& card, const EquipmentRecord& piece);
    EquipmentRecord WornAt(data::EquipmentSlot slot) const;
    bool MayWear(const EquipmentInstance& piece) const;

    std::vector<Ref<EquipmentCardViewModel>> _cards; // the primary one, and the one that is compared with it
    Ref<engine::ScrollView> _bag;
    HeroModelRecord _hero;
    data::EquipmentSlot _slot{};
    EquipmentRecord _primary, _secondary;
};
} // namespace heroes
