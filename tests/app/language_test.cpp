// The game on a machine with another language.
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/currencies_loot_generated.h"
#include "engine/draw/TextLayout.h"
#include "engine/ui/Label.h"
#include "services/heroes/HeroService.h"
#include "tests/support/SampleScreensTest.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/ZorvikText.h"
#include "ui/chat/ChatSettingsDialog.h"
#include "widgets/InformationDialogs.h"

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

    // Shows the dialog, and looks for texts that don't fit.
    void ExpectWholeTexts(Task<> dialog)
    {
        Settle("told");
        ASSERT_TRUE(director->GetCurrentDialog());
        for (const auto* label : director->GetCurrentDialog()->Host()->GetInChildren<engine::Label>())
            for (const engine::TextLetter& letter : label->Layout().Letters())
                if (!letter.isShown && letter.code > ' ')
                {
                    ADD_FAILURE() << label->Text();
                    break;
                }
        Finish(director->PopDialog("ui-screen-" + director->GetCurrentDialogKey()));
        Finish(dialog);
    }
};
} // namespace

TEST_F(French, ScreensAreTranslated)
{
    Finish(DebugCommand::RunLine("Unlock all Levels"));
    Settle("home-french");
    const auto* heroes = On(director->GetCurrentScreen(), "Tabs/Heroes");
    EXPECT_EQ(TextOf(heroes), "Héros");
    TapOn(heroes);
    Settle("heroes-french");
    EXPECT_EQ(director->GetCurrentScreenKey(), "barracks");
    EXPECT_TRUE(Finish(DebugCommand::RunLine("Set Localization Language: de"))->success); // it has no texts
    Settle("home-german");
    EXPECT_EQ(The<LocalizationService>().GetCurrentLanguage(), data::Language::German);
    EXPECT_EQ(TextOf(On(director->GetCurrentScreen(), "Tabs/Heroes")), "Heroes");
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(French, DialogsShowTheirWholeTexts)
{
    for (const HeroRecord& hero : The<HeroService>().GetAllOwnedHeroes())
        ExpectWholeTexts(chat::ChatHeroInfoDialog::Show(NavigationInstruction::From(hero->HeroId)));
    for (const std::string_view currency : AllRows<SO_CurrencyData>()->GetKeys())
        ExpectWholeTexts(MaterialInfoDialog::Show(std::string(currency)));
}
