#pragma once
// Themes: how texts, buttons and dialogs look, by name. The theme "button-green" has the address
// "ui-theme-button-green":
//
//     { "ui-theme-button": { "TextData": { "Font": "font-title", "FontMaterial": "text-outline", "Size": 44 },
//                            "ButtonData": { "IsSpriteSliced": true, "AnimationOnPress": "button-press" } },
//       "ui-theme-button-green": { "Like": "ui-theme-button", "ButtonData": { "Normal": "button-green" } } }
//
// Assets are named by address; an empty address means none.
#include "engine/assets/Assets.h"
#include "engine/draw/Color.h"
#include "engine/draw/Edges.h"
#include "engine/draw/TextLayout.h"
#include "engine/ui/Label.h"

// Which widgets the theme is for: only the assets for these are preloaded.
struct ThemeDisplayCategoryData
{
    RECORD(ThemeDisplayCategoryData)
    bool ShowForButtons = true, ShowForText = true, ShowForDialogs = true;
};

struct ZorvikButtonData
{
    RECORD(ZorvikButtonData)
    std::string Normal, Highlight, Pressed, Disabled; // sprites
    std::string VfxMaterial;                          // of an overlay, shown while the button is interactable
    bool IsSpriteSliced = false;
    std::string SoundOnPress;
    std::string AnimationOnPress; // played before the action runs
};

struct ZorvikTextData
{
    RECORD(ZorvikTextData)
    std::string Font, FontMaterial;
    int Size = 32;
    bool EnableWrappingAndOverFlow = false;
    engine::TextOverflow OverflowMode = engine::TextOverflow::Truncate;
    ::Color Color{0, 0, 0, 1};
    engine::TextAlignment Alignment = engine::TextAlignment::Left;
    engine::FontStyles FontStyles = engine::FontStyles::None;
    engine::Edges Margins;
    std::optional<engine::CornerColors> ColorGradient;
    bool AutoSize = false;
    int AutoSizeMin = 18, AutoSizeMax = 72;
    int AutoSizeWidthPercent = 0; // how much narrower letters may become before the text shrinks
    int AutoSizeLine = 0;         // how much closer lines may move
    int CharSpacing = 0, WordSpacing = 0, LineSpacing = 0, ParagraphSpacing = 0;
    bool IsRaycastTarget = true;
};

struct ZorvikDialogData
{
    RECORD(ZorvikDialogData)
    bool IsSpriteSliced = true;
    std::string Background;
    std::string AnimationOnOpen, AnimationOnClose;
    std::string SoundOnOpen, SoundOnClose;
};

class ThemeData : public engine::Asset
{
  public:
    RECORD(ThemeData)
    std::string Like;        // a base theme, which provides all values that aren't given here
    std::string DisplayName; // by default the name in the theme's address
    ThemeDisplayCategoryData DisplayCategoryData;
    ZorvikButtonData ButtonData;
    ZorvikTextData TextData;
    ZorvikDialogData DialogData;
};
