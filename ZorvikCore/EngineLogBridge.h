#pragma once
// Exceptions that nobody was there to catch: in a component, in a task that nobody awaits, in posted work. Whoever runs
// such code catches them at its edge and tells here; the rest goes on.
#include <exception>
#include <string>

struct EngineLogBridge
{
    // From any thread. `where` is like "HeroPanel of Header".
    static void OnException(const std::exception_ptr& exception, const std::string& where);
};
