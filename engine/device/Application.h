#pragma once
// Events of the program's life cycle, which the device reports. Tests may fire them too.
#include "engine/scene/Engine.h"
#include <filesystem>

namespace engine
{
struct FocusChanged : Event<FocusChanged, bool> // true when it comes to the foreground, false when it leaves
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

// A link with the game's own URL scheme, opened by a browser or another program. Untrusted: anybody can send one.
struct AppLinkOpened : Event<AppLinkOpened, const std::string&> // while the game runs
{
};

// The device starts a new process for each link, which hands the link over to the game that is already running.
class AppLinks : public EnginePart
{
  public:
    std::string atLaunch; // the link that started the program; usually empty

    void Listen(const std::filesystem::path& folder);
    static bool HandOver(const std::filesystem::path& folder, const std::string& link); // false if no game runs there

    void OnStep(Step step) override;
    void OnClose() override;

  private:
    int _socket = -1;
};
} // namespace engine
