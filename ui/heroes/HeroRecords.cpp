#include "ui/heroes/HeroRecords.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/currencies_loot_generated.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/heroprogress_generated.h"
#include "KeltoGameDataTypes/schema/herostats_generated.h"
#include "KeltoRules/HeroUtility.h"
#include "ZorvikCore/Logger.h"
#include "battle/hud/HeroInfoViewModel.h"
#include "services/campaigns/Level.h"
#include "services/equipment/EquipmentService.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroVarService.h"
#include "services/heroes/SkillDefinitionService.h"
#include "services/heroes/TargetingService.h"
#include "services/rewards/Parsing.h"
#include "services/wallet/Currency.h"
#include "services/wallet/WalletService.h"
#include "toolkit/LocalizationService.h"
#include <algorithm>

using battle::SkillSlots;

namespace heroes
{
Color GetRarityColor(int natStar)
{
    const auto quality = static_cast<data::LootQuality>(natStar - 1);
    return Level::GetColorSetColor("hero_rarity_tags", ToText(quality));
}

HeroTraits GetTraits(const HeroInstance& hero)
{
    HeroTraits traits;
    if (hero.Randomization.TraitIds.empty()) return traits;
    const auto snapshot = Hero::ConvertHeroInstanceToSnapshot(hero);
    for (const std::string& id : hero.Randomization.TraitIds)
    {
        const auto* row = Row<SO_TraitsData>(id);
        if (!row || traits.size() == sim::TRAIT_REQUIRED_ASCENSION.size()) continue;
        auto trait = std::make_shared<HeroTraitModel>();
        trait->Id = id;
        trait->Name = row->NameStringId.Str();
        const std::string description = Translate(row->DescStringId.Str());
        trait->Description = Hero::GenerateVarString(snapshot, description, -1, -1, id);
        trait->IconAddress = row->IconAddress.Str();
        trait->RequiredAscension = sim::TRAIT_REQUIRED_ASCENSION[traits.size()];
        trait->IsUnlocked = hero.Ascension >= trait->RequiredAscension;
        traits.push_back(std::move(trait));
    }
    return traits;
}

std::shared_ptr<const HeroPersonalityModel> GetPersonality(const HeroInstance& hero)
{
    const std::string& id = hero.Randomization.PersonalityId;
    if (id.empty()) return nullptr;
    auto personality = std::make_shared<HeroPersonalityModel>();
    personality->Id = id;
    const auto* row = Row<SO_HeroPersonalitiesData>(id);
    if (!row)
    {
        Logger::Error("Personality data not found", Owner::Default, {{"personalityId", id}});
        return personality;
    }
    personality->Title = row->TitleStringId.Str();
    personality->PersonalityTypeText = row->PersonalityTypeStringId.Str();
    personality->EffectedStats = row->StatTypes;
    personality->StatModifiers = row->StatValues;
    personality->Background = row->BackgroundImage.Str();
    personality->HeroId = hero.HeroId;
    return personality;
}

// --- skills

CostRecords DescribeCosts(const CurrencyPairs& cost)
{
    CostRecords costs;
    const auto& wallet = The<WalletService>();
    for (const CurrencyPair& pair : cost)
    {
        auto chip = std::make_shared<CostModel>();
        chip->Id = pair.id;
        if (const auto* currency = Currency::GetData(pair.id))
        {
            chip->Icon = currency->Icon.Str();
            chip->Name = Currency::GetName(*currency, pair.quantity);
        }
        chip->QuantityNeeded = pair.quantity;
        chip->QuantityOwned = wallet.GetCurrency(pair.id);
        costs.push_back(std::move(chip));
    }
    return costs;
}

static SkillSlots SlotOf(const data::HeroStatsSkillRankDataT& rank)
{
    return rank.Mechanic == "Talent 1"   ? SkillSlots::Talent1
           : rank.Mechanic == "Talent 2" ? SkillSlots::Talent2
                                         : SkillSlots::Ability;
}

static std::string AddressOfSkill(const data::HeroStatsSkillRankDataT& rank)
{
    if (rank.Mechanic.Str().empty()) return "";
    const SkillSlots slot = SlotOf(rank);
    return slot == SkillSlots::Talent1   ? rank.Talent1Def
           : slot == SkillSlots::Talent2 ? rank.Talent2Def
                                         : rank.AbilityDef;
}

static void AddRequirements(HeroSkillModel& model, const HeroInstance& hero)
{
    const auto* row = Row<SO_HeroData>(hero.HeroId);
    const auto* steps = row ? Row<SO_HeroSkillRankData>(std::to_string(row->NatStar)) : nullptr;
    if (!steps) return;
    auto step = std::ranges::find(*steps, model.Rank, &data::HeroSkillRankDataT::SkillRankLevel);
    if (step == steps->end()) return;
    model.EvolutionLevel = step->MinEvolutionLevel;
    model.AscensionLevel = step->MinAscensionLevel;
    model.Cost = DescribeCosts(Parsing::ParseRankUpSkillRequirements(hero.HeroId, *step));
    for (; step != steps->end() && step->MinAscensionLevel == model.AscensionLevel; ++step)
        model.MaxRankAtAscensionLevel = step->SkillRankLevel;
}

enum class DescribedBy
{
    Skill,
    Rank // describes what the rank improves
};

static HeroSkillRecord MakeSkill(const data::HeroStatsSkillRankDataT& rank, const HeroInstance& hero, DescribedBy by)
{
    const auto& library = The<SkillDefinitionService>();
    const std::string address = AddressOfSkill(rank);
    const sim::SkillData* skill = !address.empty() ? library.GetSkillData(address) : nullptr;
    if (!skill) return nullptr;
    const auto snapshot = Hero::ConvertHeroInstanceToSnapshot(hero);
    const auto translate = [](const Text& key) { return Translate(key); };
    const auto& variables = The<HeroVarService>();
    const auto textOf = [&](const std::string& id) { return translate(variables.ResolveTextId(id, snapshot)); };
    auto model = std::make_shared<HeroSkillModel>();
    model->Name = textOf(skill->NameId);
    const bool isOfRank = by == DescribedBy::Rank;
    // The numbers in a skill's text also grow with the ranks of the hero's other skills.
    const int numbers = isOfRank ? rank.SkillRank : std::max(rank.SkillRank, hero.Skill);
    model->Description = Hero::GenerateVarString(
        snapshot, isOfRank ? translate(rank.Description) : textOf(skill->DescId), numbers, hero.Ascension);
    model->ShortDescription = translate(rank.ShortDescription);
    model->BannerLabel = translate(rank.BannerLabel);
    model->Icon = skill->Icon;
    model->Slot = SlotOf(rank);
    model->Rank = rank.SkillRank;
    model->IsUnlocked = hero.Skill >= rank.SkillRank;
    if (const auto* action = model->Slot == SkillSlots::Ability ? library.GetActionData(address) : nullptr)
    {
        using enum battle::AbilityRegenType;
        const auto regen = battle::HeroAbilityInfo::GetRegType(model->Slot, action->ManaConfig);
        model->AbilityType = translate(action->IsAutocast ? "label_auto_ability" : "label_manual_ability");
        model->RegenType = translate(regen == Offensive   ? "label_offensive_regen"
                                     : regen == Defensive ? "label_defensive_regen"
                                                          : "label_passive_regen");
    }
    else
        model->AbilityType = translate("label_passive_ability");
    AddRequirements(*model, hero);
    // No hero starts with a talent: the first rank that names one unlocks it.
    const auto* ranks = Row<SO_HeroStatsSkillRankData>(hero.HeroId);
    const auto first = std::ranges::find(*ranks, address, &AddressOfSkill);
    model->IsNewTalent = model->Slot != SkillSlots::Ability && first != ranks->begin() && &*first == &rank;
    return model;
}

HeroSkillRecord GetSkillForSlot(const HeroInstance& hero, SkillSlots slot)
{
    const auto* ranks = Row<SO_HeroStatsSkillRankData>(hero.HeroId);
    const data::HeroStatsSkillRankDataT* found = nullptr;
    if (ranks)
        for (const auto& rank : *ranks)
            if (!rank.Mechanic.Str().empty() && SlotOf(rank) == slot && (!found || rank.SkillRank <= hero.Skill))
                found = &rank;
    return found ? MakeSkill(*found, hero, DescribedBy::Skill) : nullptr;
}

HeroSkillRecords GetAllSkillRanks(const HeroInstance& hero)
{
    HeroSkillRecords skills;
    if (const auto* ranks = Row<SO_HeroStatsSkillRankData>(hero.HeroId))
        for (const auto& rank : *ranks)
            if (auto skill = MakeSkill(rank, hero, DescribedBy::Rank)) skills.push_back(std::move(skill));
    return skills;
}

HeroSkillRecord GetNextRankSkill(const HeroInstance& hero)
{
    const auto* ranks = Row<SO_HeroStatsSkillRankData>(hero.HeroId);
    if (!ranks) return nullptr;
    const auto next = std::ranges::find(*ranks, hero.Skill + 1, &data::HeroStatsSkillRankDataT::SkillRank);
    return next == ranks->end() ? nullptr : MakeSkill(*next, hero, DescribedBy::Rank);
}

// --- all about one hero

// Returns the cells that a hero attacks. Empty without an ability, since such heroes don't fight.
static std::vector<Int2> GetAttackRange(const HeroInstance& hero, const data::HeroDataT& row)
{
    const auto snapshot = Hero::ConvertHeroInstanceToSnapshot(hero);
    const auto* rank = sim::HeroStatsUtility::GetHeroStatsSkillRankData(snapshot, The<GameDataService>());
    const auto& skills = The<SkillDefinitionService>();
    const sim::ActionData* attack = skills.GetActionData(row.AutoAttack.Str());
    if (!attack || !rank || !skills.GetActionData(rank->AbilityDef.Str())) return {};
    const sim::GridRange* range = The<TargetingService>().TryGetRange(attack->TargetingGrid, &snapshot);
    return range ? range->GetCoordinates() : std::vector<Int2>();
}

HeroModelRecord MakeHeroModel(const HeroRecord& hero)
{
    const auto* row = hero ? Row<SO_HeroData>(hero->HeroId) : nullptr;
    if (!row) return nullptr;
    auto model = std::make_shared<HeroModel>();
    model->HeroId = row->Id.Str();
    model->HeroUniqueId = hero->HeroUniqueId;
    model->FamilyId = row->FamilyId.Str();
    model->Name = Hero::GetName(row);
    model->Description = Hero::GetTraitDescription(row);
    model->RoleName = Hero::GetRoleString(row->Role);
    model->SubroleName = Hero::GetSubRoleString(row->SubRole);
    model->RoleIconKey = Hero::GetRoleIcon(row->Role);
    model->Ascension = hero->Ascension;
    model->Evolution = hero->Evolution;
    model->Level = hero->Level;
    model->MaxLevel = Hero::GetLevelCap(row, hero->Evolution);
    model->SkillRank = hero->Skill;
    model->StartingStarCount = row->NatStar;
    model->Blocks = static_cast<int>(Hero::GetStat(*hero, data::StatTypes::Block));
    model->CPCost = Hero::GetAdjustedCost(*hero);
    model->PowerPips = row->PowerPips;
    model->DefensePips = row->DefensePips;
    model->Score = Hero::GetHeroScore(hero->HeroUniqueId);
    model->AttackRange = GetAttackRange(*hero, *row);
    model->Element = row->Element;
    model->Role = row->Role;
    model->Traits = GetTraits(*hero);
    for (const SkillSlots slot : {SkillSlots::Ability, SkillSlots::Talent1, SkillSlots::Talent2})
        model->Skills.push_back(GetSkillForSlot(*hero, slot));
    model->SkillRanks = GetAllSkillRanks(*hero);
    model->NextUpgradableSkill = GetNextRankSkill(*hero);
    model->Equipment = The<EquipmentService>().GetEquipment(hero->EquipmentIds);
    model->Data = row;
    model->Instance = hero;
    return model;
}
} // namespace heroes
