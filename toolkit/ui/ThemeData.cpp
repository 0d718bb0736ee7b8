#include "toolkit/ui/ThemeData.h"
#include <nlohmann/json.hpp>
#include <stdexcept>

REFLECT(ThemeDisplayCategoryData, void, Field(ShowForButtons), Field(ShowForText), Field(ShowForDialogs))
REFLECT(ZorvikButtonData, void, Field(Normal), Field(Highlight), Field(Pressed), Field(Disabled), Field(VfxMaterial),
        Field(IsSpriteSliced), Field(SoundOnPress), Field(AnimationOnPress))
REFLECT(ZorvikTextData, void, Field(Font), Field(FontMaterial), Field(Size), Field(EnableWrappingAndOverFlow),
        Field(OverflowMode), Field(Color), Field(Alignment), Field(FontStyles), Field(Margins), Field(ColorGradient),
        Field(AutoSize), Field(AutoSizeMin), Field(AutoSizeMax), Field(AutoSizeWidthPercent), Field(AutoSizeLine),
        Field(CharSpacing), Field(WordSpacing), Field(LineSpacing), Field(ParagraphSpacing), Field(IsRaycastTarget))
REFLECT(ZorvikDialogData, void, Field(IsSpriteSliced), Field(Background), Field(AnimationOnOpen),
        Field(AnimationOnClose), Field(SoundOnOpen), Field(SoundOnClose))
REFLECT(ThemeData, void, Field(Like), Field(DisplayName), Field(DisplayCategoryData), Field(ButtonData),
        Field(TextData), Field(DialogData))

static const bool registered = engine::Assets::Register<ThemeData>("theme", [](const engine::AssetSource& source) {
    auto theme = std::make_shared<ThemeData>();
    if (const auto like = source.json.value("Like", std::string()); !like.empty())
    {
        const auto base = source.assets.LoadNow<ThemeData>(like);
        if (!base) throw std::runtime_error(base.error);
        *theme = *base.result;
    }
    constexpr std::string_view prefix = "ui-theme-";
    theme->DisplayName = source.address.substr(source.address.starts_with(prefix) ? prefix.size() : 0);
    source.Read(TypeOf<ThemeData>(), theme.get());
    return theme;
});
