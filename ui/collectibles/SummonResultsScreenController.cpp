#include "ui/collectibles/SummonResultsScreenController.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/enemies_generated.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoNetworking/game/rewardrecords_generated.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Words.h"
#include "engine/assets/Template.h"
#include "services/account/FeatureUnlocks.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroService.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ZorvikButton.h"
#include "ui/collectibles/SummonResultsView.h"
#include "ui/collectibles/SummonResultsViewModel.h"
#include "ui/heroes/HeroPreviewController.h"
#include "widgets/TooltipManager.h"

using namespace engine;

namespace collectibles
{
REFLECT(SummonResultsViewModel, ViewModel, Prop(TomeWasTapped), Prop(SkipFeatureUnlocked), Prop(CanSkip),
        Prop(HeroWasShown), Prop(HeroIsNew), Prop(HeroIsDuplicate), Prop(HeroIconAddress), Prop(HeroTitle), Prop(Stars))
REFLECT(SummonResultsScreenController, ScreenController, Field(_stageTemplate, "stage"), Method(OnTomeTapped),
        Method(OnSkipTapped), Method(OnPortraitTapped), Field(_heroPortrait), Method(OnCollect),
        Field(_heroInfoDisplay), Field(_heroPortraitTooltipOffset))

// --- the hero or enemy

static std::string WithElement(const data::HeroDataT& row)
{
    return Format("<sprite name={0}>  {1}", ToLower(ToText(row.Element)), Hero::GetName(&row));
}

std::string DescribeHero(const std::string& heroId)
{
    const auto* row = Row<SO_HeroData>(heroId);
    return row ? WithElement(*row) + "  " + Hero::BuildStarsString(row->NatStar, 0, true) : "";
}

void SummonResultsViewModel::FetchData(const Summonable& summonable)
{
    if (const auto* enemy = summonable.EnemyData)
    {
        SetHeroIconAddress(enemy->Icon);
        SetHeroTitle(Translate(enemy->Name));
    }
    const auto* row = summonable.IsReward() ? Row<SO_HeroData>(summonable.Reward->Id) : nullptr;
    if (!row) return;
    _heroId = summonable.Reward->Id;
    HeroUniqueId owned;
    HeroUniqueId::FromText(summonable.Reward->UniqueId, owned);
    SetSkipFeatureUnlocked(FeatureUnlocks::IsFeatureUnlocked(data::SystemId::SummonSkip));
    SetHeroIsDuplicate(The<HeroService>().PlayerOwnsAtLeastOneOtherHeroId(_heroId, owned));
    SetHeroIsNew(!HeroIsDuplicate());
    SetHeroIconAddress(row->IconAddress);
    SetHeroTitle(WithElement(*row));
    SetStars(Hero::BuildStarsString(row->NatStar, 0, true));
}

std::string SummonResultsViewModel::TooltipTitle() const
{
    return DescribeHero(_heroId);
}

// --- opening the screen

static Task<> Push(const char* address, std::string tome, Summonable summonable, SummonResultsView* before = nullptr)
{
    return The<ScreenDirector>().PushScreenWithAddress(
        address, SummonResultsScreenController::InitData{std::move(summonable), std::move(tome), before});
}

Task<> SummonResultsScreenController::Show(std::string tomeAssetAddress, std::shared_ptr<const gamemsg::RewardT> reward,
                                           SummonResultsView* before)
{
    return Show(std::move(tomeAssetAddress), Summonable{std::move(reward)}, before);
}

Task<> SummonResultsScreenController::Show(std::string tomeAssetAddress, Summonable summonable,
                                           SummonResultsView* before)
{
    return Push("ui-screen-summon_results", std::move(tomeAssetAddress), std::move(summonable), before);
}

Task<> SummonResultsScreenController::ShowForUnit(std::string tomeAssetAddress, Summonable summonable)
{
    return Push("ui-screen-unit_summon_results", std::move(tomeAssetAddress), std::move(summonable));
}

// --- the screen's lifecycle

SummonResultsViewModel& SummonResultsScreenController::Model() const
{
    return Host()->Need<SummonResultsViewModel>();
}

SummonResultsView* SummonResultsScreenController::View() const
{
    return _stage.Get();
}

Task<> SummonResultsScreenController::OnPreloadScreen(Any userData)
{
    const auto* init = userData.Get<InitData>();
    if (!init || !_stageTemplate) co_return;
    const Summonable& summonable = init->summonable;
    Model().FetchData(summonable);
    _stage = Copy(*_stageTemplate->Root())->Get<SummonResultsView>(); // in the 3D world, not in the flat interface
    _stage->Host()->SetActive(false);
    _stage->heroShown.Add<&SummonResultsScreenController::OnHeroShown>(this);
    _stage->heroInfoStarted.Add<&SummonResultsScreenController::OnHeroInfoStarted>(this);
    co_await _stage->SetupTome(init->tomeAssetAddress, GetResourceGroup());

    const auto* hero = summonable.IsReward() ? Row<SO_HeroData>(summonable.Reward->Id) : nullptr;
    if (hero && _heroInfoDisplay)
    {
        HeroUniqueId owned;
        HeroUniqueId::FromText(summonable.Reward->UniqueId, owned);
        _heroInfoDisplay->InitWithHeroData(Hero::GetOwnedOrNew(owned, hero->Id), true);
    }
    const Text model = hero ? hero->AssetName : summonable.EnemyData ? summonable.EnemyData->AssetName : Text();
    co_await _stage->SetupHero(model, hero ? hero->NatStar : 1, GetResourceGroup());
}

Task<> SummonResultsScreenController::OnBeginScreen(Any userData)
{
    if (!_stage) return DoneTask();
    _stage->Host()->SetActive(true);
    _stage->StartSequence();
    if (const auto* init = userData.Get<InitData>(); init && init->before) _stage->GoOnFrom(init->before).Forget();
    return DoneTask();
}

void SummonResultsScreenController::OnEnabled()
{
    if (_stage) _stage->GoOn();
}

void SummonResultsScreenController::OnDisabled()
{
    if (_stage) _stage->Rest(); // pauses while another screen is open, such as the options
}

void SummonResultsScreenController::OnDestroyed()
{
    if (_stage) Destroy(_stage->Host());
}

// --- what the player does

void SummonResultsScreenController::OnTomeTapped()
{
    if (!Model().SetTomeWasTapped(true)) return;
    Model().SetCanSkip(Model().SkipFeatureUnlocked());
    if (_stage) _stage->GoToBookOpenStart();
}

void SummonResultsScreenController::OnSkipTapped()
{
    Model().SetCanSkip(false);
    _stage->GoToHeroShowStart();
}

void SummonResultsScreenController::OnHeroShown()
{
    Model().SetCanSkip(false);
}

void SummonResultsScreenController::OnHeroInfoStarted()
{
    Model().SetHeroWasShown(true);
    if (_heroInfoDisplay) _heroInfoDisplay->PlayHeroInfoReveal().Forget();
}

void SummonResultsScreenController::OnPortraitTapped()
{
    const std::string title = Model().TooltipTitle();
    if (title.empty()) return;
    The<TooltipManager>().ShowGenericTooltipWithOffset(_heroPortrait->Host(), _heroPortraitTooltipOffset, title, {});
}

Task<> SummonResultsScreenController::OnCollect()
{
    return The<ScreenDirector>().PopScreen();
}
} // namespace collectibles
