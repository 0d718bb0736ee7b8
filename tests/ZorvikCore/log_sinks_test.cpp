#include "ZorvikCore/ConsoleLogger.h"
#include "ZorvikCore/DateTime.h"
#include "ZorvikCore/EngineLogBridge.h"
#include "ZorvikCore/Loggly.h"
#include "sample/servers/HttpServer.h"
#include "tests/support/Support.h"
#include <filesystem>
#include <fstream>
#include <nlohmann/json.hpp>

using nlohmann::json;

namespace
{
class RemoteLog : public testing::Test
{
  protected:
    ManualClock clock{DateTime(2024, 1, 5, 18, 0, 0, TimeKind::Utc).Ticks()};
    const std::string folder = testing::TempDir() + "remote_log_" + std::to_string(getpid());

    RemoteLog()
    {
        Start("");
        ServicesManager::Get<Logger>()->AddLogger(std::make_shared<LogglyLogger>());
    }

    ~RemoteLog() override
    {
        Loggly::Shutdown();
        std::filesystem::remove_all(folder);
    }

    void Start(const std::string& url) const
    {
        Loggly::Init({url, folder, "Phone \"X\"\x01", "id", "Linux", [] { return "NotReachable"; }});
    }

    // Shuts down the log, and returns what it has stored, by message.
    std::map<std::string, std::string> Stored() const
    {
        Loggly::Shutdown();
        std::map<std::string, std::string> records;
        for (const auto& file : std::filesystem::directory_iterator(folder + "/logs"))
        {
            std::ifstream stream(file.path());
            const std::string text(std::istreambuf_iterator<char>(stream), {});
            records[json::parse(text)["message"]] = text;
        }
        return records;
    }
};

[[gnu::noinline]] void ThrowDeep()
{
    throw std::out_of_range("too \"far\"");
}
} // namespace

TEST_F(RemoteLog, WritesARecordForEachRemoteLine)
{
    Loggly::Instance()->SetExtraFields({{"version", "4355"}, {"a\tkey", "a\nvalue"}});
    Logger::Info("local", Owner::Tag1, {}, ReportingMethod::LocalOnly);
    Logger::Console("console");
    Logger::Warning("line \"one\"\nand\ttwo", Owner::Tag10,
                    {{"", "skipped"}, {"Tags", "ui, net,,"}, {"tags", ","}, {"\x1f", "C:\\\xff"}});
    try
    {
        ThrowDeep();
    }
    catch (...)
    {
        Logger::Exception(std::current_exception(), "failed", Owner::Tag2, {}, ReportingMethod::LocalOnly);
    }
    auto records = Stored();
    EXPECT_EQ(records.size(), 2u);
    EXPECT_EQ(records["line \"one\" <br> and\ttwo"],
              R"({"severity":"WARN","message":"line \"one\" <br> and\ttwo","timestamp":"2024-01-05T18:00:00.0000000Z",)"
              R"("clientType":"android","deviceType":"Phone \"X\"\u0001","deviceId":"id",)"
              R"("InternetReachability":"NotReachable","owner":"Tag10","logCount":"1","log_source":"kelto-client",)"
              R"("os":"Linux","version":"4355","a\tkey":"a <br> value",)"
              R"("data":{"tags": ["ui", "net"],"\u001f":"C:\\)"
              "\xEF\xBF\xBD\"}}");
    const json failed = json::parse(records["failed"]);
    EXPECT_EQ(failed["severity"], "ERROR");
    EXPECT_EQ(failed["exceptionMessage"], "too \"far\"");
    EXPECT_EQ(failed["exceptionType"], "std.out_of_range");
    EXPECT_FALSE(failed.contains("data"));
}

TEST_F(RemoteLog, CountsRepeatsAndLosesNoneAtTheEnd)
{
    Loggly::Instance()->SetThrottleActive(true);
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; i++)
        threads.emplace_back([] {
            for (int n = 0; n < 20; n++) Logger::Warning("again", Owner::Tag1);
        });
    for (auto& thread : threads) thread.join();
    Logger::Error("last words", Owner::Tag1);
    auto records = Stored();
    EXPECT_EQ(records.size(), 2u);
    EXPECT_EQ(json::parse(records["again"])["logCount"], "80");
    EXPECT_EQ(json::parse(records["last words"])["logCount"], "1");
}

TEST_F(RemoteLog, SendsRepeatsOnceTheyStop)
{
    std::promise<HttpRequest> arrived;
    HttpServer server([&](const HttpRequest& request) {
        arrived.set_value(request);
        return HttpResponse();
    });
    WebRequestSender::MakeHttpClient("Test-Client");
    Loggly::Shutdown();
    Start(server.Url("/bulk/token/tag/kelto-client/"));
    Loggly::Instance()->SetThrottleActive(true);
    for (int i = 0; i < 3; i++)
    {
        Logger::Warning("again", Owner::Tag1);
        clock.Advance(1);
    }
    auto arrival = arrived.get_future();
    while (arrival.wait_for(std::chrono::milliseconds(1)) != std::future_status::ready) clock.Advance(0.1);
    const HttpRequest request = arrival.get();
    const json record = json::parse(request.body);
    EXPECT_EQ(record["logCount"], "3");
    EXPECT_EQ(record["timestamp"], "2024-01-05T18:00:02.0000000Z");
    EXPECT_GE(DateTime::UtcNow(), DateTime(2024, 1, 5, 18, 0, 7));
    EXPECT_EQ(request.url, "/bulk/token/tag/kelto-client/");
    Loggly::Shutdown();
    WebRequestSender::DisposeHttpClient();
}

TEST(EngineLog, LogsExceptions)
{
    EngineLogBridge::OnException(std::make_exception_ptr(std::runtime_error("oops")), "a panel");
    ASSERT_EQ(TestLog::Get().lines.size(), 1u);
    const auto& line = TestLog::Get().lines[0];
    EXPECT_EQ(line.message, "Unhandled Client Exception");
    EXPECT_EQ(line.Field("condition"), "std.runtime_error: oops (a panel)");
}

TEST(ConsoleLog, ShowsLinesAndStacks)
{
    ServicesManager::Get<Logger>()->AddLogger(std::make_shared<ConsoleLogger>());
    testing::internal::CaptureStderr();
    Logger::Warning("slow", Owner::Tag3, {{"ms", "12"}});
    try
    {
        ThrowDeep();
    }
    catch (...)
    {
        Logger::Exception(std::current_exception(), "failed", Owner::Tag2);
    }
    const std::string written = testing::internal::GetCapturedStderr();
    EXPECT_NE(written.find(" WARN Tag3 slow ms=\"12\"\n"), std::string::npos) << written;
    EXPECT_NE(written.find(" ERROR Tag2 failed\nstd.out_of_range: too \"far\"\nat "), std::string::npos) << written;
    EXPECT_NE(written.find("ThrowDeep"), std::string::npos) << written;
}

TEST(ConsoleLog, ComplaintsAreShownOnce)
{
    ServicesManager::Get<Logger>()->AddLogger(std::make_shared<ComplaintLogger>());
    testing::internal::CaptureStderr();
    Logger::Info("fine", Owner::Tag3);
    for (int i = 0; i < 2; i++) Logger::Warning("slow", Owner::Tag3, {{"ms", "12"}});
    Logger::Exception(std::make_exception_ptr(std::runtime_error("torn")), "failed", Owner::Tag2);
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "slow  ms: 12\nfailed  exception: torn\n");
}

TEST(ConsoleLog, WritesEachLineAtOnce)
{
    const auto file = std::filesystem::temp_directory_path() / ("kelto-log-" + std::to_string(getpid()));
    ConsoleLogger log(file);
    log.LogInfo("begun", Owner::Tag1, ReportingMethod::LocalOnly, {});
    std::string line; // read while the program runs: it may crash
    std::getline(std::ifstream(file), line);
    EXPECT_TRUE(line.ends_with(" INFO Tag1 begun")) << line;
    std::filesystem::remove(file);
}
