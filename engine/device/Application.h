#pragma once
// Events by which the device tells what becomes of the program. A test may fire them too.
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
struct AppLinkOpened : Event<AppLinkOpened, const std::string&> // while the game runs
{
};

// The device starts the program anew for each link; the new program hands the link to the one that runs already.
class AppLinks : public EnginePart
{
  public:
    std::string atLaunch; // the link that started the program; often none

    void Listen(const std::filesystem::path& folder);
    static bool HandOver(const std::filesystem::path& folder, const std::string& link); // false if no game runs there

    void OnStep(Step step) override;
    void OnClose() override;

  private:
    int _socket = -1;
};
} // namespace engine
