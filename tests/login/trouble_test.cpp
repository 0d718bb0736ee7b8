#include "engine/device/CredentialStore.h"
#include "engine/device/GameServices.h"
#include "engine/device/Preferences.h"
#include "net/ServerCommunicator.h"
#include "sample/game_server/Proxy.h"
#include "tests/login/LoginTest.h"

using Fault = Proxy::Fault;

namespace
{
// A guest whose servers may fail. With EVERYTHING=1 in the environment, each request fails in turn, in every way.
class Trouble : public Login
{
  protected:
    Proxy proxy{EntryPoint::LocalPlatform()};
    std::string player;

    Trouble()
    {
        address = proxy.Url();
        EntryPoint::LocalPlatform = [] { return address; };
        StartAgain();
        TapOn("Options/Login/Guest");
        AcceptTerms();
        player = Account();
        proxy.Asked();
    }

    ~Trouble() override { EntryPoint::LocalPlatform = _ownPlatform; }

    using Cases = std::vector<std::pair<std::string, Fault>>;

    Cases OrEverything(Cases few)
    {
        if (!std::getenv("EVERYTHING")) return few;
        Cases all;
        for (const std::string& what : proxy.Asked())
            for (const auto fault : {Fault::Broken, Fault::Nonsense, Fault::Blank, Fault::Refused, Fault::Lost})
                if (!what.starts_with("/trouble")) all.emplace_back(what, fault);
        return all;
    }

    // Returns the buttons of errors and questions, the topmost last.
    std::vector<const engine::SceneObject*> WaysOut()
    {
        static const std::set<std::string> names{"Retry", "Reset", "Confirm", "Update"};
        std::vector<const engine::SceneObject*> ways;
        engine->Walk(engine::Inactive::Skip, [&](const engine::SceneObject& object) {
            const auto* button = object.Get<ZorvikButton>();
            if (button && button->Interactable() && names.contains(object.Name())) ways.push_back(&object);
        });
        return ways;
    }

    void Press(const engine::SceneObject& way)
    {
        Tap(engine::LocalToScreen(way, way.LocalRect().Center()).value());
        Settle();
    }

    // Ends the player's session, which the game notices.
    void Expire()
    {
        MakeTrouble("expired");
        The<net::ServerCommunicator>().GetAllMailMessages().Forget();
        Settle();
    }

    bool IsHome() { return Screen() == "home" && WaysOut().empty(); }

    // Waits until the player can press something: requests are repeated for some seconds.
    void AwaitWayOut(int seconds = 10)
    {
        for (int i = 0; i < 10 * seconds && WaysOut().empty(); i++)
        {
            RunUntil(&WebRequestSender::IsIdle);
            Frame(0.1);
        }
        Settle();
    }

    // Lets the servers work again, and expects that the buttons on offer lead home.
    void ExpectWayHome(const std::string& after)
    {
        proxy.Spoil("", Fault::None);
        for (int tries = 0; tries < 3 && !IsHome() && !WaysOut().empty(); tries++)
        {
            Press(*WaysOut().back());
            if (EntryPoint::IsRestartAskedFor()) StartAgain();
            RunUntil([&] { // a start that goes on takes a while
                Frame(WebRequestSender::IsIdle() ? oneFrame : 0);
                return IsHome() || !WaysOut().empty() || login::LoginScreen::IsWaitingForPlayer();
            });
            Settle();
            GoOnAsGuest();
        }
        EXPECT_TRUE(IsHome()) << after << " leads to " << Screen() << " " << Dialog() << " " << TitleAbove();
        if (!IsHome()) StartAgain();
        EXPECT_EQ(Account(), player) << after;
        EXPECT_EQ(Heroes(), 5u) << after;
        EXPECT_TRUE(Director().TakesTouches()) << after;
    }

  private:
    std::string (*const _ownPlatform)() = EntryPoint::LocalPlatform;
    static inline std::string address;
};

constexpr const char *platformLogin = "/player/v2/account/login", *collectibles = "/nft/v2/user/nfts";
} // namespace

TEST_F(Trouble, WhateverFailsAtTheStartAButtonLeadsHome)
{
    StartAgain();
    for (const auto& [what, fault] : OrEverything({{platformLogin, Fault::Broken},
                                                   {platformLogin, Fault::Blank},
                                                   {collectibles, Fault::Nonsense},
                                                   {"AccountInitRequest", Fault::Lost}}))
    {
        if (what == platformLogin && fault == Fault::Refused) continue; // then the player may start over
        proxy.Spoil(what, fault);
        StartAgain();
        AwaitWayOut();
        ExpectWayHome(what + " " + std::to_string(static_cast<int>(fault)));
    }
}

TEST_F(Trouble, TheGameStartsWithoutTheListOfTransactions)
{
    proxy.Spoil("/nft/v2/user/transactions", Fault::Lost);
    StartAgain();
    Settle();
    EXPECT_TRUE(IsHome());
}

TEST_F(Trouble, WhateverFailsWhileTheSessionIsRenewedAButtonLeadsBack)
{
    Expire();
    for (const auto& [what, fault] : OrEverything(
             {{collectibles, Fault::Broken}, {"LoginRequest", Fault::Blank}, {"GetTeamsRequest", Fault::Lost}}))
    {
        proxy.Spoil(what, fault);
        Expire();
        AwaitWayOut(20);
        ExpectWayHome(what + " " + std::to_string(static_cast<int>(fault)));
    }
}

TEST_F(Trouble, ALateHeroIsAnnouncedAndThenShown)
{
    RunUntilDone(The<net::ServerCommunicator>().DebugAwardNftTome("recruitment_tome"));
    RunUntilDone(Director().PushScreenWithAddress("ui-screen-summon"));
    Settle();
    proxy.Spoil("/nft/v2/nft/details", Fault::Broken);
    TapOn("Open");
    const auto await = [this](auto holds) {
        for (int i = 0; i < 300 && !holds(); i++)
        {
            RunUntil(&WebRequestSender::IsIdle);
            Frame(0.1);
        }
    };
    await([] { return !Dialog().empty(); });
    Settle("late");
    EXPECT_EQ(Dialog(), "generic_dialog");
    RunUntilDone(Director().PopAllDialogs(false));
    Settle();
    TapOn("Open");
    proxy.Spoil("", Fault::None);
    await([] { return Screen() == "summon_results"; });
    EXPECT_EQ(Screen(), "summon_results");
    EXPECT_EQ(Heroes(), 6u);
}

TEST_F(Trouble, OnlyAPlayerRefusedByThePlatformMayStartOver)
{
    // The player's address was disconnected on another device; this device still leads to the same game.
    engine->Part<engine::Preferences>().Set("zorvik_sso_email", "player@example.com");
    engine->Part<engine::CredentialStore>().Set("zorvik_sso_hash", "of an older password");
    StartAgain();
    EXPECT_TRUE(IsHome());
    EXPECT_EQ(Account(), player);
    EXPECT_EQ(login::LoginService::Credentials().zorvik.email, "");

    proxy.Spoil(platformLogin, Fault::Refused);
    StartAgain();
    Settle("refused");
    EXPECT_EQ(Dialog(), "confirmation");
    TapOn("Panel/Buttons/Confirm");
    EXPECT_TRUE(EntryPoint::IsRestartAskedFor());
    proxy.Spoil("", Fault::None);
    StartAgain();
    EXPECT_TRUE(Find("Options/Login/Guest"));
}

TEST_F(Trouble, APlayerWithTwoAccountsIsAskedUntilOneIsChosen)
{
    login::SigninSignupDialog::ShowSignUp(net::LoginProviderType::GooglePlay);
    Settle();
    BeginAnewAsGuest();
    RunUntilDone(The<net::ServerCommunicator>().DebugSetCampaignProgress("chapter_1_normal", 1));

    // During play, the device reports that it belongs to the first account. Reconnecting won't help.
    auto& games = engine->Part<engine::GameAccounts>();
    games.SetPresent(games.answer());
    RunUntilDone(The<net::ServerCommunicator>().SetAccountAvatar("hero_storm_caller"));
    Settle();
    Expire();
    AwaitWayOut();
    EXPECT_EQ(TitleAbove(), "Somebody else is playing");
    Press(*WaysOut().back());
    EXPECT_TRUE(EntryPoint::IsRestartAskedFor());

    StartAgain();
    proxy.Spoil("/player/v2/account/adopt", Fault::Broken);
    TapOn("Panel/Content/Accounts/Other");
    TapOn("Panel/Buttons/Confirm", "adoption-failed");
    EXPECT_EQ(Find("Panel/Content/Body")->Get<ZorvikText>()->Text(),
              "That isn't possible at the moment. Try again in a minute.");
    proxy.Spoil("", Fault::None);
    TapOn("Panel/Buttons/Confirm");
    EXPECT_EQ(Dialog(), "account_conflict");
    proxy.Spoil("/player/v2/account/adopt", Fault::LostOnce);
    TapOn("Panel/Content/Accounts/Other");
    TapOn("Panel/Buttons/Confirm");
    Settle();
    EXPECT_TRUE(IsHome());
    EXPECT_EQ(Account(), player);
}

TEST_F(Trouble, ASignInWhoseAnswerIsLostStillLeadsIntoTheAccount)
{
    login::SigninSignupDialog::ShowSignUp(net::LoginProviderType::GooglePlay);
    Settle();
    for (const auto fault : {Fault::LostOnce, Fault::LostThenRefused, Fault::Lost})
    {
        BeginAnewAsGuest();
        proxy.Spoil(platformLogin, fault);
        login::SigninSignupDialog::ShowSignIn();
        Settle();
        TapOn("Panel/Content/Form/SignIn/Providers/Games");
        Settle();
        if (fault != Fault::LostOnce) // the player is told, until there is an answer
        {
            if (fault == Fault::Lost) TapOn("Panel/Buttons/Confirm");
            proxy.Spoil("", Fault::None);
            TapOn("Panel/Buttons/Confirm");
            Settle();
        }
        EXPECT_TRUE(IsHome());
        EXPECT_EQ(Account(), player);
    }
}

TEST_F(Trouble, RequestsDontReachAnotherPlayersGame)
{
    // The platform has forgotten the player, and takes the device for a new one.
    AccountService::ResetInstallId();
    The<login::LoginService>().ResignedIn("of nobody");
    const auto level = The<net::ServerCommunicator>().LevelUpAccount();
    AwaitWayOut();
    EXPECT_EQ(TitleAbove(), "Somebody else is playing");
    EXPECT_FALSE(level.IsDone());
    Press(*WaysOut().back());
    EXPECT_TRUE(EntryPoint::IsRestartAskedFor());
}

TEST_F(Trouble, ACodeCanBeTypedWhileTheGameWaits)
{
    const auto circle = Director().ShowLoadingCircle(true);
    MakeTrouble("code");
    const auto verified = The<login::LoginService>().VerificationRequired();
    Settle("code-while-waiting");
    EXPECT_TRUE(Director().TakesTouches());

    // A code that couldn't be checked isn't called wrong.
    proxy.Spoil("/player/v2/account/twoFactor", Fault::Broken);
    Type("Panel/Content/Code/Input", "123456");
    TapOn("Panel/Content/Code/Go/Send", "code-unanswered");
    EXPECT_EQ(Dialog(), "generic_dialog");
    TapOn("Panel/Buttons/Confirm");
    EXPECT_FALSE(Director().GetCurrentDialog()->Host()->FindChild("Panel/Content/Code/CodeMistake")->Active());
    proxy.Spoil("", Fault::None);
    TapOn("Panel/Content/Code/Go/Send");
    EXPECT_EQ(verified.Get(), net::VerificationAttemptResult::Success);
    EXPECT_FALSE(Director().TakesTouches());
}

TEST_F(Trouble, TheOldCodeStillWorksIfNoNewOneIsSent)
{
    using login::LoginService;
    MakeTrouble("code");
    const auto request = LoginService::RequestWith(LoginService::Credentials());
    const auto asked = net::PlayerLaunch::TryLogin(request);
    RunUntilDone(asked);
    const auto entering = The<LoginService>().GoOnWith(asked.Get(), request);
    Settle();
    proxy.Spoil(platformLogin, Fault::Broken);
    TapOn("Panel/Content/Code/Help/Help");
    TapOn("Panel/Content/Code/HelpPanel/Again/Again", "code-not-sent");
    EXPECT_EQ(Dialog(), "generic_dialog");
    TapOn("Panel/Buttons/Confirm");
    EXPECT_FALSE(Director().GetCurrentDialog()->Host()->FindChild("Panel/Content/Code/Sent")->Active());
    EXPECT_TRUE(entering.IsRunning());

    proxy.Spoil("", Fault::None);
    Type("Panel/Content/Code/Input", "123456");
    TapOn("Panel/Content/Code/Go/Send");
    EXPECT_FALSE(entering.IsRunning());
    EXPECT_TRUE(IsHome());
}

TEST_F(Trouble, WhatThePlatformHasNotDoneIsNotReportedAsDone)
{
    using enum net::LoginProviderType;
    auto& service = The<login::LoginService>();
    login::SigninSignupDialog::ShowSignUp(GooglePlay);
    Settle();
    EXPECT_TRUE(service.IsSignedIn(GooglePlay));
    proxy.Spoil("/player/v2/account/googleAccount", Fault::Broken);
    const auto signOut = service.SignOut(true, GooglePlay);
    Settle();
    EXPECT_FALSE(signOut.Get());
    EXPECT_TRUE(service.IsSignedIn(GooglePlay));
    EXPECT_EQ(Dialog(), "generic_dialog");
    TapOn("Panel/Buttons/Confirm");

    // This time, only the answer is lost, and that to the next question, too.
    proxy.Spoil("/player/v2/account/googleAccount", Fault::Lost);
    service.SignOut(true, GooglePlay).Forget();
    Settle();
    proxy.Spoil(platformLogin, Fault::Lost);
    TapOn("Panel/Buttons/Confirm");
    proxy.Spoil("", Fault::None);
    TapOn("Panel/Buttons/Confirm");
    EXPECT_FALSE(service.IsSignedIn(GooglePlay)) << "the player isn't warned before signing out";
    EXPECT_EQ(login::LoginService::Credentials().googleToken, "") << "the next start connects it again";

    // A new password without a salt would be an empty one.
    proxy.Spoil("/player/v2/account/salt", Fault::Broken);
    GetBackIn("player@example.com");
    EXPECT_EQ(Dialog(), "forgot_password");
    EXPECT_FALSE(proxy.Asked().contains("/player/v2/account/password"));
}

TEST_F(Trouble, ANewPasswordWhoseAnswerIsLostIsTakenWithTheNextTry)
{
    proxy.Spoil("/player/v2/account/password", Fault::Lost);
    GetBackIn("player@example.com");
    EXPECT_EQ(Dialog(), "forgot_password");
    proxy.Spoil("", Fault::None);
    TapOn("Panel/Content/New/Go/Set");
    Settle();
    EXPECT_TRUE(IsHome());
    EXPECT_EQ(Account(), "sample_player");
}
