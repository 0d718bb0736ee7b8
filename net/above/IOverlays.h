#pragma once
#include "ZorvikCore/Flow.h"
#include <functional>
#include <vector>

namespace net
{
// A message about which the player has to do something. Title and body are keys of translated texts.
struct ErrorDialog
{
    std::string title, body;
    std::vector<std::string> arguments; // of the body
    std::function<void()> reconnect;    // behind the button "btn_reconnect"; without it "btn_restart" restarts the game
};

// The overlay manager.
class IOverlays
{
  public:
    virtual ~IOverlays() = default;

    // Keeps the player from doing anything until the overlay is hidden, also if it was still being loaded.
    virtual Task<> ShowSessionResumeOverlay() = 0;
    virtual void HideSessionResumeOverlay() = 0;
    virtual void SetIgnoreSessionResume(bool ignore) = 0; // while set, the overlay only blocks and is not seen

    virtual void ShowErrorDialog(const ErrorDialog& dialog) = 0;
    virtual void ShowUpdateRequired(const std::string& title, const std::string& body, bool requiresClientUpdate) = 0;
    virtual Task<bool> Confirm(const std::string& title, const std::string& body) = 0;
};
} // namespace net
