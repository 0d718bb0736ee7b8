#pragma once
// Whom the player has chosen on the map: a hero, an enemy, a rune or a gadget, or nobody.
//
//     OnEntitySelectionChange::RegisterListener<&SelectedPanel::OnSelected>(this);
//     picking->TrySelect(hero);
#include "KeltoRules/BattleEnums.h"
#include "ZorvikCore/Event.h"
#include "ZorvikCore/Vectors.h"

namespace battle
{
class ISelectable;

// Or nobody. Until it has been told, GetSelected() still names who was chosen before.
struct OnEntitySelectionChange : Event<OnEntitySelectionChange, ISelectable*>
{
};

struct OnEntityReSelect : Event<OnEntityReSelect, ISelectable&> // tapped again
{
};

class EntityPickingService : public Service
{
  public:
    EntityPickingService();

    ISelectable* GetSelected() const { return _selected.Get(); }
    bool TrySelect(ISelectable* entity); // false for one that can't be
    void TryDeselect(ISelectable* entity);
    void DeselectAny();

    bool GamespaceClicksEnabled() const { return _gamespaceClicksEnabled; }
    void SetGamespaceClicksEnabled(bool isEnabled) { _gamespaceClicksEnabled = isEnabled; }

    sim::TickModePreferences GetPreferredTickMode() const;

    // What a tap there means; nothing for the ground.
    ISelectable* EvaluateTap(Vec2 screen) const;

  private:
    Ref<ISelectable> _selected;
    bool _gamespaceClicksEnabled = true;
};
} // namespace battle
