#pragma once
// Shows the version. If developers' commands are allowed, a tap on it opens their menu; from then on, screens show
// their other tools for developers.
//
//     { "template": "widget-version", "name": "Version", "anchors": "bottom-left" }
#include "engine/scene/Component.h"

class VersionText : public engine::Component
{
    REFLECTED(VersionText)
  public:
    static bool HasOpenedMenu(); // since the program started

    void OnStarted() override;

  private:
    void OnDebugButton();
};
