#pragma once
// Makes the links in a text work: on the object of a Label or ZorvikText.
//
//     { "type": "HyperlinkText" }          opens them in the browser
//     { "type": "ClipboardableText" }      copies them
//
// Drags go on to the list that the text lies in, and taps beside a link to what lies around it.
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

    // The link in a text at that point of the screen, or the nearest within so many units; -1 if there is none.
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
