#pragma once
// Manages the selected entity: a hero, an enemy, a rune, a gadget, or none.
//
//     OnEntitySelectionChange::RegisterListener<&SelectedPanel::OnSelected>(this);
//     picking->TrySelect(hero);
#include "KeltoRules/BattleEnums.h"
#include "SimUpdateDataTypes/records_generated.h"
#include "ZorvikCore/Event.h"
#include "ZorvikCore/Vectors.h"
#include "services/above/ITutorials.h"

namespace battle
{
class ISelectable;

// Fired with the selected entity, or null. While an entity is being deselected, GetSelected() still returns it.
struct OnEntitySelectionChange : Event<OnEntitySelectionChange, ISelectable*>
{
};

struct OnEntityReSelect : Event<OnEntityReSelect, ISelectable&> // the selected one was selected again
{
};

class EntityPickingService : public Service
{
  public:
    EntityPickingService();

    ISelectable* GetSelected() const { return _selected.Get(); }
    bool TrySelect(ISelectable* entity);   // false if it can't be selected now
    void TryDeselect(ISelectable* entity); // nullptr: if nothing is selected, listeners are notified again
    void DeselectAny()
    {
        if (_selected) Deselect();
    }

    bool GamespaceClicksEnabled() const { return _gamespaceClicksEnabled; }
    void SetGamespaceClicksEnabled(bool isEnabled) { _gamespaceClicksEnabled = isEnabled; }

    sim::TickModePreferences GetPreferredTickMode() const;

    // Returns the entity that a tap at this point would select, or null for the ground.
    ISelectable* EvaluateTap(Vec2 screen) const;

  private:
    void Deselect();
    void HandleTouch(int id, Vec2 screen);
    bool IsPickingBlocked(Vec2 screen) const;
    void HandleUnitDestroyed(const frames::UnitDestroyedEventDataT& death);
    void OnRestart(const frames::LevelRestartEventDataT&) { DeselectAny(); }
    void OnRestrictTapHeroSelect(const std::string& heroId);
    void OnForceEndTutorials(ForceEndTutorialStyles styles);

    Ref<ISelectable> _selected;
    double _deselectedAt = -1;         // in game time
    std::string _restrictHeroSelectId; // empty: no restriction
    bool _gamespaceClicksEnabled = true;
};
} // namespace battle
