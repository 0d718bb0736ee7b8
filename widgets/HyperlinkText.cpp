#include "widgets/HyperlinkText.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "engine/device/Device.h"
#include "engine/scene/Engine.h"
#include "engine/ui/Label.h"
#include "engine/ui/Rectangles.h"
#include "widgets/GenericDialog.h"
#include "widgets/URLHelper.h"
#include <algorithm>
#include <cmath>
#include <limits>

using namespace engine;

REFLECT(HyperlinkText, Component, Field(AllowHyperlinks), Field(ClickthroughEnabled))
REFLECT(ClipboardableText, HyperlinkText)

void HyperlinkText::OnPointerClick(PointerEvent& event)
{
    const auto* label = Host()->Get<Label>();
    if (!AllowHyperlinks || !label) return;
    const int link = FindNearestLink(*label, event.position, ClickRange());
    if (link >= 0)
        HandleLinkId(label->Layout().Links()[static_cast<std::size_t>(link)].id);
    else
        PassOn<&IPointerClick::OnPointerClick>(*this, event);
}

// A link that wraps has a separate area on each line.
int HyperlinkText::FindNearestLink(const Label& text, Vec2 position, float maxDistance)
{
    const auto point = ScreenToLocal(*text.Host(), position);
    if (!point) return -1;
    const TextLayout& layout = text.Layout();
    float best = std::numeric_limits<float>::max();
    int nearest = -1;
    for (std::size_t link = 0; link < layout.Links().size(); link++)
    {
        const auto& [id, first, length] = layout.Links()[link];
        for (std::size_t begin = first, next = first, end = first + length; begin < end; begin = next)
        {
            const TextLetter& letter = layout.Letters()[begin];
            float left = letter.left, right = letter.right; // in some scripts, the first letter is the rightmost
            for (; next < end && layout.Letters()[next].line == letter.line; next++)
            {
                left = std::min(left, layout.Letters()[next].left);
                right = std::max(right, layout.Letters()[next].right);
            }
            if (letter.page != text.ShownPage() && text.Overflow() == TextOverflow::Page) continue;
            const float x = std::max({left - point->x, point->x - right, 0.0f});
            const float y = std::max({letter.bottom - point->y, point->y - letter.top, 0.0f});
            if (const float distance = std::hypot(x, y); distance < best)
            {
                best = distance;
                nearest = static_cast<int>(link);
            }
        }
    }
    if (best > maxDistance) return -1;
    if (best > 0)
        Logger::Info("A tap beside a link counts for it", Owner::Tag10, {{"distance", Format("{0}", best)}},
                     ReportingMethod::LocalOnly);
    return nearest;
}

void HyperlinkText::OnBeginDrag(PointerEvent& event)
{
    if (ClickthroughEnabled) PassOn<&IBeginDrag::OnBeginDrag>(*this, event);
}

void HyperlinkText::OnDrag(PointerEvent& event)
{
    if (ClickthroughEnabled) PassOn<&IDrag::OnDrag>(*this, event);
}

void HyperlinkText::OnEndDrag(PointerEvent& event)
{
    if (ClickthroughEnabled) PassOn<&IEndDrag::OnEndDrag>(*this, event);
}

void HyperlinkText::HandleLinkId(const std::string& linkId)
{
    URLHelper::Open(linkId).Forget();
}

void ClipboardableText::HandleLinkId(const std::string& linkId)
{
    Engine::Current()->Part<Device>().SetClipboard(linkId);
    GenericDialog::Show({.title = "Text Copied!",
                         .body = "Copied \"" + linkId + "\" to clipboard",
                         .showsCloseButton = true,
                         .showsConfirmButton = true,
                         .cancelOnDividerClick = true,
                         .prelocalized = true});
}
