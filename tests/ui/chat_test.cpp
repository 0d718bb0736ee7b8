#include "engine/ui/InputField.h"
#include "engine/ui/RecyclingGrid.h"
#include "engine/ui/ScrollView.h"
#include "net/ServerCommunicator.h"
#include "net/above/ILogin.h"
#include "sample/servers/HttpServer.h"
#include "services/account/AccountService.h"
#include "services/players/PlayerService.h"
#include "tests/support/SampleScreensTest.h"
#include "toolkit/ui/ZorvikText.h"
#include "ui/chat/ChatDialog.h"
#include "ui/chat/ChatMessages.h"
#include "ui/chat/ChatService.h"
#include "ui/chat/ChatTexts.h"
#include "ui/chat/PlayerInfoDialog.h"
#include <nlohmann/json.hpp>

using namespace engine;
using namespace chat;

namespace
{
class Chat : public SampleScreens
{
  protected:
    static ChatService& Service() { return The<ChatService>(); }

    void Open()
    {
        Finish(ChatDialog::Show());
        Settle("chat");
        ASSERT_EQ(director->GetCurrentDialogKey(), "chat");
    }

    SceneObject* InDialog(const char* path) const { return On(director->GetCurrentDialog(), path); }

    void Write(const char* text)
    {
        TapOn(InDialog("Panel/Rows/Write/Text"));
        Frames(2);
        input.Type(text);
        Frames(2);
        TapOn(InDialog("Panel/Rows/Write/Send"));
        Frames(2); // the player may go on writing at once
    }

    static int Count(std::string_view text)
    {
        return static_cast<int>(
            std::ranges::count_if(Service().GetAllMessages(), [&](const auto& one) { return one->Text == text; }));
    }

    const Settings settings = Settings::Current();

    // Cuts the connection to the chat, until `settings` are used again.
    void CutOff() const
    {
        Settings cut = settings;
        cut.ChatAddress = "http://127.0.0.1:1";
        Settings::Use(cut);
    }

    // Lets another player write this many messages, some of them long.
    void Say(int messages)
    {
        const std::string url = The<net::ILogin>().GameServerUrl();
        const auto login = Finish(WebRequestSender::SendHttpRequest(
            {"POST", url + "player/v2/account/login", {}, R"({"deviceInfo":{"installId":"next door"}})"}));
        const std::string token = nlohmann::json::parse(login->body)["player"]["token"];
        for (int i = 1; i <= messages; i++)
        {
            const std::string text = "Line " + std::to_string(i) + std::string(i % 3 * 60, '.');
            Finish(WebRequestSender::SendHttpRequest(
                {"POST",
                 url + "chat/messages/send",
                 {{"Authorization", "Bearer " + token}},
                 R"({"message":{"text":")" + text + R"(","timestamp":)" + std::to_string(i) + "}}"}));
        }
        Wait(6);
    }
};
} // namespace

TEST_F(Chat, HomeShowsTheLastMessage)
{
    auto& server = The<net::ServerCommunicator>();
    const SceneObject* line = On(director->GetCurrentScreen(), "Chat/Line");
    EXPECT_FALSE(line->Active());
    TapOn(line);
    Settle("no_chat_yet");
    EXPECT_FALSE(director->GetCurrentDialog());
    Finish(server.DebugSetCampaignProgress("chapter_1_normal", 4));
    Settle("home_with_chat");
    EXPECT_TRUE(line->Active());
    EXPECT_NE(line->FindChild("Text")->Get<ZorvikText>()->Text(), "");
    TapOn(line);
    Settle("not_yet");
    EXPECT_EQ(director->GetCurrentDialogKey(), "generic_dialog");
    Finish(director->PopAllDialogs(false));
    Finish(server.DebugGiveCurrency("account_xp_currency", 500));
    for (Settle("old_enough"); director->GetCurrentDialog(); Settle("levels_told"))
        Finish(director->PopAllDialogs(false)); // home announces each new level
    TapOn(line);
    Settle("chat_from_home");
    EXPECT_EQ(director->GetCurrentDialogKey(), "chat");
}

TEST_F(Chat, AMessageAppearsOnceAndIsAnswered)
{
    Open();
    Write("hi");
    EXPECT_EQ(Count("hi"), 1); // it is shown at once
    Write("hi");
    EXPECT_EQ(Count("hi"), 2);
    const std::size_t before = Service().GetAllMessages().size();
    Wait(11);
    EXPECT_EQ(Count("hi"), 2);
    for (const auto& message : Service().GetAllMessages()) EXPECT_NE(message->Id, "") << message->Text;
    EXPECT_GT(Service().GetAllMessages().size(), before);
    Write("You <b>idiot</b>");
    Settle("written");
    EXPECT_EQ(Count("You <b>****</b>"), 1);
}

TEST_F(Chat, AMessageSentDuringASessionRenewalAppearsOnce)
{
    Open();
    MakeTrouble("expired");
    The<net::ServerCommunicator>().SendPing().Forget();
    RunUntil([] { return !The<AccountService>().IsInitied(); });
    Finish(Service().SendMessageToGlobalRoom("Still here?"));
    Settle("renewed");
    EXPECT_EQ(Count("Still here?"), 1);
}

TEST_F(Chat, PlayerInfoIsNotSentBeforeTheNewSessionHasIt)
{
    std::mutex lock;
    std::vector<int> levels;
    const HttpServer listener([&](const HttpRequest& request) {
        const std::scoped_lock guard(lock);
        if (request.url.ends_with("/rooms/update"))
            levels.push_back(nlohmann::json::parse(request.body)["playerInfo"]["level"]);
        return HttpResponse{503};
    });
    Settings heard = settings;
    heard.ChatAddress = listener.Url("");
    Settings::Use(heard);
    Finish(DebugCommand::RunLine("Force Session Expire"));
    Wait(1);
    Settings::Use(settings);
    const std::scoped_lock guard(lock);
    ASSERT_FALSE(levels.empty());
    for (const int level : levels) EXPECT_EQ(level, The<AccountService>().GetLevel());
}

TEST_F(Chat, ThePlayersMessagesShowTheCurrentAvatar)
{
    Open();
    Write("It's me");
    Settle("his_face");
    Finish(director->PopAllDialogs(false));
    Finish(The<net::ServerCommunicator>().SetAccountAvatar("hero_thorn_archer"));
    Open();
    const auto rows = InDialog("Panel/Rows/Messages")->GetInChildren<ChatMessageViewModel>();
    const auto his = std::ranges::find_if(rows, &ChatMessageViewModel::LocalUser);
    ASSERT_NE(his, rows.end());
    EXPECT_EQ((*his)->AvatarImage(), PlayerService::AvatarAddress("hero_thorn_archer"));
}

TEST_F(Chat, TheNextMessageFollowsAtOnce)
{
    Open();
    Write("first");
    for (const char* typed : {"second\n", "third\n"})
    {
        input.Type(typed);
        Frames(2);
    }
    const std::vector<std::string> written{"first", "second", "third"};
    for (int i = 0; i < 60; i++) // while their answers come
    {
        std::vector<std::string> his;
        for (const auto& message : Service().GetAllMessages())
            if (std::ranges::find(written, message->Text) != written.end()) his.push_back(message->Text);
        EXPECT_EQ(his, written);
        WaitOnSlowLine(0.2);
    }
}

TEST_F(Chat, WithoutAConnectionTheTextComesBack)
{
    Open();
    CutOff();
    Write("Is anybody there?");
    EXPECT_EQ(Count("Is anybody there?"), 1);
    Wait(16);
    EXPECT_EQ(Count("Is anybody there?"), 0);
    auto* field = InDialog("Panel/Rows/Write/Text")->Get<InputField>();
    EXPECT_EQ(field->Text(), "Is anybody there?");
    Settings::Use(settings);
    TapOn(InDialog("Panel/Rows/Write/Send"));
    Settle("sent_again");
    EXPECT_EQ(Count("Is anybody there?"), 1);
    EXPECT_EQ(field->Text(), "");
    const std::size_t before = Service().GetAllMessages().size();
    Wait(11);
    EXPECT_GT(Service().GetAllMessages().size(), before); // somebody has answered
}

TEST_F(Chat, UnsentMessagesComeBackInOrderAndInTheirRoom)
{
    Open();
    CutOff();
    const std::string first(190, 'a'), second(190, 'b');
    Write(first.c_str());
    Write(second.c_str());
    auto* field = InDialog("Panel/Rows/Write/Text")->Get<InputField>();
    field->SetText("third");
    Wait(32);
    EXPECT_EQ(field->Text(), first);
    Settings::Use(settings);
    Finish(Service().JoinRoom("global_2"));
    EXPECT_EQ(field->Text(), "");
    Finish(Service().JoinRoom("global_1"));
    for (const std::string& text : {first, second, std::string("third")})
    {
        EXPECT_EQ(field->Text(), text);
        TapOn(InDialog("Panel/Rows/Write/Send"));
        Settle("sent_late");
        EXPECT_EQ(Count(text), 1);
    }
    EXPECT_EQ(field->Text(), "");
}

TEST_F(Chat, AMessageWhoseReplyWasLostIsNotSentAgain)
{
    Open();
    const std::string url = The<net::ILogin>().GameServerUrl();
    std::string token;
    The<net::ILogin>().TryGetToken(token);
    CutOff();
    Write("Did you get this?");
    Finish(WebRequestSender::SendHttpRequest({"POST",
                                              url + "chat/messages/send",
                                              {{"Authorization", "Bearer " + token}},
                                              R"({"message":{"text":"Did you get this?","timestamp":1}})"}));
    Settings::Use(settings);
    Finish(Service().GetUnreadMessages());
    CutOff();
    Wait(16);
    EXPECT_EQ(Count("Did you get this?"), 1);
    EXPECT_EQ(InDialog("Panel/Rows/Write/Text")->Get<InputField>()->Text(), "");
    Settings::Use(settings);
}

TEST_F(Chat, BlockedPlayersAreSilent)
{
    Open();
    const auto from = [](const char* name) {
        return std::ranges::count_if(Service().GetAllMessages(),
                                     [&](const auto& message) { return message->AccountId == name; });
    };
    ASSERT_GT(from("old_tom"), 0);
    const auto messages = Service().GetAllMessages();
    const auto his = std::ranges::find_if(messages, [](const auto& one) { return one->AccountId == "old_tom"; });
    Finish(PlayerInfoDialog::Show(PlayerInfoJson::FromLookupInfo(*(*his)->Sender), Service().CurrentGlobalRoomId(),
                                  (*his)->Id, true));
    Settle("player");
    TapOn(InDialog("Panel/Buttons/Block"));
    Settle("blocked");
    EXPECT_EQ(from("old_tom"), 0);
    for (const auto& message : Service().GetAllMessages())
        if (message->Sender) Finish(Service().BlockPlayer(PlayerInfoJson::FromLookupInfo(*message->Sender)));
    EXPECT_TRUE(Service().GetAllMessages().empty());
    EXPECT_TRUE(Service().IsQuiet());
    TapOn(InDialog("Panel/Buttons/Unblock"));
    Settle("unblocked");
    EXPECT_GT(from("old_tom"), 0);

    const SceneObject* report = InDialog("Panel/Buttons/Report");
    for (int i = 0; i < 5; i++)
        EXPECT_TRUE(Finish(Service().ReportPlayer(Service().CurrentGlobalRoomId(), std::to_string(i))));
    TapOn(report);
    Settle("too_many_reports");
    EXPECT_TRUE(report->Active()); // in a few minutes it works again
    clock.Advance(301);
    TapOn(report);
    Settle("reported");
    EXPECT_FALSE(report->Active());
}

TEST_F(Chat, PlayersBlockedOneAfterTheOtherStayBlocked)
{
    Open();
    nlohmann::json blocked;
    HttpServer server([&](const HttpRequest& request) {
        if (!request.url.ends_with("/mute")) return HttpResponse{503};
        blocked.push_back(nlohmann::json::parse(request.body)["playerInfo"]);
        server.AnswerAfter(blocked.size() == 1 ? 0.2 : 0); // a second answer may overtake the first
        const nlohmann::json reply{{"success", true}, {"chatSettings", {{"mutedPlayers", blocked}}}};
        return HttpResponse{200, {}, reply.dump()};
    });
    Settings there = settings;
    there.ChatAddress = server.Url("");
    Settings::Use(there);
    const auto first = Service().BlockPlayer({.aid = "old_tom"});
    Finish(Service().BlockPlayer({.aid = "pip"}));
    Finish(first);
    Settings::Use(settings);
    EXPECT_TRUE(Service().IsBlocked("old_tom"));
    EXPECT_TRUE(Service().IsBlocked("pip"));
}

TEST_F(Chat, PlayersOfTheSameServerMeet)
{
    Open();
    const std::string url = The<net::ILogin>().GameServerUrl();
    const auto login = Finish(WebRequestSender::SendHttpRequest(
        {"POST", url + "player/v2/account/login", {}, R"({"deviceInfo":{"installId":"next door"}})"}));
    const std::string token = nlohmann::json::parse(login->body)["player"]["token"];
    Finish(WebRequestSender::SendHttpRequest({"POST",
                                              url + "chat/messages/send",
                                              {{"Authorization", "Bearer " + token}},
                                              R"({"message":{"text":"Hello, neighbour!","timestamp":1}})"}));
    Wait(6);
    const auto messages = Service().GetAllMessages();
    const auto his = std::ranges::find(messages, "Hello, neighbour!", [](const auto& one) { return one->Text; });
    ASSERT_NE(his, messages.end());
    ASSERT_TRUE((*his)->Sender);
    EXPECT_EQ((*his)->Sender->ScreenName, "Player");
    EXPECT_EQ((*his)->Sender->Discriminator, "0002"); // both players have that name
}

TEST_F(Chat, AHeroInAMessageOpensItsCard)
{
    Open();
    const auto messages = Service().GetAllMessages();
    const auto news = std::ranges::find(messages, "broadcast", [](const auto& one) { return one->Type; });
    ASSERT_NE(news, messages.end());
    EXPECT_NE(MessageBuilder(**news).find("<link=hero>"), std::string::npos);
    EXPECT_TRUE(TryHandleLink("hero", **news));
    Settle("hero_from_chat");
    EXPECT_EQ(director->GetCurrentDialogKey(), "chat_hero_info");
}

TEST_F(Chat, ABannedPlayerCanOnlyRead)
{
    Open();
    MakeTrouble("ban");
    Wait(6);
    EXPECT_EQ(director->GetCurrentDialogKey(), "confirmation");
    Settle("banned");
    Finish(director->PopDialog("ui-screen-confirmation"));
    Settle("only_reads");
    EXPECT_FALSE(InDialog("Panel/Rows/Write")->Active());
    EXPECT_TRUE(InDialog("Panel/Rows/Banned")->Active());
}

TEST_F(Chat, AnotherRoomHasOtherMessages)
{
    Open();
    TapOn(InDialog("Panel/Header/Settings"));
    Settle("rooms");
    TapOn(InDialog("Panel/Content/Rooms/Room2/Off"));
    Settle("other_room");
    EXPECT_EQ(Service().CurrentGlobalRoomId(), "global_2");
    EXPECT_EQ(director->GetCurrentDialogKey(), "chat");
    EXPECT_EQ(Count("Nobody do that."), 0);
    EXPECT_TRUE(InDialog("Panel/Rows/Messages/Empty")->Active());
}

TEST_F(Chat, AMessageForOneRoomStaysOutOfTheNext)
{
    Open();
    CutOff();
    Write("Who is here?");
    Settings::Use(settings);
    EXPECT_TRUE(Finish(Service().JoinRoom("global_2"))); // before it is sent again
    Wait(8);
    EXPECT_EQ(Count("Who is here?"), 0);
    EXPECT_EQ(Count("Nobody do that."), 0);
    EXPECT_TRUE(Finish(Service().JoinRoom("global_1")));
    EXPECT_EQ(Count("Who is here?"), 1);
}

TEST_F(Chat, MessagesInAReopenedRoomWaitForTheirNames)
{
    Open();
    Write("Who is here?");
    Wait(1);
    EXPECT_TRUE(Finish(Service().JoinRoom("global_2")));
    clock.Advance(301); // the names are forgotten
    EXPECT_TRUE(Finish(Service().JoinRoom("global_1")));
    EXPECT_EQ(Count("Who is here?"), 0) << "the others' names are still to come";
    Wait(1);
    EXPECT_EQ(Count("Who is here?"), 1);
    EXPECT_EQ(Count("Nobody do that."), 1);
}

TEST_F(Chat, ALongRoomIsReadFromItsEndAndKeepsThePlaceFurtherUp)
{
    Open();
    Say(150);
    const SceneObject* list = InDialog("Panel/Rows/Messages");
    const auto* grid = list->Get<RecyclingGrid>();
    const auto last = [&] { return grid->Count() - 1; };
    Frames(3);
    ASSERT_EQ(last(), 99);
    EXPECT_TRUE(grid->CellOf(last()));
    EXPECT_NEAR(grid->RectInView(last()).y, 12, 1);
    EXPECT_LT(list->FindChild("Viewport/Content")->ChildCount(), 20u);
    Finish(Service().SendMessageToGlobalRoom("A new line at the end."));
    Frames(3);
    EXPECT_NEAR(grid->RectInView(last()).y, 12, 1);

    list->Get<ScrollView>()->SetNormalizedPosition({0, 0.5f});
    Frames(3);
    const int read = grid->IndexToKeep();
    const SceneObject* before = grid->CellOf(read);
    ASSERT_TRUE(before);
    const auto message = before->Get<ChatMessageViewModel>()->Message();
    const float place = LocalToScreen(*before, {})->y;
    Finish(Service().SendMessageToGlobalRoom("Another one, for which the first one goes."));
    Frames(3);
    const SceneObject* after = grid->CellOf(read - 1);
    ASSERT_TRUE(after);
    EXPECT_EQ(after->Get<ChatMessageViewModel>()->Message(), message);
    EXPECT_NEAR(LocalToScreen(*after, {})->y, place, 1);
    Settle("further_up");
}

TEST_F(Chat, ThePlayersOwnMessageIsScrolledIntoView)
{
    Open();
    Say(40);
    const SceneObject* list = InDialog("Panel/Rows/Messages");
    const auto* grid = list->Get<RecyclingGrid>();
    for (int i = 0; i < 20; i++)
    {
        list->Get<ScrollView>()->SetNormalizedPosition({0, 0.0161f * static_cast<float>(i)});
        Frames(3);
        Say(1 + i % 3);
        Write("Good evening!");
        Frames(3);
        EXPECT_NEAR(grid->RectInView(grid->Count() - 1).y, 12, 1) << i;
    }
}

TEST(ChatTexts, NothingThatPlayersWriteIsATag)
{
    const auto player = std::make_shared<gamemsg::PlayerLookupInfoT>();
    player->ScreenName = "</noparse><size=300%>Boss";
    ChatMessageModel message = ChatMessageModel::FromJson(
        {.text = "&lt;link=http://x.yz&gt;a &amp;amp; b\n\nc&euro;&#0;&who;" + std::string(1000, 'x'), .type = "chat"});
    EXPECT_TRUE(message.Text.starts_with("<link=http://x.yz>a &amp; b  c€&#0;&who;xxx")) << message.Text;
    EXPECT_EQ(message.Text.size(), 302u); // letters, of which one has three bytes
    message.Sender = player;
    MarkedText shown;
    ReadMarkup(MessageBuilder(message), Markup::Read, {{"player_name", "<b>"}}, shown);
    EXPECT_TRUE(shown.links.empty());
    for (const TextRun& run : shown.runs) EXPECT_EQ(run.scale, 1);

    message.Hero = "{{player}}|ui-screen-shop";
    EXPECT_EQ(ModifyBroadcastMessage(message, "{{hero}} {{level}} {{who}} {{", false),
              "{{player}}|ui-screen-shop 0 {{who}} {{");
}

TEST_F(Chat, EventsNeedNoPlayer)
{
    EXPECT_EQ(MessageBuilder({.Type = "broadcast", .Data = "A dragon!", .Subtype = "event_started"}),
              "<style=player_name>[Chat Event]</style> A dragon!");
    EXPECT_EQ(MessageBuilder({.Type = "broadcast", .Hero = "hero_ember_knight", .Subtype = "summon_5star"}),
              "<can't find player>");
    EXPECT_FALSE(MessageIsValid({.Type = "broadcast", .Hero = "hero_nobody", .Subtype = "summon_5star"}));
}

namespace
{
class FrenchChat : public SampleScreens
{
  protected:
    FrenchChat() : SampleScreens(Popups::SeenToday, "fr") {}
};
} // namespace

TEST_F(FrenchChat, SpeaksFrench)
{
    const auto said = [](std::string_view text) {
        const auto messages = ServicesManager::Get<ChatService>()->GetAllMessages();
        return std::ranges::count_if(messages, [&](const auto& one) { return one->Text == text; });
    };
    EXPECT_EQ(said("Que personne ne fasse ça."), 1);
    EXPECT_EQ(said("Nobody do that."), 0);
}

TEST(ChatTexts, AgesAreReadable)
{
    const auto now = [] { return DateTime::UtcNow().UnixSeconds(); };
    const std::pair<int, const char*> ages[] = {{-50, ""},
                                                {59, "59 seconds ago"},
                                                {90, "1 minute ago"},
                                                {23 * 3600 + 60, "23 hours ago"},
                                                {25 * 3600, "1 day ago"},
                                                {49 * 3600, "2 days ago"}};
    for (const auto& [age, text] : ages)
    {
        std::string told;
        for (std::int64_t second = 0; second != now();) // the clock may go on meanwhile
        {
            second = now();
            told = TimestampBuilder(second - age);
        }
        EXPECT_EQ(told, text);
    }
    EXPECT_EQ(TimestampBuilder(0), "");
}
