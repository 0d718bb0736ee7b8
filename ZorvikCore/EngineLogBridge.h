#pragma once
// Brings exceptions that the engine caught by itself into the log. The engine calls OnMessage for everything that it
// reports, from any thread.
#include <cstdint>
#include <string_view>

enum class EngineMessageKind : std::int32_t
{
    Info,
    Warning,
    Error,
    Exception
};

struct EngineLogBridge
{
    static void OnMessage(std::string_view condition, std::string_view stackTrace, EngineMessageKind kind);
};
