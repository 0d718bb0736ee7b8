#include "ui/heroes/HeroStats.h"
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/MainLoop.h"
#include "engine/motion/ClipPlayer.h"
#include "services/equipment/EquipmentService.h"
#include "services/heroes/Hero.h"
#include "toolkit/LocalizationService.h"
#include <cmath>

using data::StatTypes;
using sim::CompositeStatTypes;

namespace heroes
{
REFLECT(HeroStatViewModel, ViewModel, Prop(Icon), Prop(Label), Prop(CurrentValue), Prop(ChangeValue), Prop(FutureValue),
        Prop(IsUpgrading), Prop(IsDowngrading), Field(_valueChangedEffect))
REFLECT(StatViewModel, ViewModel, Prop(Title), Prop(Value))
REFLECT(HeroStatsViewModel, HeroPage, Read(Stats))

// --- records

StatRecord MakeStat(StatTypes type, float now, float then)
{
    return std::make_shared<const HeroStatModel>(
        HeroStatModel{.StatType = type, .CurrentValue = now, .FutureValue = then});
}

StatRecord MakeStat(const char* titleKey, const char* icon, int now, int then)
{
    return std::make_shared<const HeroStatModel>(HeroStatModel{.StatTitle = Translate(titleKey),
                                                               .Icon = icon,
                                                               .CurrentValue = static_cast<float>(now),
                                                               .FutureValue = static_cast<float>(then)});
}

StatRecord MakeCost(int now, int then)
{
    auto cost = std::make_shared<HeroStatModel>(*MakeStat("title_hero_stat_cost", "deployment-point", now, then));
    cost->LessIsBetter = true;
    return cost;
}

template <class Stat>
static StatRecord Compare(const HeroInstance& hero, StatTypes label, Stat stat,
                          const std::vector<sim::EquipmentInfo>& now, const std::vector<sim::EquipmentInfo>& then)
{
    return MakeStat(label, Hero::GetStat(hero, stat, {.Equipment = &now}),
                    Hero::GetStat(hero, stat, {.Equipment = &then}));
}

StatRecord CompareGear(const HeroInstance& hero, StatTypes label, CompositeStatTypes stat,
                       const std::vector<sim::EquipmentInfo>& now, const std::vector<sim::EquipmentInfo>& then)
{
    return Compare(hero, label, stat, now, then);
}

StatRecord CompareGear(const HeroInstance& hero, StatTypes stat, const std::vector<sim::EquipmentInfo>& now,
                       const std::vector<sim::EquipmentInfo>& then)
{
    return Compare(hero, stat, stat, now, then);
}

// --- lines

static std::string IconOf(StatTypes stat)
{
    switch (stat)
    {
    case StatTypes::MaxHealth:
    case StatTypes::PercentMaxHealthIncrease: return "icon-health";
    case StatTypes::Armor:
    case StatTypes::PercentArmorIncrease: return "icon-slot_chest";
    case StatTypes::AttackDamage:
    case StatTypes::PercentAttackDamageIncrease: return "icon-slot_weapon";
    case StatTypes::PercentAttackSpeedIncrease: return "icon-stat_speed";
    case StatTypes::CritChance: return "icon-skills";
    case StatTypes::CritDamageMult: return "icon-stat_critical";
    case StatTypes::PercentArmorPierce: return "icon-stat_pierce";
    case StatTypes::ManaRegenMult: return "icon-stat_mana";
    case StatTypes::PercentEvasion: return "icon-stat_evasion";
    case StatTypes::Block: return "icon-stat_block";
    case StatTypes::PercentOutgoingHealingIncrease: return "atlas-roles[healer]";
    default: return "icon-level_up";
    }
}

static std::string LabelOf(const HeroStatModel& stat)
{
    return stat.StatType == StatTypes::None ? stat.StatTitle
                                            : Translate(Constants().GetCoreStatLabelStringId(stat.StatType));
}

static std::string TextOf(const HeroStatModel& stat, float value)
{
    return stat.StatType == StatTypes::None ? Format("{0}", value) : Hero::GenerateStatDataString(stat.StatType, value);
}

static bool IsSame(float a, float b)
{
    return std::abs(a - b) <= 1e-6f * std::max(std::abs(a), std::abs(b));
}

static std::string MarkedByChange(const HeroStatModel& stat, const std::string& text)
{
    const bool isMore = stat.FutureValue > stat.CurrentValue;
    const char* arrow = stat.LessIsBetter ? "arrow_stats" : isMore ? "arrow_stat_up" : "arrow_stat_down";
    return Format("<sprite name={0}> <style={1}>{2}</style>", arrow, isMore == stat.LessIsBetter ? "red" : "green",
                  text);
}

void HeroStatViewModel::SetModel(const Any& model)
{
    ViewModel::SetModel(model);
    const auto* record = model.Get<StatRecord>();
    if (!record || !*record) return;
    const HeroStatModel& stat = **record;
    const auto text = [&](const std::string& given, float value) {
        return given.empty() ? TextOf(stat, value) : given;
    };
    const std::string now = text(stat.CurrentValueString, stat.CurrentValue);
    const std::string then = text(stat.FutureValueString, stat.FutureValue);
    SetIcon(stat.Icon.empty() ? IconOf(stat.StatType) : stat.Icon);
    SetLabel(LabelOf(stat));
    SetChangeValue(TextOf(stat, stat.FutureValue - stat.CurrentValue));
    SetCurrentValue(now);
    SetFutureValue(now == then ? "" : MarkedByChange(stat, then));
    SetIsUpgrading(stat.CurrentValue < stat.FutureValue);
    SetIsDowngrading(stat.CurrentValue > stat.FutureValue);
}

void HeroStatViewModel::PlayVFX()
{
    if (!IsActiveAndEnabled()) return;
    PlayEffect(_valueChangedEffect).Forget();
    for (auto* player : Host()->GetInChildren<engine::ClipPlayer>())
        if (!player->Clips().empty()) player->Play(player->Clips().front());
}

std::vector<std::string> RememberNumbers(const engine::SceneObject& lines)
{
    std::vector<std::string> numbers;
    for (const auto* line : lines.GetInChildren<HeroStatViewModel>()) numbers.push_back(line->CurrentValue());
    return numbers;
}

Task<> FlashChanges(Ref<engine::SceneObject> lines, std::vector<std::string> before)
{
    co_await NextFrame(); // until the lines have the new numbers
    for (std::size_t i = 0; lines && i < before.size(); i++)
    {
        const auto now = lines->GetInChildren<HeroStatViewModel>();
        if (i >= now.size() || now[i]->CurrentValue() == before[i]) continue;
        now[i]->PlayVFX();
        co_await Delay(0.25);
    }
}

void StatViewModel::SetModel(const Any& model)
{
    ViewModel::SetModel(model);
    const auto* record = model.Get<StatRecord>();
    if (!record || !*record) return;
    const HeroStatModel& stat = **record;
    const auto format = [](const char* key, const auto& value) { return Translate(key, value); };
    if (stat.IsLocked)
    {
        SetTitle(format("label_equipment_lock", LabelOf(stat)));
        SetValue(format("label_equipment_locked_level", stat.UnlockLevel));
        return;
    }
    const std::string now = TextOf(stat, stat.CurrentValue);
    SetTitle(LabelOf(stat));
    SetValue(IsSame(stat.CurrentValue, stat.FutureValue)
                 ? now
                 : now + " " + MarkedByChange(stat, TextOf(stat, stat.FutureValue)));
}

// --- the page

void HeroStatsViewModel::ShowHero(const HeroModel& hero)
{
    const auto gear = EquipmentUtil::ToEquipmentInfoList(hero.Equipment);
    const std::vector<sim::EquipmentInfo> none;
    const HeroInstance& instance = *hero.Instance;
    const auto compare = [&](StatTypes label, auto... stat) {
        return std::make_shared<HeroStatModel>(*CompareGear(instance, label, stat..., none, gear));
    };

    const auto speed = compare(StatTypes::PercentAttackSpeedIncrease);
    speed->CurrentValue++; // 100% without any bonus
    speed->FutureValue++;
    const auto redeploy = compare(StatTypes::None, CompositeStatTypes::TotalDeployCooldown);
    redeploy->Icon = "icon-time";
    redeploy->StatTitle = Translate("title_hero_stat_redeploy");
    redeploy->LessIsBetter = true;
    Stats()->Assign({compare(StatTypes::MaxHealth, CompositeStatTypes::TotalHealth),
                     compare(StatTypes::AttackDamage, CompositeStatTypes::TotalAttackDamage), speed,
                     compare(StatTypes::Armor, CompositeStatTypes::TotalArmor),
                     compare(StatTypes::CritChance, CompositeStatTypes::TotalCritChance),
                     compare(StatTypes::CritDamageMult), compare(StatTypes::PercentArmorPierce),
                     compare(StatTypes::ManaRegenMult), redeploy, compare(StatTypes::PercentEvasion),
                     compare(StatTypes::Block)});
}
} // namespace heroes
