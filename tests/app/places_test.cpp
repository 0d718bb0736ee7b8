// Whatever happens while a screen is open, it then shows the same as if it were opened again.
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "engine/ui/Graphic.h"
#include "tests/support/SampleScreensTest.h"
#include "toolkit/ui/ZorvikText.h"
#include "widgets/Navigation.h"
#include <regex>

namespace
{
class Places : public SampleScreens
{
  protected:
    Places()
    {
        Do("Unlock all Levels");
        Do("Ignore Dungeon Schedule");
        for (const Route* route : Route::All())
            if (const auto isOpen = route->options.hours.isOpen; !isOpen || isOpen()) _places.push_back(route->address);
        for (const std::string_view campaign : AllRows<SO_CampaignData>()->GetKeys()) _places.emplace_back(campaign);
        std::erase(_places,
                   "ui-screen-live_events"); // the event that is seen stays, though another is the first by now
    }

    // Runs a developer command while each place is open, and compares what it shows with the place opened again.
    void CheckAfter(const std::string& command)
    {
        for (const std::string& place : _places)
        {
            Open(place);
            Do(command);
            Wait(1.5); // until bars have grown
            const auto then = Seen(place);
            Open(place);
            const auto anew = Seen(place);
            EXPECT_EQ(FirstOnlyIn(then, anew), FirstOnlyIn(anew, then)) << place;
        }
    }

  private:
    void Do(const std::string& command)
    {
        Finish(DebugCommand::RunLine(command));
        Settle("places");
    }

    void Open(const std::string& place)
    {
        Finish(director->PopAllDialogs(false));
        while (director->GetCurrentScreenKey() != "home") Finish(director->PopScreen());
        Do("Try Navigation Command: " + place);
    }

    // Returns a line for each picture and text, sorted. What changes by itself is left out: times, dots for what hasn't
    // been seen yet, and home, which is always open.
    std::vector<std::string> Seen(const std::string& place) const
    {
        static const std::regex time("(^| )[0-9]+[dhms]\\b|[0-9]+(:[0-9]+)+");
        ScreenController* screen = director->FindDialog(place);
        if (!screen) screen = director->GetCurrentScreen();
        std::vector<std::string> lines;
        if (screen->ScreenKey() == "home") return lines;
        for (const auto* graphic : screen->Host()->GetInChildren<engine::Graphic>())
        {
            if (graphic->Host()->Name() == "Dot") continue;
            std::string line;
            for (const auto* at = graphic->Host(); at != screen->Host(); at = at->Parent())
                line = "/" + at->Name() + line;
            if (const auto* text = graphic->Host()->Get<ZorvikText>())
                line += ": " + std::regex_replace(text->Text(), time, "");
            lines.push_back(line);
        }
        std::ranges::sort(lines);
        return lines;
    }

    static std::string FirstOnlyIn(const std::vector<std::string>& lines, const std::vector<std::string>& others)
    {
        std::vector<std::string> only;
        std::ranges::set_difference(lines, others, std::back_inserter(only));
        return only.empty() ? "" : only.front();
    }

    std::vector<std::string> _places;
};
} // namespace

TEST_F(Places, ShowWhatANewDayBrings)
{
    CheckAfter("Set Time Offset: +1"); // and a new session with it
}

TEST_F(Places, ShowWhatThePlayerGets)
{
    CheckAfter("Give All Currencies");
}
