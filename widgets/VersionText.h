#pragma once
// Which version this is. Where developers' commands are allowed, a tap on it opens their menu.
//
//     { "template": "widget-version", "name": "Version", "anchors": "bottom-left" }
#include "engine/scene/Component.h"

class VersionText : public engine::Component
{
    REFLECTED(VersionText)
  public:
    void OnStarted() override;

  private:
    void OnDebugButton();
};
