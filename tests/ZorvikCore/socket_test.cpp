#include "ZorvikCore/IPManager.h"
#include "ZorvikCore/ParallelSocketConnection.h"
#include "sample/servers/WebSocketServer.h"
#include "tests/support/Support.h"
#include <arpa/inet.h>
#include <future>
#include <thread>

namespace
{
std::span<const std::uint8_t> Bytes(std::string_view text)
{
    return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}

std::string Text8(std::span<const std::uint8_t> bytes)
{
    return {bytes.begin(), bytes.end()};
}

// A server that notes what it hears, and a client whose pump runs.
class Connected : public testing::Test
{
  protected:
    std::mutex lock;
    std::vector<std::string> heard;
    std::promise<void> stuck; // the server hangs on the message "stop" until this is set

    std::atomic<int> client = 0; // the latest one

    std::optional<WebSocketServer> server{WebSocketServer::Callbacks{
        .opened = [this](int number) { client = number; },
        .message =
            [this](int, std::span<const std::uint8_t> message) {
                Note(Text8(message));
                if (heard.back() == "stop") stuck.get_future().wait();
            },
        .closed = [this](int, std::string_view description) { Note("closed: " + std::string(description)); }}};

    std::shared_ptr<ClientWebSocket> socket =
        std::make_shared<ClientWebSocket>(WebSocketOptions{.largestMessage = 20'000});
    std::shared_ptr<SocketDataQueue> toSend = std::make_shared<SocketDataQueue>();
    std::shared_ptr<SocketDataQueue> received = std::make_shared<SocketDataQueue>();
    std::shared_ptr<NetLogger> log = std::make_shared<NetLogger>(LogVerbosity::HIGH, 100);
    CancellationSource cancel;

    Task<> Run()
    {
        const int next = client + 1;
        RunFlow(socket->Connect(server->Url(), {}));
        EXPECT_TRUE(RunUntil([&] { return client == next; }));
        return ParallelSocketConnection::Run(socket, cancel.Token(), toSend, received, log);
    }

    void Note(std::string text)
    {
        std::lock_guard guard(lock);
        heard.push_back(std::move(text));
    }

    std::size_t HeardCount()
    {
        std::lock_guard guard(lock);
        return heard.size();
    }
};
} // namespace

TEST_F(Connected, MessagesOfSeveralThreadsArriveWholeAndInOrder)
{
    const auto running = Run();
    const auto talk = [this](char name) {
        for (int i = 0; i < 100; i++) toSend->CopyMessageToQueue(Bytes(name + std::to_string(i)));
    };
    std::thread first(talk, 'a'), second(talk, 'b');
    first.join();
    second.join();
    ASSERT_TRUE(RunUntil([this] { return HeardCount() == 200; }));
    int next[2] = {0, 0};
    for (const auto& text : heard) EXPECT_EQ(text.substr(1), std::to_string(next[text[0] - 'a']++));
    cancel.Cancel();
    RunFlow(running);
}

TEST_F(Connected, LongMessageArrivesInOnePieceAndTooLongOneEndsTheConnection)
{
    const auto running = Run();
    const std::string message(10'000, 'x'); // several frames
    server->Send(client, Bytes(message));
    SocketMessage arrived{.dataArray = ByteArray(16)};
    ASSERT_TRUE(RunUntil([&] { return arrived.size > 0 || received->TryCopyNextMessageFromQueue(arrived); }));
    EXPECT_EQ(Text8(arrived.Bytes()), message);

    server->Send(client, Bytes(std::string(20'001, 'x')));
    try
    {
        RunFlow(running);
        FAIL() << "too long a message was taken";
    }
    catch (const WebSocketError& error)
    {
        EXPECT_EQ(error.kind, WebSocketErrorKind::MessageTooBig);
    }
    EXPECT_FALSE(received->TryCopyNextMessageFromQueue(arrived));
    EXPECT_NE(log->GetLog().find("Exception during push Task\n\nException: WebSocketError: "), std::string::npos);
}

TEST_F(Connected, EitherSideCloses)
{
    for (const bool byServer : {false, true})
    {
        SCOPED_TRACE(byServer);
        heard.clear();
        socket = std::make_shared<ClientWebSocket>();
        const auto running = Run();
        const double start = Clock::Seconds();
        if (byServer)
            server->Close(client);
        else
            cancel.Cancel();
        RunFlow(running);
        cancel = {};
        EXPECT_LT(Clock::Seconds() - start, 5); // not the time that a silent peer is given
        EXPECT_EQ(socket->State(), WebSocketState::Closed);
        ASSERT_TRUE(RunUntil([this] { return HeardCount() == 1; }));
        EXPECT_EQ(heard[0], byServer ? "closed: close ack" : "closed: start close");
        SocketMessage none;
        EXPECT_FALSE(received->TryCopyNextMessageFromQueue(none));
    }
}

TEST_F(Connected, PeerThatDoesNotAnswerTheCloseIsLeft)
{
    ManualClock clock;
    toSend->CopyMessageToQueue(Bytes("stop")); // before it looks: while the clock stands it looks only once
    const auto running = Run();
    ASSERT_TRUE(RunUntil([this] { return HeardCount() == 1; }));
    cancel.Cancel();
    ASSERT_TRUE(RunUntil([this] { return socket->State() == WebSocketState::CloseSent; }));
    clock.Advance(9.9);
    MainLoop::Frame();
    EXPECT_TRUE(running.IsRunning());
    clock.Advance(0.2);
    RunFlow(running);
    EXPECT_NE(log->GetLog().find(": Initiating external cancel\n"), std::string::npos);
    stuck.set_value();
}

TEST_F(Connected, BrokenConnectionIsAnError)
{
    const auto running = Run();
    server.reset();
    try
    {
        RunFlow(running);
        FAIL() << "nobody was told";
    }
    catch (const WebSocketError& error)
    {
        EXPECT_EQ(error.kind, WebSocketErrorKind::ConnectionClosedPrematurely);
    }
}

TEST_F(Connected, HashesAreLoggedAtHighVerbosityOnly)
{
    for (const auto verbosity : {LogVerbosity::LOW, LogVerbosity::HIGH})
    {
        heard.clear();
        socket = std::make_shared<ClientWebSocket>();
        log = std::make_shared<NetLogger>(verbosity, 100);
        const auto running = Run();
        toSend->CopyMessageToQueue(Bytes("hello"), "7");
        ASSERT_TRUE(RunUntil([this] { return HeardCount() == 1; }));
        cancel.Cancel();
        RunFlow(running);
        cancel = {};
        ASSERT_TRUE(RunUntil([this] { return HeardCount() == 2; })); // the server has noticed
        const std::string hash = verbosity == LogVerbosity::HIGH ? "5D41402ABC4B2A76B9719D911017C592" : "";
        EXPECT_NE(log->GetLog().find(": starting send socket msg, data: msg_id: 7, dataHash: " + hash + ", \n"),
                  std::string::npos);
    }
}

TEST_F(Connected, RunOfTheProgramEndsWithAnOpenConnection)
{
    const auto running = Run();
    MainLoop::EndRun();
    EXPECT_EQ(running.State(), FlowState::Cancelled);
}
