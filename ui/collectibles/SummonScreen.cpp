#include "ui/collectibles/SummonScreen.h"
#include "KeltoGameDataTypes/Enums.h"
#include "KeltoGameDataTypes/runtime/ConditionsChecker.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/currencies_loot_generated.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/presentation_generated.h"
#include "KeltoGameDataTypes/schema/tuning_generated.h"
#include "KeltoNetworking/game/rewardrecords_generated.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/Sort.h"
#include "engine/assets/Template.h"
#include "services/Mark.h"
#include "services/above/IDialogs.h"
#include "services/collectibles/CollectibleEvents.h"
#include "services/collectibles/NftService.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroService.h"
#include "shell/OverlayManager.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ZorvikButton.h"
#include "ui/collectibles/SummonResultsScreenController.h"
#include "ui/collectibles/SummonResultsView.h"
#include "ui/store/ShopScreen.h"
#include "widgets/InformationDialogs.h"
#include "widgets/ScrollRectHelpers.h"
#include "widgets/URLHelper.h"
#include <algorithm>

using namespace engine;

namespace collectibles
{
REFLECT(TomeTypeViewModel, ViewModel, Prop(IsSelected), Prop(Quantity), Prop(QuantityString), Prop(Title), Prop(Image),
        Prop(ExpansionId), Prop(ShouldShowExpansionRibbon), Prop(RibbonColor), Prop(TapCommand))
REFLECT(SummonScreenViewModel, ViewModel, Read(TomeInventory), Read(FeaturedVarnos), Prop(CurrentTomeType),
        Prop(FeaturedTitle), Prop(TomeTitle), Prop(TomeDescription), Prop(ExpansionTitle), Prop(TomeImage),
        Prop(IsShopLocked), Prop(SummonCommand), Prop(ShowDropRatesCommand))
REFLECT(SummonScreenController, ScreenController, Field(_stageTemplate, "stage"), Field(_marketplaceButton),
        Method(OnMarketplaceButton), Method(OnShopButton))

static bool HasBooks()
{
    const auto* collectibles = ServicesManager::Get<NftService>();
    return collectibles && collectibles->HasTomesToReveal();
}

static const Route route{
    "ui-screen-summon",
    {.needs = {data::SystemId::Summon, "summon_unlock_title", "summon_unlock_desc", Route::Anywhere | Route::Sources},
     .hasDot = &HasBooks,
     .hasMenuDot = &HasBooks}};

// --- the books

static bool CanShowTome(const data::TomeDataT* row)
{
    return row && The<ConditionsChecker>().IsShown(*row);
}

static bool ComesBefore(const std::shared_ptr<TomeTypeModel>& a, const std::shared_ptr<TomeTypeModel>& b)
{
    const int groupA = a->Details->GroupId, groupB = b->Details->GroupId;
    if (groupA == groupB) return a->Details->TomePriority < b->Details->TomePriority;
    return groupA < 0 || groupB < 0 ? groupA < groupB : groupA > groupB;
}

std::vector<TomeType> ListTomes()
{
    std::vector<std::shared_ptr<TomeTypeModel>> types;
    const auto* rows = AllRows<SO_TomeData>();
    if (!rows) return {};
    for (const std::string_view id : rows->GetKeys())
        if (const auto* row = rows->GetItem(id); row->GroupId < 0 && CanShowTome(row))
            types.push_back(std::make_shared<TomeTypeModel>(TomeTypeModel{std::string(id), row, {}}));

    const auto& owned = The<NftService>();
    for (const TomeNft& tome : owned.GetAllTomes())
    {
        const auto* row = tome.tomeId.empty() ? nullptr : rows->GetItem(tome.tomeId);
        if (!CanShowTome(row)) continue;
        auto type = std::ranges::find(types, tome.tomeId, &TomeTypeModel::Id);
        if (type == types.end())
            type = types.insert(type, std::make_shared<TomeTypeModel>(TomeTypeModel{tome.tomeId, row, {}}));
        (*type)->NftIds.push_back(tome.id);
    }
    StableSort(types, &ComesBefore);
    return {types.begin(), types.end()};
}

// --- a type of book

void TomeTypeViewModel::OnCreated()
{
    ViewModel::OnCreated();
    SetTapCommand(Command::To<&TomeTypeViewModel::OnTapCommand>(this));
    TomeSelected::RegisterListener<&TomeTypeViewModel::OnTomeSelected>(this);
}

void TomeTypeViewModel::SetModel(const Any& tome)
{
    ViewModel::SetModel(tome);
    const auto* type = tome.Get<TomeType>();
    if (!type || !*type) return;
    _tome = *type;
    const data::TomeDataT& row = *_tome->Details;
    const std::string ribbon = TranslateOr(row.RibbonText.Str(), "");
    const auto* screen = Host()->GetInParents<SummonScreenViewModel>(); // the type may already be selected
    OnTomeSelected(screen && screen->CurrentTomeType() ? screen->CurrentTomeType()->Id : "");
    SetTitle(Translate(row.TitleId));
    SetImage(row.Image);
    SetQuantity(static_cast<int>(_tome->NftIds.size()));
    SetQuantityString(std::to_string(Quantity()));
    SetExpansionId(Format(ribbon, row.GroupId));
    SetShouldShowExpansionRibbon(!ribbon.empty());
    const auto* colors = Row<SO_ColorSetData>("color_tags");
    const auto color = colors ? std::ranges::find(*colors, row.RibbonColor, &data::ColorSetDataT::ItemId)
                              : decltype(colors->begin())();
    if (colors && color != colors->end()) SetRibbonColor(color->ColorCode);
    for (auto* tagger : Host()->GetInChildren<Tagger>(Inactive::Include))
        tagger->SetTagInfo(Tag::Summon_Tome, _tome->Id);
}

Task<> TomeTypeViewModel::OnTapCommand()
{
    if (_tome) TomePressed::Fire(_tome->Id);
    return DoneTask();
}

void TomeTypeViewModel::OnTomeSelected(const std::string& tomeId)
{
    if (SetIsSelected(_tome && _tome->Id == tomeId) && IsSelected()) ScrollRectHelpers::ShowChosen(*Host()).Forget();
}

// --- all types

void SummonScreenViewModel::OnCreated()
{
    ViewModel::OnCreated();
    SetSummonCommand(Command::To<&SummonScreenViewModel::OnSummonVarno, &SummonScreenViewModel::CanSummonVarno>(this));
    SetShowDropRatesCommand(Command::To<&SummonScreenViewModel::OnShowDropRates>(this));
    TomePressed::RegisterListener<&SummonScreenViewModel::OnTomePressed>(this);
}

void SummonScreenViewModel::FetchTomeData()
{
    TomeInventory()->Assign(ListTomes());
}

void SummonScreenViewModel::RefreshScreen()
{
    const auto& types = TomeInventory()->Items();
    if (types.empty())
    {
        SetCurrentTomeType(nullptr);
        SummonCommand()->NotifyCanExecuteChanged();
        return;
    }
    const auto shown = std::ranges::find_if(
        types, [&](const TomeType& type) { return CurrentTomeType() && type->Id == CurrentTomeType()->Id; });
    TomePressed::Fire((shown == types.end() ? types.front() : *shown)->Id);
}

void SummonScreenViewModel::OnTomePressed(const std::string& tomeId)
{
    const auto& types = TomeInventory()->Items();
    if (const auto type = std::ranges::find(types, tomeId, &TomeTypeModel::Id); type != types.end())
    {
        const data::TomeDataT& row = *(*type)->Details;
        std::vector<heroes::HeroCardRecord> featured;
        for (const Text& id : row.PreviewHeroIds)
            if (const auto* hero = Row<SO_HeroData>(id))
                featured.push_back(heroes::MakeHeroCard(HeroInstance::CreateFake(id, 0, 0, hero->NatStar)));
        FeaturedVarnos()->Assign(std::move(featured));
        SetCurrentTomeType(*type);
        SetFeaturedTitle(Translate(row.PreviewTitle));
        SetExpansionTitle(Translate(row.GroupTitle));
        SetTomeTitle(Translate(row.TitleId));
        SetTomeDescription(Translate(row.DescriptionId));
        SetTomeImage(row.Image);
    }
    SummonCommand()->NotifyCanExecuteChanged();
    TomeSelected::Fire(tomeId);
}

// While a book is being opened, it stays on the screen until its hero appears.
void SummonScreenViewModel::Update()
{
    if (_isSummoning) return;
    FetchTomeData();
    RefreshScreen();
}

// --- opening a book

bool SummonScreenViewModel::CanSummonVarno() const
{
    return !_isSummoning && CurrentTomeType() && !CurrentTomeType()->NftIds.empty();
}

Task<> SummonScreenViewModel::OnSummonVarno()
{
    if (CanSummonVarno()) Summon().Forget(); // not awaited: that would block the buttons of dialogs on the way
    return DoneTask();
}

Task<> SummonScreenViewModel::Summon()
{
    const TomeType type = CurrentTomeType();
    const std::string id = type->NftIds.front();
    bool hasOpened = false;
    HeroRecord hero;
    {
        const Mark summoning(_isSummoning);
        SummonCommand()->NotifyCanExecuteChanged();
        const auto circle = The<ScreenDirector>().ShowLoadingCircle(true);
        hasOpened = id == _opened || co_await The<NftService>().RevealNft(id);
        if (hasOpened) _opened = id;
        HeroUniqueId heroId;
        HeroUniqueId::FromText(id, heroId);
        if (hasOpened) hero = co_await The<HeroService>().WaitForHero(heroId);
        if (hero)
        {
            gamemsg::RewardT reward;
            reward.RewardType = gamemsg::RewardType::Hero;
            reward.Amount = 1;
            reward.Id = hero->HeroId;
            reward.UniqueId = id;
            co_await SummonResultsScreenController::Show(type->Details->TomePrefab,
                                                         std::make_shared<const gamemsg::RewardT>(reward),
                                                         Host()->Need<SummonScreenController>().Stage());
        }
    }
    Update();
    if (!hasOpened)
        co_await The<IDialogs>().ShowMessage("title_summon_error", "desc_summon_error");
    else if (!hero)
        co_await The<IDialogs>().ShowMessage("title_summon_late", "desc_summon_late");
}

Task<> SummonScreenViewModel::OnShowDropRates()
{
    return _isSummoning || !CurrentTomeType() ? DoneTask() : SummonRatesDialog::Show(CurrentTomeType()->Id);
}

// --- the screen

SummonScreenViewModel& SummonScreenController::Model() const
{
    return Host()->Need<SummonScreenViewModel>();
}

Task<> SummonScreenController::OnPreloadScreen(Any)
{
    if (_stageTemplate)
    {
        _stage = Copy(*_stageTemplate->Root())->Get<SummonResultsView>();
        _stage->Host()->SetActive(false);
    }
    TomeSelected::RegisterListener<&SummonScreenController::OnTomeSelected>(this);
    NftsUpdated::RegisterListener<&SummonScreenController::OnNftsUpdated>(this);
    Model().FetchTomeData();
    return DoneTask();
}

Task<> SummonScreenController::OnBeginScreen(Any)
{
    OnEnabled();
    Model().RefreshScreen();
    _marketplaceButton->Host()->SetActive(URLHelper::Has(URLType::NftMarketplaceBestSellers));
    if (auto* tutorials = ServicesManager::Get<ITutorials>()) tutorials->CheckLoadTutorial(*this, "").started.Forget();
    auto& overlays = The<OverlayManager>();
    overlays.TryActivateNftOverlay(MetadataType::Tome, "nft_pending_toast_summon").Forget();
    overlays.RequestHideLoadingOverlay();
    return DoneTask();
}

void SummonScreenController::ScreenDidAppear(bool isFirstAppearance)
{
    Model().SetIsShopLocked(Route::IsLocked("ui-screen-shop", Route::Elsewhere));
    if (!isFirstAppearance) OnNftsUpdated();
}

void SummonScreenController::OnEnabled()
{
    if (!_stage) return;
    _stage->Host()->SetActive(true);
    _stage->StartSequence();
}

void SummonScreenController::OnDisabled()
{
    if (_stage) _stage->Host()->SetActive(false);
}

void SummonScreenController::OnDestroyed()
{
    if (_stage) Destroy(_stage->Host());
}

void SummonScreenController::OnNftsUpdated()
{
    Model().Update();
}

void SummonScreenController::OnTomeSelected(const std::string&)
{
    const TomeType type = Model().CurrentTomeType();
    if (type && _stage && _shownTome != type->Details->TomePrefab.Str()) ShowTome(type->Details->TomePrefab).Forget();
}

Task<> SummonScreenController::ShowTome(std::string prefab)
{
    _shownTome = prefab;
    co_await _stage->SetupTome(prefab, GetResourceGroup());
    if (_stage && _shownTome == prefab && _stage->Host()->Active()) _stage->StartSequence();
}

void SummonScreenController::OnMarketplaceButton()
{
    URLHelper::ShowMarketplaceURLConfirmDialog(URLType::NftMarketplaceBestSellers);
}

Task<> SummonScreenController::OnShopButton()
{
    return store::ShopScreen::ShowTomesAisle();
}
} // namespace collectibles
