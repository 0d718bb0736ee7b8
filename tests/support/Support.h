#pragma once
// What tests share. Each test begins with an event bus and a logger whose lines are in TestLog.
#include "ZorvikCore/Clock.h"
#include "ZorvikCore/Event.h"
#include "ZorvikCore/Exceptions.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/Reflect.h"
#include <chrono>
#include <gtest/gtest.h>
#include <mutex>

// Lets failed tests show enumerations by name.
template <class E>
    requires std::is_enum_v<E>
class testing::internal::UniversalPrinter<E>
{
  public:
    static void Print(const E& value, std::ostream* out) { *out << ToText(value); }
};

// Steps frames until the condition holds, for 20 s at most, even while a ManualClock stands still.
template <class F>
bool RunUntil(F holds)
{
    using RealClock = std::chrono::steady_clock;
    for (const auto start = RealClock::now(); !holds() && RealClock::now() < start + std::chrono::seconds(20);)
    {
        MainLoop::Frame();
        if (!holds()) MainLoop::Sleep(0.001);
    }
    return holds();
}

// Steps frames until the flow ends, and returns its result or throws what ended it.
template <class T>
T RunFlow(Task<T> task)
{
    EXPECT_TRUE(RunUntil([&] { return !task.IsRunning(); })) << "the flow is still waiting after 20 s";
    return task.Get();
}

// Everything that was logged since the test began.
class TestLog : public ILogger
{
  public:
    struct Line
    {
        LogType type;
        std::string message;
        Owner owner;
        ReportingMethod method;
        LogFields fields;

        std::string Field(std::string_view key) const
        {
            for (const auto& [name, value] : fields)
                if (name == key) return value;
            return "(no field)";
        }
    };

    std::mutex lock;
    std::vector<Line> lines;

    static TestLog& Get()
    {
        static TestLog log;
        return log;
    }

    // Returns the lines with this message.
    static std::vector<Line> Lines(std::string_view message)
    {
        std::lock_guard guard(Get().lock);
        std::vector<Line> found;
        for (const Line& line : Get().lines)
            if (line.message == message) found.push_back(line);
        return found;
    }

    // Returns all warnings and errors, a line each. Most tests expect none.
    static std::string Complaints()
    {
        std::lock_guard guard(Get().lock);
        std::string text;
        for (const Line& line : Get().lines)
            if (line.type != LogType::Info) text += line.message + "\n";
        return text;
    }

    void OnDestroy() override {}
    void LogConsole(std::string_view) override {}

    void LogInfo(std::string_view text, Owner owner, ReportingMethod method, const LogFields& data) override
    {
        Add(LogType::Info, text, owner, method, data);
    }

    void LogWarning(std::string_view text, Owner owner, ReportingMethod method, const LogFields& data) override
    {
        Add(LogType::Warning, text, owner, method, data);
    }

    void LogError(std::string_view text, Owner owner, ReportingMethod method, const LogFields& data) override
    {
        Add(LogType::Error, text, owner, method, data);
    }

    void LogException(const std::exception_ptr& exception, std::string_view text, Owner owner, ReportingMethod method,
                      const LogFields& data) override
    {
        LogFields fields = data;
        fields.emplace_back("exception", Describe(exception).message);
        Add(LogType::Error, text, owner, method, fields);
    }

  private:
    void Add(LogType type, std::string_view text, Owner owner, ReportingMethod method, const LogFields& data)
    {
        std::lock_guard guard(lock);
        lines.push_back({type, std::string(text), owner, method, data});
    }
};
