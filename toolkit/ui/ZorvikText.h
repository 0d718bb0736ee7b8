#pragma once
// A text styled by a theme, in the player's language.
//
//     { "type": "ZorvikText", "ThemeName": "text-title", "LocalizationKey": "title_heroes" }
//     { "type": "ZorvikText", "ThemeName": "text-body", "Text": "1,250", "AlignmentOverride": "Center" }
//
// The text appears when its font is loaded: at once if the theme was preloaded. A text set by code replaces that of the
// key, which follows a change of language. The engine's Label draws the text; it is added if the template has none.
#include "engine/ui/Label.h"

struct ZorvikTextData;

class ZorvikText : public engine::Component
{
    REFLECTED(ZorvikText)
  public:
    void SetText(std::string text);
    const std::string& Text() const; // the text that is shown
    void SetLocalizedString(std::string localizationKey);

    // Replaces the text's colour too. Setting the same theme again changes nothing, unless forced.
    void SetTheme(std::string themeName, bool force = false);
    const std::string& GetThemeName() const { return _themeName; }

    Color GetColor() const;
    void SetColor(const Color& color);
    void CrossFadeColor(const Color& target, float seconds, bool useAlpha);

    engine::Label* GetLabel() const { return _label.Get(); }

    void OnCreated() override;

  private:
    Task<> ApplyTheme(std::string themeName);
    void Apply(const ZorvikTextData& look);
    void Show(std::string text);
    void OnLanguageChanged();
    Task<> ShowLocalizedText();
    Task<> AttachInlineSprites();

    std::string _themeName, _localizationKey, _contents;
    Ref<engine::Label> _label;
    bool _fontLoaded = false;
    bool _showsKey = false; // whether the text is that of the key, not one that was set

    // Values that override those of the theme.
    std::optional<engine::FontStyles> _fontStyleOverride;
    std::optional<engine::TextAlignment> _alignmentOverride;
    std::optional<bool> _enableWrappingOverride;
    std::optional<engine::TextOverflow> _textOverflowModeOverride;
    std::optional<int> _textSizeOverride;
    std::optional<bool> _autoSizeOverride;
    std::optional<int> _fontSizeMinOverride, _fontSizeMaxOverride;
    std::optional<int> _characterWidthAdjustmentOverride, _lineSpacingAdjustmentOverride;
};
