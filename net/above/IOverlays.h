#pragma once
#include "ZorvikCore/Flow.h"
#include <functional>
#include <vector>

namespace net
{
// A message that the player has to act on. Title and body are localization keys.
struct ErrorDialog
{
    std::string title, body;
    std::vector<std::string> arguments; // of the body
    std::function<void()> reconnect;    // of the button "btn_reconnect"; without it, "btn_restart" restarts the game
};

// What this layer needs from the overlay manager.
class IOverlays
{
  public:
    virtual ~IOverlays() = default;

    // Blocks the player until the overlay is hidden, which works even while it is still loading.
    virtual Task<> ShowSessionResumeOverlay() = 0;
    virtual void HideSessionResumeOverlay() = 0;
    virtual void SetIgnoreSessionResume(bool ignore) = 0; // while set, the overlay only blocks, and isn't shown

    virtual void ShowErrorDialog(const ErrorDialog& dialog) = 0;
    virtual void ShowUpdateRequired(const std::string& title, const std::string& body, bool requiresClientUpdate) = 0;
    virtual Task<bool> Confirm(const std::string& title, const std::string& body) = 0;
};
} // namespace net
