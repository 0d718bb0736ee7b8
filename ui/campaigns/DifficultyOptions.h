#pragma once
// Fills the DropDown beside it with the story's difficulties. Locked ones have a lock, and can't be chosen.
#include "KeltoGameDataTypes/Enums.h"
#include "ZorvikCore/Delegate.h"
#include "engine/scene/SceneObject.h"

namespace campaigns
{
class DifficultyOptions : public engine::Component
{
    REFLECTED(DifficultyOptions)
  public:
    using IsUnlocked = Delegate<bool(data::Difficulty)>;
    using Selected = Delegate<void(data::Difficulty)>; // called when the player chooses another difficulty

    void Init(data::Difficulty chosen, IsUnlocked isUnlocked, Selected onSelected);

  private:
    void OnDifficultySelected(int option);
    int OptionOf(data::Difficulty difficulty) const;

    std::vector<data::Difficulty> _difficultyOptionsOrder{data::Difficulty::Normal, data::Difficulty::Hard,
                                                          data::Difficulty::Expert};
    data::Difficulty _chosen{};
    IsUnlocked _isUnlocked;
    Selected _onSelected;
};
} // namespace campaigns
