#pragma once
// Makes the links in a text work. It belongs on the object of the Label or ZorvikText:
//
//     { "type": "HyperlinkText" }          opens them in the browser
//     { "type": "ClipboardableText" }      copies them
//
// Drags are passed on to the list around the text, and taps outside a link to the widget around it.
#include "engine/scene/Component.h"
#include "engine/ui/Pointers.h"

namespace engine
{
class Label;
}

class HyperlinkText : public engine::Component,
                      public engine::IPointerClick,
                      public engine::IBeginDrag,
                      public engine::IDrag,
                      public engine::IEndDrag
{
    REFLECTED(HyperlinkText)
  public:
    bool AllowHyperlinks = true;
    bool ClickthroughEnabled = true; // for drags

    void OnPointerClick(engine::PointerEvent& event) override;
    void OnBeginDrag(engine::PointerEvent& event) override;
    void OnDrag(engine::PointerEvent& event) override;
    void OnEndDrag(engine::PointerEvent& event) override;

    // Returns the index of the link at a point of the screen, or of the nearest within `maxDistance` units, or -1.
    static int FindNearestLink(const engine::Label& text, Vec2 position, float maxDistance);

  protected:
    virtual float ClickRange() const { return 24; }
    virtual void HandleLinkId(const std::string& linkId);
};

class ClipboardableText : public HyperlinkText
{
    REFLECTED(ClipboardableText)
  protected:
    void HandleLinkId(const std::string& linkId) override;
};
