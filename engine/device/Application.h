#pragma once
// What becomes of the program, as the device tells it, and as a test may tell it by firing the same events.
#include "engine/scene/Engine.h"
#include <filesystem>

namespace engine
{
struct FocusChanged : Event<FocusChanged, bool> // it came to the front, or left it
{
};

struct PauseChanged : Event<PauseChanged, bool> // true while nobody can see it
{
};

struct QuitRequested : Event<QuitRequested> // the player closes it, or the game itself wants to end
{
};

struct MemoryIsLow : Event<MemoryIsLow>
{
};

// Addresses with the game's own scheme, by which browsers and other programs call it. Anybody can send one.
struct AppLinkOpened : Event<AppLinkOpened, const std::string&> // while it runs
{
};

// The device starts the program anew for each link; that one hands it to the one that runs already.
class AppLinks : public EnginePart
{
  public:
    std::string atLaunch; // with which the program was started; often none

    void Listen(const std::filesystem::path& folder);
    static bool HandOver(const std::filesystem::path& folder, const std::string& link); // false if none runs there

    void OnStep(Step step) override;
    void OnClose() override;

  private:
    int _socket = -1;
};
} // namespace engine
