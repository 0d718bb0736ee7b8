#include "engine/audio/Audio.h"
#include "engine/ui/DropDown.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Rectangles.h"
#include "tests/support/SampleScreensTest.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/ZorvikText.h"
#include "toolkit/ui/lists/ScrollViewContentController.h"

using namespace engine;

TEST_F(SampleScreens, HeroesAreListedAndTellAboutThemselves)
{
    TapOn(On(director->GetCurrentScreen(), "Home/Tabs/Heroes"));
    Settle("heroes");
    EXPECT_EQ(director->GetCurrentScreenKey(), "heroes");
    const auto cells = director->GetCurrentScreen()->Host()->GetInChildren<ScrollViewContentCell>();
    ASSERT_EQ(cells.size(), 10);
    TapOn(cells.front()->Host());
    Settle("hero");
    EXPECT_EQ(director->GetCurrentDialogKey(), "hero_card");
    EXPECT_EQ(On(director->GetCurrentDialog(), "Panel/Header/Title")->Get<ZorvikText>()->Text(), "Dawn Cleric");
    EXPECT_EQ(On(director->GetCurrentDialog(), "Panel/Stats")->ChildCount(), 3u);
    TapOn(On(director->GetCurrentDialog(), "Panel/Close"));
    Settle("closed");
    TapOn(On(director->GetCurrentScreen(), "Back"));
    Settle("back");
    EXPECT_EQ(director->GetCurrentScreenKey(), "home");
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(SampleScreens, TextsFollowTheChosenLanguage)
{
    TapOn(On(director->GetCurrentScreen(), "Home/Settings"));
    Settle("options");
    TapOn(On(director->GetCurrentDialog(), "Panel/Rows/Language/DropDown"));
    Settle("languages");
    TapOn(director->GetCanvas()->Host()->GetInChildren<DropDownItem>().back()->Host());
    Settle("french");
    const auto textOf = [](ScreenController* screen, const char* path) {
        return On(screen, path)->Get<ZorvikText>()->Text();
    };
    EXPECT_EQ(textOf(director->GetCurrentScreen(), "Home/Tabs/Home/Text"), "Accueil");
    EXPECT_EQ(textOf(director->GetCurrentDialog(), "Panel/Header/Title"), "Réglages");
    EXPECT_EQ(textOf(director->GetCurrentDialog(), "Panel/Rows/Name/Input/Room/Hint"), "Écris ici");
    EXPECT_EQ(LocalizationService::GetPlayerLanguageChoice(), static_cast<int>(data::Language::French));
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(SampleScreens, OptionsAreRemembered)
{
    TapOn(On(director->GetCurrentScreen(), "Home/Settings"));
    Settle("options");
    const SceneObject* rows = On(director->GetCurrentDialog(), "Panel/Rows");
    TapOn(rows->FindChild("Name/Input"));
    input.Type("\b\b\b\b\bAda");
    Frames(1);
    TapOn(rows->FindChild("Music/Slider")); // in its middle
    TapOn(rows->FindChild("Notes/Switch"));
    TapOn(On(director->GetCurrentDialog(), "Panel/Header/Close"));
    Settle("named");
    EXPECT_EQ(On(director->GetCurrentScreen(), "Home/Player/Name")->Get<ZorvikText>()->Text(), "Ada");
    EXPECT_NEAR(engine->Part<Audio>().StoredSongVolume().value_or(1), 0.5f, 0.01f);

    TapOn(On(director->GetCurrentScreen(), "Home/Settings"));
    Settle("again");
    rows = On(director->GetCurrentDialog(), "Panel/Rows");
    EXPECT_EQ(rows->FindChild("Name/Input")->Get<InputField>()->Text(), "Ada");
    EXPECT_NEAR(rows->FindChild("Music/Slider")->Get<Slider>()->Value(), 0.5f, 0.01f);
    EXPECT_FALSE(rows->FindChild("Notes/Switch")->Get<Toggle>()->On());
    EXPECT_EQ(TestLog::Complaints(), "");
}
