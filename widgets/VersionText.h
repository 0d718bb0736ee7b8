#pragma once
// Which version this is. Where developers' commands are allowed, a tap on it opens their menu; from then on, screens
// show what else there is for developers.
//
//     { "template": "widget-version", "name": "Version", "anchors": "bottom-left" }
#include "engine/scene/Component.h"

class VersionText : public engine::Component
{
    REFLECTED(VersionText)
  public:
    static bool HasOpenedMenu(); // since the program began

    void OnStarted() override;

  private:
    void OnDebugButton();
};
