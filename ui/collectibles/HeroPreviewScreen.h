#pragma once
// A hero whom the player was just given, or may get: he appears on the stage of his faction, and a panel tells about
// him.
//
//     const HeroPreview preview = HeroPreviewScreen::Show("hero_tide_dancer", {.wipe = true, .collect = true});
//     co_await preview.covered;       // nobody sees what was below
//     co_await preview.ended;         // also if he can't be shown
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
        Ref<engine::Animator> wipe; // closed, and opens when the hero is there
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
    Ref<engine::SceneObject> _buttons; // come last
    float _iconsAnimDelay = 0.7f;      // seconds

    InitData _initData;
    Owned<heroes::HeroStages> _stages = Make<heroes::HeroStages>();
    Ref<engine::SceneObject> _summonVfx;
};

// Covers everything while a wipe goes on to another screen.
class WhiteScreenController : public ScreenController
{
    REFLECTED(WhiteScreenController)
};
} // namespace collectibles
