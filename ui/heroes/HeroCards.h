#pragma once
// Heroes as cards. The template decides what a card shows, by binding its properties:
//
//     { "name": "Hero", "components": [ { "type": "HeroCardViewModel" }, … ], "children": [
//         { "name": "Picture", "components": [ { "type": "Image" },
//                                              { "type": "ImageBinding", "Property": "LargeIcon" } ] } ] }
//
//     card->SetModel(heroes::MakeHeroCard(hero));
//
// Tiles are cards with marks, for grids of all heroes: `widget-hero_tile`. Pickers have a list of cards and slots to
// fill: derive from HeroSelectorViewModelBase.
#include "engine/draw/Color.h"
#include "engine/ui/Command.h"
#include "engine/ui/RecyclingGrid.h"
#include "toolkit/ui/ObservableList.h"
#include "toolkit/ui/Tagger.h"
#include "toolkit/ui/ViewModel.h"
#include "ui/heroes/HeroRecords.h"

namespace data
{
struct HeroDataT;
}

namespace heroes
{
struct BasicHeroModel
{
    std::string Id; // names the hero's row in SO_HeroData
    ::HeroUniqueId UniqueId;
    std::string FamilyId;
    std::string SmallIcon, LargeIcon;
    std::string Name; // a text key, or the name itself
    data::ElementSystemTypes Element{};
    data::Role Role{};
    int Ascension = 0, Evolution = 0, Level = 0, Score = 0;
    int RarityLevel = 0; // the hero's natural stars

    HeroTraits Traits() const; // of an owned hero
};

using HeroCardRecord = std::shared_ptr<const BasicHeroModel>; // null in an empty place

// Returns null for a hero unknown to the game data.
HeroCardRecord MakeHeroCard(const HeroInstance& hero);

// Compares names in the player's language. Returns less than 0 if `a` comes first.
int CompareNames(const BasicHeroModel& a, const BasicHeroModel& b);

// Returns the card of a hero that the player owns.
HeroCardRecord GetHeroModelFromUniqueId(const HeroUniqueId& id);

class BasicHeroViewModel : public ViewModel
{
    REFLECTED(BasicHeroViewModel)
  public:
    void SetModel(const Any& card) override; // takes a HeroCardRecord
    const HeroCardRecord& Hero() const { return _hero; }

    virtual void Refresh();

    PROPERTY(std::string, Name)
    PROPERTY(std::string, Element) // this and the next two are addresses of pictures
    PROPERTY(std::string, LargeIcon)
    PROPERTY(std::string, SmallIcon)
    PROPERTY(std::string, Role) // the address of a picture, too
    PROPERTY(std::string, RoleText)
    PROPERTY(std::string, Stars)
    PROPERTY(std::string, Level)
    PROPERTY(std::string, ScoreText)
    PROPERTY(std::string, RarityBorder)
    PROPERTY(bool, IsHeroSet)
    PROPERTY(bool, IsHeroLocked) // locked by the player, so that it can't be consumed

  private:
    HeroCardRecord _hero;
};

// --- cards that are tapped

struct HeroCardTappedEvent : Event<HeroCardTappedEvent, const HeroCardRecord& /*null for an empty card*/>
{
};

struct HeroSelectedEvent : Event<HeroSelectedEvent, const HeroUniqueId& /*invalid: none*/>
{
};

struct HeroSelectedForFusionEvent : Event<HeroSelectedForFusionEvent, const HeroUniqueId&>
{
};

struct HeroUnselectedForFusionEvent : Event<HeroUnselectedForFusionEvent, const HeroUniqueId&>
{
};

// Fired with the heroes chosen in the picker, in the order of its slots.
struct HeroFusionSelectedEvent : Event<HeroFusionSelectedEvent, const std::vector<HeroUniqueId>&>
{
};

class HeroCardViewModel : public BasicHeroViewModel
{
    REFLECTED(HeroCardViewModel)
  public:
    void OnCreated() override;
    void OnEnabled() override;
    void Refresh() override;

    Task<> OnHeroCardPressed();
    void OnHeroCardSelected(const HeroUniqueId& id);

    PROPERTY(bool, IsSelected)
    PROPERTY(std::shared_ptr<engine::Command>, PressedCommand)

  private:
    HeroUniqueId _currentlySelectedId;
    Ref<Tagger> _taggedButton;
    Tag _tag = Tag::HeroSelect_Hero;
};

// A card in the picker's list, which also shows whether its hero is in a slot.
class FusionListHeroCardViewModel : public HeroCardViewModel
{
    REFLECTED(FusionListHeroCardViewModel)
  public:
    void OnEnabled() override;
    void Refresh() override;

    PROPERTY(bool, IsSelectedForFusion)

  private:
    void OnSlotsChanged(const HeroUniqueId&) { Refresh(); }
};

// --- tiles

using HeroCallback = Delegate<Task<>(const HeroRecord&)>; // the tapped tile waits for the task

// A card with marks, as grids and teams show it. The player can tap or hold it.
class HeroThumbnailCell : public BasicHeroViewModel, public engine::IPointerDown, public engine::IPointerUp
{
    REFLECTED(HeroThumbnailCell)
  public:
    // Shows a hero, without the marks of the previous one. Null hides the tile.
    void InitWithHeroData(HeroRecord hero, HeroCallback heroSelected = {}, HeroCallback heroLongPress = {},
                          bool showsProgression = false);

    // Each of these sets the line below the picture.
    void ShowStars();
    void ShowCp();
    void ShowScore();

    void SetLocked(bool locked) { SetIsNotAvailable(locked); }
    void SetSelected(bool selected) { SetIsSelected(selected); }
    void SetTeamSlotNumber(int slot); // from 1; anything less removes the number
    // Tags the tile, with the id of the hero's row as key. Among copies of a hero, only the first tile gets the tag.
    void SetTaggerAmong(const HeroRecords& heroes, Tag tag);
    void SetTagger(Tag tag, std::string key);
    void SubstituteSnapshotData(const std::string& levelId); // shows the hero as it was in the level's recorded battle

    const HeroRecord& GetHero() const { return _instance; }
    std::string GetHeroId() const;
    HeroUniqueId GetUniqueId() const;
    Vec3 GetPosition() const { return Host()->Position(); }

    void OnDisabled() override;
    void OnPointerDown(engine::PointerEvent& event) override;
    void OnPointerUp(engine::PointerEvent& event) override;

    PROPERTY(std::string, Line) // stars, cost or score
    PROPERTY(std::string, TeamSlot)
    PROPERTY(bool, HasTeamSlot)
    PROPERTY(bool, IsSelected)
    PROPERTY(bool, IsNotAvailable) // the hero can't be used in this level
    PROPERTY(bool, IsSought)       // the player has none of this kind yet
    PROPERTY(bool, HasProgression) // the hero can be improved

  private:
    Task<> OnPressed();
    Task<> WaitForLongPress();

    HeroRecord _instance;
    HeroCallback _onHeroClicked, _onLongPress;
    float _longPressDuration = 1; // seconds
    Turns _presses;
    bool _wasLongPress = false; // the end of a long press isn't a tap
};

// Shows a list of heroes in the RecyclingGrid beside it.
class HeroSelectGrid : public engine::Component, public engine::IGridDataSource
{
    REFLECTED(HeroSelectGrid)
  public:
    // Called each time a tile is filled, and by RefreshVisibleCells.
    using CellRule = Delegate<void(const HeroRecord&, HeroThumbnailCell&)>;

    // The first `apart` heroes of the list are separated from the others, above the grid's divider.
    void InitWithHeroData(HeroRecords heroes, HeroCallback heroSelected, HeroCallback heroLongPress,
                          CellRule onPostCellInit, int apart = 0);
    const HeroRecords& Heroes() const { return _heroes; }

    int GetItemCount() const override { return static_cast<int>(_heroes.size()); }
    int CountAboveDivider() const override { return _apart; }
    void SetCell(engine::SceneObject& cell, int index) override;

    void ScrollTo(const HeroUniqueId& id);
    void RefreshVisibleCells(); // only calls the CellRule again

    // Returns the tile of a hero, or null if it isn't in view.
    HeroThumbnailCell* GetHeroCell(const HeroUniqueId& id) const;

  private:
    engine::RecyclingGrid* Grid() const { return &Host()->Need<engine::RecyclingGrid>(); }

    Ref<engine::SceneObject> _nobody; // shown in an empty list
    HeroRecords _heroes;
    int _apart = 0;
    HeroCallback _onHeroSelected, _onHeroLongPress;
    CellRule _onPostCellInit;
};

// --- pickers

// Base view model of dialogs in which the player puts heroes into slots. Their templates bind both lists.
class HeroSelectorViewModelBase : public ViewModel
{
    REFLECTED(HeroSelectorViewModelBase)
  public:
    using HeroFilter = std::function<bool(const HeroInstance&, const data::HeroDataT&)>;

    void LoadHeroes(const HeroFilter& filter);
    void LoadSelectedHeroes(const std::vector<HeroUniqueId>& selectedHeroes); // the first hero is the current one
    void LoadSelectedHeroes(int emptySelectionSlots);

    std::vector<HeroUniqueId> GetSelectedHeroIds() const;
    bool IsInSlot(const HeroUniqueId& id) const;
    void ClearSelectedHeroes();
    void OnHeroTapped(const HeroCardRecord& hero);
    Task<> OnCloseDialog();

    void OnCreated() override;

    LIST_PROPERTY(HeroCardRecord, HeroList)         // heroes to choose from
    LIST_PROPERTY(HeroCardRecord, SelectedHeroList) // the heroes in the slots
    LIST_PROPERTY(std::shared_ptr<const HeroTraitModel>, SelectedHeroTraits)
    PROPERTY(HeroCardRecord, CurrentlySelectedHero)
    PROPERTY(std::string, Rarity)
    PROPERTY(Color, RarityColor, 0, 0, 0, 0)
    PROPERTY(std::shared_ptr<const HeroPersonalityModel>, Personality)
    PROPERTY(bool, IsSelectionListEmpty)
    PROPERTY(bool, IsHeroListEmpty, true)
    PROPERTY(std::shared_ptr<engine::Command>, CloseDialogCommand)
    PROPERTY(std::shared_ptr<engine::Command>, DoneButtonCommand)

  protected:
    virtual bool CanSelectLockedVarnos() const { return false; }
    virtual Task<> OnDoneButton(); // reports the chosen heroes, and closes
    virtual bool CanPressDoneButton() const { return true; }
    virtual void OnSelectedListChange(const HeroUniqueId&) {}
    virtual int VarnoListSort(const BasicHeroModel& a, const BasicHeroModel& b) const; // below 0: `a` comes first

  private:
    void OnListUpdated(const std::string& propertyName);
    Task<> SetInitialHeroAfterDoneLoading(HeroCardRecord hero);
    void SetSlots(std::vector<HeroCardRecord> slots, HeroCardRecord initialHero);
    int FindSlotOf(const HeroUniqueId& id) const;
    int FindFirstEmptySlot() const;
    bool IsSlot(int index) const { return index >= 0 && index < static_cast<int>(SelectedHeroList()->Count()); }
    const HeroCardRecord& HeroIn(int slot) const { return (*SelectedHeroList())[static_cast<std::size_t>(slot)]; }
    void PutIntoSlot(int index, HeroCardRecord hero);
    void AddNewHeroToList(const HeroCardRecord& hero);
    void SwapHeroAtIndex(int index, const HeroCardRecord& hero);
    void RemoveHeroAtIndex(int index);
    void SelectHeroAtIndex(int index);
    void ResetSelectionIndex();
    void TellAboutCurrentHero();

    bool _heroListIsReady = false, _selectedHeroListIsReady = false; // the lists have their cards
    Completion<> _listsAreReady;
    int _currentTargetIndex = 0; // the slot to which the next hero goes
};
} // namespace heroes
