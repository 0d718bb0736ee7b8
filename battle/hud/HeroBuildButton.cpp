#include "battle/hud/HeroBuildButton.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Words.h"
#include "battle/above/Contingencies.h"
#include "battle/client/GameEvents.h"
#include "battle/hud/DistributedStateSwitcher.h"
#include "battle/hud/RunningBattle.h"
#include "battle/visuals/EntityPickingService.h"
#include "engine/motion/Animator.h"
#include "engine/ui/Rectangles.h"
#include "services/above/ITutorials.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroLook.h"
#include "toolkit/ZorvikInput.h"
#include <algorithm>

namespace battle
{
using namespace GameEvents;
using namespace TutorialEvents;

REFLECT(HeroBuildButton, ViewModel, Prop(Portrait), Prop(RoleIcon), Prop(ElementIcon), Prop(PlacementIcon),
        Prop(CostText), Prop(IsLocked), Prop(IsCoolingDown), Prop(CooldownShare), Prop(CooldownText), Method(OnClick),
        Field(_animator), Field(_deploymentCostTagger), Field(_looks))

void HeroBuildButton::InitializeButton(HeroGameplayView& hero, DraggedOff draggedOff, RequestFocus requestFocus)
{
    _hero = &hero;
    _draggedOff = std::move(draggedOff);
    _requestFocus = std::move(requestFocus);

    const HeroState& state = hero.State();
    if (const data::HeroDataT* row = state.HeroData)
    {
        SetPortrait(heroes::InEvolvedLook(row->IconAddress, *row, state.Progress.Evo));
        SetRoleIcon(Hero::GetRoleIcon(row->Role));
        SetElementIcon(Hero::GetAttributeIcon(row->Element));
        SetPlacementIcon(Hero::GetPlacementIcon(row->Placement));
    }
    const std::string& heroId = state.Progress.Id.Str();
    if (auto* tagger = Host()->Get<Tagger>()) tagger->SetAdditionalTagInfo(heroId);
    _deploymentCostTagger->SetAdditionalTagInfo(heroId);

    ClientLevelRestartEvent::RegisterListener<&HeroBuildButton::OnLevelRestarted>(this);
    ClientHeroDeployCooldownChanged::RegisterListener<&HeroBuildButton::OnCooldownChanged>(this);
    ClientHeroDeployStateChanged::RegisterListener<&HeroBuildButton::OnDeployStateChanged>(this);
    ClientPlayerDeployPointsChanged::RegisterListener<&HeroBuildButton::OnDeployPointsChanged>(this);
    RestrictDeploymentRequest::RegisterListener<&HeroBuildButton::OnRestrictDeployment>(this);
    OnEntitySelectionChange::RegisterListener<&HeroBuildButton::OnSelectionChanged>(this);
    UpdateButton();
}

void HeroBuildButton::SetCpCostText(int cost)
{
    SetCostText(Format("<size=80%><sprite name=cp></size>{0}", cost));
}

// --- the current state

bool HeroBuildButton::IsAllowed() const
{
    const std::string& id = _hero->State().Progress.Id.Str();
    return _restrictedHeroIds.empty() || std::ranges::any_of(_restrictedHeroIds, [&](const std::string& allowed) {
               return ToLower(allowed) == ToLower(id);
           });
}

void HeroBuildButton::UpdateButton()
{
    const HeroGameplayView* hero = _hero.Get();
    const auto* battle = ServicesManager::Get<SimViewService>(); // null while the battle is being destroyed
    const PlayerView* player = hero && battle ? battle->GetLocalPlayerView() : nullptr;
    if (!player) return;
    const HeroState& state = hero->State();

    SetCpCostText(state.Cost);
    const bool isReady = hero->DeployCooldownReady();
    SetIsCoolingDown(!isReady);
    if (!isReady)
    {
        SetCooldownShare(std::clamp(state.RemainingDeployCDPercent, 0.0f, 1.0f));
        SetCooldownText(std::to_string(static_cast<int>(state.DeployCooldownSecondsRemaining)));
    }
    SetIsLocked(!IsAllowed());

    _isInteractable = isReady && player->DeploymentCurrency() >= state.Cost && !player->IsDeployCapped() && !IsLocked();
    _looks->SwitchState(_isInteractable ? "Enabled" : "Disabled");
    _isStale = false;
}

void HeroBuildButton::OnLateFrame()
{
    if (_isStale || IsCoolingDown()) UpdateButton();
}

void HeroBuildButton::SetVisibility(bool isVisible)
{
    Host()->SetActive(isVisible);
    if (isVisible) UpdateButton();
}

void HeroBuildButton::SetSelect(bool isSelected)
{
    if (std::exchange(_isSelected, isSelected) == isSelected) return;
    _animator->ResetTrigger(isSelected ? "selectOut" : "selectIn");
    _animator->SetTrigger(isSelected ? "selectIn" : "selectOut");
}

// --- taps and drags

void HeroBuildButton::OnClick()
{
    if (Battle::View().GetGameSimView().GetSimState() == sim::SimControllerState::GameOver) return;
    _requestFocus(_hero.Get());
}

void HeroBuildButton::OnPointerExit(engine::PointerEvent& event)
{
    // This event also comes when the finger is lifted, which isn't a drag.
    HeroGameplayView* hero = _hero.Get();
    const auto touch = ZorvikInput::TryGetTouchId(event.position - event.movement);
    if (!hero || !touch || engine::ContainsScreenPoint(*Host(), event.position)) return;
    if (event.pressPosition != _pressPosition) return; // a drag from another button crosses this one
    const PlayerView* player = Battle::LocalPlayer();
    if (!player) return;

    const auto* tutorials = ServicesManager::Get<ITutorials>();
    if (tutorials && tutorials->IsAnyContingencyRunning())
        return Logger::Info("Hero Build Blocked by Contingency", Owner::Default, {}, ReportingMethod::LocalOnly);

    if (_blockedByHeroInfo) return OnClick();
    if (_isInteractable) return _draggedOff(*hero, *touch);
    if (Battle::State() != GameState::PlacingHero) ExplainRefusal(*hero, *player);
}

void HeroBuildButton::ExplainRefusal(const HeroGameplayView& hero, const PlayerView& player) const
{
    if (player.IsDeployCapped())
    {
        Contingency::ExceededHeroLimit::Fire();
        Battle::Tell(Tag::Level_SidebarBuild_Tooltip, "ui_tooltip_herodrag_maxvarnos");
    }
    if (hero.State().RemainingDeployCDPercent > 0) Contingency::HeroDragWhileOnCooldown::Fire(1);
    if (player.DeploymentCurrency() < hero.State().Cost)
    {
        Battle::Tell(Tag::Level_SidebarBuild_Tooltip, "ui_tooltip_herodrag_nocp");
        Contingency::HeroDragWithoutDeploymentPoints::Fire(1);
    }
}

// --- events

void HeroBuildButton::OnCooldownChanged(HeroGameplayView& hero)
{
    if (&hero == _hero.Get()) _isStale = true;
}

void HeroBuildButton::OnDeployStateChanged(HeroGameplayView& hero)
{
    if (Battle::IsLocalPlayers(hero)) _isStale = true; // the limit of heroes on the map may be reached now
}

void HeroBuildButton::OnDeployPointsChanged(PlayerView& player)
{
    if (player.IsLocalPlayer()) _isStale = true;
}

void HeroBuildButton::OnRestrictDeployment(const std::vector<std::string>& heroIds, bool)
{
    _restrictedHeroIds = heroIds;
    UpdateButton();
}

void HeroBuildButton::OnSelectionChanged(ISelectable* selected)
{
    const auto* other = dynamic_cast<const HeroGameplayView*>(selected);
    _blockedByHeroInfo = other && _hero && other != _hero.Get() && _hero->IsInPlay();
}
} // namespace battle
