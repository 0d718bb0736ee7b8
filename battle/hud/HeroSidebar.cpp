#include "battle/hud/HeroSidebar.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Sort.h"
#include "ZorvikCore/Words.h"
#include "battle/above/Contingencies.h"
#include "battle/client/GameEvents.h"
#include "battle/client/TickManager.h"
#include "battle/hud/HeroContextMenu.h"
#include "battle/hud/RunningBattle.h"
#include "battle/visuals/EntityPickingService.h"
#include "engine/assets/Template.h"
#include "engine/ui/FlowLayout.h"
#include "services/GameDefs.h"
#include <algorithm>
#include <cmath>

namespace battle
{
using namespace GameEvents;
using namespace TutorialEvents;

REFLECT(HeroSidebar, engine::Component, Field(_buildButton), Field(_spacer), Field(_buildLayout),
        Field(_heroContextMenu))

// --- the row

void HeroSidebar::OnCreated()
{
    ClientHeroDeployStateChanged::RegisterListener<&HeroSidebar::OnHeroDeployStateChanged>(this);
    const PlayerView* player = Battle::LocalPlayer();
    if (player && !player->GetViewList().empty())
        InitWithHeroes(player->GetViewList());
    else
        ClientPlayerViewInitialized::RegisterListener<&HeroSidebar::OnPlayerViewInitialized>(this);
}

void HeroSidebar::OnPlayerViewInitialized(PlayerView& player)
{
    if (!player.IsLocalPlayer()) return;
    ClientPlayerViewInitialized::UnregisterListener<&HeroSidebar::OnPlayerViewInitialized>(this);
    InitWithHeroes(player.GetViewList());
}

void HeroSidebar::OnEnabled()
{
    HearWhileEnabled<GameStateChanged, &HeroSidebar::OnStateChanged>();
    HearWhileEnabled<OnEntitySelectionChange, &HeroSidebar::OnSelectionChanged>();
    HearWhileEnabled<OnGameTick, &HeroSidebar::OnTick>();
    HearWhileEnabled<ModifyHeroSidebar, &HeroSidebar::OnModifyHeroSidebar>();
    HearWhileEnabled<QueryHeroSelected, &HeroSidebar::OnQueryHeroSelected>();
    HearWhileEnabled<ClientLevelRestartEvent, &HeroSidebar::OnLevelRestarted>();
    HearWhileEnabled<ClientHeroCostChanged, &HeroSidebar::OnHeroCostChanged>();
}

static bool StandsHigh(const HeroGameplayView& hero)
{
    const auto placement = static_cast<int>(hero.State().PlacementType);
    return placement & static_cast<int>(data::EntityPlacementFlags::HIGH);
}

void HeroSidebar::InitWithHeroes(std::vector<HeroGameplayView*> heroes)
{
    _heroContextMenu->Init(*this);
    if (heroes.empty() || !_buildButton) return;
    engine::SceneObject* layout = _buildLayout.Get();
    const bool purelyByCost = SO_GameDefs::Current().SORT_HEROES_PURELY_BY_COST;

    bool isHighGroup = StandsHigh(*heroes.front());
    for (HeroGameplayView* hero : heroes)
    {
        if (!purelyByCost && _spacer && StandsHigh(*hero) != isHighGroup) engine::Copy(*_spacer->Root(), layout);
        isHighGroup = StandsHigh(*hero);

        auto* button = engine::Copy(*_buildButton->Root(), layout)->Get<HeroBuildButton>();
        if (!button) return Logger::Error("the template of build buttons has no HeroBuildButton", Owner::Default);
        _buttons.emplace_back(button);
        button->InitializeButton(*hero, HeroBuildButton::DraggedOff::To<&HeroSidebar::OnButtonDraggedOff>(this),
                                 HeroBuildButton::RequestFocus::To<&HeroSidebar::OnBuildButtonTapped>(this));
        button->SetVisibility(!hero->IsInPlay());
    }
    SortByCost();
}

void HeroSidebar::OnLateFrame()
{
    const Vec2 room = Host()->LocalRect().Size();
    const auto* flow = _buildLayout->Get<engine::FlowLayoutGroup>();
    if (!flow || _buttons.empty() || !_buttons[0] || room == std::exchange(_room, room)) return;
    const Vec2 gap = flow->Spacing(), cell = _buttons[0]->Host()->LocalRect().Size() + gap;
    const auto fits = [&](float scale) {
        const float wide = room.x / scale - flow->Padding().left - flow->Padding().right;
        const float inRow = std::max(1.0f, std::floor((wide + gap.x) / cell.x));
        return std::ceil(static_cast<float>(_buttons.size()) / inRow) * cell.y - gap.y <= room.y / scale;
    };
    float scale = 1;
    while (scale > 0.5f && !fits(scale)) scale -= 0.02f;
    _buildLayout->SetLocalScale({scale, scale, 1});
    _buildLayout->SetSizeDelta(room / scale);
}

HeroBuildButton* HeroSidebar::FindButton(const HeroGameplayView* hero) const
{
    for (const auto& button : _buttons)
        if (hero && button && button->GetBoundPlayerHero() == hero) return button.Get();
    return nullptr;
}

void HeroSidebar::SortByCost()
{
    if (!SO_GameDefs::Current().SORT_HEROES_PURELY_BY_COST) return;
    std::vector<HeroBuildButton*> byCost;
    for (const auto& button : _buttons)
        if (button && button->GetBoundPlayerHero()) byCost.push_back(button.Get());
    const auto place = [](HeroBuildButton* button) { // heroes of equal cost are in the same order in each team
        const auto& hero = button->GetBoundPlayerHero()->State();
        return std::pair(hero.Cost, hero.Progress.Id.Str());
    };
    StableSort(byCost, [&](HeroBuildButton* a, HeroBuildButton* b) { return place(a) < place(b); });
    for (std::size_t i = 0; i < byCost.size(); i++) byCost[i]->Host()->SetSiblingIndex(i);
}

LevelScreen::HeroCounts HeroSidebar::CountDeployableHeroes() const
{
    LevelScreen::HeroCounts counts;
    for (const auto& button : _buttons)
    {
        if (!button) continue;
        counts.all++;
        if (button->IsInteractable() && button->Host()->Active()) counts.deployable++;
    }
    return counts;
}

// --- the focus

void HeroSidebar::ChangeFocus(HeroGameplayView* hero)
{
    const bool isSame = hero == _focusedHero.Get();
    if (hero)
        Contingency::ExcessiveHeroFocus::Fire(!isSame || hero->State().AbilState == sim::HeroAbilState::Activateable);
    _focusedHero = hero;
    const GameState state = Battle::State();
    if (isSame || state == GameState::HeroRotationSelection || (state == GameState::WaitingForBattleEnd && hero))
        return;

    for (const auto& button : _buttons)
        if (button) button->SetSelect(hero && button->GetBoundPlayerHero() == hero);
    auto& picking = The<EntityPickingService>();
    if (hero)
        picking.TrySelect(hero);
    else
        picking.TryDeselect(nullptr);
}

void HeroSidebar::OnBuildButtonTapped(HeroGameplayView* hero)
{
    if (!Battle::Game().InGameplayState() || Battle::State() == GameState::PlacingHero || Battle::InActionCamState() ||
        (hero && !hero->CanBeSelected()))
        return;
    auto& picking = The<EntityPickingService>();
    if (!hero || hero == _focusedHero.Get())
    {
        ChangeFocus(nullptr);
        if (hero) picking.DeselectAny();
        return;
    }
    ISelectable* selected = picking.GetSelected();
    const auto* otherHero = dynamic_cast<const HeroGameplayView*>(selected);
    if (dynamic_cast<const GadgetView*>(selected) || (otherHero && otherHero != hero)) picking.DeselectAny();
    if (FindButton(hero)) ChangeFocus(hero);
}

void HeroSidebar::OnSelectionChanged(ISelectable* selected)
{
    auto* hero = dynamic_cast<HeroGameplayView*>(selected);
    ChangeFocus(hero && Battle::IsLocalPlayers(*hero) ? hero : nullptr);
}

void HeroSidebar::OnStateChanged(GameState old, GameState)
{
    if (old == GameState::HeroRotationSelection || old == GameState::WaitingForBattleEnd ||
        old == GameState::WaitingForBattleEndTutorial)
        ChangeFocus(nullptr);
}

// --- heroes come and go

void HeroSidebar::OnButtonDraggedOff(HeroGameplayView& hero, int touchId)
{
    const GameState state = Battle::State();
    if (!hero.CanBeSelected()) return; // on wide screens, the row stays while the battle plays itself
    if (state == GameState::Paused) return Battle::Tell(Tag::Level_SidebarBuild_Tooltip, "ui_tooltip_paused_uitap");
    if (Battle::InActionCamState() || (state != GameState::Normal && state != GameState::ExaminingEntity)) return;
    if (_focusedHero && _focusedHero.Get() != &hero) ChangeFocus(nullptr);
    Battle::Game().EnterPlacementMode(hero, touchId);
}

void HeroSidebar::OnHeroDeployStateChanged(HeroGameplayView& hero)
{
    HeroBuildButton* button = FindButton(&hero);
    if (!button) return;
    button->SetVisibility(!hero.IsInPlay());
    if (!hero.IsInPlay()) return;
    ChangeFocus(nullptr);
    The<EntityPickingService>().TryDeselect(&hero); // the player may have selected it while it was being placed
    OnHeroCostChanged(hero);
}

void HeroSidebar::OnHeroCostChanged(HeroGameplayView& hero)
{
    HeroBuildButton* button = FindButton(&hero);
    if (!button) return;
    button->SetCpCostText(hero.State().Cost);
    SortByCost();
}

void HeroSidebar::OnLevelRestarted(const frames::LevelRestartEventDataT&)
{
    for (const auto& button : _buttons)
        if (button) button->SetVisibility(true);
    SortByCost();
}

// --- for tutorials

void HeroSidebar::OnTick(float seconds)
{
    const auto ready = std::ranges::count_if(
        _buttons, [](const Ref<HeroBuildButton>& button) { return button && button->IsInteractable(); });
    if (ready > 0) Contingency::HeroCanBeDeployed::Fire(static_cast<float>(ready) * seconds);
}

static std::string InOneLine(const std::vector<std::string>& heroIds)
{
    std::string line;
    for (const std::string& id : heroIds) line += id + " ";
    return line + "\n";
}

void HeroSidebar::OnModifyHeroSidebar(const std::vector<std::string>& showOnly, bool somebodyMustAppear)
{
    std::string log = "hiddenPre:\t" + InOneLine(_hiddenButtonHeroIds);
    bool hasAppeared = false;
    for (const auto& button : _buttons)
    {
        const HeroGameplayView* hero = button ? button->GetBoundPlayerHero() : nullptr;
        if (!hero) continue;
        const std::string& id = hero->State().Progress.Id.Str();
        const bool isShown = showOnly.empty() || std::ranges::any_of(showOnly, [&](const std::string& shown) {
                                 return ToLower(shown) == ToLower(id);
                             });
        const bool wasHidden = std::erase(_hiddenButtonHeroIds, id) > 0;
        if (!isShown) _hiddenButtonHeroIds.push_back(id);
        log += "\t" + hero->State().Progress.HeroUniqueId.ToText().Str() + ":";
        if (!isShown || wasHidden)
        {
            button->SetVisibility(isShown && !hero->IsInPlay());
            log += Format(isShown ? " became visible (active:{0})" : " became invisible (active:{0})",
                          button->Host()->Active());
            hasAppeared |= isShown;
        }
        log += "\n";
    }
    log += "hiddenPost:\t" + InOneLine(_hiddenButtonHeroIds);
    if (somebodyMustAppear && !hasAppeared)
        Logger::Warning("ModifyHeroSidebar failed", Owner::Default, {{"Log", log}}, ReportingMethod::LocalOnly);
    else
        Logger::Info("ModifyHeroSidebar success", Owner::Default, {{"Log", log}}, ReportingMethod::LocalOnly);
}
} // namespace battle
