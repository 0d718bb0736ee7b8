#include "ui/heroes/HeroLevelUp.h"
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "KeltoNetworking/game/heroes_generated.h"
#include "engine/ui/Controls.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroService.h"
#include "services/wallet/WalletService.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/ZorvikButton.h"
#include <algorithm>
#include <cmath>

using data::StatTypes;

namespace heroes
{
REFLECT(HeroLevelUpViewModel, HeroPage, Prop(LevelText), Prop(MinLevelValue), Prop(MaxLevelValue), Prop(ButtonText),
        Prop(MaxLevelGuidance), Prop(IsMaxLevel), Read(Stats), Read(LevelUpCost), Field(_levelSlider),
        Field(_decreaseLevelButton), Field(_increaseLevelButton), Field(_levelUp), Field(_levelEffect), Field(_stats),
        Method(OnMinus), Method(OnPlus), Method(OnLevelUp))

void HeroLevelUpViewModel::OnCreated()
{
    HeroPage::OnCreated();
    _levelSlider->changed.Add<&HeroLevelUpViewModel::OnSlider>(this);
}

void HeroLevelUpViewModel::OnEnabled()
{
    HeroPage::OnEnabled();
    HearWhileEnabled<HeroSwappedEvent, &HeroLevelUpViewModel::StopEffects>();
}

void HeroLevelUpViewModel::OnDisabled()
{
    HeroPage::OnDisabled();
    StopEffects();
}

void HeroLevelUpViewModel::StopEffects()
{
    StopRoutine(_flashing);
    _levelEffect->SetActive(false);
}

bool HeroLevelUpViewModel::HasDot(const HeroInstance& hero) const
{
    return Hero::CanLevelUp(hero);
}

void HeroLevelUpViewModel::ShowHero(const HeroModel& hero)
{
    const bool isAnother = !_hero || _hero->HeroUniqueId != hero.HeroUniqueId;
    const bool startsAnew = isAnother || _hero->Level != hero.Level;
    _hero = View()->Hero();
    const auto& wallet = The<WalletService>();
    const auto canPay = [&](int level) { return wallet.HasCurrencies(Hero::GetCostToLevelUp(*hero.Instance, level)); };
    _affordable = 0;
    while (hero.Level + _affordable < hero.MaxLevel && canPay(hero.Level + _affordable + 1)) _affordable++;

    SetIsMaxLevel(hero.Level >= hero.MaxLevel);
    const bool canEvolve = hero.Evolution < Hero::GetMaxEvolution(hero.StartingStarCount);
    SetMaxLevelGuidance(!IsMaxLevel() ? ""
                        : canEvolve   ? Translate("hero_evolve_to_level_label",
                                                  Constants().GetEvolutionInlineSpriteId(hero.Evolution + 1))
                                      : Translate("hero_max_level_label"));
    SetMinLevelValue(std::to_string(hero.Level + 1));
    SetMaxLevelValue(std::to_string(hero.Level + std::max(1, _affordable)));
    _levelSlider->SetMinimum(_affordable > 1 ? 1.f : 0.f);
    _levelSlider->SetMaximum(static_cast<float>(std::max(1, _affordable)));
    SetTimesToLevelUp(startsAnew ? 1 : _timesToLevelUp);
}

// Returns a stat as it is and at another level, without gear and skills. Bonuses from levels are shown separately.
static StatRecord PreviewStat(const HeroInstance& hero, StatTypes stat, int level)
{
    using enum sim::StatSourceFlag;
    const auto get = [&](int at, sim::StatSourceFlag sources) {
        return Hero::GetStat(hero, stat, {.Level = at, .Sources = sources});
    };
    const float now = get(hero.Level, ScaledBase | Personality | Upgrade);
    const float bonusNow = get(hero.Level, Personality | Upgrade);
    const float then = get(level, ScaledBase | Personality) + bonusNow;
    const float bonus = std::floor(get(level, Personality | Upgrade) - bonusNow);
    HeroStatModel model{.StatType = stat, .CurrentValue = now, .FutureValue = then + bonus};
    if (bonus > 0)
        model.FutureValueString = Translate("format_stat_upgrade_bonus", Hero::GenerateStatDataString(stat, then),
                                            Hero::GenerateStatDataString(stat, bonus));
    return std::make_shared<const HeroStatModel>(std::move(model));
}

void HeroLevelUpViewModel::SetTimesToLevelUp(int times)
{
    if (!_hero) return;
    const int least = IsMaxLevel() ? 0 : 1;
    _timesToLevelUp = std::clamp(times, least, std::max(_affordable, least));
    const int next = _hero->Level + _timesToLevelUp;
    SetLevelText(IsMaxLevel() ? Translate("hero_level_label", next)
                              : Translate("hero_level_to_label", _hero->Level, next));
    StatRecords stats;
    for (const StatTypes stat : {StatTypes::MaxHealth, StatTypes::Armor, StatTypes::AttackDamage})
        stats.push_back(PreviewStat(*_hero->Instance, stat, next));
    Stats()->Assign(std::move(stats));
    LevelUpCost()->Assign(IsMaxLevel() ? CostRecords() : DescribeCosts(Hero::GetCostToLevelUp(*_hero->Instance, next)));
    SetButtonText(Translate("btn_level_up_by", std::max(1, _timesToLevelUp)));
    _levelSlider->SetValueSilently(_affordable ? static_cast<float>(_timesToLevelUp) : 0.f);
    _levelSlider->SetInteractable(_affordable > 1);
    _decreaseLevelButton->SetInteractable(_timesToLevelUp > 1);
    _increaseLevelButton->SetInteractable(_timesToLevelUp < _affordable);
    _levelUp->SetInteractable(_timesToLevelUp > 0 && _timesToLevelUp <= _affordable);
}

Task<> HeroLevelUpViewModel::OnLevelUp()
{
    auto before = RememberNumbers(*_stats);
    if (!co_await View()->Improve(HasSucceeded(The<HeroService>().LevelUpHero(_hero->HeroUniqueId, _timesToLevelUp),
                                               "RankUp failed", _hero->HeroId)))
        co_return;
    HeroLeveledUpEvent::Fire();
    PlayEffect(_levelEffect).Forget();
    _flashing = StartRoutine(FlashChanges(_stats, std::move(before)));
}
} // namespace heroes
