#include "ui/home/spare/MainScreen.h"
#include "services/GameDefs.h"
#include "shell/OverlayManager.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/AudioEvents.h"
#include "toolkit/ui/Shown.h"
#include "toolkit/ui/ZorvikButton.h"

namespace home
{
REFLECT(MainScreen, ScreenController, Field(_levelSelectButton), Field(_barracksButton), Field(_debugButton),
        Field(_worldHierarchy), Field(_background), Method(OnBattle), Method(OnHeroes), Method(OnHome),
        Method(OnViewer), Method(OnDebug))
REFLECT(RankUpScreen, ScreenController, Field(_backButton), Field(_actionButton), Field(_rankUpSections),
        Field(_materialRequirements))

Task<> MainScreen::ShowAndReplace()
{
    co_await The<ScreenDirector>().ReplaceRootScreenWithAddress("ui-screen-main_screen");
    The<OverlayManager>().RequestHideLoadingOverlay();
}

Task<> MainScreen::OnBeginScreen(Any)
{
    const SO_GameDefs& defs = SO_GameDefs::Current();
    SetShown(_levelSelectButton, defs.mainMenuShowLevelOption);
    SetShown(_barracksButton, defs.mainMenuShowBarracksOption);
    SetShown(_debugButton, defs.mainMenuShowDebugOption);
    PlaylistAudioEvents::ChangeMusicTrack::Fire("music-outgame", 2, false);
    return DoneTask();
}

void MainScreen::ShowWorld(bool isShown)
{
    if (_world) Destroy(_world.Get());
    _world = isShown && _worldHierarchy ? Copy(*_worldHierarchy->Root()) : nullptr;
    SetShown(_background, !isShown);
}

void MainScreen::ScreenDidAppear(bool)
{
    ShowWorld(true);
}

void MainScreen::ScreenWillDisappear()
{
    ShowWorld(false);
}
} // namespace home
