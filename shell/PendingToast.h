#pragma once
// A note that stays while something is pending, such as a purchase, and shows for a moment that it has ended. Only the
// named screens show the note.
//
//     toast->SetForContext(Delegate<bool()>::To<&Purchases::IsPending>(this), "toast_purchase", {"shop", "home"});
#include "toolkit/screens/ScreenController.h"

class ZorvikText;

namespace engine
{
class GroupFader;
}

class PendingToast : public engine::Component, public engine::IFrameStep
{
    REFLECTED(PendingToast)
  public:
    using VisibilityDelegate = Delegate<bool()>; // whether something is pending still

    void Init(VisibilityDelegate isPending, std::vector<std::string> forScreenKeys);
    void SetForContext(VisibilityDelegate isPending, const std::string& localizationKey,
                       std::vector<std::string> forScreenKeys);

    void OnCreated() override;
    void OnFrame() override;

  private:
    void OnScreenDidAppear(const std::string& address, bool isFirstAppearance);
    void OnScreenWillDisappear(const std::string& address);
    bool IsFor(const std::string& address) const;
    void ShowState();
    void ShowFace(bool isPending);

    Ref<engine::GroupFader> _canvasGroup;
    Ref<ZorvikText> _text;
    Ref<engine::SceneObject> _pendingContainer, _finishedContainer;
    VisibilityDelegate _calculatePendingStatus;
    std::vector<std::string> _forScreenKeys;
    double _timeSinceLastUpdate = 0;
    bool _relevantToScreen = false, _wasPending = false;
};
