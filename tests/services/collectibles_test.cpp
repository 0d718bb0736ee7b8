#include "KeltoNetworking/game/debug_generated.h"
#include "KeltoNetworking/game/envelopes_generated.h"
#include "KeltoNetworking/game/heroes_generated.h"
#include "net/ConnectionEvents.h"
#include "net/PlayerLaunch.h"
#include "net/PlayerStateEvents.h"
#include "net/ServerCommunicator.h"
#include "sample/servers/HttpServer.h"
#include "services/collectibles/CollectibleEvents.h"
#include "services/collectibles/NftMirror.h"
#include "services/collectibles/NftService.h"
#include "services/equipment/EquipmentService.h"
#include "services/heroes/HeroService.h"
#include "tests/support/SampleGameTest.h"
#include <nlohmann/json.hpp>

using nlohmann::json;

namespace
{
// The whole game, and the sample's player.
struct Collectibles : SampleGame
{
    NftService& nfts = The<NftService>();
    HeroService& heroes = The<HeroService>();
    net::ServerCommunicator& server() { return The<net::ServerCommunicator>(); }
};

// Records what the mirror reports to the game. The test plays the service.
struct Mirror : testing::Test
{
    struct Listener : Object
    {
        std::string story;
        Listener()
        {
            HeroUpdated::RegisterListener<&Listener::OnHero>(this);
            HeroesRemoved::RegisterListener<&Listener::OnHeroesGone>(this);
            EquipmentUpdated::RegisterListener<&Listener::OnGear>(this);
            EquipmentRemoved::RegisterListener<&Listener::OnGearGone>(this);
        }
        void OnHero(const HeroRecord& hero) { story += hero->HeroId + " " + std::to_string(hero->Level) + ", "; }
        void OnHeroesGone(const HeroUniqueIds& ids)
        {
            for (const auto& id : ids) story += "hero " + id.ToText().Str() + " gone, ";
        }
        void OnGear(const EquipmentRecord& piece) { story += "gear " + piece->Id + ", "; }
        void OnGearGone(const std::string& id) { story += "gear " + id + " gone, "; }
        std::string Told() { return std::exchange(story, {}); }
    };

    std::mutex lock;
    std::vector<std::size_t> batches; // how many ids were asked for at once
    int failures = 0;                 // how many requests will still fail
    HttpServer service{[this](const HttpRequest& request) {
        std::lock_guard guard(lock);
        const json question = json::parse(request.body)[0];
        batches.push_back(question["ids"].size());
        if (failures > 0 && failures--) return HttpResponse{500};
        if (std::ranges::find(question["ids"], "unknown") != question["ids"].end()) return HttpResponse{400};
        json heroes = json::array();
        for (const std::string id : question["ids"])
            heroes.push_back({{"ID", id},
                              {"family", "Hero_Ember"},
                              {"Element", "MAGE"},
                              {"level", 2},
                              {"heroScore", 5},
                              {"role", "x"}});
        return HttpResponse{200, {}, json{{"ok", {{"varnos", heroes}}}}.dump()};
    }};
    Owned<NftMirror> mirror;
    Owned<Listener> listener = Make<Listener>();

    Mirror()
    {
        WebRequestSender::MakeHttpClient("Test-Client");
        net::PlayerLaunch::SetAddress(service.Url("//"));
        mirror = Make<NftMirror>();
    }

    ~Mirror() override
    {
        mirror.reset();
        net::PlayerLaunch::SetAddress("");
        WebRequestSender::DisposeHttpClient();
    }
};
} // namespace

TEST_F(Collectibles, AHeroHasItsNewLevelWithTheReply)
{
    const HeroRecord before = heroes.GetAllOwnedHeroes().front();
    EXPECT_GT(before->HeroScore, 0);
    Finish(server().DebugSetHeroProgression(before->HeroUniqueId, 5, 0, before->Evolution, 1));
    const HeroRecord after = heroes.GetHero(before->HeroUniqueId);
    EXPECT_EQ(after->Level, 5);
    EXPECT_GT(after->HeroScore, before->HeroScore);
}

TEST_F(Collectibles, ABookBecomesTheHeroThatItReveals)
{
    const std::size_t count = heroes.GetAllOwnedHeroes().size();
    Finish(server().DebugAwardNftTome("meta_tutorial_1_currency"));
    ASSERT_EQ(nfts.GetAllTomes().size(), 1u);
    const std::string book = nfts.GetAllTomes()[0].id;
    EXPECT_TRUE(nfts.OwnsTomeOfType("meta_tutorial_1_currency"));
    EXPECT_EQ(nfts.GetTome(book), "meta_tutorial_1_currency");
    EXPECT_TRUE(Finish(nfts.RevealNft(book)));
    EXPECT_TRUE(nfts.GetAllTomes().empty());
    EXPECT_EQ(nfts.GetNftType(book), NftType::Varno);
    EXPECT_EQ(heroes.GetAllOwnedHeroes().size(), count + 1);
}

TEST_F(Collectibles, ALockHoldsAndIsReportedOnlyWhenItWasDone)
{
    const auto id = heroes.GetAllOwnedHeroes().front()->HeroUniqueId;
    EXPECT_TRUE(Finish(nfts.LockNft(id.ToText(), true)));
    EXPECT_TRUE(heroes.GetHero(id)->Locked);
    EXPECT_FALSE(Finish(nfts.LockNft("nobody", true)));
    server().DebugForceExpireSession();
    Wait(2);
    ASSERT_TRUE(heroes.GetHero(id)) << "the new session has brought nobody";
    EXPECT_TRUE(heroes.GetHero(id)->Locked);
}

// The server forgets the player just when a piece is taken off.
TEST_F(Collectibles, GearIsTakenOffThoughTheSessionHasExpired)
{
    auto& gear = The<EquipmentService>();
    const auto hero = heroes.GetAllOwnedHeroes().front()->HeroUniqueId;
    Finish(server().DebugGiveReward("equipment gear_vigor"));
    Finish(server().DebugGiveCurrency("soft_currency", 100'000));
    const std::string piece = gear.GetAllEquipment().back()->Id;
    Finish(gear.EquipEquipment(piece, hero));
    ASSERT_TRUE(gear.IsEquipped(piece));

    MakeTrouble("expired");
    gear.UnequipEquipment(piece).Forget();
    Wait(3);
    auto& now = The<EquipmentService>();
    ASSERT_TRUE(now.GetEquipment(piece));
    EXPECT_FALSE(now.IsEquipped(piece));
    ASSERT_TRUE(The<HeroService>().GetHero(hero));
    EXPECT_TRUE(The<HeroService>().GetHero(hero)->EquipmentIds.empty());
}

// A hero that is being sold leaves the game, and comes back if the sale fails.
TEST_F(Collectibles, AHeroComesBackFromAFailedTransaction)
{
    const std::size_t count = heroes.GetAllOwnedHeroes().size();
    MakeTrouble("transaction");
    Finish(server().DebugGiveCurrency("energy", 1));
    EXPECT_EQ(heroes.GetAllOwnedHeroes().size(), count - 1);
    Wait(6);
    nfts.ForceNftRefresh();
    EXPECT_TRUE(RunUntil([&] {
        Frame(0.01);
        return heroes.GetAllOwnedHeroes().size() == count;
    }));
}

// A list without the new hero was on its way when the hero came. Teams would lose the hero for good.
TEST_F(Collectibles, ANewHeroOutlivesAnOlderList)
{
    const auto mirror = Make<NftMirror>();
    ASSERT_TRUE(Finish(mirror->FetchAll()));
    const OkDetailsResponse newcomer{
        .varnos = {{.id = "99", .family = "hero_ember", .element = "mage", .role = "x", .level = 1, .heroScore = 1}}};
    for (const bool isNew : {true, false})
    {
        mirror->Refresh();
        if (isNew) mirror->Apply(newcomer);
        Wait(0.1);
        EXPECT_EQ(mirror->ids.contains("99"), isNew);
    }
}

TEST_F(Collectibles, AReplyWithoutItsListRemovesNothing)
{
    const std::string address = net::PlayerLaunch::Address();
    for (const auto& [reply, keeps] : {std::pair(R"({"ok":{}})", true), {R"({"ok":{"ids":[]}})", false}})
    {
        const HttpResponse response{200, {}, reply};
        HttpServer service{[response](const HttpRequest&) { return response; }};
        net::PlayerLaunch::SetAddress(service.Url(""));
        const auto mirror = Make<NftMirror>();
        mirror->Apply({.tomes = {{.id = "99", .tomeId = "book"}}});
        mirror->Refresh();
        Wait(0.1);
        EXPECT_EQ(mirror->ids.contains("99"), keeps) << reply;
    }
    net::PlayerLaunch::SetAddress(address);
}

TEST_F(Collectibles, AnUnavailableServiceIsAskedOnceAMinuteUntilAPurchase)
{
    const std::string address = net::PlayerLaunch::Address();
    std::atomic<int> questions = 0;
    HttpServer service{[&questions](const HttpRequest& request) {
        if (request.url.ends_with("/transactions")) questions++;
        return HttpResponse{500};
    }};
    net::PlayerLaunch::SetAddress(service.Url(""));
    Wait(70);
    EXPECT_EQ(questions, 1);
    net::NewNftTransaction::Fire(); // something was bought
    Wait(5);
    EXPECT_NEAR(questions, 6, 1);
    net::PlayerLaunch::SetAddress(address);
}

// Each answer brings the hero again, unchanged.
TEST_F(Collectibles, AnUnknownScoreIsRequestedOnceAMinute)
{
    struct Hopeless : Object
    {
        Owned<NftMirror> mirror = Make<NftMirror>();
        int answers = 0;

        Hopeless() { net::NetworkReceiveResponse::RegisterListener<&Hopeless::OnReply>(this); }
        void OnReply(const gamemsg::ResponseT& reply)
        {
            if (reply.MessageType != MessageTypeOf<gamemsg::UpdateHeroDataResponseT>().id) return;
            answers++;
            Tell();
        }
        void Tell() { mirror->Apply({.varnos = {{.id = "99", .family = "hero_ember", .element = "mage"}}}); }
    };
    const auto hopeless = Make<Hopeless>();
    ASSERT_TRUE(Finish(hopeless->mirror->FetchAll()));
    hopeless->Tell();
    Wait(3);
    EXPECT_EQ(hopeless->answers, 1);
    Wait(60);
    EXPECT_EQ(hopeless->answers, 2);
}

TEST_F(Mirror, FetchesFiftyAtOnceAndRetriesFailures)
{
    ManualClock clock;
    failures = 1;
    std::vector<std::string> ids;
    for (int i = 0; i < 120; i++) ids.push_back(std::to_string(i));
    const auto fetch = mirror->FetchDetails(ids);
    RunUntil([&] {
        if (WebRequestSender::IsIdle()) clock.Advance(0.1);
        return !fetch.IsRunning();
    });
    EXPECT_EQ(batches, (std::vector<std::size_t>{50, 50, 50, 20}));
    EXPECT_EQ(mirror->ids.size(), 120u);
    EXPECT_TRUE(listener->Told().starts_with("hero_ember_mage 2, "));
}

TEST_F(Mirror, ARefusedIdDoesNotBlockOthers)
{
    RunFlow(mirror->FetchDetails({"1", "2", "unknown", "3", "4", "5"}));
    EXPECT_EQ(mirror->ids, (std::set<std::string>{"1", "2", "3", "4", "5"}));
    EXPECT_FALSE(mirror->IsAway());
}

TEST_F(Mirror, WhatHasLeftTheWalletLeavesTheGame)
{
    OkDetailsResponse got;
    got.varnos = {{.id = "1", .family = "hero", .element = "x", .role = "x", .level = 1, .heroScore = 1}};
    got.equipment = {{.id = "2_b", .primaryStat = "CritChance"}};
    got.tomes = {{.id = "3", .tomeId = "book"}};
    mirror->Apply(got);
    EXPECT_EQ(listener->Told(), "hero_x 1, gear 2_b, ");
    EXPECT_EQ(mirror->Compare({"1", "2_b", "3", "4"}), std::vector<std::string>{"4"});
    EXPECT_EQ(listener->Told(), "");
    EXPECT_TRUE(mirror->Compare({}).empty());
    EXPECT_EQ(listener->Told(), "gear 2_b gone, hero 1 gone, ");
    EXPECT_TRUE(mirror->tomes.Empty());

    // During a transaction the hero is gone, and counts as new after it has failed.
    mirror->Apply(got);
    got.varnos[0].transactionId = "t";
    mirror->Apply({.varnos = got.varnos});
    EXPECT_EQ(mirror->Compare({"1", "2_b", "3"}), std::vector<std::string>{"1"});
}
