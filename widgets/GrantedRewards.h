#pragma once
// Shows what the player has just been given: up to three rewards float up from a widget, more are listed in a dialog.
//
//     const auto reply = co_await quests.CompleteQuest(id);
//     GrantedRewards::Show(LootReward::BuildFromServerRewards(reply->Rewards), button->Host()).Forget();
//
// Never await `Show` in a button's action.
#include "engine/scene/SceneObject.h"

struct LootReward;

namespace GrantedRewards
{
// Ends when the player has seen the rewards.
Task<> Show(std::vector<LootReward> rewards, Ref<engine::SceneObject> from = nullptr);

// Lets any number of rewards rise and fade.
Task<> Float(std::vector<LootReward> rewards, Ref<engine::SceneObject> from = nullptr, bool showAmount = true);

// Celebrates a hero among the rewards on a screen of its own: all dialogs close, and their flows end. Ends when the
// player has left that screen.
Task<> RevealHero(std::vector<LootReward> rewards);
} // namespace GrantedRewards
