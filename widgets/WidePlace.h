#pragma once
// Where the screen is wider than high, the widget lies somewhere else:
//
//     { "type": "WidePlace", "anchor": "1, 0.5", "position": "-80, 0" }
//
// Anchor and position are those of its pivot, too: "1, 0" is the lower right.
#include "engine/scene/SceneObject.h"

class WidePlace : public engine::Component, public engine::IFrameStep
{
    REFLECTED(WidePlace)
  public:
    void OnEnabled() override { FitToScreen(); }
    void OnFrame() override { FitToScreen(); }

  private:
    void FitToScreen();

    Vec2 _anchor, _position;
    std::optional<engine::Anchoring> _highPlace; // while it lies elsewhere
};
