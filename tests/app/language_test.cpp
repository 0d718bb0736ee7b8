// The game on a machine that speaks something else.
#include "tests/support/SampleScreensTest.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/ZorvikText.h"

namespace
{
class French : public SampleScreens
{
  protected:
    French() : SampleScreens(Popups::SeenToday, "fr") {}

    static std::string TextOf(const engine::SceneObject* object)
    {
        const auto texts = object ? object->GetInChildren<ZorvikText>() : std::vector<ZorvikText*>();
        return texts.empty() ? "(none)" : texts.front()->Text();
    }
};
} // namespace

TEST_F(French, TheWholeWayToTheHeroes)
{
    Finish(DebugCommand::RunLine("Unlock all Levels"));
    Settle("home-french");
    const auto* heroes = On(director->GetCurrentScreen(), "Tabs/Heroes");
    EXPECT_EQ(TextOf(heroes), "Héros");
    TapOn(heroes);
    Settle("heroes-french");
    EXPECT_EQ(director->GetCurrentScreenKey(), "barracks");
    EXPECT_TRUE(Finish(DebugCommand::RunLine("Set Localization Language: de"))->success); // which nobody has written
    Settle("home-german");
    EXPECT_EQ(The<LocalizationService>().GetCurrentLanguage(), data::Language::German);
    EXPECT_EQ(TextOf(On(director->GetCurrentScreen(), "Tabs/Heroes")), "Heroes");
    EXPECT_EQ(TestLog::Complaints(), "");
}
