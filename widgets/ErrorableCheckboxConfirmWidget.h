#pragma once
// A button that counts only when all boxes above it are ticked; until then it says so.
//
//     const auto confirmed = _widget->Init();
//     co_await confirmed;
#include "ZorvikCore/Flow.h"
#include "engine/scene/Component.h"

class ErrorableCheckboxConfirmWidget : public engine::Component
{
    REFLECTED(ErrorableCheckboxConfirmWidget)
  public:
    Task<bool> Init() const { return _confirmed.Get(); } // ends with true when the player confirms

  private:
    Completion<bool> _confirmed;
};
