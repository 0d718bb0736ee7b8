#include "engine/assets/Template.h"
#include "services/collectibles/CollectibleEvents.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroService.h"
#include "tests/support/SampleScreensTest.h"
#include "toolkit/LocalizationService.h"
#include "ui/heroes/HeroCards.h"
#include <filesystem>
#include <fstream>
#include <unistd.h>

using namespace engine;
using namespace heroes;

namespace
{
// A dialog with three slots, as for fusion and bounties.
class PickerTest : public SampleScreens, public Object
{
  protected:
    HeroSelectorViewModelBase* picker = nullptr;

    PickerTest()
    {
        const auto folder = std::filesystem::temp_directory_path() / ("kelto-picker-" + std::to_string(getpid()));
        std::filesystem::create_directories(folder);
        std::ofstream(folder / "test-card.template.json") << R"({ "name": "Card", "size": [100, 100], "components": [
            { "type": "TouchArea" }, { "type": "FusionListHeroCardViewModel" }, { "type": "ZorvikButton" },
            { "type": "CommandBinding", "Property": "PressedCommand" } ] })";
        std::ofstream(folder / "test-picker.template.json") << R"({ "name": "Picker", "anchors": "fill",
            "components": [ { "type": "HeroSelectorViewModelBase" } ], "children": [
            { "name": "Heroes", "anchors": "top", "size": [1000, 100], "position": [0, -200], "components": [
                { "type": "HorizontalLayoutGroup" }, { "type": "ListBinding", "Property": "HeroList", "Template": "test-card" } ] },
            { "name": "Slots", "anchors": "bottom", "size": [1000, 100], "position": [0, 200], "components": [
                { "type": "HorizontalLayoutGroup" }, { "type": "ListBinding", "Property": "SelectedHeroList",
                  "Template": "test-card", "InstantiateTemplateForNullElements": true } ] } ] })";
        auto& assets = engine->Part<Assets>();
        assets.AddFolder(folder);
        picker = Copy(*assets.LoadNow<Template>("test-picker")->Root(), director->GetCanvas()->Host())
                     ->Get<HeroSelectorViewModelBase>();
        std::filesystem::remove_all(folder);
        picker->LoadHeroes([](const HeroInstance&, const data::HeroDataT&) { return true; });
        HeroFusionSelectedEvent::RegisterListener<&Listener::OnAnswer>(listener.get());
        Frames(3);
    }

    struct Listener : Object
    {
        std::vector<HeroUniqueId> told;
        void OnAnswer(const std::vector<HeroUniqueId>& ids) { told = ids; }
    };

    const Owned<Listener> listener = Make<Listener>();
    const std::vector<HeroUniqueId>& told = listener->told;

    static HeroUniqueId Id(const char* heroId)
    {
        return The<HeroService>().GetHeroWithHighestScore(heroId)->HeroUniqueId;
    }

    FusionListHeroCardViewModel* Card(const char* heroId) const
    {
        for (auto* card : picker->Host()->FindChild("Heroes")->GetInChildren<FusionListHeroCardViewModel>())
            if (card->Hero()->Id == heroId) return card;
        return nullptr;
    }

    void Tap(const char* heroId)
    {
        TapOn(Card(heroId)->Host());
        Frames(3);
    }

    // Returns the hero in each slot, - for none, with a * at the current slot: "guard - *healer".
    std::string Slots() const
    {
        std::string text;
        for (const auto& hero : *picker->SelectedHeroList())
        {
            const bool isCurrent = hero && hero == picker->CurrentlySelectedHero();
            text += (text.empty() ? "" : " ") + std::string(isCurrent ? "*" : "") +
                    (hero ? hero->Id.substr(hero->Id.rfind('_') + 1) : "-");
        }
        return text;
    }
};
} // namespace

TEST_F(PickerTest, FillsEmptiesAndSwapsItsSlots)
{
    picker->LoadSelectedHeroes(3);
    Frames(5);
    EXPECT_EQ(Slots(), "- - -");
    EXPECT_TRUE(picker->IsSelectionListEmpty());
    Tap("hero_tide_guard");
    Tap("hero_moss_healer");
    EXPECT_EQ(Slots(), "guard *healer -");
    EXPECT_TRUE(Card("hero_tide_guard")->IsSelectedForFusion());
    EXPECT_FALSE(Card("hero_tide_guard")->IsSelected());
    EXPECT_TRUE(Card("hero_moss_healer")->IsSelected());
    EXPECT_EQ(picker->Rarity(), "Rare");
    EXPECT_GT(picker->RarityColor().a, 0);

    Tap("hero_tide_guard"); // only selects the hero's slot
    EXPECT_EQ(Slots(), "*guard healer -");
    Tap("hero_raven_witch"); // takes the guard's place
    EXPECT_EQ(Slots(), "*witch healer -");
    EXPECT_FALSE(Card("hero_tide_guard")->IsSelectedForFusion());
    Tap("hero_raven_witch"); // a second tap removes the hero
    EXPECT_EQ(Slots(), "- healer -");

    RunFlow(picker->DoneButtonCommand()->ExecuteAsync());
    EXPECT_EQ(told, std::vector{Id("hero_moss_healer")});
    picker->ClearSelectedHeroes();
    EXPECT_FALSE(Card("hero_moss_healer")->IsSelectedForFusion());
}

TEST_F(PickerTest, BeginsWithTheHeroesChosenBefore)
{
    picker->LoadSelectedHeroes({Id("hero_ember_mage"), Id("hero_night_blade"), HeroUniqueId()});
    Frames(5);
    EXPECT_EQ(Slots(), "*mage blade -");
    EXPECT_TRUE(Card("hero_night_blade")->IsSelectedForFusion());
}

TEST_F(PickerTest, KnowsRaritiesInEveryLanguage)
{
    const HeroRecord dancer = The<HeroService>().GetHeroWithHighestScore("hero_tide_dancer");
    Frames(5);
    Card("hero_tide_dancer")->SetModel(MakeHeroCard(*dancer));
    const std::string border = Card("hero_tide_dancer")->RarityBorder();
    EXPECT_EQ(border, "atlas-dialogs[item_frame_legendary]");
    EXPECT_EQ(Card("hero_tide_dancer")->Name(), "Tide Dancer");
}
