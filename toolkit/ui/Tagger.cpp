#include "toolkit/ui/Tagger.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/Words.h"
#include "engine/ui/Canvas.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ZorvikButton.h"
#include <algorithm>

// REFLECT_ENUM can't take so many names.
#define NAMED(name) {#name, static_cast<std::int64_t>(Tag::name)}
static const std::pair<const char*, std::int64_t> tagNames[] = {
    NAMED(None),
    NAMED(Level_Pause),
    NAMED(Level_Speed),
    NAMED(Level_Settings),
    NAMED(Level_HeroLimit),
    NAMED(Level_HeroInfo),
    NAMED(Level_DeploymentContainer),
    NAMED(Level_Sidebar),
    NAMED(Level_BaseHealth),
    NAMED(Level_EnemyCounter),
    NAMED(Level_SummonRotationUI_Cancel),
    NAMED(Level_AbilityMenu_Sell),
    NAMED(Level_AbilityMenu_Ability),
    NAMED(Level_HeroInfo_StatBlock),
    NAMED(Level_HeroInfo_Stats),
    NAMED(Level_HeroInfo_Element),
    NAMED(Level_HeroBuildButton),
    NAMED(Level_SummonRotationUI),
    NAMED(Level_AbilityMenu),
    NAMED(Level_HeroInfo_Sell),
    NAMED(Level_HeroBuildButton_DeploymentCost),
    NAMED(Level_WaveStartsIn),
    NAMED(Level_Header),
    NAMED(Level_Chat),
    NAMED(Level_AbilityMenu_Boost),
    NAMED(Level_TutorialHeroesLocked),
    NAMED(Level_SidebarBuild),
    NAMED(Level_EnemyInfo_Attacks),
    NAMED(Level_RuneInfo),
    NAMED(Level_DeploymentContainer_Tooltip),
    NAMED(Level_BaseHealth_Tooltip),
    NAMED(Level_EnemyCounter_Tooltip),
    NAMED(Level_SidebarBuild_Tooltip),
    NAMED(Level_Pvp_Round),
    NAMED(Level_Pvp_SendMore),
    NAMED(Level_AbilityMenu_Ability_Tooltip),
    NAMED(Level_AbilityMenu_Boost_Tooltip),
    NAMED(Level_AbilityMenu_Sell_Tooltip),
    NAMED(Level_Gameplay_Debug),
    NAMED(Main_LevelSelect),
    NAMED(Main_HeroViewer),
    NAMED(Main_Summon),
    NAMED(Main_Barracks),
    NAMED(Main_Debug),
    NAMED(Main_Home),
    NAMED(TeamSelect_StartButton),
    NAMED(TeamSelect_BackButton),
    NAMED(TeamSelect_TeamButton),
    NAMED(TeamSelect_AllHeroesButton),
    NAMED(TeamSelect_Currency),
    NAMED(TeamSelect_HeroSelected),
    NAMED(TeamSelect_Hero),
    NAMED(TeamSelect_QuickSelect),
    NAMED(TeamSelect_HeroEmpty),
    NAMED(HeroSelect_Hero),
    NAMED(HeroSelect_Cancel),
    NAMED(HeroSelect_Done),
    NAMED(HeroSelect_SelectedHero),
    NAMED(Victory_Home),
    NAMED(Victory_Retry),
    NAMED(Victory_Next),
    NAMED(Victory_Map),
    NAMED(Victory_HeroPreview_Back),
    NAMED(Victory_HeroPreview_Collect),
    NAMED(Victory_RetryAuto),
    NAMED(PvpGameOver_Home),
    NAMED(PvpGameOver_PvpHome),
    NAMED(PvpGameOver_NewMatch),
    NAMED(PvpGameOver_Retry),
    NAMED(PvpGameOver_Map),
    NAMED(Defeat_Home),
    NAMED(Defeat_Map),
    NAMED(Defeat_Retry),
    NAMED(LevelSelect_BackButton),
    NAMED(LevelSelect_Node),
    NAMED(LevelSelect_BattleButton),
    NAMED(LevelSelect_Currency),
    NAMED(LevelSelect_AutoBattle),
    NAMED(Home_BackButton),
    NAMED(Navigation_BackButton),
    NAMED(Home_Summon),
    NAMED(Home_BattleButton),
    NAMED(Home_HeroesButton),
    NAMED(Home_BarracksBuilding),
    NAMED(Home_Shop),
    NAMED(Home_Quests),
    NAMED(Home_Calendar),
    NAMED(Home_OnboardingQuests),
    NAMED(Home_BountyBoards),
    NAMED(Home_QuestChain),
    NAMED(Navigation_Options),
    NAMED(Navigation_Home),
    NAMED(Navigation_Battle),
    NAMED(Navigation_Heroes),
    NAMED(Navigation_Shop),
    NAMED(Navigation_Summon),
    NAMED(Navigation_Quests),
    NAMED(Navigation_QuickBattleButton),
    NAMED(Summon_BackButton),
    NAMED(Summon_One),
    NAMED(Summon_Ten),
    NAMED(Summon_Currency),
    NAMED(Summon_Tome),
    NAMED(SummonTen_Ten),
    NAMED(BattleMode_BackButton),
    NAMED(BattleMode_Campaign),
    NAMED(BattleMode_Dungeons),
    NAMED(BattleMode_Pvp),
    NAMED(BattleMode_QuickBattle),
    NAMED(BattleMode_EquipmentDungeons),
    NAMED(ChapterSelect_Node),
    NAMED(ChapterSelect_BackButton),
    NAMED(Barracks_BackButton),
    NAMED(Barracks_Hero),
    NAMED(Hero_BackButton),
    NAMED(Hero_LevelUpButton),
    NAMED(Hero_RankPreview),
    NAMED(Hero_RankUp),
    NAMED(LevelUp_BackButton),
    NAMED(LevelUp_LevelUpButton),
    NAMED(Shop_BackButton),
    NAMED(Shop_Offer),
    NAMED(Shop_Tab),
    NAMED(ShopOfferDetail_Claim),
    NAMED(Confirm_CancelButton),
    NAMED(Confirm_ConfirmButton),
    NAMED(Confirm_CloseButtton),
    NAMED(SummonResult_CloseButton),
    NAMED(SummonResult_Hero),
    NAMED(SummonResult_Skip),
    NAMED(SummonResult_Collect),
    NAMED(SummonResult_Tome),
    NAMED(HeroTabs_Info),
    NAMED(HeroTabs_Skills),
    NAMED(HeroTabs_LevelUp),
    NAMED(HeroTabs_Evolution),
    NAMED(HeroTabs_Ascension),
    NAMED(HeroTabs_Equipment),
    NAMED(Calendar_7Day),
    NAMED(Calendar_14Day),
    NAMED(Calendar_Reward),
    NAMED(Calendars),
    NAMED(Calendar_Claim),
    NAMED(Calendar_CloseButton),
    NAMED(Quest_CellButton),
    NAMED(Quest_Tab),
    NAMED(OnboardingQuest_Close),
    NAMED(OnboardingQuest_FinalReward),
    NAMED(Codex_BackButton),
    NAMED(Codex_Hero),
    NAMED(HeroSkillCost),
    NAMED(HeroCard_Select_Hero),
    NAMED(HeroCard_Select_SelectedHero),
    NAMED(PvpHome_Battle),
    NAMED(PvpHome_IntroductionBattle),
    NAMED(PvpHome_Shop),
    NAMED(PvpHome_Leaderboards),
    NAMED(PvpHome_Enemies),
    NAMED(PvpHome_Description),
    NAMED(PvpHome_Rollover),
    NAMED(PvpHome_Quests),
    NAMED(PvpHome_RankTrophies),
    NAMED(PvpHome_RankRewards),
    NAMED(BountyBoard_Listing),
    NAMED(BountyBoard_ListingDispatch),
    NAMED(BountyBoard_ListingCollect),
    NAMED(BountyBoard_Select_Reward),
    NAMED(BountyBoard_Select_Requirement),
    NAMED(BountyBoard_Select_Dispatch),
    NAMED(BountyBoard_Close),
};
#undef NAMED
static const reflection::EnumEntry tagEntry([] {
    EnumInfo info{TypeOf<Tag>(), {}};
    for (const auto& [name, value] : tagNames) info.values.emplace_back(name, value);
    return info;
}());

REFLECT(Tagger, engine::Component, Field(_tag, "Tag"), Field(_tagAdditional, "TagAdditional"),
        Field(_listensThroughDisable), Field(_optionalPivotOverride))
REFLECT(Taggable, Tagger, Field(_canvasGroupShouldBeEnabled))
REFLECT(TaggedButton, Tagger)

std::string TagRegistry::NameOf(Tag tag, const std::string& key)
{
    return key.empty() ? ToText(tag) : ToText(tag) + "." + key;
}

Tagger* TagRegistry::Find(Tag tag, const std::string& key) const
{
    const auto found = _taggers.find(NameOf(tag, key));
    return found == _taggers.end() ? nullptr : found->second.Get();
}

std::vector<Tagger*> TagRegistry::FindAll(const TagInfo& wanted) const
{
    std::vector<Tagger*> found;
    for (const auto& [name, tagger] : _taggers)
        if (tagger && tagger->Matches(wanted)) found.push_back(tagger.Get());
    return found;
}

void Tagger::Register(bool isListed)
{
    auto* registry = ServicesManager::Get<TagRegistry>();
    if (!registry || _tag == Tag::None) return;
    const std::string name = TagRegistry::NameOf(_tag, _tagAdditional);
    Ref<Tagger>& holder = registry->_taggers[name];
    const Tagger* old = holder.Get();
    if (isListed && old && old != this) StartRoutine(WarnIfShared(holder)).Forget();
    if (isListed)
        holder = this;
    else if (!old || old == this)
        registry->_taggers.erase(name);
    TagEnableStateChanged::Fire(*this, isListed);
}

// Waits first, since two cells or two screens may briefly have the same tag while one replaces the other.
Task<> Tagger::WarnIfShared(Ref<Tagger> old)
{
    co_await NextFrame();
    while (ServicesManager::Has<ScreenDirector>() && The<ScreenDirector>().IsLoadingScreenOrDialog())
        co_await The<ScreenDirector>().Changed();
    const bool isListed = old && (old->_listensThroughDisable || old->IsActiveAndEnabled());
    if (isListed && _tag != Tag::None && old->_tag == _tag && old->_tagAdditional == _tagAdditional)
        Logger::Warning(
            "A tag is being overridden", Owner::Default,
            {{"Tag", TagRegistry::NameOf(_tag, _tagAdditional)}, {"old", old->Host()->Name()}, {"new", Host()->Name()}},
            ReportingMethod::LocalOnly);
}

// When a cell gets another item, requests to hide the previous item no longer apply.
void Tagger::SetTagInfo(Tag tag, std::string key)
{
    if (tag == _tag && key == _tagAdditional) return;
    Register(false);
    _tag = tag;
    _tagAdditional = std::move(key);
    if (std::erase_if(_requests, [this](const auto& one) { return !Matches(one.second.first); }))
        RecalculateVisibility();
    if (_listensThroughDisable || IsActiveAndEnabled()) Register(true);
}

bool Tagger::Matches(const TagInfo& wanted) const
{
    return wanted.tag == _tag && (wanted.key.empty() || ToLower(wanted.key) == ToLower(_tagAdditional));
}

engine::SceneObject* Tagger::Pivot() const
{
    return _optionalPivotOverride ? _optionalPivotOverride.Get() : Host();
}

void Tagger::OnCreated()
{
    TagSetVisibility::RegisterListener<&Tagger::OnSetVisibilityRequest>(this);
    TagDisableRequest::RegisterListener<&Tagger::OnTagDisableRequest>(this);
    if (_listensThroughDisable) Register(true);
}

void Tagger::OnEnabled()
{
    Register(true);
}

void Tagger::OnDisabled()
{
    if (!_listensThroughDisable) Register(false);
}

void Tagger::OnDestroyed()
{
    Register(false);
}

void Tagger::OnSetVisibilityRequest(const TagInfo& wanted, bool isVisible)
{
    // Hidden elements can always be shown again, even on a screen that is covered by then.
    if (!Matches(wanted) || !(isVisible || _listensThroughDisable || IsActiveAndEnabled())) return;
    _tagEnabled = isVisible;
    RecalculateVisibility();
}

void Tagger::OnTagDisableRequest(const TagInfo& wanted, const Object* requester, TagRequest request)
{
    if (!Matches(wanted)) return;
    if (request == TagRequest::CancelRequest)
        _requests.erase(requester);
    else
        _requests[requester] = {wanted, request};
    RecalculateVisibility();
}

bool Tagger::ShouldBeEnabled() const
{
    return std::ranges::none_of(_requests,
                                [](const auto& one) { return one.second.second == TagRequest::NewDisableRequest; });
}

// An element that is hidden or asleep for another reason stays so after the requests are cancelled.
void Tagger::RecalculateVisibility()
{
    Host()->GetOrAdd<engine::GroupFader>()->SetHidden(!ShouldBeVisible());
    const bool isSwitchedOff = !ShouldBeEnabled();
    if (std::exchange(_isSwitchedOff, isSwitchedOff) != isSwitchedOff) Host()->SetActive(!isSwitchedOff);
}

void Taggable::OnCreated()
{
    RecalculateVisibility();
    Tagger::OnCreated();
}

void Taggable::InternalSetEnableRequest(bool isEnabled)
{
    _isWanted = isEnabled;
    RecalculateVisibility();
}

ZorvikButton* TaggedButton::Button() const
{
    if (auto* own = Host()->Get<ZorvikButton>()) return own;
    const auto pairs = Host()->GetInChildren<ZorvikUndeadImageButton>();
    if (!pairs.empty()) return pairs.front()->NormalButton();
    const auto faces = Host()->GetInChildren<ZorvikButton>();
    return faces.empty() ? nullptr : faces.front();
}

bool TaggedButton::CanBePressed() const
{
    const ZorvikButton* button = Button();
    return button && button->IsActiveAndEnabled() && button->Interactable();
}

void TaggedButton::Await(AwaitedPress& press)
{
    if (ZorvikButton* button = Button(); button && !button->IsAwaited()) button->Await(press);
}

Task<> TaggedButton::SimulatePress()
{
    return Button() ? Button()->SimulatePress() : DoneTask();
}

void TaggedButton::SetInteractable(bool interactable)
{
    if (Button()) Button()->SetInteractable(interactable);
}
