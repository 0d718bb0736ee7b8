#include "KeltoGameDataTypes/runtime/ConditionsChecker.h"
#include "KeltoGameDataTypes/schema/navigation_tables.h"
#include "engine/device/Preferences.h"
#include "tests/support/GameData.h"
#include "tests/toolkit/ToolkitTest.h"
#include "widgets/PopupPrioritizer.h"

using data::PopupPriorityDataT;
using enum data::PopupLocationFlags;

namespace
{
class Popups : public ToolkitTest
{
  protected:
    PopupPrioritizer popups;

    Popups()
    {
        auto* gameData = ServicesManager::Set<GameDataService>(Make<GameDataService>());
        ServicesManager::Set<ConditionsChecker>(Make<ConditionsChecker>());
        using Rows = std::map<std::string, PopupPriorityDataT>;
        const auto row = [](const char* id, int priority, int seconds, int times, bool force,
                            const char* condition = "") {
            return PopupPriorityDataT{.PopupId = id,
                                      .Priority = priority,
                                      .Location = HOME,
                                      .RepeatFrequency = seconds,
                                      .RepeatNum = times,
                                      .Conditions = condition,
                                      .ForceShow = force};
        };
        Rows rows{{"hourly", row("hourly", 1, 3600, 1, false)},
                  {"daily", row("daily", 2, 86400, 2, false)},
                  {"forced", row("forced", 3, 60, 100, true)},
                  {"last", row("last", 4, 60, 100, false)},
                  {"never", row("never", 0, 60, 1, true, "nobody_knows_this")}};
        rows["levels"] = row("levels", 0, 60, 1, true);
        rows["levels"].Location = LEVELS;
        Keep(*gameData, FileOf(rows));
        popups.Init();
    }

    ~Popups() override
    {
        ServicesManager::Delete<ConditionsChecker>();
        ServicesManager::Delete<GameDataService>();
    }

    static Task<std::shared_ptr<const SO_PopupPriorityData>> Made(std::string file)
    {
        co_return std::make_shared<const SO_PopupPriorityData>(std::move(file));
    }

    static void Keep(GameDataService& gameData, std::string file)
    {
        RunFlow(gameData.LoadSOResource<SO_PopupPriorityData>(Made(std::move(file))));
    }

    // Returns all popups that one visit shows.
    std::string Visit()
    {
        std::string shown;
        std::string id = popups.GetNextValidPopUp(HOME, false, true);
        for (; !id.empty(); id = popups.GetNextValidPopUp(HOME, true, false)) shown += id + " ";
        return shown;
    }
};
} // namespace

TEST_F(Popups, ComeInTheirOrderAndNotMoreOftenThanDataSays)
{
    EXPECT_EQ(Visit(), "hourly forced "); // after one, only forced ones
    popups.Init();                        // as after another start
    EXPECT_EQ(Visit(), "daily forced ");
    EXPECT_EQ(Visit(), "daily forced ");
    EXPECT_EQ(Visit(), "forced ");
    clock.Advance(3700);
    EXPECT_EQ(Visit(), "hourly forced ");
    clock.Advance(86400);
    popups.Init();
    EXPECT_EQ(Visit(), "hourly forced ");
    EXPECT_EQ(Visit(), "daily forced ");
}

TEST_F(Popups, ThatWereNotShownAfterAllDontCount)
{
    EXPECT_EQ(popups.GetNextValidPopUp(HOME, false, true), "hourly");
    EXPECT_EQ(popups.GetNextValidPopUp(HOME, false, false), "daily");
    EXPECT_EQ(popups.GetNextValidPopUp(HOME, false, true), "hourly");
    EXPECT_EQ(popups.GetNextValidPopUp(HOME, true, false), "forced");
}
