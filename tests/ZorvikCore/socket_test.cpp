#include "ZorvikCore/IPManager.h"
#include "ZorvikCore/ParallelSocketConnection.h"
#include "sample/servers/WebSocketServer.h"
#include "tests/support/Support.h"
#include <boost/asio/co_spawn.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/redirect_error.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>
#include <future>
#include <thread>

namespace asio = boost::asio;
using asio::ip::tcp;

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

// A server that records what it hears, and a client whose pump runs.
class Connected : public testing::Test
{
  protected:
    std::mutex lock;
    std::vector<std::string> heard;
    std::promise<void> stuck; // the server is stuck on the message "stop" until the end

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

    void TearDown() override { stuck.set_value(); }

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
        EXPECT_LT(Clock::Seconds() - start, 5); // less than the timeout for a silent peer
        EXPECT_EQ(socket->State(), WebSocketState::Closed);
        ASSERT_TRUE(RunUntil([this] { return HeardCount() == 1; }));
        EXPECT_EQ(heard[0], byServer ? "closed: " : "closed: start close");
        SocketMessage none;
        EXPECT_FALSE(received->TryCopyNextMessageFromQueue(none));
    }
}

TEST_F(Connected, PeerThatDoesNotAnswerTheCloseIsDropped)
{
    ManualClock clock;
    toSend->CopyMessageToQueue(Bytes("stop")); // first: while the clock stands, the pump checks only once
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

TEST_F(Connected, PeerMayCloseWhileMessagesAreOnTheirWay)
{
    const auto running = Run();
    std::atomic<bool> over = false;
    std::thread talker([&] {
        while (!over) toSend->CopyMessageToQueue(Bytes(std::string(30'000, 'x')));
    });
    ASSERT_TRUE(RunUntil([this] { return HeardCount() > 5; }));
    server->Close(client);
    RunFlow(running);
    over = true;
    talker.join();
    EXPECT_EQ(socket->State(), WebSocketState::Closed);
}

// A self-signed certificate, and a server that echoes the first message of each connection.
class SecureServer
{
  public:
    explicit SecureServer(const char* host)
    {
        X509_gmtime_adj(X509_getm_notBefore(_certificate), 0);
        X509_gmtime_adj(X509_getm_notAfter(_certificate), 3600);
        X509_set_pubkey(_certificate, _key);
        X509_NAME* name = X509_get_subject_name(_certificate);
        X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>(host), -1, -1, 0);
        X509_set_issuer_name(_certificate, name);
        X509_sign(_certificate, _key, EVP_sha256());
        SSL_CTX_use_certificate(_tls.native_handle(), _certificate);
        SSL_CTX_use_PrivateKey(_tls.native_handle(), _key);
        asio::co_spawn(_context, Serve(), asio::detached);
        _thread = std::thread([this] { _context.run(); });
    }

    ~SecureServer()
    {
        _context.stop();
        _thread.join();
        X509_free(_certificate);
        EVP_PKEY_free(_key);
    }

    std::string Port() const { return std::to_string(_acceptor.local_endpoint().port()); }

    void WriteCertificate(const std::string& path) const
    {
        std::FILE* file = std::fopen(path.c_str(), "w");
        PEM_write_X509(file, _certificate);
        std::fclose(file);
    }

  private:
    asio::awaitable<void> Serve()
    {
        for (boost::system::error_code error;;)
        {
            auto ignoring = asio::redirect_error(asio::use_awaitable, error);
            boost::beast::websocket::stream<asio::ssl::stream<tcp::socket>> stream(
                co_await _acceptor.async_accept(asio::use_awaitable), _tls);
            co_await stream.next_layer().async_handshake(asio::ssl::stream_base::server, ignoring);
            if (error) continue;
            boost::beast::flat_buffer message;
            co_await stream.async_accept(ignoring);
            co_await stream.async_read(message, ignoring);
            co_await stream.async_write(message.data(), ignoring);
            co_await stream.async_read(message, ignoring); // the close message
        }
    }

    asio::io_context _context;
    tcp::acceptor _acceptor{_context, {asio::ip::address_v4::loopback(), 0}};
    asio::ssl::context _tls{asio::ssl::context::tls_server};
    EVP_PKEY* _key = EVP_EC_gen("P-256");
    X509* _certificate = X509_new();
    std::thread _thread;
};

TEST(ClientWebSocket, SecureConnectionNeedsATrustedCertificateOfTheHost)
{
    static const SecureServer known("localhost"); // static, since trusted certificates are read only once
    const SecureServer stranger("localhost");
    const std::string file = testing::TempDir() + "socket_test_" + known.Port() + ".pem";
    known.WriteCertificate(file);
    setenv("SSL_CERT_FILE", file.c_str(), 1);

    ClientWebSocket socket, otherName, otherKey;
    RunFlow(socket.Connect("wss://localhost:" + known.Port(), {}));
    std::remove(file.c_str());
    socket.Send(Bytes("hello"), {});
    EXPECT_EQ(Text8(socket.Receive({})->bytes), "hello");
    socket.Close("", {});
    EXPECT_EQ(socket.State(), WebSocketState::Closed);
    EXPECT_THROW(RunFlow(otherName.Connect("wss://127.0.0.1:" + known.Port(), {})), WebSocketError);
    EXPECT_THROW(RunFlow(otherKey.Connect("wss://localhost:" + stranger.Port(), {})), WebSocketError);
}

TEST(ClientWebSocket, NoConnectionIsAnErrorAndNoHang)
{
    asio::io_context context;
    tcp::acceptor silent(context, {asio::ip::address_v4::loopback(), 0}); // accepts, but never answers
    const std::string url = "ws://127.0.0.1:" + std::to_string(silent.local_endpoint().port());
    {
        ManualClock clock;
        ClientWebSocket socket;
        const auto connecting = socket.Connect(url, CancellationSource(2.0).Token());
        MainLoop::Frame();
        EXPECT_TRUE(connecting.IsRunning());
        clock.Advance(2.1);
        EXPECT_THROW(RunFlow(connecting), WebSocketError);
    }
    silent.close();
    for (const std::string& address : {url, std::string("http://localhost"), std::string("ws://"), url + "/a b",
                                       url + "/\r\nX: y", "ws://localhost/" + std::string(100'000, 'x')})
    {
        SCOPED_TRACE(address.substr(0, 50));
        ClientWebSocket socket;
        EXPECT_THROW(RunFlow(socket.Connect(address, {})), WebSocketError);
        EXPECT_EQ(socket.State(), WebSocketState::Closed);
    }
}

TEST(SocketDataQueue, TakesALargerArrayOnlyWhenNeeded)
{
    SocketDataQueue queue;
    queue.CopyMessageToQueue({});
    queue.CopyMessageToQueue(Bytes("hello"), "7");
    queue.CopyMessageToQueue(Bytes(std::string(20, 'x')));

    SocketMessage message{.dataArray = ByteArray(16, 0xFF)};
    ASSERT_TRUE(queue.TryCopyNextMessageFromQueue(message));
    EXPECT_EQ(message.id, "7");
    message.ShiftDataToBack();
    EXPECT_EQ(message.ExtraSpace(), 11u);
    EXPECT_EQ(Text8(message.dataArray), std::string(11, '\0') + "hello");

    ASSERT_TRUE(queue.TryCopyNextMessageFromQueue(message));
    EXPECT_FALSE(message.id);
    EXPECT_EQ(Text8(message.dataArray), std::string(20, 'x'));
    EXPECT_FALSE(queue.TryCopyNextMessageFromQueue(message));
    EXPECT_EQ(message.size, 0u);
}

TEST(NetLogger, KeepsTheLatestLinesUntilTheyAreTaken)
{
    const ManualClock clock((9 * 3600 + 5 * 60 + 3) * 10'000'000LL + 7 * 10'000); // 09:05:03.007
    NetLogger log(LogVerbosity::LOW, 2);
    log.Log("gone");
    log.Log("x", {{"a", "b"}, {"c", "d"}});
    std::string words;
    for (int i = 0; i < 300; i++) words += "\u00e4";
    log.LogException(std::make_exception_ptr(std::runtime_error(words)), "failed");
    EXPECT_EQ(log.GetLog(), "\n9.5.3.7: x, data: a: b, c: d, \n"
                            "9.5.3.7: failed\n\nException: std.runtime_error: " +
                                words.substr(0, 2 * 181) + "\n\n"); // 200 characters
    EXPECT_EQ(log.GetLog(), "\n");
}

TEST(IPManager, FindsAnAddressOfThisDevice)
{
    const Text found = IPManager::GetIP(AddressFamily::IPv4);
    if (found == "") GTEST_SKIP() << "no network";
    asio::io_context context;
    EXPECT_NO_THROW(tcp::acceptor(context, {asio::ip::make_address_v4(found.Str()), 0}));
    EXPECT_NE(found, "127.0.0.1");
}
