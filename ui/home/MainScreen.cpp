#include "ui/home/MainScreen.h"
#include "services/GameDefs.h"
#include "shell/OverlayManager.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/AudioEvents.h"
#include "toolkit/ui/Shown.h"
#include "toolkit/ui/ZorvikButton.h"
#include "ui/heroes/HeroViewer.h"
#include "widgets/Navigation.h"

namespace home
{
REFLECT(MainScreen, ScreenController, Field(_levelSelectButton), Field(_heroViewerButton), Field(_homeButton),
        Field(_barracksButton), Field(_debugButton), Field(_worldHierarchy), Field(_background))
REFLECT(RankUpScreen, ScreenController, Field(_backButton), Field(_actionButton), Field(_rankUpSections),
        Field(_materialRequirements))

Task<> MainScreen::ShowAndReplace()
{
    co_await The<ScreenDirector>().ReplaceRootScreenWithAddress("ui-screen-main_screen");
    The<OverlayManager>().RequestHideLoadingOverlay();
}

Task<> MainScreen::OnBeginScreen(Any)
{
    const auto bind = [](const Ref<ZorvikButton>& button, bool isShown, Task<> (*show)()) {
        if (button) button->SetActionCallback(ButtonAction([show] { return show(); }));
        SetShown(button, isShown);
    };
    const SO_GameDefs& defs = SO_GameDefs::Current();
    bind(_levelSelectButton, defs.mainMenuShowLevelOption, [] { return ShowRoute("ui-screen-battle_mode"); });
    bind(_barracksButton, defs.mainMenuShowBarracksOption, [] { return ShowRoute("ui-screen-barracks"); });
    bind(_debugButton, defs.mainMenuShowDebugOption, [] { return ShowRoute("ui-screen-debug_menu"); });
    bind(_homeButton, false, [] { return GoHome(); });
    bind(_heroViewerButton, false, &heroes::HeroViewer::Show);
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
