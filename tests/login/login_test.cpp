#include "KeltoNetworking/Messages.h"
#include "KeltoNetworking/game/envelopes_generated.h"
#include "KeltoNetworking/game/session_generated.h"
#include "engine/device/Application.h"
#include "engine/device/CredentialStore.h"
#include "engine/device/Device.h"
#include "engine/device/GameServices.h"
#include "engine/device/Preferences.h"
#include "login/LoginEvents.h"
#include "login/SigninSignupDialog.h"
#include "net/ConnectionEvents.h"
#include "net/ServerCommunicator.h"
#include "services/GameDefs.h"
#include "services/above/IRunningMatch.h"
#include "services/campaigns/WorldService.h"
#include "services/quests/QuestService.h"
#include "shell/OverlayManager.h"
#include "tests/login/LoginTest.h"
#include "tests/support/FakeBattle.h"
#include "toolkit/StartupManager.h"
#include "widgets/Navigation.h"

TEST_F(Login, AGuestAgreesOnlyOnce)
{
    EXPECT_EQ(Screen(), "login");
    EXPECT_TRUE(login::LoginScreen::IsWaitingForPlayer());
    ShowRoute("ui-screen-barracks").Forget(); // as a notification does
    Settle();
    EXPECT_EQ(Screen(), "login");
    TapOn("Options/Login/Guest");
    EXPECT_EQ(Dialog(), "play_as");
    TapOn("Panel/Content/Go/Guest/NotYet", "terms-missing");
    EXPECT_TRUE(Find("Panel/Content/PleaseTick"));
    AcceptTerms();
    Settle("guest");
    EXPECT_EQ(Screen(), "home");
    EXPECT_EQ(Heroes(), 5u); // the player meets the other heroes in books
    const std::string account = Account();

    StartAgain();
    EXPECT_EQ(Screen(), "home");
    EXPECT_EQ(Account(), account);

    login::LoginService::ForgetPlayer();
    Settings settings = Settings::Current();
    settings.Device.language = "fr";
    Settings::Use(settings);
    StartAgain();
    EXPECT_EQ(The<AccountService>().GetAccountName(), "Joueur");
}

TEST_F(Login, ANewPlayerMayBeLedIntoTheFirstBattle)
{
    const_cast<SO_GameDefs&>(SO_GameDefs::Current()).directLoadIntoLevel1 = true;
    TapOn("Options/Login/Guest");
    AcceptTerms();
    Settle("first-battle");
    EXPECT_EQ(Screen(), "level");
}

TEST_F(Login, RefusingTheTermsLeadsBackToTheChoice)
{
    const auto goBack = [this] { // with a phone's back key
        engine->Part<engine::Input>().SetKey(engine::Key::Back, true);
        Frames(2);
        engine->Part<engine::Input>().SetKey(engine::Key::Back, false);
        Settle();
    };
    TapOn("Options/Login/Accounts/SignUp");
    TapOn("Panel/Content/Form/SignUp/Email");
    goBack();
    EXPECT_EQ(Dialog(), "");
    TapOn("Options/Login/Guest");
    TapOn("Panel/Header/Close");
    EXPECT_EQ(Screen(), "login");
    EXPECT_EQ(Dialog(), "");
    TapOn("Options/Login/Providers/Games");
    TapOn("Panel/Header/Close");
    TapOn("Panel/Header/Close");
    TapOn("Options/Login/Providers/Games");
    AcceptTerms("Games");
    EXPECT_EQ(Screen(), "home");
}

TEST_F(Login, AnAccountWithAPasswordLeadsBackFromAnotherDevice)
{
    TapOn("Options/Login/Accounts/SignUp", "signup");
    EXPECT_EQ(Dialog(), "signin_signup");
    Type("Panel/Content/Form/SignUp/Email", " Ann@Example.com ");
    Type("Panel/Content/Form/SignUp/Password/Input", "correct horse");
    Type("Panel/Content/Form/SignUp/Password2/Input", "correct hors");
    TapOn("Panel/Content/Form/SignUp/Go/SignUp", "signup-terms"); // nothing is ticked yet
    EXPECT_TRUE(Find("Panel/Content/Form/SignUp/TermsMissing"));
    TapOn("Panel/Content/Form/SignUp/Terms/Box");
    TapOn("Panel/Content/Form/SignUp/Privacy/Box");
    TapOn("Panel/Content/Form/SignUp/Go/SignUp", "signup-differ");
    EXPECT_TRUE(Find("Panel/Content/Form/SignUp/MatchMistake"));
    const auto fieldHeight = [&] {
        const auto* field = Find("Panel/Content/Form/SignUp/Password2/Input");
        return engine::LocalToScreen(*field, field->LocalRect().Center())->y;
    };
    const float before = fieldHeight();
    Type("Panel/Content/Form/SignUp/Password2/Input", "correct horse");
    Settle("signup-mended");
    EXPECT_EQ(fieldHeight(), before) << "the fields stay under the player's finger";
    TapOn("Panel/Content/Form/SignUp/Go/SignUp", "signup-wait");
    Settle();
    Settle();
    Settle("signup-done");
    EXPECT_EQ(Dialog(), "generic_dialog"); // the e-mail is confirmed
    TapOn("Panel/Buttons/Confirm");
    Settle("signup-home");
    EXPECT_EQ(Screen(), "home");
    EXPECT_TRUE(The<QuestService>().IsQuestReadyToCollect("quest_link_account"));
    const std::string account = Account();
    StartAgain();
    EXPECT_EQ(Account(), account);
    // The player also uses these credentials to connect another account.
    EXPECT_TRUE(login::LoginService::Credentials().zorvik.hash.starts_with("$2b$"));

    login::LoginService::ForgetPlayer(); // as another device
    StartAgain();
    EXPECT_EQ(Screen(), "login");
    EXPECT_NE(Account(), account);
    TapOn("Options/Login/Accounts/SignIn", "signin");
    Type("Panel/Content/Form/SignIn/Email", "ANN@example.com");
    Type("Panel/Content/Form/SignIn/Password/Input", "wrong horse");
    TapOn("Panel/Content/Form/SignIn/Go/SignIn");
    Settle("signed-in");
    EXPECT_EQ(Dialog(), "generic_dialog");
    TapOn("Panel/Buttons/Confirm");
    TapOn("Panel/Header/Close");

    // The player has also begun with another address, and never followed the link.
    The<login::LoginService>().ConfirmEmail("$2b$another").Forget();

    // The return key leads from one field to the next, and then logs in.
    TapOn("Options/Login/Accounts/SignIn");
    TapOn("Panel/Content/Form/SignIn/Email");
    for (const char* typed : {"ann@example.com\n", "correct horse\n"})
    {
        engine->Part<engine::Input>().Type(typed);
        Settle();
    }
    for (int i = 0; i < 4; i++) Settle();
    EXPECT_EQ(Screen(), "home");
    EXPECT_EQ(Dialog(), "");
    StartAgain();
    EXPECT_EQ(Screen(), "home");
    EXPECT_EQ(Account(), account);
}

namespace
{
struct Steps : Object
{
    std::string all;
    Steps() { net::LoadingStep::RegisterListener<&Steps::OnStep>(this); }
    void OnStep(std::string_view step) { all += std::string(step) + " "; }
};
} // namespace

TEST_F(Login, AForgottenPasswordIsReplacedByACode)
{
    const auto steps = Make<Steps>();
    // The sample's player has an e-mail address.
    TapOn("Options/Login/Accounts/SignIn");
    TapOn("Panel/Content/Form/SignIn/Forgot/Forgot", "forgot");
    EXPECT_EQ(Dialog(), "forgot_password");
    Type("Panel/Content/Email/Input", "nobody@example.com");
    TapOn("Panel/Content/Email/Go/Send", "forgot-unknown");
    TapOn("Panel/Buttons/Confirm");
    Type("Panel/Content/Email/Input", "Player@example.com");
    TapOn("Panel/Content/Email/Go/Send", "forgot-code");
    Type("Panel/Content/Code/Input", "111111");
    TapOn("Panel/Content/Code/Go/Send", "forgot-wrong");
    EXPECT_TRUE(Find("Panel/Content/Code/CodeMistake"));
    Type("Panel/Content/Code/Input", "123456");
    TapOn("Panel/Content/Code/Go/Send", "forgot-new");
    Type("Panel/Content/New/Password/Input", "Tr0ub4dor");
    TapOn("Panel/Content/New/Password2/Input");
    Type("Panel/Content/New/Password2/Input", "Tr0ub4dor");
    TapOn("Panel/Content/New/Go/Set", "forgot-set");
    EXPECT_NE(steps->all.find("forgotPwNewPw2Entered"), std::string::npos) << steps->all;
    Settle();
    EXPECT_EQ(Screen(), "home");
    EXPECT_EQ(Account(), "sample_player");
    EXPECT_GT(Heroes(), 0u);
}

TEST_F(Login, ACodeAndAnotherAccountAreAskedForAtTheStart)
{
    TapOn("Options/Login/Guest");
    AcceptTerms();
    const std::string account = Account();
    RunUntilDone(The<net::ServerCommunicator>().DebugSetCampaignProgress("chapter_1_normal", 1));
    MakeTrouble("code");
    StartAgain();
    EXPECT_EQ(Dialog(), "verification_code");
    TapOn("Panel/Header/Close", "code");
    EXPECT_EQ(Dialog(), "verification_code"); // a guest has no other way in
    Type("Panel/Content/Code/Input", "000000");
    TapOn("Panel/Content/Code/Go/Send", "code-wrong");
    EXPECT_TRUE(Find("Panel/Content/Code/CodeMistake"));
    Type("Panel/Content/Code/Input", "123456");
    TapOn("Panel/Content/Code/Go/Send");
    Settle();
    EXPECT_EQ(Screen(), "home");
    EXPECT_EQ(Account(), account);

    MakeTrouble("conflict");
    StartAgain();
    TapOn("Panel/Buttons/Back", "conflict-later"); // both accounts are kept
    Settle();
    EXPECT_EQ(Screen(), "home");
    EXPECT_EQ(Account(), account);

    MakeTrouble("conflict");
    StartAgain();
    EXPECT_EQ(Dialog(), "account_conflict");
    TapOn("Panel/Content/Accounts/Other", "conflict");
    TapOn("Panel/Buttons/Confirm");
    Settle();
    EXPECT_EQ(Screen(), "home");
    EXPECT_EQ(Account(), "sample_player");

    // A player who has won something is asked, even if the platform doesn't repeat the token of the current account.
    RunUntilDone(The<net::ServerCommunicator>().DebugSetCampaignProgress("chapter_1_normal", 1));
    MakeTrouble("conflict");
    using login::LoginService;
    const auto request = LoginService::RequestWith(LoginService::Credentials());
    const auto asked = net::PlayerLaunch::TryLogin(request);
    RunUntilDone(asked);
    net::LoginResponse conflict = asked.Get();
    conflict.player->token.clear();
    The<LoginService>().GoOnWith(conflict, request).Forget();
    Settle();
    TapOn("Panel/Buttons/Confirm"); // the current account is kept
    EXPECT_EQ(Dialog(), "");
    EXPECT_EQ(Account(), "sample_player");
}

namespace
{
struct CircleOfTheChosen : Object // is shown as soon as the account is known
{
    bool wasSeen = false;

    CircleOfTheChosen() { login::LoginEvents::HideLoginWidgetEvent::RegisterListener<&CircleOfTheChosen::Look>(this); }
    void Look() { wasSeen = The<ScreenDirector>().GetCurrentScreen()->Host()->FindChild("Loading/Circle")->Active(); }
};
} // namespace

TEST_F(Login, TheDevicesAccountForGamesLeadsBackFromAnotherDevice)
{
    TapOn("Options/Login/Providers/Games", "games");
    AcceptTerms("Games");
    Settle();
    EXPECT_EQ(Screen(), "home");
    EXPECT_TRUE(The<login::LoginService>().IsSignedIn(net::LoginProviderType::GooglePlay));
    const std::string account = Account();

    login::LoginService::ForgetPlayer();
    StartAgain();
    EXPECT_EQ(Screen(), "login");
    const auto circle = Make<CircleOfTheChosen>();
    TapOn("Options/Login/Accounts/SignIn");
    const auto* games = Find("Panel/Content/Form/SignIn/Providers/Games");
    Tap(engine::LocalToScreen(*games, games->LocalRect().Center()).value());
    Settle();
    EXPECT_TRUE(circle->wasSeen) << "the game is loading";
    EXPECT_EQ(Screen(), "home");
    EXPECT_EQ(Account(), account);

    // A player who prefers to keep what the guest has won isn't asked again.
    BeginAnewAsGuest();
    const std::string guest = Account();
    RunUntilDone(The<net::ServerCommunicator>().DebugSetCampaignProgress("chapter_1_normal", 1));
    for (const bool endsWithQuestion : {false, true})
    {
        login::SigninSignupDialog::ShowSignIn();
        Settle();
        TapOn("Panel/Content/Form/SignIn/Providers/Games");
        if (endsWithQuestion) StartAgain();
        EXPECT_EQ(Dialog(), "account_conflict");
        TapOn("Panel/Header/Close");
        StartAgain();
        EXPECT_EQ(Screen(), "home");
        EXPECT_EQ(Account(), guest);
    }
}

TEST_F(Login, AnAccountForGamesMayBeKnownAMomentLater)
{
    auto& accounts = engine->Part<engine::GameAccounts>();
    accounts.answer = [] { return engine::GameAccounts::Answer{engine::GameAccounts::canceled}; };
    TapOn("Options/Login/Accounts/SignIn");
    TapOn("Panel/Content/Form/SignIn/Providers/Games"); // the device's answer may still come
    Settle("games-canceled");
    EXPECT_EQ(Dialog(), "generic_dialog");
    TapOn("Panel/Buttons/Confirm");

    const auto* button = Find("Panel/Content/Form/SignIn/Providers/Games");
    Tap(engine::LocalToScreen(*button, button->LocalRect().Center()).value());
    for (int i = 0; i < 30; i++) Frame(0.01);
    accounts.SetPresent({engine::GameAccounts::success, "games-late", "games-late@example.com"});
    Settle();
    Settle();
    EXPECT_TRUE(The<login::LoginService>().IsSignedIn(net::LoginProviderType::GooglePlay));
    AcceptTerms();
    RunUntilDone(The<net::ServerCommunicator>().GetCurrencies());
    EXPECT_TRUE(The<QuestService>().IsQuestReadyToCollect("quest_link_account"));
}

TEST_F(Login, APlayerIsToldWhenTheAccountIsOpenedElsewhere)
{
    TapOn("Options/Login/Guest");
    AcceptTerms();
    const auto ask = [&](const char* method, const std::string& path, const std::string& body) {
        const auto reply = WebRequestSender::SendHttpRequest({method, net::PlayerLaunch::Address() + path, {}, body});
        RunUntilDone(reply);
        return reply.Get()->body;
    };
    const std::string account = R"("googleToken": "ann")";
    const auto device = [](const std::string& id) { return R"("deviceInfo": {"installId": ")" + id + R"("})"; };
    ask("PATCH", "/player/v2/account/google", "{" + account + ", " + device(AccountService::GetInstallId()) + "}");
    const std::string reply =
        ask("POST", "/player/v2/account/login", R"({"sso": {)" + account + "}, " + device("tablet") + "}");
    const auto token = reply.find(R"("token":")") + 9;
    const auto login =
        PackMessage(gamemsg::RequestT{.MessageType = MessageTypeOf<gamemsg::LoginRequestT>().id,
                                      .MessageData = PackMessage(gamemsg::LoginRequestT()),
                                      .AccessToken = reply.substr(token, reply.find('"', token) - token)});
    ask("POST", "/msg", {login.begin(), login.end()});

    The<net::ServerCommunicator>().GetCurrencies().Forget();
    Settle("elsewhere");
    EXPECT_EQ(TitleAbove(), "Somebody else is playing");
}

TEST_F(Login, AccountsAreConnectedAndLeftInTheSettings)
{
    TapOn("Options/Login/Guest");
    AcceptTerms();
    const std::string account = Account();
    Director().PushScreenWithAddress("ui-screen-settings").Forget();
    Settle();
    TapOn("Pages/Profile", "settings");
    TapOn("Panel/Profile/Account", "profile");
    EXPECT_EQ(Dialog(), "login_profile");
    EXPECT_TRUE(Find("Panel/Content/Hint")); // the player is only a guest
    TapOn("Panel/Header/Close");
    const std::string accounts = "Panel/Profile/Accounts/";
    const auto isConnected = [] { return The<login::LoginService>().IsSignedIn(net::LoginProviderType::GooglePlay); };
    TapOn((accounts + "Games/Connect").c_str());
    AcceptTerms("Games");
    Settle("settings-connected");
    EXPECT_TRUE(isConnected());
    EXPECT_TRUE(The<QuestService>().IsQuestReadyToCollect("quest_link_account"));
    EXPECT_EQ(Screen(), "settings");
    TapOn("Panel/Profile/Account", "profile-connected");
    EXPECT_TRUE(Find("Panel/Content/Games"));
    TapOn("Panel/Header/Close");
    TapOn((accounts + "Games/Disconnect").c_str(), "settings-disconnect");
    TapOn("Panel/Buttons/Cancel");
    EXPECT_TRUE(isConnected());
    TapOn((accounts + "Games/Disconnect").c_str());
    TapOn("Panel/Buttons/Confirm", "settings-disconnected");
    EXPECT_FALSE(isConnected());
    EXPECT_EQ(Account(), account);

    TapOn((accounts + "Others/SignOut").c_str(), "settings-signout");
    TapOn("Panel/Buttons/Confirm");
    EXPECT_TRUE(EntryPoint::IsRestartAskedFor());
    StartAgain();
    EXPECT_EQ(Screen(), "login");
    EXPECT_NE(Account(), account);
}

TEST_F(Login, ThePhonesAccountLeadsBackOnAnotherComputer)
{
    TapOn("Options/Login/Providers/Games");
    AcceptTerms("Games");
    const std::string account = Account();
    Settings settings = Settings::Current();
    settings.Device.uniqueId = "another";
    Settings::Use(settings);
    StartAgain();
    EXPECT_EQ(Account(), account);
    The<login::LoginService>().SignOut();
    StartAgain();
    TapOn("Options/Login/Accounts/SignIn");
    TapOn("Panel/Content/Form/SignIn/Providers/Games");
    Settle();
    EXPECT_EQ(Account(), account);
}

TEST_F(Login, AnEmailThatIsNotConfirmedYetIsStillAwaitedAfterARestart)
{
    TapOn("Options/Login/Guest");
    AcceptTerms();
    const auto hash = The<login::LoginService>().Hash("ann@example.com", "correct horse");
    RunUntilDone(hash);
    const auto credentials = login::LoginService::Credentials("ann@example.com", hash.Get());
    RunUntilDone(login::LoginService::Link(credentials, net::LoginProviderType::Zorvik));
    StartAgain();
    Director().PushScreenWithAddress("ui-screen-settings").Forget();
    Settle();
    TapOn("Pages/Profile", "settings-awaited");
    const auto* told = Find("Panel/Profile/Accounts/Awaited");
    EXPECT_NE(told->Get<ZorvikText>()->Text().find("ann@example.com"), std::string::npos);
    for (int i = 0; i < 3; i++) Settle();
    TapOn("Panel/Buttons/Confirm"); // the player has followed the link
    EXPECT_TRUE(Find("Panel/Profile/Accounts/Mail/Disconnect"));
}

// The device's account for games led to the account that the player has left.
TEST_F(Login, AnotherAccountIsStillSignedInAtTheNextStart)
{
    TapOn("Options/Login/Guest");
    AcceptTerms();
    WorldService::SetLastLevelUnlockedInCampaign("chapter_1_normal", 2);
    Director().PushScreenWithAddress("ui-screen-settings").Forget();
    Settle();
    TapOn("Pages/Profile");
    TapOn("Panel/Profile/Accounts/Games/Connect");
    GetBackIn("player@example.com");
    EXPECT_EQ(Account(), "sample_player");
    EXPECT_EQ(WorldService::GetLastLevelUnlockedInCampaign("chapter_1_normal"), -1); // that was the other account
    WorldService::SetLastLevelUnlockedInCampaign("chapter_1_normal", 4);
    StartAgain();
    EXPECT_EQ(Screen(), "home");
    EXPECT_EQ(Account(), "sample_player");
    EXPECT_EQ(WorldService::GetLastLevelUnlockedInCampaign("chapter_1_normal"), 4);
    EXPECT_EQ(login::LoginService::Credentials().zorvik.email, "player@example.com");

    login::SigninSignupDialog::ShowSignIn();
    Settle();
    TapOn("Panel/Content/Form/SignIn/Providers/Games");
    Settle();
    EXPECT_NE(Account(), "sample_player");
    EXPECT_EQ(login::LoginService::Credentials().zorvik.email, "");
}

TEST_F(Login, WhatOneAccountHasAskedForIsNotDoneForTheNext)
{
    TapOn("Options/Login/Guest");
    AcceptTerms();
    AccountService::ResetInstallId(); // the platform takes the device for another one, and makes another account
    const auto another = net::PlayerLaunch::TryLogin(login::LoginService::RequestWith({}));
    RunUntilDone(another);
    The<net::ServerCommunicator>().DebugSetCampaignProgress("chapter_1_normal", 1).Forget();
    RunUntilDone(The<login::LoginService>().Enter(another.Get()));
    EXPECT_FALSE(WorldService::IsFirstLevelCompleted());
}

TEST_F(Login, TheDeviceFollowsThePlayerIntoTheAccount)
{
    using enum net::LoginProviderType;
    for (const char* games : {"games-tablet", "games-phone"})
    {
        login::LoginService::ForgetPlayer();
        engine->Part<engine::GameAccounts>().answer = [name = std::string(games)] {
            return engine::GameAccounts::Answer{engine::GameAccounts::success, name, name + "@example.com"};
        };
        const auto connect = [&] {
            login::SigninSignupDialog::ShowSignUp(GooglePlay);
            Settle();
        };
        StartAgain();
        TapOn("Options/Login/Guest");
        AcceptTerms();
        const bool isFirst = games == std::string_view("games-tablet");
        if (!isFirst) connect(); // connects the guest's account
        GetBackIn("player@example.com");
        if (isFirst) connect();
        EXPECT_EQ(Account(), "sample_player");
        EXPECT_TRUE(The<login::LoginService>().IsSignedIn(GooglePlay));
        StartAgain();
        EXPECT_EQ(Account(), "sample_player") << games;
    }
    RunUntilDone(net::PlayerLaunch::TryRecover("player@example.com")); // then the player remembers the password
    StartAgain();
    EXPECT_TRUE(The<login::LoginService>().IsSignedIn(Zorvik));

    BeginAnewAsGuest();
    RunUntilDone(The<net::ServerCommunicator>().DebugSetCampaignProgress("chapter_1_normal", 1));
    GetBackIn("player@example.com");
    EXPECT_EQ(Dialog(), "account_conflict");
    TapOn("Panel/Content/Accounts/Other");
    TapOn("Panel/Buttons/Confirm");
    EXPECT_EQ(Account(), "sample_player");
    RunUntilDone(The<login::LoginService>().SignOut(true, Zorvik));
    StartAgain();
    EXPECT_EQ(Account(), "sample_player");
}

TEST_F(Login, ClosingTheDialogTooEarlyKeepsTheAccount)
{
    TapOn("Options/Login/Guest");
    AcceptTerms();
    login::SigninSignupDialog::ShowSignUp(net::LoginProviderType::GooglePlay);
    Settle();
    BeginAnewAsGuest();
    const std::string account = Account();

    // The device says a moment too late that it belongs to the other account.
    auto& accounts = engine->Part<engine::GameAccounts>();
    const auto late =
        std::exchange(accounts.answer, [] { return engine::GameAccounts::Answer{engine::GameAccounts::canceled}; })();
    login::SigninSignupDialog::ShowSignUp(net::LoginProviderType::GooglePlay);
    for (int i = 0; i < 35; i++) Frame(0.01);
    const auto* button = Find("Panel/Header/Close");
    Tap(engine::LocalToScreen(*button, button->LocalRect().Center()).value());
    for (int i = 0; i < 40; i++) Frame(0.01);
    accounts.SetPresent(late);
    Settle();
    EXPECT_EQ(Dialog(), "generic_dialog"); // somebody else has this account for games
    StartAgain();
    EXPECT_EQ(Account(), account);
}

TEST_F(Login, AnAccountThatIsKeptKeepsItsPassword)
{
    using login::LoginService;
    for (const char* email : {"ann@example.com", "bob@example.com"})
    {
        BeginAnewAsGuest();
        auto& service = The<LoginService>();
        const auto hash = service.Hash(email, "correct horse");
        RunUntilDone(hash);
        RunUntilDone(LoginService::Link(LoginService::Credentials(email, hash.Get()), net::LoginProviderType::Zorvik));
        if (email == std::string_view("bob@example.com")) break; // this link is never followed
        service.ConfirmEmail(hash.Get()).Forget();
        for (int i = 0; i < 4; i++) Settle();
        TapOn("Panel/Buttons/Confirm");
    }
    const std::string account = Account();
    RunUntilDone(The<net::ServerCommunicator>().DebugSetCampaignProgress("chapter_1_normal", 1));

    login::SigninSignupDialog::ShowSignIn();
    Settle();
    TapOn("Panel/Content/Form/SignIn/Email");
    engine->Part<engine::Input>().Type("ann@example.com\n");
    Settle();
    engine->Part<engine::Input>().Type("correct horse\n");
    Settle();
    Settle();
    EXPECT_EQ(Dialog(), "account_conflict");
    TapOn("Panel/Buttons/Confirm"); // keeps the current account
    StartAgain();
    EXPECT_EQ(Screen(), "home");
    EXPECT_EQ(Account(), account);
}

TEST_F(Login, ThePartnersPageLeadsBackOnce)
{
    using engine::AppLinkOpened;
    const auto isLinked = [] { return The<login::LoginService>().IsSignedInAny(); };
    TapOn("Options/Login/Guest");
    AcceptTerms();
    const std::string account = Account();
    // This link comes although no player was sent to the partner's page.
    AppLinkOpened::Fire("quendarilforgesdl://dravoniplay/?code=143001&state=");
    Settle();
    EXPECT_FALSE(isLinked());

    // The player says no on the partner's page, then yes, in the middle of a battle; the game receives the link as from
    // any other program.
    FakeBattle battle;
    ServicesManager::Delete<IBattle>();
    ServicesManager::Share<IBattle>(&battle);
    for (const char* answer : {"no", "yes"})
    {
        login::SigninSignupDialog::ShowSignUp(net::LoginProviderType::DravoniPlay);
        Settle("partner");
        const std::string page = AskedOfBrowser();
        EXPECT_TRUE(page.starts_with(net::PlayerLaunch::Address() + "/?client_id=143&")) << page;
        battle.isRunning = true;
        RunUntilDone(WebRequestSender::SendHttpRequest({"GET", page + "&answer=" + answer}));
        Settle();
        EXPECT_EQ(Dialog(), "signin_signup");
        EXPECT_FALSE(isLinked());
        battle.isRunning = false;
        IBattle::hasEnded.Tell();
        Settle();
        EXPECT_EQ(isLinked(), std::string_view(answer) == "yes");
        if (Dialog() == "signin_signup") TapOn("Panel/Header/Close");
    }
    EXPECT_EQ(Account(), account);

    login::LoginService::ForgetPlayer();
    StartAgain();
    TapOn("Options/Login/Accounts/SignIn");
    TapOn("Panel/Content/Form/SignIn/Providers/Partner");
    RunUntilDone(WebRequestSender::SendHttpRequest({"GET", AskedOfBrowser() + "&answer=yes"}));
    Settle();
    Settle();
    EXPECT_EQ(Screen(), "home");
    EXPECT_EQ(Account(), account);
}

TEST_F(Login, WithoutABrowserThePartnersAddressIsShown)
{
    const std::string path = std::getenv("PATH");
    setenv("PATH", "/nowhere", 1);
    RunUntilDone(The<login::LoginService>().SignWithPartner(false));
    setenv("PATH", path.c_str(), 1);
    Settle("no-browser");
    EXPECT_EQ(Dialog(), "generic_dialog");
    TapOn("Panel/Content/Body"); // copies the address
    EXPECT_TRUE(engine->Part<engine::Device>().Clipboard().starts_with(net::PlayerLaunch::Address()));
}

TEST_F(Login, APlayerWhoCannotPlayHereNowIsToldSoAtTheStart)
{
    for (const char* trouble : {"region", "closed"})
    {
        MakeTrouble(trouble);
        EXPECT_FALSE(StartAgain());
        Settle(trouble);
        EXPECT_TRUE(The<OverlayManager>().IsShowingOverlay());
        EXPECT_TRUE(StartAgain());
    }

    // With outdated game data, the player gets no further than the login.
    TapOn("Options/Login/Guest");
    AcceptTerms();
    MakeTrouble("update");
    StartAgain();
    Settle("update");
    EXPECT_EQ(Screen(), "login");
    EXPECT_EQ(TitleAbove(), "There is a new version");
    StartAgain();
    EXPECT_EQ(Screen(), "home");

    const auto platform = std::exchange(EntryPoint::LocalPlatform, [] { return std::string("http://127.0.0.1:1"); });
    EXPECT_FALSE(StartAgain());
    Settle("unreachable");
    EXPECT_EQ(TitleAbove(), "No connection");
    EntryPoint::LocalPlatform = platform;
    StartAgain();
    EXPECT_EQ(Screen(), "home");

    // Without the player's belongings, the game can't go on either.
    const StartStep refusal{"test-refusal", [] { return DoneTask(TaskResult::Failure("")); }, {.after = {"systems"}}};
    RunUntilDone(net::ServerCommunicator::ForceNewSession());
    Settle();
    EXPECT_EQ(TitleAbove(), "Sign-in failed");
}

namespace
{
struct SentRequests : Object
{
    std::map<int, int> times; // how often each request was sent, by message type

    SentRequests() { net::NetworkSendRequest::RegisterListener<&SentRequests::OnSent>(this); }
    void OnSent(const gamemsg::RequestT& request) { times[request.MessageType]++; }
};
} // namespace

TEST_F(Login, AfterAChangeOfAccountEverythingIsRequestedOnce)
{
    TapOn("Options/Login/Guest");
    AcceptTerms();
    Settle("guest");
    const SentRequests requests;
    RunUntilDone(net::ServerCommunicator::ForceNewSession());
    EXPECT_GT(requests.times.size(), 5u);
    for (const auto& [type, times] : requests.times) EXPECT_EQ(times, 1) << "type " << type;
}

namespace
{
struct RunningMatch : Service, IRunningMatch
{
    int resumed = 0;
    bool Exists() const override { return true; }
    Task<> Resume() override { return resumed++, DoneTask(); }
};

RunningMatch* matchToFind = nullptr;

const StartStep findMatch{"test-match",
                          [] {
                              if (!matchToFind) return DoneTask(TaskResult::Success());
                              ServicesManager::Delete<IRunningMatch>();
                              ServicesManager::Share<IRunningMatch>(matchToFind);
                              return DoneTask(TaskResult::Success());
                          },
                          {.after = {"preload"}}};
} // namespace

TEST_F(Login, APlayerWhoWasInAMatchIsAskedWhetherToRejoin)
{
    const auto match = Make<RunningMatch>();
    matchToFind = match.get();
    TapOn("Options/Login/Guest");
    AcceptTerms();
    Settle("match");
    EXPECT_EQ(Dialog(), "confirmation");
    TapOn("Panel/Buttons/Cancel");
    Settle();
    EXPECT_EQ(Screen(), "home");
    EXPECT_EQ(match->resumed, 0);
    StartAgain();
    TapOn("Panel/Buttons/Confirm");
    Settle();
    EXPECT_EQ(Screen(), "home");
    EXPECT_EQ(match->resumed, 1);
    matchToFind = nullptr;
}
