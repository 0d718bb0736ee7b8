#include "ui/collectibles/HeroPreviewScreen.h"
#include "KeltoGameDataTypes/schema/currencies_loot_generated.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/Words.h"
#include "battle/visuals/HeroBarracksView.h"
#include "engine/assets/Template.h"
#include "services/above/TutorialEvents.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroService.h"
#include "services/wallet/Currency.h"
#include "shell/ContentDownloadService.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ResourceCache.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/Animations.h"
#include "toolkit/ui/Shown.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"
#include "ui/collectibles/SummonResultsViewModel.h"
#include "ui/heroes/HeroPreviewController.h"
#include "widgets/Rewards.h"
#include "widgets/TooltipManager.h"

using namespace engine;

namespace collectibles
{
REFLECT(HeroPreviewScreen, ScreenController, Method(OnBackButton), Method(OnHeroTokenToolTip),
        Method(OnExpTokenToolTip), Field(_collectButton), Field(_newHeroButton), Field(_singleExp2Container),
        Field(_singleExp2AmountText), Field(_heroInfoDisplay), Field(_buttons), Field(_iconsAnimDelay))
REFLECT(WhiteScreenController, ScreenController)

static constexpr const char* exp2Currency = "exp2_currency";
static constexpr const char* wipeGroup = "ui_screen_specific_transition";

// --- opening the screen

static Task<> OpenWipe(Ref<Animator> wipe)
{
    co_await PlayAndWaitForAnimation(wipe, "ScreenWipeOut");
    if (wipe) Destroy(wipe->Host());
}

// Covers the screen with a wipe, and returns it. Null if the wipe's template is missing.
static Task<Ref<Animator>> CloseWipe()
{
    const auto model = co_await LoadToGroup<Template>("screen_wipe_fx", wipeGroup);
    if (!model) co_return Ref<Animator>();
    SceneObject* object = Copy(*model->Root());
    The<ScreenDirector>().AddToOverlay(object);
    const Ref<Animator> wipe = object->Get<Animator>();
    co_await PlayAndWaitForAnimation(wipe, "ScreenWipeIn");
    co_return wipe;
}

static Task<> ShowUntilGone(HeroPreviewScreen::InitData init, std::shared_ptr<Completion<>> covered)
{
    auto& director = The<ScreenDirector>();
    co_await The<ContentDownloadService>().DownloadDependencies(init.heroId);
    if (init.options.wipe)
    {
        init.wipe = co_await CloseWipe();
        co_await director.PushScreenWithAddress("ui-screen-white_screen");
        covered->Set();
        co_await director.ReplaceCurrentScreenWithAddress("ui-screen-hero_preview", init);
    }
    else
        co_await director.PushScreenWithAddress("ui-screen-hero_preview", init);
    covered->Set();

    const Ref<HeroPreviewScreen> screen = dynamic_cast<HeroPreviewScreen*>(director.GetCurrentScreen());
    if (!screen && init.wipe)
    {
        OpenWipe(init.wipe).Forget();
        if (director.GetCurrentScreenKey() == "white_screen") co_await director.PopScreen();
    }
    co_await ScreenDirector::AwaitEnd(screen.Get());
    auto& cache = The<ResourceCache>();
    cache.RemoveGroup(wipeGroup);
    cache.UnloadUnused();
}

HeroPreview HeroPreviewScreen::Show(std::string heroId, HeroPreviewOptions options)
{
    if (!Hero::GetHeroData(heroId)) return {DoneTask(), DoneTask()};
    Logger::Info("Hero Preview Show", Owner::Default, {{"hero id", heroId}}, ReportingMethod::LocalOnly);
    const auto covered = std::make_shared<Completion<>>();
    return {covered->Get(), ShowUntilGone({std::move(heroId), options, {}}, covered)};
}

// --- the screen's lifecycle

Task<> HeroPreviewScreen::OnPreloadScreen(Any userData)
{
    const auto* init = userData.Get<InitData>();
    if (!init) co_return;
    _initData = *init;
    HeroUniqueId owned;
    HeroUniqueId::FromText(_initData.options.uniqueId, owned);
    co_await The<HeroService>().WaitForHero(owned);
    const HeroRecord hero = Hero::GetOwnedOrNew(owned, _initData.heroId);
    _heroInfoDisplay->InitWithHeroData(hero, true);
    co_await _stages->ShowHero(_initData.heroId, hero->Evolution, this);
    co_await LoadSummonEffect();
}

Task<> HeroPreviewScreen::OnBeginScreen(Any)
{
    _collectButton->Host()->SetActive(_initData.options.collect);
    _newHeroButton->Host()->SetActive(_initData.options.isNew);
    _singleExp2AmountText->SetText(Format("x{0}", _initData.options.exp2Amount));
    _singleExp2Container->Host()->SetActive(_initData.options.exp2Amount > 0);
    _buttons->SetActive(false);
    return DoneTask();
}

void HeroPreviewScreen::ScreenDidAppear(bool)
{
    PlayHeroSummonedDisplay().Forget();
}

// --- presenting the hero

Task<> HeroPreviewScreen::LoadSummonEffect()
{
    if (!_stages->Rig()) co_return;
    const std::string element = ToLower(ToText(Hero::GetHeroData(_initData.heroId)->Element));
    const auto effect = co_await LoadToGroup<Template>("vfx-summon_" + element, GetResourceGroup());
    if (!effect) co_return;
    _summonVfx = Copy(*effect->Root(), _stages->Rig()->GetModelRoot());
    SetShown(_summonVfx, false);
}

Task<> HeroPreviewScreen::PlayHeroSummonedDisplay()
{
    if (_initData.wipe) OpenWipe(std::exchange(_initData.wipe, {})).Forget();
    SetShown(_summonVfx, false); // restarts the effect
    SetShown(_summonVfx, true);
    if (auto* hero = _stages->Figure()) hero->PlaySummoningAnim();
    TutorialEvents::SummonedHeroShown::Fire();
    co_await Delay(_iconsAnimDelay);
    _heroInfoDisplay->PlayHeroInfoReveal().Forget();
    _buttons->SetActive(true);
}

void HeroPreviewScreen::OnHeroTokenToolTip()
{
    The<TooltipManager>().ShowGenericTooltip(_newHeroButton->Host(), DescribeHero(_initData.heroId),
                                             Hero::GetTraitDescription(Hero::GetHeroData(_initData.heroId)));
}

void HeroPreviewScreen::OnExpTokenToolTip()
{
    const auto* currency = Currency::GetData(exp2Currency);
    if (!currency) return;
    The<TooltipManager>().ShowDescriptiveTooltip(_singleExp2Container->Host(), Currency::GetName(*currency),
                                                 RewardLook::OwnedText(exp2Currency), Translate(currency->DescId));
}

Task<> HeroPreviewScreen::OnBackButton()
{
    return The<ScreenDirector>().PopScreen();
}
} // namespace collectibles
