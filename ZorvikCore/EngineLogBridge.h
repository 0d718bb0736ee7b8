#pragma once
// Logs exceptions that nothing else catches: in a component, in a task that nobody awaits, in posted work. The code
// that runs these catches the exception, reports it here, and carries on.
#include <exception>
#include <string>

struct EngineLogBridge
{
    // May be called from any thread. `where` says where it happened: "HeroPanel of Header".
    static void OnException(const std::exception_ptr& exception, const std::string& where);
};
