#pragma once
// What a hero wears, and what lies in the bag for each of his places. A piece is looked at first, with what it would
// change, and then put on or taken off.
#include "KeltoGameDataTypes/Enums.h"
#include "services/equipment/EquipmentInstance.h"
#include "toolkit/ui/ObservableList.h"
#include "ui/heroes/HeroScreen.h"

namespace heroes
{
// A piece, or a place for one.
struct GearTile
{
    data::EquipmentSlot slot{};
    EquipmentRecord piece; // nothing in an empty place
    bool isSelected = false;
};

class GearCell : public ViewModel
{
    REFLECTED(GearCell)
  public:
    void OnCreated() override;
    void SetModel(const Any& tile) override; // a std::shared_ptr<const GearTile>
    const GearTile* Tile() const { return _tile.get(); }

    PROPERTY(std::string, Icon)
    PROPERTY(std::string, Frame)
    PROPERTY(std::string, Level)
    PROPERTY(std::string, Stars)
    PROPERTY(bool, IsSelected)
    PROPERTY(bool, IsEmpty)

  private:
    void OnTapped();

    std::shared_ptr<const GearTile> _tile;
};

class HeroGearPage : public HeroPage
{
    REFLECTED(HeroGearPage)
  public:
    void OnCreated() override;
    void ShowHero(const HeroRecord& hero) override;
    bool HasDot(const HeroInstance& hero) const override; // something fits an empty place
    void Select(const GearTile& tile);

    PROPERTY(std::string, Title)
    PROPERTY(std::string, Changes) // of his numbers, by the piece that is looked at
    PROPERTY(std::string, Set)
    PROPERTY(std::string, ButtonText)
    PROPERTY(std::string, Guidance) // where there is nothing
    PROPERTY(bool, HasPiece)
    LIST_PROPERTY(std::shared_ptr<const GearTile>, Places)
    LIST_PROPERTY(std::shared_ptr<const GearTile>, Bag)

  private:
    void Refresh();
    void ShowPiece();
    Task<> OnWear();

    Ref<ZorvikButton> _wear;
    HeroRecord _hero;
    data::EquipmentSlot _slot{};
    std::string _chosen; // the piece that is looked at
};
} // namespace heroes
