#pragma once
// A toast that stays while something is pending, such as a purchase, then briefly shows that it has finished. It only
// appears on the named screens.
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
    using VisibilityDelegate = Delegate<bool()>; // whether something is still pending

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
