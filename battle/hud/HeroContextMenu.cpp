#include "battle/hud/HeroContextMenu.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoRules/SkillData.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/above/Contingencies.h"
#include "battle/client/GameEvents.h"
#include "battle/hud/AbilityChargePanelUI.h"
#include "battle/hud/DistributedStateSwitcher.h"
#include "battle/hud/HeroSidebar.h"
#include "battle/hud/RunningBattle.h"
#include "battle/visuals/EntityPickingService.h"
#include "engine/motion/ClipPlayer.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/Resources.h"
#include "toolkit/ui/Shown.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"
#include "widgets/FloatyText.h"

namespace battle
{
using namespace GameEvents;
using namespace TutorialEvents::Contingency;

REFLECT(HeroContextMenu, Taggable, Method(UseAbility), Field(_abilityIcon), Field(_boostButton), Field(_sellButton),
        Field(_boostTexts), Field(_sellRefundTexts), Field(_abilitySlider), Field(_manaText), Field(_cpIcon),
        Field(_manaIcon), Field(_sellRoot), Field(_autoAbilityMarker), Field(_shouldOffsetHeight),
        Field(_stunnedObjects), Field(_readyObjects), Field(_bufferedObjects), Field(_notReadyObjects),
        Field(_chargePanel), Field(_gamePausedStateSwitcher), Field(_readyColor), Field(_unreadyColor))

constexpr int chargeSlot = 2;
constexpr int noFurtherBoost = 999; // the price if there is no further boost

// Where messages appear when the menu closes: in the menu itself, they would vanish with it.
constexpr Tag afterClosing = Tag::Level_SidebarBuild_Tooltip;

static void SetTexts(const std::vector<Ref<ZorvikText>>& texts, const std::string& value, const Color& color)
{
    for (const auto& text : texts)
        if (text)
        {
            text->SetText(value);
            text->SetColor(color);
        }
}

// --- showing and hiding

void HeroContextMenu::OnCreated()
{
    Taggable::OnCreated();
    GameStateChanged::RegisterListener<&HeroContextMenu::OnStateChanged>(this);
    OnEntitySelectionChange::RegisterListener<&HeroContextMenu::OnSelectionChanged>(this);
    ClientUnitStunStatusChanged::RegisterListener<&HeroContextMenu::OnStunChanged>(this);
    ClientActionSlotChangedBindingEvent::RegisterListener<&HeroContextMenu::OnActionSlotChanged>(this);
    SetHiddenState();
}

void HeroContextMenu::OnDestroyed()
{
    if (_chargePanel) _chargePanel->Deactivate();
    Taggable::OnDestroyed();
}

template <auto M>
static ButtonAction Act(HeroContextMenu* menu)
{
    return ButtonAction(menu, [menu] {
        (menu->*M)();
        return DoneTask();
    });
}

void HeroContextMenu::Init(HeroSidebar& sidebar)
{
    if (Host()->Parent() == sidebar.Host()->Parent()) Host()->SetSiblingIndex(sidebar.Host()->SiblingIndex() + 1);
    _boostButton->SetNormalButtonAction(Act<&HeroContextMenu::OnBoostButton>(this));
    _boostButton->SetDisabledButtonAction(Act<&HeroContextMenu::OnBoostDisabledButton>(this));
    _boostButton->SetIsButtonDisabledDelegate(Delegate<bool()>::To<&HeroContextMenu::IsBoostDisabled>(this));
    _sellButton->SetNormalButtonAction(Act<&HeroContextMenu::SellHero>(this));
    _sellButton->SetDisabledButtonAction(ButtonAction(this, [] {
        Battle::Tell(Tag::Level_AbilityMenu_Sell_Tooltip, "ui_tooltip_paused_uitap");
        return DoneTask();
    }));
    _sellButton->SetIsButtonDisabledDelegate(&Battle::IsPaused);
}

void HeroContextMenu::OnSelectionChanged(ISelectable* selected)
{
    const bool isInteractive = Battle::Game().InGameplayState() && !IsBuilding(Battle::State());
    auto* hero = isInteractive ? dynamic_cast<HeroGameplayView*>(selected) : nullptr;
    auto* gadget = isInteractive ? dynamic_cast<GadgetView*>(selected) : nullptr;
    if (hero && hero->IsInPlay())
        SetupForHero(*hero);
    else if (gadget)
        SetupForGadget(*gadget);
    else
    {
        SetHiddenState();
        if (hero) Battle::Game().ExamineEntity(); // still waiting in the row: no actions are possible
        return;
    }
    Show();
}

void HeroContextMenu::SetupForHero(HeroGameplayView& hero)
{
    _selectedHero = &hero;
    _selectedGadget = nullptr;
    _abilityActivator->SetupForHero(hero);

    const bool isOwn = Battle::IsLocalPlayers(hero);
    _boostButton->Show(isOwn && Battle::Game().BoostsAvailableForGameMode());
    _sellButton->Show(isOwn);
    SetShown(_sellRoot, isOwn);
    SetShown(_stunnedObjects, hero.State().IsStunned);
    _chargePanel->Bind(hero, chargeSlot);
    UpdateAbilityData();
    UpdateSellValue();
    UpdateBoostValue();
}

void HeroContextMenu::SetupForGadget(GadgetView& gadget)
{
    _selectedHero = nullptr;
    _selectedGadget = &gadget;
    _abilityActivator->SetupForGadget(gadget);

    _boostButton->Show(false);
    _sellButton->Show(false);
    SetShown(_sellRoot, false);
    SetShown(_stunnedObjects, false);
    _chargePanel->Deactivate();
    UpdateAbilityData();
}

void HeroContextMenu::Show()
{
    _isShowing = true;
    OnStateChanged({}, Battle::State());
    OnLateFrame();
    UpdateAbilityButton();
    SetVisibility(true);
    Battle::Game().ExamineEntity();
}

void HeroContextMenu::SetHiddenState()
{
    _isShowing = false;
    _selectedHero = nullptr;
    _selectedGadget = nullptr;
    SetVisibility(false);
    _chargePanel->Deactivate();
    Battle::Game().StopEntitySelection();
}

void HeroContextMenu::SetVisibility(bool isVisible)
{
    if (Battle::State() == GameState::WaitingForBattleEnd && isVisible) return;
    auto* clips = Host()->Get<engine::ClipPlayer>();
    if (isVisible && clips) clips->Play("hero_context_default");
    // Hides messages that say why a button did nothing: they are about the previous unit.
    for (auto* refusal : Host()->GetInChildren<FloatyText>()) refusal->Hide();
    InternalSetEnableRequest(isVisible);
    Host()->GetOrAdd<engine::GroupFader>()->SetBlocksInput(true); // using an ability switches this off
}

void HeroContextMenu::OnLateFrame()
{
    const UnitGameplayView* hero = Hero();
    const IEntityView* unit = hero ? static_cast<const IEntityView*>(hero) : Gadget();
    if (!unit) return;
    const float lift = hero && _shouldOffsetHeight ? hero->GetOverheadUIOffset() / 4 : 0;
    constexpr float sideButtons = 230;
    Battle::PlaceOver(*Host(), unit->GetPosition() + Vec3{0, lift, 0}, sideButtons);
}

void HeroContextMenu::OnStateChanged(GameState, GameState now)
{
    if (!IsShowing()) return;
    _sellButton->Refresh();
    _boostButton->Refresh();
    const bool isOthers = Hero() && !Battle::IsLocalPlayers(*Hero());
    _gamePausedStateSwitcher->SwitchState(now == GameState::Paused || isOthers ? "Disabled" : "Enabled");
    _abilButtonState.reset(); // the icon has another colour now
}

void HeroContextMenu::OnFrame()
{
    if (!ServicesManager::Has<GameController>()) return;              // the screen outlives the battle
    if (IsShowing() && !Hero() && !Gadget()) return SetHiddenState(); // the unit has left the battle
    UpdateAbilityButton();
    if (!IsShowing() || _priceTicker.ProgressTimeAndGetTicks(static_cast<float>(MainLoop::FrameTime())) == 0) return;
    UpdateSellValue();
    UpdateBoostValue();
}

// --- the ability

void HeroContextMenu::UseAbility()
{
    if (!IsShowing() || (Hero() && !Battle::IsLocalPlayers(*Hero()))) return;
    if (const char* reason = ReasonAgainstAbility())
        return Battle::Tell(Tag::Level_AbilityMenu_Ability_Tooltip, reason);
    if (_abilityActivator->IsBusy()) return;
    if (_abilityActivator->InCancelableState()) Battle::Tell(afterClosing, "ui_tooltip_ability_unqueued");
    _abilityActivator->TryExecuteOrCancelIfQueued(Delegate<void()>::To<&HeroContextMenu::OnAbilityUsed>(this),
                                                  Delegate<void()>::To<&HeroContextMenu::OnAbilityComplete>(this));
}

const char* HeroContextMenu::ReasonAgainstAbility() const
{
    if (Battle::IsPaused()) return "ui_tooltip_paused_uitap";
    if (!Hero()) return nullptr;
    const HeroState& state = Hero()->State();
    if (state.HasAutoAbility) return "ui_tooltip_autoability_tapped";
    return state.LacksMana() ? "ui_tooltip_ability_nomana" : nullptr;
}

void HeroContextMenu::OnAbilityUsed()
{
    if (auto* clips = Host()->Get<engine::ClipPlayer>()) clips->Play("hero_context_abil");
    // While the buttons fade out, they mustn't react: the player could sell the hero with an invisible button.
    if (auto* buttons = Host()->Get<engine::GroupFader>()) buttons->SetBlocksInput(false);
}

void HeroContextMenu::OnAbilityComplete()
{
    The<EntityPickingService>().DeselectAny();
    SetHiddenState();
}

void HeroContextMenu::UpdateAbilityData()
{
    const sim::ActionData* ability = Hero() ? Hero()->State().AbilData : Gadget() ? Gadget()->ActionData() : nullptr;
    ShowAbilityIcon(ability ? ability->Icon : "").Forget();
}

Task<> HeroContextMenu::ShowAbilityIcon(std::string address)
{
    const auto turn = _icons.Next();
    if (address.empty()) co_return;
    auto sprite = co_await LoadForWidget<engine::Sprite>(Host(), std::move(address), "main_combat");
    if (turn.IsLatest()) _abilityIcon->SetSprite(std::move(sprite));
}

void HeroContextMenu::ShowCharge(float share, std::string text, const Color& color)
{
    _abilitySlider->SetValueSilently(share);
    _manaText->SetText(std::move(text));
    _manaText->SetColor(color);
}

void HeroContextMenu::UpdateAbilityButton()
{
    if (!IsShowing()) return;
    const bool isCancelable = _abilityActivator->InCancelableState();
    SetShown(_cpIcon, Gadget() && !isCancelable);
    SetShown(_manaIcon, Hero() && !isCancelable);
    SetShown(_manaText, !isCancelable);

    constexpr Color white, red{1, 0.42f, 0.35f};
    if (const HeroGameplayView* hero = Hero())
    {
        const HeroState& state = hero->State();
        ShowCharge(state.MaxMp > 0 ? static_cast<float>(state.CurMp) / static_cast<float>(state.MaxMp) : 1,
                   Format("{0}/{1}", state.CurMp, state.MaxMp), white);
    }
    else if (const GadgetView* gadget = Gadget())
    {
        const bool isAffordable = Battle::LocalPlayer()->DeploymentCurrency() >= gadget->CpCost();
        ShowCharge(1 - gadget->ActionCooldownProgressPercent(), std::to_string(gadget->CpCost()),
                   isAffordable ? white : red);
    }

    const auto now = isCancelable                           ? AbilityButtonState::Cancelable
                     : _abilityActivator->ReadyForExecute() ? AbilityButtonState::Ready
                                                            : AbilityButtonState::NotReady;
    if (_abilButtonState == now) return;
    _abilButtonState = now;
    const bool isAuto = Hero() && Hero()->State().HasAutoAbility;
    const bool isManual = Hero() && !isAuto;
    SetShown(_autoAbilityMarker, isAuto);
    SetShown(_readyObjects, isManual && now == AbilityButtonState::Ready);
    SetShown(_bufferedObjects, isManual && now == AbilityButtonState::Cancelable);
    SetShown(_notReadyObjects, now == AbilityButtonState::NotReady);
    _abilityIcon->SetColor(now == AbilityButtonState::NotReady ? _unreadyColor : _readyColor);
}

// --- selling and boosting

void HeroContextMenu::SellHero()
{
    const HeroGameplayView* hero = Hero();
    if (!hero || !hero->IsInPlay()) return;
    if (HeroSell::HasListeners())
    {
        HeroSell::Fire(1); // a tutorial replaces the sale
        return;
    }
    if (auto* commands = Battle::Commands()) commands->SellHero(hero->State().Progress.HeroUniqueId);
    The<EntityPickingService>().DeselectAny();
    SetHiddenState();
}

void HeroContextMenu::UpdateSellValue()
{
    const HeroGameplayView* hero = Hero();
    if (!hero || !hero->State().HeroData) return;
    const HeroState& state = hero->State();
    SetTexts(_sellRefundTexts, Translate("sell_hero", state.SellValue),
             state.HeroData->Sell < state.SellValue ? Color{0.62f, 1, 0.42f} : Color());
}

bool HeroContextMenu::IsBoostDisabled() const
{
    return Hero() && (Battle::IsPaused() || Hero()->GetBoostLevelMaxed() || !Hero()->CanBoost());
}

void HeroContextMenu::OnBoostButton()
{
    HeroGameplayView* hero = Hero();
    if (!hero) return;
    if (Battle::IsPaused() || !hero->CanAffordBoost()) return OnBoostDisabledButton();
    if (hero->TryBoost()) UpdateBoostValue();
}

void HeroContextMenu::OnBoostDisabledButton()
{
    const HeroGameplayView* hero = Hero();
    if (!hero) return;
    if (Battle::IsPaused())
        Battle::Tell(Tag::Level_AbilityMenu_Boost_Tooltip, "ui_tooltip_paused_uitap");
    else if (hero->GetBoostCost() < noFurtherBoost && !hero->CanAffordBoost())
        Battle::Tell(Tag::Level_AbilityMenu_Boost_Tooltip, "ui_tooltip_heroboost_nocp");
}

void HeroContextMenu::UpdateBoostValue()
{
    const HeroGameplayView* hero = Hero();
    if (!hero) return;
    SetTexts(_boostTexts,
             hero->GetBoostLevelMaxed() ? Translate("boost_hero_max") : Translate("boost_hero", hero->GetBoostCost()),
             Color());
    _boostButton->Refresh();
}

// --- events

void HeroContextMenu::OnStunChanged(UnitGameplayView& unit)
{
    if (&unit == Hero()) SetShown(_stunnedObjects, unit.State().IsStunned);
}

void HeroContextMenu::OnActionSlotChanged(const frames::ActionSlotChangedBindingEventDataT& data)
{
    if (!Hero() || data.AffectedSlot != frames::ActionSlotId::CoreAbility ||
        data.AffectedEntity != Hero()->EntityHandle())
        return;
    UpdateAbilityData();
    _abilButtonState.reset();
    UpdateAbilityButton();
}
} // namespace battle
