#pragma once
// The info panel of the selected unit, a strip in place of the row of heroes, or above it. It has one content for each
// kind of unit, and shows the first one that accepts the unit.
//
//     { "type": "SelectedEntityGameplayHud", "contents": ["@Hero", "@Enemy", "@Gadget", "@Rune"],
//       "hiddenTags": ["Level_Sidebar"] }
#include "battle/hud/HeroInfoViewModel.h"
#include "battle/visuals/EnemyGameplayView.h"
#include "battle/visuals/HeroGameplayView.h"
#include "toolkit/ui/Tagger.h"

namespace engine
{
class Template;
} // namespace engine

namespace battle
{
class EnemySelectionUI;

class SelectedEntityGameplayHudContentBase : public ViewModel
{
    REFLECTED(SelectedEntityGameplayHudContentBase)
  public:
    virtual bool Show(ISelectable& selected) = 0; // false if the content is for another kind of unit
    virtual void Refresh() {}                     // call this when the unit may have changed
    virtual bool LeavesSidebar() const { return false; }
};

class SelectedHeroGameplayHudContent : public SelectedEntityGameplayHudContentBase
{
    REFLECTED(SelectedHeroGameplayHudContent)
  public:
    bool Show(ISelectable& selected) override;
    void Refresh() override;
    bool LeavesSidebar() const override; // true for a hero that still waits there
    void OnCreated() override;

  private:
    void OnHeroChanged(HeroGameplayView& hero);
    void OnActionSlotChanged(const frames::ActionSlotChangedBindingEventDataT&) { Refresh(); }

    Ref<HeroInfoViewModel> _info;
    Ref<HeroGameplayView> _selectedHeroView;
};

class SelectedEnemyGameplayHudContent : public SelectedEntityGameplayHudContentBase
{
    REFLECTED(SelectedEnemyGameplayHudContent)
  public:
    bool Show(ISelectable& selected) override;
    void ForceSetData(const EnemyGameplayView& enemy);
    void OnCreated() override;

    PROPERTY(std::string, Portrait)
    PROPERTY(std::string, EnemyName)
    PROPERTY(std::string, Description)
    PROPERTY(std::string, Level)
    PROPERTY(std::string, BaseDamage) // damage to the kelto
    PROPERTY(std::string, ElementIcon)
    PROPERTY(std::string, ElementName)
    PROPERTY(std::string, ClassName)

  private:
    void AddTip(std::string icon, std::string title, std::string description);

    Ref<HeroAbilityInfo> _elementTip, _classTip;
    std::vector<Ref<HeroAbilityInfo>> _tips; // filled from the left: first skills, then armour and buffs
    std::size_t _tipCount = 0;
};

class SelectedGadgetGameplayHudContent : public SelectedEntityGameplayHudContentBase
{
    REFLECTED(SelectedGadgetGameplayHudContent)
  public:
    bool Show(ISelectable& selected) override;

    PROPERTY(std::string, Portrait)
    PROPERTY(std::string, GadgetName)
    PROPERTY(std::string, Description)
    PROPERTY(std::string, AbilityName)
    PROPERTY(std::string, AbilityDescription)
    PROPERTY(std::string, AbilityIcon)
    PROPERTY(RangeMarks, Range)
};

class SelectedRuneGameplayHudContent : public SelectedEntityGameplayHudContentBase
{
    REFLECTED(SelectedRuneGameplayHudContent)
  public:
    bool Show(ISelectable& selected) override;

    PROPERTY(std::string, Portrait)
    PROPERTY(std::string, RuneName)
    PROPERTY(std::string, Description)
};

class SelectedEntityGameplayHud : public engine::Component, public engine::ILateFrameStep
{
    REFLECTED(SelectedEntityGameplayHud)
  public:
    void OnStarted() override;
    void OnLateFrame() override; // updates its position, as the phone may be turned
    void OnDestroyed() override;

  private:
    void OnSelectionChanged(ISelectable* selected);
    void OnReSelect(ISelectable& selected) { OnSelectionChanged(&selected); }
    void ShowContent(const SelectedEntityGameplayHudContentBase* content);
    void OnActionCamStarted(const std::vector<sim::EntityHandle>&);
    void OnActionCamStopped() { StartRoutine(Return()).Forget(); }
    Task<> Return();
    void HideTagged(bool areHidden);
    void CloseSelection();

    std::vector<Ref<SelectedEntityGameplayHudContentBase>> _contents;
    std::vector<Tag> _hiddenTags; // of the widgets that the panel covers
    engine::Share<engine::Template> _selectionRing;
    float _aboveSidebar = 0;        // how far the panel moves up while the hero row stays
    float _lift = 0, _wideLift = 0; // how far it is up now; on wide screens, the row is beside it
    Ref<EnemySelectionUI> _ring;
    bool _hidesTagged = false;
};

// The ring in the world around the selected unit.
class EnemySelectionUI : public engine::Component, public engine::ILateFrameStep
{
    REFLECTED(EnemySelectionUI)
  public:
    void Play(const IEntityView* target);
    void Hide();
    void OnLateFrame() override;

  private:
    Ref<const IEntityView> _target;
    sim::EntityHandle _entity;
};
} // namespace battle
