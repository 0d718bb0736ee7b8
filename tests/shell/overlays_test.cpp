#include "ZorvikCore/TimeService.h"
#include "engine/ui/Controls.h"
#include "shell/LoadingEvents.h"
#include "shell/overlays/DownloadOverlays.h"
#include "shell/overlays/LoadingOverlay.h"
#include "shell/spare/GameDataDownloadingOverlay.h"
#include "tests/shell/ShellTest.h"
#include "toolkit/screens/ScreenDirector.h"

namespace
{
class Overlays : public ShellTest
{
  protected:
    std::string story;

    OverlayManager::Action Noting(const char* what)
    {
        return [this, what] {
            story += what;
            return DoneTask();
        };
    }
};
} // namespace

TEST_F(Overlays, AnErrorHasAButtonForEachWayOut)
{
    overlays->ShowErrorDialog("network_timeout_title", "network_timeout_desc", Noting("restart "), Noting("retry "));
    Frames(40);
    Look("error");
    EXPECT_EQ(TextOf("Title"), "The server doesn't answer");
    EXPECT_EQ(TextOf("Reset"), "Restart");
    Finish(overlays->ShowDownloadOverlay(DownloadOverlayType::FullScreen)); // these come below it
    Finish(overlays->ShowLoadingOverlay(true));
    TapOn("Retry");
    EXPECT_EQ(story, "retry ");
    overlays->HideDownloadOverlay(DownloadOverlayType::FullScreen);

    // Another error replaces the first one, and flows that awaited it go on.
    const auto download = overlays->ShowDownloadFailed("a file");
    Frames(40);
    EXPECT_FALSE(Find("Reset"));
    overlays->ShowErrorDialog("Plain title", "Plain text");
    Frames(40);
    EXPECT_FALSE(download.IsRunning());
    EXPECT_EQ(TextOf("Title"), "Plain title");
    EXPECT_FALSE(Find("Retry"));
    Look("error-without-buttons");
    overlays->HideNetworkError();
    Frames(2);
    EXPECT_FALSE(Find("Panel"));
}

TEST_F(Overlays, AnErrorWithoutARetryComesBackAfterTheNext)
{
    overlays->ShowErrorDialog("The match is lost", "text", Noting("restart "), {}, "btn_restart");
    Frames(40);
    overlays->ShowErrorDialog("The server doesn't answer", "text", {}, [this] {
        overlays->HideNetworkError();
        return DoneTask();
    });
    Frames(40);
    EXPECT_EQ(TextOf("Title"), "The server doesn't answer");
    TapOn("Retry");
    EXPECT_EQ(TextOf("Title"), "The match is lost");
    EXPECT_FALSE(Find("Retry"));
    TapOn("Reset"); // a double tap doesn't restart the game
    EXPECT_EQ(story, "");
    Frames(40);
    TapOn("Reset");
    EXPECT_EQ(story, "restart ");
}

TEST_F(Overlays, TellHowMuchSpaceIsMissingAndWhatThePlayerChose)
{
    const auto first = overlays->ShowDiskSpaceWarning(500, 800);
    Frames(40);
    EXPECT_NE(TextOf("Body").find("Free up 300 MB more"), std::string::npos) << TextOf("Body");
    Look("disk-space");
    TapOn("Retry");
    EXPECT_FALSE(first.Get());
    const auto second = overlays->ShowDiskSpaceWarning(500, 800);
    Frames(40);
    TapOn("Reset");
    EXPECT_TRUE(second.Get());
    EXPECT_FALSE(Find("Panel"));
}

TEST_F(Overlays, LoadingShowsAPictureAndATipUntilItWasThereLongEnough)
{
    Finish(overlays->ShowLoadingOverlay(true));
    const std::string tip = TextOf("Tip");
    EXPECT_GT(tip.size(), 10u);
    LoadingPercentChanged::Fire(0.5f);
    Frames(100);
    EXPECT_NEAR(Find("Bar")->Get<engine::Slider>()->Value(), 0.5f, 0.1f);
    Look("loading");
    overlays->RequestHideLoadingOverlay();
    Frames(20);
    EXPECT_TRUE(overlays->IsShowingLoadingOverlay());
    Finish(overlays->ShowLoadingOverlay(true)); // the same overlay, while it fades out
    Frames(120);
    EXPECT_FALSE(overlays->IsShowingLoadingOverlay());

    Finish(overlays->ShowLoadingOverlay(false));
    EXPECT_NE(TextOf("Tip"), tip); // tips that weren't seen yet come first
    EXPECT_FALSE(Find("Bar"));
}

TEST_F(Overlays, AWipeCoversTheScreenBeforeTheNextOneComes)
{
    overlays->PreloadWipeTransition();
    Frames(10);
    overlays->ShowWipeTransitionOverlay([this] { story += "black"; });
    Frames(25);
    Look("wipe-in");
    EXPECT_EQ(story, "");
    Frames(30);
    Look("wipe");
    EXPECT_EQ(story, "black");
    Frames(45);
    Look("wipe-out");
    Frames(40);
    EXPECT_FALSE(Find("Night"));
}

TEST_F(Overlays, BlockThePlayerWhileTheSessionIsRenewed)
{
    auto* director = ServicesManager::Get<ScreenDirector>();
    overlays->ShowSessionResumeOverlay().Forget();
    Frames(60);
    Look("session");
    EXPECT_FALSE(director->IsInputEnabled());
    EXPECT_TRUE(Find("SessionResume(Clone)"));
    overlays->HideSessionResumeOverlay();
    Frames(3);
    EXPECT_TRUE(director->IsInputEnabled());
    EXPECT_FALSE(Find("SessionResume(Clone)"));

    overlays->IgnoreSessionResume = true; // the overlay blocks, but isn't seen
    overlays->ShowSessionResumeOverlay().Forget();
    Frames(10);
    EXPECT_FALSE(director->IsInputEnabled());
    EXPECT_FALSE(Find("SessionResume(Clone)"));
    overlays->ShowErrorDialog("title", "text"); // its buttons still work
    Frames(10);
    EXPECT_TRUE(director->IsInputEnabled());
    overlays->HideSessionResumeOverlay();
    EXPECT_TRUE(director->IsInputEnabled());
}

TEST_F(Overlays, TellOfMaintenanceBeforeAndWhileItLasts)
{
    overlays->ShowMaintenanceWarningToast(TimeService::UTCNow() + TimeSpan::FromSeconds(3723)).Forget();
    Frames(60);
    Look("maintenance-soon");
    EXPECT_EQ(TextOf("Timer"), "01:02:02");
    TapOn("Close");
    EXPECT_FALSE(Find("Toast"));
    overlays->ShowMaintenanceWarningToast(TimeService::UTCNow() + TimeSpan::FromSeconds(2)).Forget();
    Frames(150);
    EXPECT_TRUE(Find("Toast"));
    Frames(160);
    EXPECT_FALSE(Find("Toast"));

    overlays->ShowMaintenanceActiveOverlay(true).Forget();
    Frames(60);
    Look("maintenance");
    EXPECT_NE(TextOf("Body").find("What you had won is safe"), std::string::npos);
    EXPECT_EQ(TextOf("Retry"), "Restart");
    TapOn("Retry");
    EXPECT_TRUE(EntryPoint::IsRestartAskedFor());
}

TEST_F(Overlays, OfDownloadsShowOnlyTheirOwn)
{
    Finish(overlays->ShowDownloadOverlay(DownloadOverlayType::FullScreen));
    DownloadStatusChanged::Fire({.addressableName = "map", .totalBytes = 1000, .bytesDownloaded = 999});
    DownloadStatusChanged::Fire({.isPreload = true, .totalBytes = 1000, .bytesDownloaded = 10});
    Frames(60);
    Look("download");
    EXPECT_EQ(TextOf("Percent"), "99 %");
    overlays->HideDownloadOverlay(DownloadOverlayType::FullScreen);
    EXPECT_FALSE(Find("Percent"));
    Finish(overlays->ShowDownloadOverlay(DownloadOverlayType::Mini)); // only for developers
    EXPECT_FALSE(Find("Pill"));

    const auto gameData = Finish(overlays->ShowAsOverlay("gamedata_downloading_overlay"));
    gameData->Get<GameDataDownloadingOverlay>()->Show();
    DownloadProgress::Fire(3, 4);
    Frames(60);
    DownloadProgress::Fire(2, 4); // arrives late
    Frames(2);
    Look("game-data");
    EXPECT_FLOAT_EQ(Find("Bar")->Get<engine::Slider>()->Value(), 0.75f);
    gameData->Get<GameDataDownloadingOverlay>()->Hide();

    overlays->ShowUpdateRequired("upgrade_client_title", "upgrade_client_desc", true);
    Frames(60);
    Look("update");
    EXPECT_EQ(TextOf("Update"), "Update");
}
