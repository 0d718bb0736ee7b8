#include "KeltoNetworking/game/session_generated.h"
#include "ZorvikCore/TimeService.h"
#include "services/above/IMaintenanceOverlay.h"
#include "services/account/MaintenanceModeService.h"
#include "tests/net/GameServer.h"

namespace
{
struct Overlay : Service, IMaintenanceOverlay
{
    std::string story;

    Overlay() { ServicesManager::Share<IMaintenanceOverlay>(this); }
    void Show(bool didInterruptGame) override { story += didInterruptGame ? "interrupted, " : "closed, "; }
    void Hide() override { story += "open, "; }
    void Warn(DateTime) override { story += "soon, "; }
    void EndWarning() override { story += "called off, "; }
};

struct Maintenance : Communication
{
    ManualClock clock;
    Overlay* overlay = ServicesManager::Set<Overlay>(Make<Overlay>());

    void Plan(double beginsIn, double endsIn)
    {
        const std::int64_t now = TimeService::UTCNow().UnixSeconds();
        server.Answer("CheckPlannedMaintenance",
                      With(CheckPlannedMaintenanceResponseT{.PlannedMaintenance = true,
                                                            .BeginTime = now + static_cast<std::int64_t>(beginsIn),
                                                            .EndTime = now + static_cast<std::int64_t>(endsIn)}));
    }

    void LetPass(double seconds)
    {
        const double end = Clock::Seconds() + seconds;
        RunThroughTimeUntil(clock, [&] { return Clock::Seconds() >= end; });
    }
};
} // namespace

TEST_F(Maintenance, ClosesTheGameWhileItLasts)
{
    LogIn();
    Plan(-60, 20);
    auto* service = ServicesManager::Set<MaintenanceModeService>(Make<MaintenanceModeService>());
    EXPECT_TRUE(RunFlow(service->StartupCheckPlannedMaintenance(Communicator())).success);
    EXPECT_TRUE(service->IsMaintenanceActive());
    LetPass(25);
    EXPECT_FALSE(service->IsMaintenanceActive());
    EXPECT_EQ(overlay->story, "closed, open, ");

    {
        // The player starts to change the account, and keeps it after all: requests meanwhile have no answer.
        const auto pause = ServerCommunicator::PreForceNewSession();
        LetPass(125);
    }
    Plan(10, 130); // noticed with the next request, half a minute of game time after the first
    LetPass(170);
    EXPECT_EQ(overlay->story, "closed, open, interrupted, open, ");
}
