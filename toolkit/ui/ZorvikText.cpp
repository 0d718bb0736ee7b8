#include "toolkit/ui/ZorvikText.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/ThemeService.h"

using namespace engine;

REFLECT(ZorvikText, Component, Field(_themeName, "ThemeName"), Field(_localizationKey, "LocalizationKey"),
        Field(_contents, "Text"), Field(_fontStyleOverride, "FontStyleOverride"),
        Field(_alignmentOverride, "AlignmentOverride"), Field(_enableWrappingOverride, "EnableWrappingOverride"),
        Field(_textOverflowModeOverride, "TextOverflowModeOverride"), Field(_textSizeOverride, "TextSizeOverride"),
        Field(_autoSizeOverride, "AutoSizeOverride"), Field(_fontSizeMinOverride, "FontSizeMinOverride"),
        Field(_fontSizeMaxOverride, "FontSizeMaxOverride"),
        Field(_characterWidthAdjustmentOverride, "CharacterWidthAdjustmentOverride"),
        Field(_lineSpacingAdjustmentOverride, "LineSpacingAdjustmentOverride"))

void ZorvikText::OnCreated()
{
    _label = Host()->GetOrAdd<Label>();
    Show(_contents);
    SetTheme(_themeName, true);
    ShowLocalizedText().Forget();
    AttachInlineSprites().Forget();
}

// --- content

void ZorvikText::SetText(std::string text)
{
    _showsKey = false;
    Show(std::move(text));
}

void ZorvikText::Show(std::string text)
{
    _contents = std::move(text);
    if (_label) _label->SetText(_fontLoaded ? _contents : std::string());
}

const std::string& ZorvikText::Text() const
{
    static const std::string none;
    return _label ? _label->Text() : none;
}

void ZorvikText::SetLocalizedString(std::string localizationKey)
{
    _localizationKey = std::move(localizationKey);
    Show(The<ThemeService>().GetLocalizedString(_localizationKey));
    _showsKey = true;
    LanguageChanged::RegisterListener<&ZorvikText::OnLanguageChanged>(this);
}

void ZorvikText::OnLanguageChanged()
{
    if (_showsKey) SetLocalizedString(_localizationKey);
}

Task<> ZorvikText::ShowLocalizedText()
{
    if (_localizationKey.empty()) co_return;
    Ref<ThemeService> themes = co_await GetThemeService();
    while (themes && !themes->IsLocalizationReady()) co_await NextFrame();
    if (!themes || !_contents.empty()) co_return;
    SetLocalizedString(_localizationKey);
    if (_contents == _localizationKey)
        Logger::Warning("There is no such text", Owner::Tag7, {{"id", _localizationKey}, {"object", Host()->Name()}},
                        ReportingMethod::LocalOnly);
}

Task<> ZorvikText::AttachInlineSprites()
{
    const Ref<ThemeService> themes = co_await GetThemeService();
    const auto sprites = co_await themes->LoadInlineSprites();
    if (_label && sprites) _label->SetSprites(sprites);
}

// --- style

void ZorvikText::SetTheme(std::string themeName, bool force)
{
    if (themeName == _themeName && !force) return;
    _themeName = std::move(themeName);
    if (_label && !_themeName.empty()) ApplyTheme(_themeName).Forget();
}

Task<> ZorvikText::ApplyTheme(std::string themeName)
{
    const Ref<ThemeService> themes = co_await GetThemeService();
    const auto theme = co_await themes->GetTheme(themeName);
    if (!theme || themeName != _themeName || !_label) co_return;
    Apply(theme->TextData);

    if (!themes) co_return;
    const ZorvikTextData& look = theme->TextData;
    const ThemeFont font = co_await themes->LoadFont(theme->DisplayName, look.Font, look.FontMaterial);
    if (themeName != _themeName || !_label) co_return;
    if (font.Font)
        _label->SetFont(font.Font);
    else
        Logger::Error("Could not load font for zorvik text", Owner::Tag10, {{"theme", themeName}});
    if (font.Material)
        _label->SetMaterial(font.Material);
    else
        Logger::Error("Could not load font material for zorvik text", Owner::Tag10, {{"theme", themeName}});
    _fontLoaded = true;
    Show(_contents);
}

void ZorvikText::Apply(const ZorvikTextData& look)
{
    const auto number = [](int value) { return static_cast<float>(value); };
    Label& label = *_label.Get();
    label.SetSize(number(_textSizeOverride.value_or(look.Size)));
    label.SetStyles(_fontStyleOverride.value_or(look.FontStyles));
    label.SetAutoSize(_autoSizeOverride.value_or(look.AutoSize && !_textSizeOverride)); // an explicit size disables it
    label.SetMinimumFontSize(number(_fontSizeMinOverride.value_or(look.AutoSizeMin)));
    label.SetMaximumFontSize(number(_fontSizeMaxOverride.value_or(look.AutoSizeMax)));
    label.SetNarrowing(number(_characterWidthAdjustmentOverride.value_or(look.AutoSizeWidthPercent)));
    label.SetClosing(number(_lineSpacingAdjustmentOverride.value_or(look.AutoSizeLine)));
    label.SetWraps(_enableWrappingOverride.value_or(look.EnableWrappingAndOverFlow));
    label.SetOverflow(_textOverflowModeOverride.value_or(look.OverflowMode));
    label.SetColor(look.Color);
    label.SetAlignment(_alignmentOverride.value_or(look.Alignment));
    label.SetReceivesPointer(look.IsRaycastTarget);
    label.SetSpacing(number(look.CharSpacing), number(look.WordSpacing), number(look.LineSpacing),
                     number(look.ParagraphSpacing));
    label.SetMargins(look.Margins);
    label.SetColorGradient(look.ColorGradient);
}

Color ZorvikText::GetColor() const
{
    return _label ? _label->GetColor() : Color{};
}

void ZorvikText::SetColor(const Color& color)
{
    if (_label) _label->SetColor(color);
}

void ZorvikText::CrossFadeColor(const Color& target, float seconds, bool useAlpha)
{
    if (_label) _label->FadeColor(target, seconds, useAlpha);
}
