#include "widgets/HyperlinkText.h"

REFLECT(HyperlinkText, engine::Component, Field(AllowHyperlinks), Field(ClickthroughEnabled))
REFLECT(ClipboardableText, HyperlinkText)

void HyperlinkText::OnPointerClick(engine::PointerEvent&) {}

void HyperlinkText::OnBeginDrag(engine::PointerEvent& event)
{
    if (ClickthroughEnabled) engine::PassOn<&engine::IBeginDrag::OnBeginDrag>(*this, event);
}

void HyperlinkText::OnDrag(engine::PointerEvent& event)
{
    if (ClickthroughEnabled) engine::PassOn<&engine::IDrag::OnDrag>(*this, event);
}

void HyperlinkText::OnEndDrag(engine::PointerEvent& event)
{
    if (ClickthroughEnabled) engine::PassOn<&engine::IEndDrag::OnEndDrag>(*this, event);
}

int HyperlinkText::FindNearestLink(const engine::Label&, Vec2, float)
{
    return -1;
}

void HyperlinkText::HandleLinkId(const std::string&) {}

void ClipboardableText::HandleLinkId(const std::string&) {}
