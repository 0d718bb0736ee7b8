#pragma once
// A button that works only when all boxes above it are ticked; until then it asks for the ticks.
//
//     { "type": "ErrorableCheckboxConfirmWidget", "toggles": ["@Adult", "@Terms"], "undeadButton": "@Confirm",
//       "errorPanel": "@PleaseTick" }
//
//     if (co_await _widget->Init()) ...
#include "ZorvikCore/Flow.h"
#include "engine/scene/Component.h"
#include <vector>

namespace engine
{
class Toggle;
}

class ZorvikButton;
class ZorvikUndeadButton;

class ErrorableCheckboxConfirmWidget : public engine::Component
{
    REFLECTED(ErrorableCheckboxConfirmWidget)
  public:
    Task<bool> Init() const { return _confirmed.Get(); } // ends with true when the player confirms

    bool NeedsTicks() const { return _needsTicks; }
    void SetNeedsTicks(bool needsTicks); // for a binding, if ticks aren't always needed

    void OnCreated() override;

  private:
    bool IsButtonDisabled() const;
    void OnToggled(bool);
    void OnDisabledButtonPress();
    void OnNormalButtonPress();
    void Dismiss();

    std::vector<Ref<engine::Toggle>> _toggles;
    Ref<engine::SceneObject> _errorPanel;
    Ref<ZorvikUndeadButton> _undeadButton;
    Ref<ZorvikButton> _dismissButton; // optional: a press hides the button
    bool _needsTicks = true;
    Completion<bool> _confirmed;
};
