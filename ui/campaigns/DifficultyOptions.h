#pragma once
// Beside a drop-down: the difficulties of the story. A locked one has a lock, and can't be chosen. Where a reward for
// stars waits at another one than the chosen, that one and the closed list have a mark.
#include "KeltoGameDataTypes/Enums.h"
#include "ZorvikCore/Delegate.h"
#include "engine/ui/Image.h"
#include <set>

struct LootReward;

namespace campaigns
{
class DifficultyOptions : public engine::Component
{
    REFLECTED(DifficultyOptions)
  public:
    using IsUnlocked = Delegate<bool(data::Difficulty)>;
    using Selected = Delegate<void(data::Difficulty)>; // another one than before

    // The text says how a locked one is opened.
    void Init(data::Difficulty chosen, IsUnlocked isUnlocked, Selected onSelected,
              const char* lockedText = "difficulty_locked");
    void Choose(data::Difficulty difficulty); // tells nobody

  private:
    void OnDifficultySelected(int option);
    void OnStarRewardClaimed(const std::vector<LootReward>&) { MarkRewards().Forget(); }
    Task<> MarkRewards();
    void ShowOptions();
    int OptionOf(data::Difficulty difficulty) const;

    std::vector<data::Difficulty> _difficultyOptionsOrder{data::Difficulty::Normal, data::Difficulty::Hard,
                                                          data::Difficulty::Expert};
    data::Difficulty _chosen{};
    IsUnlocked _isUnlocked;
    Selected _onSelected;
    std::string _lockedText;
    Ref<engine::Image> _mark;
    std::set<data::Difficulty> _marked;
    Turns _searches;
};
} // namespace campaigns
