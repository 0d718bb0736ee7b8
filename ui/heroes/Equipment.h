#pragma once
// Pieces of gear as tiles, and as cards with all details of a piece.
//
//     LIST_PROPERTY(EquipmentModelRecord, Bag)  // and the template binds it with "cell-gear"
//     _card->SetModel(piece);             // an EquipmentRecord
//
// A tapped tile notifies the nearest IEquipmentList among its parents.
#include "toolkit/ui/ObservableList.h"
#include "toolkit/ui/ViewModel.h"
#include "ui/heroes/HeroStats.h"

namespace heroes
{
// A piece of gear, or an empty place for one.
struct EquipmentModel
{
    data::EquipmentSlot Slot{};
    EquipmentRecord Piece; // null in an empty place
    bool IsSelected = false;
    bool HasChoice = false; // the place is empty, and the bag has something that the hero may wear
};

using EquipmentModelRecord = std::shared_ptr<const EquipmentModel>;
using EquipmentModels = std::vector<EquipmentModelRecord>;

class IEquipmentList
{
  public:
    virtual ~IEquipmentList() = default;
    virtual void OnItemTapped(EquipmentModelRecord item) = 0;
};

class EquipmentItemViewModel : public ViewModel
{
    REFLECTED(EquipmentItemViewModel)
  public:
    void OnCreated() override;
    void SetModel(const Any& item) override; // takes an EquipmentModelRecord
    const EquipmentModelRecord& Item() const { return _item; }

    PROPERTY(std::string, IconAddress)
    PROPERTY(std::string, BonusIcon) // the icon of its set
    PROPERTY(std::string, RarityBorderAddress)
    PROPERTY(std::string, Level)
    PROPERTY(std::string, Stars)
    PROPERTY(bool, IsSelected)
    PROPERTY(bool, IsEmpty)
    PROPERTY(bool, HasChoice)
    PROPERTY(bool, IsLevelSet)
    PROPERTY(bool, IsLocked)

  private:
    void OnTapped();

    EquipmentModelRecord _item;
};

struct EquipmentNumbers
{
    static float Score(const EquipmentInstance& piece);
    static float PrimaryStat(const EquipmentInstance& piece, int level);
    static StatRecords SecondaryStats(const EquipmentInstance& piece); // stats of later levels are locked
};

std::string GetTitle(const EquipmentInstance& piece);

// The bonus of a complete set.
struct EquipmentSetBonusStatModel
{
    std::string SetId;
    bool IsPreview = false; // the selected piece would complete the set
};
using SetBonusRecord = std::shared_ptr<const EquipmentSetBonusStatModel>;

class EquipmentExaminationViewModel : public ViewModel
{
    REFLECTED(EquipmentExaminationViewModel)
  public:
    void SetModel(const Any& piece) override; // takes an EquipmentRecord; null leaves the card as it is
    void ShowLevels(int gained);              // previews the card after this many levels
    const EquipmentRecord& Piece() const { return _piece; }

    PROPERTY(EquipmentModelRecord, Item) // for the tile on the card
    PROPERTY(std::string, ItemTitle)
    PROPERTY(std::string, RarityTitle)
    PROPERTY(Color, RarityColor, 1, 1, 1, 1)
    PROPERTY(std::string, VarnoPower)
    PROPERTY(SetBonusRecord, Bonus)
    PROPERTY(std::string, BonusName) // the name of its set
    PROPERTY(std::string, BonusIcon)
    PROPERTY(std::string, BonusDescription)
    PROPERTY(std::string, BonusRequirement) // how many pieces the bonus needs
    PROPERTY(bool, IsLocked)
    LIST_PROPERTY(StatRecord, Stats) // the main one comes first

  private:
    EquipmentRecord _piece;
};
} // namespace heroes
