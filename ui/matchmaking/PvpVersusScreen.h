#pragma once
// Both players and their heroes face to face, before a match begins. The screen closes by itself.
#include "engine/motion/TimelinePlayer.h"
#include "toolkit/screens/ScreenController.h"
#include "toolkit/ui/ObservableList.h"
#include "ui/heroes/HeroCards.h"
#include "ui/matchmaking/PlayerInfo.h"

namespace battle
{
struct ActiveMatchInfo;
}

namespace matchmaking
{
class PvpVersusViewModel : public ViewModel
{
    REFLECTED(PvpVersusViewModel)
  public:
    PROPERTY(PlayerInfo, LocalPlayerInfo)
    PROPERTY(PlayerInfo, RemotePlayerInfo)
    LIST_PROPERTY(heroes::HeroCardRecord, LocalPlayerTeam)
    LIST_PROPERTY(heroes::HeroCardRecord, RemotePlayerTeam)
};

class PvpVersusScreenController : public ScreenController
{
    REFLECTED(PvpVersusScreenController)
  public:
    using Match = std::shared_ptr<const battle::ActiveMatchInfo>;

    static Task<> PreloadOverlay(); // so that the overlay opens without delay
    static Task<> ShowOverlay(Match match);
    void HideOverlay(); // called by the overlay's timeline

    Task<> OnBeginScreen(Any match) override;

  private:
    Ref<PvpVersusViewModel> _viewModel;
    Ref<engine::TimelinePlayer> _timelineDirector;
};
} // namespace matchmaking
