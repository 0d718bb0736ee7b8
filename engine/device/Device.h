#pragma once
// Facts about the device that the game runs on, and what the game may ask of the device.
//
//     const auto& device = engine->Part<Device>();
//     if (device.facts.memoryMegabytes < 2048) ...
//     if (!co_await device.OpenBrowser("https://example.com/help")) ...
//
// The facts are read from the machine. Settings or a test can replace them, so that a desktop passes for a phone.
#include "ZorvikCore/Reflect.h"
#include "engine/scene/EnginePart.h"
#include "engine/scene/Place.h"
#include <locale>
#include <optional>

namespace engine
{
enum class Reachability
{
    NotReachable,
    Mobile,
    Other // Ethernet or Wi-Fi
};

enum class Orientation
{
    Portrait,
    PortraitUpsideDown,
    LandscapeLeft,
    LandscapeRight
};

struct GraphicsFacts
{
    RECORD(GraphicsFacts)
    std::string version;
    int tier = 3; // 0 to 3; the highest, since any desktop can easily draw this game
    int memoryMegabytes = 0;
    int shaderLevel = 0;
    int maxTextureSize = 4096, maxCubemapSize = 4096;
    bool hasTextureStreaming = true, hasInstancing = true, hasOwnThread = false;
};

struct DeviceFacts
{
    RECORD(DeviceFacts)
    std::string system, model, processor;
    std::string uniqueId; // of this device and game; no other program knows it
    int processorCount = 1;
    int memoryMegabytes = 0;
    int screenWidth = 1080; // of a phone; on a desktop neither the window nor the display tells how fast the machine is
    GraphicsFacts graphics;
    std::string language = "en";
    std::string timeZone = "UTC"; // "Europe/Paris"
    std::string packageId = "kelto";
    float insetLeft = 0, insetRight = 0, insetTop = 0, insetBottom = 0; // around notches and rounded corners

    // Override the measured values, once they are set.
    std::optional<engine::Orientation> orientation;
    std::optional<engine::Reachability> reachability;
    std::optional<int> freeDiskMegabytes;

    static DeviceFacts OfThisMachine();
};

class Device : public EnginePart
{
  public:
    DeviceFacts facts = DeviceFacts::OfThisMachine();

    // How the player's country writes numbers and dates, and sorts texts: a locale of the standard library.
    std::locale culture = UserCulture();

    engine::Orientation Orientation() const;
    Rect SafeArea() const; // in pixels of the screen
    engine::Reachability Reachability() const;
    int FreeDiskMegabytes() const; // on the disk that the game writes to

    // Opens a web address. False if it isn't http or https, or can't be opened.
    Task<bool> OpenBrowser(std::string address) const;
    bool OpenStorePage() const; // of this game, where it can be updated

    void SetClipboard(const std::string& text);
    std::string Clipboard() const; // from any program; without a window, only from the game

    void OnStep(Step) override {}

  private:
    static std::locale UserCulture();

    std::string _clipboard;
};

// Starts another program without waiting for it. No shell is involved, so arguments arrive unchanged.
bool Launch(const std::vector<std::string>& command);

// Runs a program without a shell, waits for its end, and returns its output.
std::string OutputOf(const std::vector<std::string>& command);
} // namespace engine
