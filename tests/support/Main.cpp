#include "ZorvikCore/MainLoop.h"
#include "tests/support/Support.h"
#include <cstdio>
#include <cstdlib>

namespace
{
// Prints warnings and errors with their fields.
void TellWhatWasLogged()
{
    std::lock_guard guard(TestLog::Get().lock);
    for (const TestLog::Line& line : TestLog::Get().lines)
    {
        if (line.type == LogType::Info) continue;
        std::string text = "logged: " + line.message;
        for (const auto& [name, value] : line.fields) text += "  " + name + ": " + value;
        std::puts(text.c_str());
    }
}

// Each test begins with an event bus and a log that records, and leaves no service, flow or object behind.
class EachTest : public testing::EmptyTestEventListener
{
    void OnTestStart(const testing::TestInfo&) override
    {
        ServicesManager::Set<EventManager>(Make<EventManager>());
        auto* logger = ServicesManager::Set<Logger>(Make<Logger>());
        TestLog::Get().lines.clear();
        logger->AddLogger(std::shared_ptr<ILogger>(&TestLog::Get(), [](ILogger*) {}));
    }

    void OnTestEnd(const testing::TestInfo& test) override
    {
        if (test.result()->Failed()) TellWhatWasLogged();
        ServicesManager::DeleteAll();
        MainLoop::EndRun();
        EXPECT_EQ(FlowCore::RunningCount(), 0u) << "flows go on after the end of the run";
        EXPECT_EQ(TheBin().Count(), 0u) << "dead objects were not freed";
    }
};
} // namespace

int main(int argc, char** argv)
{
    setenv("LC_ALL", "C.UTF-8", 1);            // English, whatever the machine's language
    setenv("XDG_CONFIG_HOME", "/dev/null", 1); // and whatever its settings
    unsetenv("KELTO_SETTINGS");
    testing::InitGoogleTest(&argc, argv);
    testing::UnitTest::GetInstance()->listeners().Append(new EachTest);
    return RUN_ALL_TESTS();
}
