#include "ZorvikCore/EngineLogBridge.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Utf8.h"

void EngineLogBridge::OnMessage(std::string_view condition, std::string_view stackTrace, EngineMessageKind kind)
{
    if (kind != EngineMessageKind::Exception) return;
    Logger::Error("Unhandled Client Exception", Owner::Tag2,
                  {{"condition", std::string(condition)},
                   {"stackTrace", std::string(stackTrace)},
                   {"miniStack", std::string(Utf16Prefix(stackTrace, 64))}});
}
