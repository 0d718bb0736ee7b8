#pragma once
// Pieces of gear as tiles, and as cards that tell all about a piece.
//
//     LIST_PROPERTY(EquipmentModelRecord, Bag)  // and the template binds it with "cell-gear"
//     _card->SetModel(piece);             // an EquipmentRecord
//
// A tile that is tapped tells the nearest IEquipmentList above it.
#include "toolkit/ui/ObservableList.h"
#include "toolkit/ui/ViewModel.h"
#include "ui/heroes/HeroStats.h"

namespace heroes
{
// A piece, or a place for one.
struct EquipmentModel
{
    data::EquipmentSlot Slot{};
    EquipmentRecord Piece; // nothing in an empty place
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
    void SetModel(const Any& item) override; // an EquipmentModelRecord
    const EquipmentModelRecord& Item() const { return _item; }

    PROPERTY(std::string, IconAddress)
    PROPERTY(std::string, BonusIcon) // of its set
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
    static StatRecords SecondaryStats(const EquipmentInstance& piece); // stats that are still to come are locked
};

std::string GetTitle(const EquipmentInstance& piece);

// What a complete set gives.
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
    void SetModel(const Any& piece) override; // an EquipmentRecord; nothing hides the card
    void ShowLevels(int gained);              // the card as it would be after so many levels
    const EquipmentRecord& Piece() const { return _piece; }

    PROPERTY(EquipmentModelRecord, Item) // for the tile on the card
    PROPERTY(std::string, ItemTitle)
    PROPERTY(std::string, RarityTitle)
    PROPERTY(Color, RarityColor, 1, 1, 1, 1)
    PROPERTY(std::string, VarnoPower)
    PROPERTY(SetBonusRecord, Bonus)
    PROPERTY(std::string, BonusName) // of its set
    PROPERTY(std::string, BonusIcon)
    PROPERTY(std::string, BonusDescription)
    PROPERTY(std::string, BonusRequirement) // how many pieces it takes
    PROPERTY(bool, IsLocked)
    LIST_PROPERTY(StatRecord, Stats) // the main one comes first

  private:
    EquipmentRecord _piece;
};
} // namespace heroes
