#include "ui/collectibles/spare/SummonResultsScreen.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoNetworking/game/rewardrecords_generated.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/Words.h"
#include "engine/assets/Template.h"
#include "engine/world/Chance.h"
#include "services/account/FeatureUnlocks.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ZorvikButton.h"
#include "ui/collectibles/spare/SummonedHeroCells.h"
#include "ui/collectibles/spare/SummoningScreen.h"
#include "ui/heroes/HeroPreviewController.h"
#include <algorithm>
#include <set>

using namespace engine;

namespace collectibles
{
REFLECT(SummonResultsScreen, ScreenController, Field(_stageTemplate, "stage"), Field(_cellTemplate),
        Method(OnBackButton), Method(OnSkipButton), Method(OnNextCollectButton), Method(OnBookTap), Field(_skipButton),
        Field(_bookButton), Field(_collectButton), Field(_heroInfoDisplay), Field(_newHeroContainer),
        Field(_darkenScreenOverlay), Field(_summonedHeroesContainer), Field(_summonInfoDelay),
        Field(_skipHeroStarThreshold))

Task<> SummonResultsScreen::Show(Rewards rewards, bool isMultiPull)
{
    return The<ScreenDirector>().PushScreenWithAddress("ui-screen-summoned_heroes",
                                                       InitData{std::move(rewards), isMultiPull});
}

// --- the heroes and their order

HeroResults SummonResultsScreen::ProcessRewards(const Rewards& rewards)
{
    const auto& heroes = The<HeroService>();
    HeroResults pool;
    std::set<std::string> seen;
    for (const auto& reward : rewards)
    {
        const std::string id = reward->Id;
        if (reward->RewardType != gamemsg::RewardType::Hero || id.empty()) continue;
        HeroUniqueId owned;
        HeroUniqueId::FromText(reward->UniqueId, owned);
        const bool isFirst = seen.insert(id).second;
        const auto* row = Row<SO_HeroData>(id);
        if (!row) continue;
        const HeroRewardResultData result{.data = row,
                                          .tempInstance = Hero::GetOwnedOrNew(owned, id),
                                          .isDupe = !isFirst || (heroes.PlayerOwnsAtLeastOneOtherHeroId(id, owned)),
                                          .amount = reward->Amount,
                                          .exp2Amount =
                                              SummoningScreen::GetHeroPullCurrencyAmount(id, "exp2_currency")};
        pool.insert(pool.end(), static_cast<std::size_t>(std::max(reward->Amount, 0)), result);
    }

    HeroResults results;
    while (!pool.empty())
    {
        auto next = pool.begin() + Engine::Current()->Part<Chance>().Between(0, static_cast<int>(pool.size()) - 1);
        if (next->isDupe)
            if (const auto firstOfHero = std::ranges::find_if(
                    pool, [&](const auto& other) { return !other.isDupe && other.data == next->data; });
                firstOfHero != pool.end())
                next = firstOfHero;
        results.push_back(*next);
        pool.erase(next);
    }
    return results;
}

// --- the screen's lifecycle

Task<> SummonResultsScreen::OnPreloadScreen(Any userData)
{
    if (const auto* init = userData.Get<InitData>())
    {
        _summonResults = ProcessRewards(init->rewards);
        _multipleHeroes = init->multiPull;
    }
    _summonTimeline = Copy(*_stageTemplate->Root())->Get<HeroSummonTimelineInterface>();
    _summonTimeline->Host()->SetActive(false);
    _summonTimeline->heroWanted.Add<&SummonResultsScreen::OnShowHeroEvent>(this);
    return LoadSummonData();
}

Task<> SummonResultsScreen::LoadSummonData()
{
    co_await _summonTimeline->SetupTome("summoning_tome", GetResourceGroup());
    for (const auto& result : _summonResults)
    {
        co_await LoadToGroup<Template>(ToLower(result.data->AssetName.Str()), GetResourceGroup());
        auto* cell = Copy(*_cellTemplate->Root(), _summonedHeroesContainer.Get())->Get<SummonedHeroResultCell>();
        cell->InitWithHeroData(
            result.data, static_cast<int>(_summonedHeroCells.size()),
            SummonedHeroResultCell::HeroSelected::To<&SummonResultsScreen::OnPostHeroSelected>(this));
        _summonedHeroCells.emplace_back(cell);
    }
    if (!IsAtEnd()) co_await SetupHero();
}

Task<> SummonResultsScreen::SetupHero()
{
    const data::HeroDataT& hero = *_summonResults[_showIndex].data;
    return _summonTimeline->SetupHero(hero.AssetName, hero.NatStar, GetResourceGroup());
}

Task<> SummonResultsScreen::OnBeginScreen(Any)
{
    _collectButton->SetLocalizedString(_multipleHeroes ? "label_next" : "label_collect");
    _skipFeatureUnlocked = FeatureUnlocks::IsFeatureUnlocked(data::SystemId::SummonSkip);
    _skipButton->Host()->SetActive(false);
    _darkenScreenOverlay->SetActive(false);
    HideHero();
    OnEnabled();
    _summonTimeline->InitTimeline();
    return DoneTask();
}

void SummonResultsScreen::ScreenDidAppear(bool isFirstAppearance)
{
    if (isFirstAppearance) _summonTimeline->StartTimeline(_summonResults);
}

void SummonResultsScreen::OnEnabled()
{
    if (_summonTimeline) _summonTimeline->GoOn();
}

void SummonResultsScreen::OnDisabled()
{
    if (_summonTimeline) _summonTimeline->Rest();
}

void SummonResultsScreen::OnDestroyed()
{
    if (_summonTimeline) Destroy(_summonTimeline->Host());
}

// --- one hero after the other

void SummonResultsScreen::HideHero()
{
    _summonTimeline->HideHero();
    _heroInfoDisplay->Host()->SetActive(false);
    _newHeroContainer->SetActive(false);
    _collectButton->Host()->SetActive(false);
}

Task<> SummonResultsScreen::StartNextHeroReveal()
{
    const auto turn = _reveals.Next();
    if (!_multipleHeroes) _skipButton->Host()->SetActive(false);
    if (IsAtEnd()) co_return ShowMultiSummonResults();
    _disableCollectButton = true;
    const HeroRewardResultData& result = _summonResults[_showIndex];
    auto* info = _heroInfoDisplay.Get();
    info->InitWithHeroData(result.tempInstance, true);
    _summonTimeline->ShowHero();
    co_await Delay(_summonInfoDelay);
    if (!turn.IsLatest()) co_return;
    _heroInfoDisplay->Host()->SetActive(true);
    _newHeroContainer->SetActive(!result.isDupe);
    _collectButton->Host()->SetActive(true);
    info->PlayHeroInfoReveal().Forget();
    _disableCollectButton = false;
    _showIndex = _showingPostHeroPreview ? _summonResults.size() : _showIndex + 1;
    if (_skipWasPressed) SkipDuplicates();
}

Task<> SummonResultsScreen::NextHeroRequestProcess()
{
    _reveals.Next(); // cancels the reveal in progress
    HideHero();
    if (IsAtEnd())
    {
        _summonTimeline->OnNextHeroEvent(true, nullptr);
        co_return ShowMultiSummonResults();
    }
    _showingMultiPullResults = false;
    _darkenScreenOverlay->SetActive(false);
    _skipButton->Host()->SetActive(!_showingPostHeroPreview && _skipFeatureUnlocked && !_skipWasPressed &&
                                   IsSkippable());
    co_await SetupHero();
    _summonTimeline->OnNextHeroEvent(false, &_summonResults[_showIndex]);
}

void SummonResultsScreen::ShowMultiSummonResults()
{
    if (!_multipleHeroes || std::exchange(_showingMultiPullResults, true)) return;
    _showingPostHeroPreview = false;
    HideHero();
    _skipButton->Host()->SetActive(false);
    _darkenScreenOverlay->SetActive(true);
    _collectButton->Host()->SetActive(true);
    _collectButton->SetLocalizedString("label_collect");
    for (std::size_t i = 0; i < _summonedHeroCells.size(); i++)
        if (const bool isDupe = _summonResults[i].isDupe; _skipWasPressed)
            _summonedHeroCells[i]->SetToFinalHeroState(isDupe);
        else
            _summonedHeroCells[i]->ShowHero(!isDupe);
    _disableCollectButton = false;
}

// --- skipping

bool SummonResultsScreen::IsSkippable() const
{
    return !IsAtEnd() && _summonResults[_showIndex].isDupe &&
           _summonResults[_showIndex].data->NatStar < _skipHeroStarThreshold;
}

void SummonResultsScreen::SkipDuplicates()
{
    while (IsSkippable()) _showIndex++;
}

Task<> SummonResultsScreen::OnSkipButton()
{
    const bool wasReached = _summonTimeline->TriggerSkipEvent();
    if (!_multipleHeroes) _skipButton->Host()->SetActive(false);
    if (!_multipleHeroes || !wasReached) return DoneTask();
    SkipDuplicates();
    _skipWasPressed = true;
    return NextHeroRequestProcess();
}

// --- buttons

void SummonResultsScreen::OnBookTap()
{
    _bookButton->Host()->SetActive(false);
    _skipButton->Host()->SetActive(_skipFeatureUnlocked);
    _summonTimeline->OnBookSelected();
}

Task<> SummonResultsScreen::OnNextCollectButton()
{
    if (std::exchange(_disableCollectButton, true)) return DoneTask();
    return !_multipleHeroes || _showingMultiPullResults ? OnBackButton() : NextHeroRequestProcess();
}

void SummonResultsScreen::OnPostHeroSelected(int index)
{
    _showingPostHeroPreview = true;
    _showIndex = static_cast<std::size_t>(index);
    NextHeroRequestProcess().Forget();
}

// From a single hero, goes back to the overview of all.
Task<> SummonResultsScreen::OnBackButton()
{
    if (!_showingPostHeroPreview) return The<ScreenDirector>().PopScreen();
    _showIndex = _summonResults.size();
    return NextHeroRequestProcess();
}
} // namespace collectibles
