#include "toolkit/ui/ZorvikDialog.h"
#include "engine/ui/Image.h"
#include "toolkit/ui/AudioEvents.h"
#include "toolkit/ui/Resources.h"
#include "toolkit/ui/ThemeService.h"

using namespace engine;

REFLECT(ZorvikDialog, Component, Field(_themeName, "ThemeName"))

void ZorvikDialog::SetTheme(std::string themeName, bool force)
{
    if (themeName == _themeName && !force) return;
    _themeName = std::move(themeName);
    _isFullyLoaded = false;
    if (auto* image = Host()->Get<Image>(); image && !_themeName.empty()) HideUntilLoaded(*image);
    ApplyTheme(_themeName).Forget();
}

Task<> ZorvikDialog::ApplyTheme(std::string themeName)
{
    const auto turn = _themes.Next();
    const Ref<ThemeService> themes = co_await GetThemeService();
    const auto theme = co_await themes->GetTheme(themeName);
    if (!themes || !turn.IsLatest()) co_return;
    auto* frame = Host()->Get<Image>();
    if (!theme && frame) frame->SetEnabled(true);
    if (!theme) co_return;
    _theme = theme;

    const ZorvikDialogData& look = theme->DialogData;
    const auto background = themes->LoadSprite(themeName, look.Background);
    const auto open = themes->LoadAnimation(themeName, look.AnimationOnOpen);
    const auto close = themes->LoadAnimation(themeName, look.AnimationOnClose);
    const Share<Sprite> sprite = co_await background;
    if (auto* image = Host()->Get<Image>(); image && turn.IsLatest())
        ShowFromTheme(*image, sprite, look.IsSpriteSliced);
    co_await open;
    co_await close;
    if (turn.IsLatest()) _isFullyLoaded = true;
}

Task<> ZorvikDialog::OnOpen()
{
    if (!_theme) co_return;
    UiAudioEvents::SoundOnDialogOpened::Fire({_theme->DialogData.SoundOnOpen, _theme->DisplayName, "dialogOnOpen"});
    co_await Play(_theme->DialogData.AnimationOnOpen);
}

Task<> ZorvikDialog::OnClose()
{
    _themes.Next();
    if (!_theme) co_return;
    UiAudioEvents::SoundOnDialogClosed::Fire({_theme->DialogData.SoundOnClose, _theme->DisplayName, "dialogOnClose"});
    co_await Play(_theme->DialogData.AnimationOnClose);
}

Task<> ZorvikDialog::Play(std::string animation)
{
    co_await The<ThemeService>().PlayAnimationOnTarget(std::move(animation), Host(), _themeName);
}

float ZorvikDialog::GetOpenAnimationDelay() const
{
    return _theme ? The<ThemeService>().GetCachedAnimationDelay(_theme->DialogData.AnimationOnOpen) : 0;
}

float ZorvikDialog::GetCloseAnimationDelay() const
{
    return _theme ? The<ThemeService>().GetCachedAnimationDelay(_theme->DialogData.AnimationOnClose) : 0;
}
