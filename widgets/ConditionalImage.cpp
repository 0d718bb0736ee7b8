#include "widgets/ConditionalImage.h"
#include "KeltoGameDataTypes/runtime/ConditionsChecker.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/presentation_generated.h"
#include "toolkit/ui/Resources.h"
#include <algorithm>

using namespace engine;

REFLECT(ConditionalImage, Image, Field(_imageId, "ImageId"))

static bool Holds(const data::ConditionalImagesDataT& variant)
{
    const auto holds = [](const Text& condition, bool whenBlank) {
        bool hadError = false;
        const bool isMet = The<ConditionsChecker>().HasMetAllConditions(condition.Str(), whenBlank, {}, &hadError);
        return hadError ? !whenBlank : isMet; // a condition that can't be evaluated rules the variant out
    };
    return std::ranges::all_of(variant.ConditionsEnable, [&](const Text& text) { return holds(text, true); }) &&
           std::ranges::none_of(variant.ConditionsDisable, [&](const Text& text) { return holds(text, false); });
}

void ConditionalImage::OnEnabled()
{
    Image::OnEnabled();
    Refresh().Forget();
}

Task<> ConditionalImage::Refresh()
{
    const auto* variants = !_imageId.empty() ? Row<SO_ConditionalImagesData>(_imageId) : nullptr;
    if (!variants && !_imageId.empty()) co_return;
    std::string address;
    if (variants)
        if (const auto found = std::ranges::find_if(*variants, &Holds); found != variants->end())
            address = found->OverrideImage.Str();
    const auto turn = _refreshes.Next();
    Share<Sprite> picture;
    if (!address.empty()) picture = co_await LoadToGroup<Sprite>(address, "ui_conditional_images");
    if (turn.IsLatest()) SetOverrideSprite(std::move(picture));
}
