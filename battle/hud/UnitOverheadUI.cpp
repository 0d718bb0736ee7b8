#include "battle/hud/UnitOverheadUI.h"
#include "KeltoGameDataTypes/schema/enemies_generated.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/hud/AbilityChargePanelUI.h"
#include "battle/hud/RunningBattle.h"
#include "battle/visuals/EnemyGameplayView.h"
#include "engine/ui/Controls.h"
#include "services/heroes/Hero.h"
#include "toolkit/ui/Easing.h"
#include "toolkit/ui/Shown.h"
#include "toolkit/ui/ZorvikText.h"

namespace battle
{
REFLECT(UnitOverheadUI, engine::Component, Field(_burndownDuration), Field(_manaFillImage), Field(_abilityReadyImage),
        Field(_statusEffectTimerImage), Field(_element), Field(_armored), Field(_elite), Field(_rim),
        Field(_burndownBackground), Field(_manaFillTarget), Field(_healthBurndown), Field(_healthFill),
        Field(_manaFill), Field(_abilityReadyVfx), Field(_abilityReadyVfxHollow), Field(_disableForAutoCast),
        Field(_chargePanel), Field(_boostLabel))

constexpr float leastHealthShown = 0.05f;
constexpr float defaultBurndownDelay = 0.15f; // seconds
constexpr int chargeSlot = 2;
constexpr Color white, black{0, 0, 0};

static void SetDrawn(const Ref<engine::Image>& image, bool isDrawn)
{
    if (image) image->SetEnabled(isDrawn);
}

// --- its unit

const UnitGameplayView* UnitOverheadUI::View() const
{
    const UnitGameplayView* view = _view.Get();
    return view && view->EntityHandle() == _hostHandle ? view : nullptr;
}

bool UnitOverheadUI::TryBind(sim::EntityHandle handle)
{
    auto* view = dynamic_cast<UnitGameplayView*>(Battle::Entity(handle));
    if (!view) return false;
    _view = view;
    _hostHandle = handle;
    if (!_size) _size = Host()->LocalRect().Size();
    const Vec3 scale = view->State().HpBarScale;
    Host()->SetSizeDelta({_size->x * scale.x, _size->y * scale.y});
    LoadElement(view->State().Element).Forget();

    auto* hero = dynamic_cast<HeroGameplayView*>(view);
    if (hero)
    {
        SetShown(_disableForAutoCast, !hero->State().HasAutoAbility);
        _chargePanel->Bind(*hero, chargeSlot);
    }
    const auto* enemy = dynamic_cast<const EnemyGameplayView*>(view);
    const data::EnemyDataT* row = enemy ? enemy->State().EnemyData : nullptr;
    SetDrawn(_armored, row && row->IsArmored);
    SetDrawn(_elite, row && row->EnemyTier != data::EnemyTier::Normal);
    UpdateVisibility();
    OnLateFrame();
    return true;
}

void UnitOverheadUI::Reset()
{
    Host()->SetActive(false);
    ShowAbilityReady(false);
    if (_chargePanel) _chargePanel->Deactivate();
    _rim->SetColor(black);
    _view = nullptr;
    _hostHandle = {};
    _healthDirty = _manaDirty = true;
    _sinceLastDamage = 0;
    _burndownDelay = defaultBurndownDelay;
    _burndownStart = 1;
    _healthFill->SetValueSilently(1);
    _healthBurndown->SetValueSilently(1);
}

Task<> UnitOverheadUI::LoadElement(data::ElementSystemTypes element)
{
    const auto turn = _elements.Next();
    auto icon = co_await Hero::LoadAttributeIcon(element);
    if (icon && turn.IsLatest()) _element->SetSprite(std::move(icon));
}

void UnitOverheadUI::UpdateVisibility()
{
    const UnitGameplayView* view = View();
    Host()->SetActive(view && view->ShouldShowHealthBar());
}

// --- its content

void UnitOverheadUI::OnLateFrame()
{
    const UnitGameplayView* view = View();
    if (!view) return;
    UpdateHealth(*view);
    if (const auto* hero = dynamic_cast<const HeroGameplayView*>(view)) UpdateHero(*hero);
}

void UnitOverheadUI::UpdateHealth(const UnitGameplayView& view)
{
    engine::Slider &health = *_healthFill, &burndown = *_healthBurndown;
    _sinceLastDamage += static_cast<float>(MainLoop::FrameTime());
    if (std::exchange(_healthDirty, false))
    {
        _burndownStart = health.Value();
        burndown.SetValueSilently(_burndownStart);
        const UnitState& state = view.State();
        const float share = state.MaxHp < 1 ? 0 : static_cast<float>(state.CurHp) / static_cast<float>(state.MaxHp);
        health.SetValueSilently(std::max(leastHealthShown, share));
        _sinceLastDamage = 0;
    }
    const float burning = _sinceLastDamage - _burndownDelay;
    const bool isRimLit = _rim->GetColor() != black;
    if (burning <= 0 || (burndown.Value() == health.Value() && !isRimLit)) return;
    const float share = std::min(1.0f, burning / _burndownDuration);
    burndown.SetValueSilently(Easing::Ease(Easing::Types::EaseOutCubic, _burndownStart, health.Value(), share));
    _rim->SetColor(Lerp(_rim->GetColor(), black, share));
}

void UnitOverheadUI::UpdateHero(const HeroGameplayView& hero)
{
    if (hero.ShouldDisplayTimer())
    {
        _manaFill->SetValueSilently(hero.State().TimerPercent);
        _manaFillTarget->SetSprite(_statusEffectTimerImage);
        ShowAbilityReady(false);
        _manaDirty = true; // so that mana is shown again afterwards
    }
    else if (std::exchange(_manaDirty, false))
        UpdateMana(hero);

    const int boost = Battle::Game().BoostsAvailableForGameMode() ? hero.GetBoostLevel() : 0;
    if (std::exchange(_shownBoost, boost) == boost) return;
    _boostLabel->SetText(boost > 0 ? Format("<sprite name=evolution_0{0}>", boost) : "");
}

void UnitOverheadUI::UpdateMana(const HeroGameplayView& hero)
{
    const HeroState& state = hero.State();
    _manaFill->SetValueSilently(state.IsCharged() ? 1 : state.ManaProgressPercent);
    const bool isReady = !state.HasAutoAbility && (_manaFill->Value() >= 1 || state.VisibleChargeCount >= 1);
    _manaFillTarget->SetSprite(isReady ? _abilityReadyImage : _manaFillImage);
    _isReady = isReady;
    ShowAbilityReady(isReady);
}

void UnitOverheadUI::ShowAbilityReady(bool isReady)
{
    const auto* hero = dynamic_cast<const HeroGameplayView*>(View());
    const bool isHollow = hero && hero->State().VisibleChargeCount < hero->State().MaxChargeCount;
    SetShown(_abilityReadyVfx, isReady && !isHollow);
    SetShown(_abilityReadyVfxHollow, isReady && isHollow);
}

// --- events

void UnitOverheadUI::OnHit(const HitVfxColorProfile& profile)
{
    _burndownDelay = profile.HPBarMemoryDuration;
    if (profile.FlashHPBarRim) _rim->SetColor(white);
    _burndownBackground->SetColor(profile.HPBarMemoryColor);
}

void UnitOverheadUI::OnActionInterrupted()
{
    if (_isReady) ShowAbilityReady(true);
}
} // namespace battle
