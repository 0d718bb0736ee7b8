#include "ZorvikCore/EngineLogBridge.h"
#include "ZorvikCore/Exceptions.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Utf8.h"

void EngineLogBridge::OnException(const std::exception_ptr& exception, const std::string& where)
{
    const auto text = Describe(exception);
    Logger::Error("Unhandled Client Exception", Owner::Tag2,
                  {{"condition", text.type + ": " + text.message + " (" + where + ")"},
                   {"stackTrace", text.stack},
                   {"miniStack", std::string(Utf16Prefix(text.stack, 64))}});
}
