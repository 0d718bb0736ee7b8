#include "ZorvikCore/DateTime.h"
#include "ZorvikCore/ReliableRequestProcessor.h"
#include "sample/servers/HttpServer.h"
#include "tests/support/Support.h"
#include <filesystem>
#include <fstream>

namespace
{
struct Line : ReliableRequestProcessor::QueuedRequestInfo
{
    std::string text;
    explicit Line(std::string t) : text(std::move(t)) {}
    std::string ToRequestData() override { return text; }
};

struct LineBatch : ReliableRequestProcessor::BatchBuilder
{
    std::string body;
    void Clear() override { body.clear(); }
    void AddRequest(const ReliableRequestProcessor::RequestInfo& request) override { body += request.data + ";"; }
    std::string BuildData() override { return body; }
    std::size_t MaxBatchSize() override { return 10; }
    double BatchingDelayInSecs() override { return 3; }
};

class LineQueue : public ReliableRequestProcessor
{
  public:
    using ReliableRequestProcessor::_pauseHttpCodes;
    using ReliableRequestProcessor::Update;
    std::string url, folder, completed;
    bool ready = true;

    LineQueue(std::string to, std::string in)
        : ReliableRequestProcessor(std::make_unique<LineBatch>()), url(std::move(to)), folder(std::move(in))
    {
    }

    void Add(const std::string& text) { ProcessRequest(std::make_unique<Line>(text)); }

    HttpRequest MakeWebRequest(const Request& req) override
    {
        return {"POST", url, {{"Authorization", "Bearer abc.def"}, {"authorization", "abc.def"}, {"X", "y"}}, req.data};
    }
    int GetMaxRequestAgeInDays() override { return 3; }
    std::string GetRequestDirectoryPath() override { return folder; }
    bool IsReadyForRequests() override { return ready; }
    void RequestComplete(const std::string&, const std::string& data, const std::string& reply, bool success,
                         float) override
    {
        completed += data + reply + (success ? "+" : "-");
    }
};

class RequestQueue : public testing::Test
{
  protected:
    ManualClock clock{DateTime(2024, 1, 5, 18, 0, 0, TimeKind::Utc).Ticks()};
    const std::string folder = testing::TempDir() + "requests_" + std::to_string(getpid());
    std::promise<void> arrived, released;
    std::atomic<int> status = 200;
    std::vector<std::string> bodies;
    HttpServer server{[this](const HttpRequest& request) { return Answer(request); }};

    RequestQueue() { WebRequestSender::MakeHttpClient("Test-Client"); }

    ~RequestQueue() override
    {
        WebRequestSender::DisposeHttpClient();
        std::filesystem::remove_all(folder);
    }

    HttpResponse Answer(const HttpRequest& request)
    {
        bodies.push_back(request.body);
        if (request.url == "/slow")
        {
            arrived.set_value();
            released.get_future().wait();
        }
        return {status, {}, status == 200 ? "ok" : ""};
    }

    std::unique_ptr<LineQueue> Queue(const std::string& path = "/")
    {
        return std::make_unique<LiveQueue<LineQueue>>(server.Url(path), folder);
    }

    // The names and contents of the stored files, sorted by name.
    std::string Files() const
    {
        std::map<std::string, std::string> files;
        for (const auto& file : std::filesystem::directory_iterator(folder))
            std::getline(std::ifstream(file.path()), files[file.path().filename().string()]);
        std::string text;
        for (const auto& [name, content] : files) text += name + "=" + content + " ";
        return text;
    }

    void WriteFile(const std::string& name, const std::string& content) const
    {
        std::filesystem::create_directories(folder);
        std::ofstream(folder + "/" + name) << content;
    }
};
} // namespace

TEST_F(RequestQueue, StoresRecordsAndSendsTenAtATime)
{
    const auto queue = Queue();
    for (int i = 0; i < 25; i++) queue->Add(std::to_string(i));
    queue->Pause(true);
    queue->Update();
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder), {}), 25);
    EXPECT_TRUE(Files().starts_with("req_1704477600-1=0 req_1704477600-10=9 "));
    queue->Pause(false);
    for (int i = 0; i < 5; i++) queue->Update();
    const std::vector<std::string> expected = {"0;1;2;3;4;5;6;7;8;9;", "10;11;12;13;14;15;16;17;18;19;",
                                               "20;21;22;23;24;"};
    EXPECT_EQ(bodies, expected);
    EXPECT_EQ(Files(), "");
    EXPECT_TRUE(queue->completed.ends_with("20;21;22;23;24;ok+"));
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(RequestQueue, TriesFourTimesAndLeavesTheRestToTheNextQueue)
{
    status = 500;
    auto queue = Queue();
    queue->Add("a");
    for (std::size_t tries = 1; tries <= 4; tries++)
    {
        queue->Update();
        queue->Update();
        EXPECT_EQ(bodies.size(), tries);
        clock.Advance(2.9);
        queue->Update();
        EXPECT_EQ(bodies.size(), tries) << "too early";
        clock.Advance(0.2);
    }
    clock.Advance(10);
    queue->Update();
    queue->Update(); // waits for what the first update has sent
    EXPECT_EQ(bodies.size(), 4u);
    const auto failures = TestLog::Lines("Failed to send request");
    ASSERT_EQ(failures.size(), 3u);
    EXPECT_EQ(failures[0].Field("error"), "InternalServerError");
    EXPECT_EQ(failures[0].Field("headers"), "'Authorization':'Bearer REDACTED'\n'authorization':'REDACTED'\n'X':'y'\n");
    EXPECT_EQ(TestLog::Lines("Failed to send request, will retry later.").size(), 1u);

    // The next queue's counter starts over, possibly within the same second.
    clock.SetUtcTicks(DateTime(2024, 1, 5, 18, 0, 0, TimeKind::Utc).Ticks());
    status = 200;
    queue = Queue();
    queue->Add("b");
    queue->Pause(true);
    queue->Update();
    EXPECT_EQ(Files(), "req_1704477600-1=a req_1704477600-2=b ");
    queue->Pause(false);
    queue->Update();
    queue->Update();
    EXPECT_EQ(bodies.back(), "a;b;");
    EXPECT_EQ(Files(), "");
}

TEST_F(RequestQueue, LoadsWhatEarlierQueuesLeftOnceItIsReady)
{
    WriteFile("req_1704390000-10", "third");
    WriteFile("req_1704390000-9", "second");
    WriteFile("req_1704380000-12", "first");
    WriteFile("req_1704218400-1", "three days old");
    WriteFile("req_soon-1", "of no known age");
    WriteFile("other", "not a request");
    const auto queue = Queue();
    queue->ready = false;
    queue->Add("new");
    queue->Update();
    queue->Update();
    EXPECT_EQ(bodies, std::vector<std::string>{"new;"});
    queue->ready = true;
    for (int i = 0; i < 7; i++) queue->Update();
    EXPECT_EQ(bodies, (std::vector<std::string>{"new;", "first;", "second;", "third;"}));
    EXPECT_EQ(Files(), "other=not a request ");
}

TEST_F(RequestQueue, EndsWhileItSends)
{
    auto queue = Queue("/slow");
    queue->Start();
    queue->Add("sent");
    auto arrival = arrived.get_future();
    while (arrival.wait_for(std::chrono::milliseconds(1)) != std::future_status::ready) clock.Advance(0.1);
    queue->Add("not seen yet");
    queue.reset();
    released.set_value();
    EXPECT_NE(Files().find("=sent "), std::string::npos);
    EXPECT_NE(Files().find("=not seen yet "), std::string::npos);
}

TEST_F(RequestQueue, DoesntStoreWhatTheServerAlreadyHas)
{
    auto queue = Queue("/slow");
    queue->Add("a");
    queue->Update();
    arrived.get_future().wait();
    released.set_value();
    WebRequestSender::SendFromThread({"GET", server.Url("/")}).get(); // answered only after the record
    queue.reset();
    EXPECT_EQ(Files(), "");
}

TEST_F(RequestQueue, DoesntSendWhatAnotherQueueHasStored)
{
    const auto queue = Queue(), another = Queue();
    queue->Pause(true);
    queue->Add("a");
    queue->Update();
    for (int i = 0; i < 2; i++) another->Update();
    EXPECT_TRUE(bodies.empty());
}

TEST_F(RequestQueue, SendsFromMemoryWhenTheDiskRefuses)
{
    WriteFile("file", "");
    LiveQueue<LineQueue> queue(server.Url("/"), folder + "/file");
    queue.Add("a");
    queue.Update();
    queue.Update();
    EXPECT_EQ(bodies, std::vector<std::string>{"a;"});
    EXPECT_EQ(TestLog::Lines("Failed to store request, it is sent from memory").size(), 1u);
}

TEST_F(RequestQueue, TreatsOtherSuccessCodesAsRefusals)
{
    status = 204;
    const auto queue = Queue();
    queue->Add("a");
    queue->Update();
    queue->Update();
    EXPECT_EQ(queue->completed, "a;-");
    EXPECT_EQ(Files(), "");
    EXPECT_EQ(TestLog::Lines("Failed to send request will not retry")[0].Field("serverResponseCode"), "NoContent");

    queue->_pauseHttpCodes = {204};
    queue->Add("b");
    queue->Update();
    queue->Add("c");
    queue->Update();
    queue->Update();
    EXPECT_EQ(bodies.size(), 2u);
    EXPECT_EQ(Files(), "req_1704477600-2=b req_1704477600-3=c ");
}
