#pragma once
// Whom the player has chosen on the map: a hero, an enemy, a rune or a gadget, or nobody.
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
    bool TrySelect(ISelectable* entity);   // false for one that can't be
    void TryDeselect(ISelectable* entity); // nobody: whoever listens hears that nobody is chosen
    void DeselectAny()
    {
        if (_selected) Deselect();
    }

    bool GamespaceClicksEnabled() const { return _gamespaceClicksEnabled; }
    void SetGamespaceClicksEnabled(bool isEnabled) { _gamespaceClicksEnabled = isEnabled; }

    sim::TickModePreferences GetPreferredTickMode() const;

    // What a tap there means; nothing for the ground.
    ISelectable* EvaluateTap(Vec2 screen) const;

  private:
    void Deselect();
    void HandleTouch(int id, Vec2 screen);
    bool IsPickingBlocked(Vec2 screen) const;
    void HandleUnitDestroyed(const frames::UnitDestroyedEventDataT& death);
    void OnRestart(const frames::LevelRestartEventDataT&) { DeselectAny(); }
    void OnWillRestart();
    void OnRestrictTapHeroSelect(const std::string& heroId);
    void OnForceEndTutorials(ForceEndTutorialStyles styles);

    Ref<ISelectable> _selected;
    double _deselectedAt = -1;         // of the game's time
    std::string _restrictHeroSelectId; // empty: no restriction
    bool _gamespaceClicksEnabled = true;
};
} // namespace battle
