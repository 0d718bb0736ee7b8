#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/heroprogress_generated.h"
#include "KeltoNetworking/game/collectibles_generated.h"
#include "KeltoNetworking/game/heroes_generated.h"
#include "KeltoNetworking/game/herorecords_generated.h"
#include "KeltoRules/HeroVariables.h"
#include "net/PlayerStateEvents.h"
#include "net/ServerCommunicator.h"
#include "services/collectibles/CollectibleEvents.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroService.h"
#include "services/wallet/WalletService.h"
#include "tests/support/SampleGameTest.h"

using namespace gamemsg;

namespace
{
struct Heroes : SampleGame
{
    HeroService& service = The<HeroService>();

    // Changes one of the ten heroes that the server knows too: ids 1 to 10.
    HeroRecord Change(const HeroRecord& hero, void (*change)(HeroInstance&))
    {
        HeroInstance changed = *hero;
        change(changed);
        HeroUpdated::Fire(std::make_shared<const HeroInstance>(std::move(changed)));
        return service.GetHero(hero->HeroUniqueId);
    }

    HeroRecord Find(std::string_view heroId) { return service.GetHeroWithHighestScore(heroId); }

    std::vector<int> Slots()
    {
        std::vector<int> slots;
        for (const std::string& id : service.GetAllNonAutoTeamIds()) slots.push_back(service.GetTeam(id)->TeamSlot);
        std::ranges::sort(slots);
        return slots;
    }

    void Give(const char* currency, int amount)
    {
        Finish(The<net::ServerCommunicator>().DebugGiveCurrency(currency, amount));
    }
};
} // namespace

TEST_F(Heroes, TeamsAreSavedAndCompleted)
{
    const auto ids = service.GetAllOwnedHeroUniqueIds();
    ASSERT_GE(ids.size(), 3u);
    EXPECT_TRUE(Finish(service.SetTeam("team_1", "First", 0, {ids[0], ids[1]})));
    EXPECT_TRUE(Finish(service.SetTeam("", "Fourth", 3, {ids[2]})));
    Finish(service.CreateMissingPvETeams());
    EXPECT_EQ(Slots(), (std::vector{0, 1, 2, 3, 4})); // none twice
    Finish(service.CreateMissingPvPTeams());
    EXPECT_EQ(Slots(), (std::vector{0, 1, 2, 3, 4, 100, 101, 102}));
    EXPECT_EQ(service.GetDefaultTeam()->Name, "First");

    // While the session is renewed, no teams are known. Creating the missing ones then doesn't create any twice.
    auto* server = ServicesManager::Get<net::ServerCommunicator>();
    server->SetCanRetryNetworkErrors();
    server->DebugForceExpireSession();
    ASSERT_TRUE(RunUntil([&] {
        Frame(0.01);
        return !service.GetDefaultTeam();
    }));
    Finish(service.CreateMissingPvETeams());
    Wait(1);
    EXPECT_EQ(Slots(), (std::vector{0, 1, 2, 3, 4, 100, 101, 102}));

    // A hero that is gone leaves its teams. A team that has lost its last hero keeps its place.
    HeroesRemoved::Fire({ids[1], ids[2]});
    Finish(The<net::ServerCommunicator>().GetTeam());
    EXPECT_EQ(service.GetDefaultTeam()->HeroUniqueIds, (HeroUniqueIds{ids[0]}));
    EXPECT_EQ(Hero::GetTeamScore(*service.GetDefaultTeam()), Hero::GetHeroScore(ids[0]));
    EXPECT_EQ(Slots(), (std::vector{0, 1, 2, 3, 4, 100, 101, 102}));
}

TEST_F(Heroes, NoHeroIsPutBelowItsNaturalStars)
{
    const auto answer = Finish(DebugCommand::RunLine("Set All Hero Progress: 1 0 1 1"));
    EXPECT_FALSE(answer->success);
    EXPECT_TRUE(answer->text.ends_with(" stars, and no evolution below that")) << answer->text;
    EXPECT_TRUE(Finish(DebugCommand::RunLine("Set All Hero Progress: 1 0 6 1"))->success);
}

TEST_F(Heroes, ATeamIsReadWithoutHeroesThatCannotBeOwned)
{
    net::Records<TeamT> teams{std::make_shared<TeamT>(TeamT{.Id = "odd", .HeroUniqueIds = {"hero_fire", "3"}}),
                              std::make_shared<TeamT>(TeamT{.Id = "next", .HeroUniqueIds = {"4"}})};
    net::TeamsUpdated::Fire(teams);
    EXPECT_EQ(service.GetTeam("odd")->HeroUniqueIds, HeroUniqueIds{HeroUniqueId("3")});
    EXPECT_TRUE(service.GetTeam("next"));
}

TEST_F(Heroes, NextStepsAreOfferedWhenTheyCanBePaid)
{
    HeroRecord knight = Find("hero_ember_knight");
    EXPECT_FALSE(Hero::HasProgressionAvailable(*knight));
    Give("xp_currency", 1'000'000);
    Give("soft_currency", 1'000'000);
    EXPECT_TRUE(Hero::CanLevelUp(*knight));
    const auto cost = Hero::GetCostToLevelUp(*knight, 3);
    const auto& wallet = The<WalletService>();
    const int before = wallet.GetCurrency(cost.at(0).id);
    EXPECT_EQ(Finish(service.LevelUpHero(knight->HeroUniqueId, 2)), LevelUpHeroResult::Success);
    EXPECT_EQ(wallet.GetCurrency(cost[0].id), before - cost[0].quantity);
    knight = service.GetHero(knight->HeroUniqueId);
    EXPECT_EQ(knight->Level, 3);

    // At the level cap, a hero evolves by consuming others that are as evolved as it is.
    knight = Change(knight, [](HeroInstance& hero) {
        hero.Level = Hero::GetLevelCap(Hero::GetHeroData(hero.HeroId), hero.Evolution);
    });
    EXPECT_FALSE(Hero::CanLevelUp(*knight));
    const auto* step = Hero::GetNextEvolutionData(*knight);
    ASSERT_TRUE(step);
    Give("hard_currency", 1'000'000);
    const auto asEvolved =
        std::ranges::count(service.GetAllOwnedHeroes(), knight->Evolution, &HeroInstance::Evolution) - 1;
    EXPECT_EQ(Hero::CanEvolve(*knight), asEvolved >= step->HeroCost);
    EXPECT_TRUE(Hero::AreFamiliesCompatible("family_ember", "Family_Ember_legacy"));
    EXPECT_FALSE(Hero::AreFamiliesCompatible("", ""));
}

TEST_F(Heroes, LockedHeroesAreNotBurned)
{
    const HeroRecord hero = service.GetAllOwnedHeroes().front();
    NftLockChanged::Fire(hero->HeroUniqueId.ToText(), true);
    EXPECT_EQ(Finish(service.BurnVarno(hero->HeroUniqueId)), BurnVarnoResult::ErrorVarnoIsLocked);
    NftLockChanged::Fire(hero->HeroUniqueId.ToText(), false);
    EXPECT_TRUE(HeroService::GetBurnDataForHero(*hero));
    EXPECT_EQ(Finish(service.BurnVarno(hero->HeroUniqueId)), BurnVarnoResult::Success);
    EXPECT_FALSE(service.GetHero(hero->HeroUniqueId));
    EXPECT_EQ(Finish(service.BurnVarno(hero->HeroUniqueId)), BurnVarnoResult::ErrorVarnoNotFound);
}

TEST_F(Heroes, CanBeSortedInEveryWay)
{
    const auto sorted = [&](HeroesSortType type, bool descending) {
        HeroRecords heroes{std::make_shared<const HeroInstance>(HeroInstance::CreateFake("hero_unknown"))};
        for (const char* id : {"hero_tide_guard", "hero_thorn_archer", "hero_ember_knight", "hero_night_blade",
                               "hero_ember_mage", "hero_raven_witch", "hero_tide_dancer", "hero_dawn_cleric"})
            heroes.push_back(Find(id));
        HeroSort::Sort(heroes, type, descending);
        std::string text;
        for (const HeroRecord& hero : heroes) text += hero->HeroId.substr(5) + " ";
        return text;
    };
    EXPECT_TRUE(sorted(HeroesSortType::HeroName, true).starts_with("unknown dawn_cleric ember_knight ember_mage"));
    EXPECT_TRUE(sorted(HeroesSortType::Rarity, false).starts_with("unknown tide_guard thorn_archer"));
    EXPECT_TRUE(sorted(HeroesSortType::Rarity, true).starts_with("tide_dancer dawn_cleric"));
    EXPECT_TRUE(sorted(HeroesSortType::Owned, true).ends_with("unknown "));
    EXPECT_TRUE(sorted(HeroesSortType::Element, false).starts_with("unknown night_blade raven_witch"));
    for (const bool descending : {false, true})
    {
        const auto known = std::make_shared<const HeroInstance>(HeroInstance::CreateFake("hero_thorn_archer"));
        HeroRecords twins = {known, std::make_shared<const HeroInstance>(*known)};
        HeroSort::Sort(twins, HeroesSortType::EvolutionLevel, descending);
        EXPECT_EQ(twins.front(), known) << "whom the player has longer comes first";
    }
}

TEST_F(Heroes, AreDescribedInWords)
{
    using enum data::StatTypes;
    EXPECT_EQ(Hero::GenerateStatDataString(CritChance, 0.125f), "12.5%");
    EXPECT_EQ(Hero::GenerateStatDataString(MaxHealth, 99.9f), "99");
    EXPECT_EQ(Hero::BuildStarsString(5, 2, true),
              "<sprite name=\"icon-star_ascended\"/><sprite name=\"icon-star_ascended\"/><sprite name=\"icon-star\"/>"
              "<sprite name=\"icon-star\"/><sprite name=\"icon-star\"/>");
    const auto mage = Hero::ConvertHeroInstanceToSnapshot(*Find("hero_ember_mage"));
    const std::string power = Hero::Rules().variables.GetNumberVarString("ability_power", mage);
    EXPECT_NE(power, "0");
    EXPECT_EQ(Hero::GenerateVarString(mage, "{ability_power}{ability_power} now {open"), power + power + " now open");
    EXPECT_EQ(Hero::GenerateVarString(mage, "+{bonus}", -1, -1, "trait_giant_slayer"), "+5%");
    EXPECT_EQ(Hero::GetElementText(data::ElementSystemTypes::Fire), "Fire");
    EXPECT_EQ(TestLog::Complaints(), "");
}
