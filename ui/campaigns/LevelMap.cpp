#include "ui/campaigns/LevelMap.h"
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/runtime/LevelUtility.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Words.h"
#include "engine/assets/Template.h"
#include "engine/motion/Animator.h"
#include "engine/motion/TimelinePlayer.h"
#include "engine/ui/Image.h"
#include "services/account/AccountService.h"
#include "services/campaigns/Level.h"
#include "services/campaigns/WorldService.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroLook.h"
#include "services/rewards/LevelLoot.h"
#include "toolkit/ui/Resources.h"
#include "toolkit/ui/Shown.h"
#include "toolkit/ui/ZorvikText.h"
#include "ui/campaigns/TeamSelectScreen.h"
#include "widgets/Rewards.h"
#include "widgets/ScrollRectHelpers.h"
#include <algorithm>

using namespace engine;

namespace campaigns
{
REFLECT(CampaingMapNodesTimelineInterface, Component, Field(_director), Field(_gotoMarker),
        Field(_nodeMarkLoopbackAmount), Method(OnMapNodeLineEnd))
REFLECT(LevelMapNode, Component, Field(_isBossLevel), Field(_activeTheme), Field(_inactiveTheme), Field(_levelName),
        Field(_button), Method(OnClick), Field(_activeGlow), Field(_currentFrame), Field(_tutorialLabel),
        Field(_lockedLabel), Field(_levelItemNode), Field(_standardBanner), Field(_standardBannerLocked),
        Field(_tutorialBanner), Field(_tutorialBannerLocked), Field(_standardBossBanner),
        Field(_standardBossBannerLocked), Field(_tutorialBossBanner), Field(_tutorialBossBannerLocked),
        Field(_starBases), Field(_starImages), Field(_bossIcon), Field(_itemActiveFrame), Field(_itemLockedFrame),
        Field(_itemDisplayImage))
REFLECT(LevelsMapContainer, Component, Field(_levelNodePositions), Field(_scrollHelper), Field(_timelineInterface),
        Field(_overview))
REFLECT(MapHero, Component, Field(_place))
REFLECT(LevelSelectCell, Component, Field(_levelName), Field(_levelDescription), Method(OnClick))
REFLECT(LevelSelectPanel, Component, Method(Show), Method(Hide), Field(_cellTemplate), Field(_cellParent))

// --- the path of the player's hero

void CampaingMapNodesTimelineInterface::InitTimeline()
{
    _nodeMarkerTimes.clear();
    if (!_director) return;
    for (const auto* track : _director->Tracks<SignalTrack>())
        for (const Marker& marker : track->markers)
            if (marker.signal == _gotoMarker) _nodeMarkerTimes.push_back(marker.time);
}

int CampaingMapNodesTimelineInterface::Clamped(int node) const
{
    return std::clamp(node, 0, std::max(0, static_cast<int>(_nodeMarkerTimes.size()) - 1));
}

void CampaingMapNodesTimelineInterface::GoToNode(int startingNode, int endingNode, bool playTimeline)
{
    if (_nodeMarkerTimes.empty()) return;
    _startNode = _nodeIndex = Clamped(startingNode);
    _endingNode = Clamped(endingNode);
    SetDirectorTime(_nodeMarkerTimes[static_cast<std::size_t>(_startNode)], playTimeline);
}

void CampaingMapNodesTimelineInterface::PlayToNode(int endingNode, bool playTimeline)
{
    _endingNode = Clamped(endingNode);
    if (playTimeline && _director) _director->Play();
}

void CampaingMapNodesTimelineInterface::StartTimeline()
{
    if (!_nodeMarkerTimes.empty()) SetDirectorTime(_nodeMarkerTimes[static_cast<std::size_t>(_startNode)], true);
}

void CampaingMapNodesTimelineInterface::SetDirectorTime(double time, bool playAfterSettingTime)
{
    if (time < 0 || !_director) return;
    TimelinePlayer* director = _director.Get();
    director->Pause();
    director->SetTime(time);
    director->Play();
    if (!playAfterSettingTime) director->Pause();
}

void CampaingMapNodesTimelineInterface::OnMapNodeLineEnd()
{
    if (_nodeIndex < _endingNode || _nodeMarkerTimes.empty())
        _nodeIndex++;
    else
        SetDirectorTime(std::min(_director->Time() - _nodeMarkLoopbackAmount,
                                 _nodeMarkerTimes[static_cast<std::size_t>(_endingNode)]),
                        true);
}

// --- a level

void LevelMapNode::InitWithLevelData(const data::LevelDataT* level, Callback onLevelSelect, Callback onLockedSelect)
{
    _level = level;
    _onClickAction = std::move(onLevelSelect);
    _onLockedSelected = std::move(onLockedSelect);
    if (auto* tagger = _button->Host()->Get<Tagger>()) tagger->SetTagInfo(Tag::LevelSelect_Node, level->Id.Str());
    Logger::Info(level->Id.Str(), Owner::Default, {}, ReportingMethod::LocalOnly);
    RefreshView();
}

static std::optional<GameplayLevelData> GameplayOf(const data::LevelDataT* level)
{
    return level ? LevelUtility::GetGameplayLevelData(level->GameplayData, The<AbGameDataService>()) : std::nullopt;
}

bool LevelMapNode::IsLevelLocked() const
{
    return !_level || !GameplayOf(_level) || _level->Locked || !The<WorldService>().IsCampaignLevelAvailable(*_level);
}

void LevelMapNode::ActivateGlow(bool activate)
{
    SetShown(_activeGlow, activate);
}

void LevelMapNode::RefreshView()
{
    const auto& world = The<WorldService>();
    const bool isLocked = IsLevelLocked();
    const bool isCurrent =
        !isLocked && ::Level::GetLevelIndex(*_level) == world.GetCampaignProgress(_level->CampaignId);
    const auto gameplay = GameplayOf(_level);
    const bool isTutorial = gameplay && gameplay->IsTutorial() && !(world.IsLevelCompleted(_level->Id));
    SetShown(_lockedLabel, _level->Locked);
    SetShown(_tutorialLabel, isTutorial);
    SetShown(_currentFrame, isCurrent);
    ActivateGlow(isCurrent);
    _levelName->SetText(::Level::GetLevelNumber(*_level));
    _levelName->SetTheme(isLocked ? _inactiveTheme : _activeTheme);
    ShowBanner(isTutorial, isLocked);
    ShowItem(isLocked).Forget();
    ShowStars(isLocked).Forget();
}

void LevelMapNode::ShowBanner(bool isTutorial, bool isLocked)
{
    const Ref<SceneObject>* const banners[] = {
        &_standardBanner,     &_standardBannerLocked,     &_tutorialBanner,     &_tutorialBannerLocked,
        &_standardBossBanner, &_standardBossBannerLocked, &_tutorialBossBanner, &_tutorialBossBannerLocked};
    const int shown = 4 * _isBossLevel + 2 * isTutorial + isLocked;
    for (int i = 0; i < 8; i++) SetShown(*banners[i], i == shown);
}

static bool IsStandard(const LootReward& reward)
{
    static constexpr std::string_view currencies[] = {"soft_currency", "hard_currency", "xp_currency",
                                                      "account_xp_currency", "energy"};
    return reward.Type == LootReward::LootType::Currency &&
           std::ranges::find(currencies, reward.Id) != std::end(currencies);
}

// Shows the level's first reward that isn't standard, and its boss.
Task<> LevelMapNode::ShowItem(bool isLocked)
{
    const auto turn = _refreshes.Next();
    const LootRewards rewards = LevelLoot::GetAllRewardsFromLevel(*_level);
    const auto special = std::ranges::find_if_not(rewards, &IsStandard);
    const bool hasItem = special != rewards.end();
    SetShown(_levelItemNode, hasItem);
    SetShown(_itemActiveFrame, !isLocked);
    SetShown(_itemLockedFrame, isLocked);
    const auto item = hasItem ? RewardModel::FromLootReward(*special) : nullptr;
    const std::string bossAddress = _isBossLevel ? _level->BossIconOverride.Str() : "";
    const auto load = [this](const std::string& address) {
        return address.empty() ? DoneTask(Share<Sprite>()) : LoadForWidget<Sprite>(Host(), address, "ui_menus");
    };
    const auto itemLoad = load(item ? item->IconKey : ""), bossLoad = load(bossAddress);
    const Share<Sprite> itemPicture = co_await itemLoad, boss = co_await bossLoad;
    if (!turn.IsLatest()) co_return;
    if (itemPicture && _itemDisplayImage) _itemDisplayImage->SetSprite(itemPicture);
    if (boss && _bossIcon) _bossIcon->SetSprite(boss);
}

Task<> LevelMapNode::ShowStars(bool isLocked)
{
    SetShown(_starBases, !isLocked);
    const data::LevelDataT* level = _level;
    int stars = 0;
    if (!isLocked)
        if (const auto runs = co_await The<WorldService>().GetLevelRunInfo({level->Id.Str()}); !runs.empty())
            stars = runs.front().GetStars();
    if (level != _level) co_return;
    for (std::size_t i = 0; i < _starImages.size(); i++) SetShown(_starImages[i], static_cast<int>(i) < stars);
}

Task<> LevelMapNode::OnClick()
{
    return (IsLevelLocked() ? _onLockedSelected : _onClickAction)(*_level, *this);
}

// --- the map

void LevelsMapContainer::Init()
{
    constexpr float scrollBuffer = 1355;
    float first = 0, last = 0;
    bool isFirst = true;
    for (const auto& node : _levelNodePositions)
    {
        if (!node || !node->Host()->ActiveSelf()) continue;
        const float x = node->Host()->GetAnchoring().anchoredPosition.x;
        first = isFirst ? x : std::min(first, x);
        last = isFirst ? x : std::max(last, x);
        isFirst = false;
    }
    _scrollHelper->SetContentWidth(last - first + scrollBuffer);
    if (_timelineInterface) _timelineInterface->InitTimeline();
}

void LevelsMapContainer::ShowOverview()
{
    if (_overview) _scrollHelper->CenterItem(_overview.Get());
}

// --- the player's hero

void MapHero::OnStarted()
{
    Show().Forget();
}

Task<> MapHero::Show()
{
    std::string heroId;
    bool isFallback = false;
    if (!The<AccountService>().TryGetAccountAvatar(heroId, isFallback)) co_return;
    const auto* row = Hero::GetHeroData(heroId);
    if (!row || !_place) co_return;
    const auto model =
        co_await LoadForWidget<Template>(Host(), heroes::InOwnLook(ToLower(row->AssetName), *row), "ui_menus");
    if (!model || !_place) co_return;
    SceneObject* hero = Copy(*model->Root(), _place.Get());
    hero->SetLocalPosition({});
    _hero = hero->Get<Animator>();
}

void MapHero::OnFrame()
{
    const float x = Host()->Parent()->WorldMatrix().Inverse().Point(Host()->Position()).x;
    const float way = x - std::exchange(_lastX, x);
    if (!_hero) return;
    const bool isRunning = std::abs(way) > 0.05f;
    if (isRunning) _place->SetLocalScale(Vec3{way < 0 ? -1.0f : 1.0f, 1, 1} * std::abs(_place->LocalScale().y));
    if (std::exchange(_isRunning, isRunning) != isRunning) _hero->CrossFade(isRunning ? "run" : "barracks_idle", 0.1f);
}

// --- levels for tests

void LevelSelectPanel::InitWithLevelData(const std::vector<const data::LevelDataT*>& levels)
{
    for (const auto* level : levels)
        Copy(*_cellTemplate->Root(), _cellParent.Get())->Need<LevelSelectCell>().InitWithLevelData(*level);
}

void LevelSelectCell::InitWithLevelData(const data::LevelDataT& level)
{
    _level = &level;
    const bool isThere = GameplayOf(&level).has_value();
    _levelName->SetText(isThere ? ::Level::GetLevelNumber(level) + " " + ::Level::GetLevelTitle(level) : "");
    _levelDescription->SetText(isThere ? ::Level::GetLevelDescription(level) : "");
}

Task<> LevelSelectCell::OnClick()
{
    return GameplayOf(_level) ? TeamSelectScreen::Show(_level->Id.Str()) : DoneTask();
}
} // namespace campaigns
