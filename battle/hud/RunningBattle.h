#pragma once
// Shortcuts to the running battle, for the widgets of its screen.
//
//     PlayerView* player = Battle::LocalPlayer();
//     if (player && player->DeploymentCurrency() < cost) Battle::Tell(Tag::Level_SidebarBuild_Tooltip, "no_points");
#include "battle/client/SimInputService.h"
#include "battle/game/GameController.h"
#include "battle/visuals/SimViewService.h"
#include "toolkit/ui/Tagger.h"

namespace battle
{
struct Battle
{
    static GameController& Game() { return The<GameController>(); }
    static GameState State() { return Game().State(); }
    static const GameplayLevelData* Level() { return Game().GetGameplayLevelData(); }
    static bool IsPaused() { return State() == GameState::Paused; }

    static SimViewService& View() { return The<SimViewService>(); }
    static PlayerView* LocalPlayer() { return View().GetLocalPlayerView(); }
    static PlayerView* Opponent() { return View().GetOpponentPlayerView(); }
    static bool IsLocalPlayer(sim::PlayerHandle player) { return View().IsLocalPlayer(player); }
    static bool IsLocalPlayers(const HeroGameplayView& hero);
    static IEntityView* Entity(sim::EntityHandle handle);

    static bool InActionCamState(); // whether the camera shows an ability
    static ClientInputBuffer* Commands() { return SimInputService::Commands(); }

    // Places a widget over a point of the world. With `sideRoom`, it stays that far from the screen's sides.
    static void PlaceOver(engine::SceneObject& widget, Vec3 world, float sideRoom = 0);

    // Shows the player a message at one of the screen's anchors. The next message replaces it.
    static void Tell(Tag anchor, const char* textId);
};
} // namespace battle
