#pragma once
// Presents a hero that the player has just received, or may get: on the stage of its faction, with a panel of details.
//
//     const HeroPreview preview = HeroPreviewScreen::Show("hero_tide_dancer", {.wipe = true, .collect = true});
//     co_await preview.covered;       // the previous screen is covered
//     co_await preview.ended;         // the screen has closed, or the hero can't be shown
#include "services/above/IShopDialogs.h"
#include "toolkit/screens/ScreenController.h"
#include "ui/heroes/HeroStages.h"

class ZorvikText;

namespace engine
{
class Animator;
}

namespace heroes
{
class HeroPreviewController;
}

namespace collectibles
{
class HeroPreviewScreen : public ScreenController
{
    REFLECTED(HeroPreviewScreen)
  public:
    struct InitData
    {
        std::string heroId;
        HeroPreviewOptions options;
        Ref<engine::Animator> wipe; // covers the screen until the hero has loaded
    };

    static HeroPreview Show(std::string heroId, HeroPreviewOptions options);

    Task<> OnPreloadScreen(Any userData) override;
    Task<> OnBeginScreen(Any userData) override;
    void ScreenDidAppear(bool isFirstAppearance) override;
    void OnEnabled() override { _stages->SetVisible(true); }
    void OnDisabled() override { _stages->SetVisible(false); }

  private:
    Task<> LoadSummonEffect();
    Task<> PlayHeroSummonedDisplay();
    Task<> OnBackButton();
    void OnHeroTokenToolTip();
    void OnExpTokenToolTip();

    Ref<ZorvikButton> _collectButton, _newHeroButton, _singleExp2Container;
    Ref<ZorvikText> _singleExp2AmountText;
    Ref<heroes::HeroPreviewController> _heroInfoDisplay;
    Ref<engine::SceneObject> _buttons; // the buttons, which appear with the hero's details
    float _iconsAnimDelay = 0.7f;      // seconds

    InitData _initData;
    Owned<heroes::HeroStages> _stages = Make<heroes::HeroStages>();
    Ref<engine::SceneObject> _summonVfx;
};

// Covers everything while another screen loads behind a wipe.
class WhiteScreenController : public ScreenController
{
    REFLECTED(WhiteScreenController)
};
} // namespace collectibles
