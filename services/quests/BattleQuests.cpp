// Counts what only the client can count for quests: what the player's heroes do in a battle.
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/enemies_generated.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "KeltoNetworking/game/quests_generated.h"
#include "KeltoRules/BattleLog.h"
#include "ZorvikCore/Reflect.h"
#include "ZorvikCore/StandardParser.h"
#include "ZorvikCore/Words.h"
#include "net/ServerCommunicator.h"
#include "services/campaigns/Level.h"
#include "services/heroes/Hero.h"
#include "services/quests/QuestService.h"
#include <algorithm>

using namespace data;

namespace
{
// The parameters of a quest, as its objective reads them.
struct Parameters
{
    const std::vector<Text>& list;

    std::size_t Count() const { return list.size(); }
    bool Has(const std::string& id) const { return std::ranges::find(list, Text(id)) != list.end(); }
    bool HasOrIsEmpty(const std::string& id) const { return list.empty() || Has(id); }

    template <class E>
    bool Names(E value) const
    {
        return std::ranges::any_of(list, [&](const Text& name) { return IsName(name, value); });
    }

    template <class E>
    bool NamesAt(std::size_t index, E value) const
    {
        return index < list.size() && IsName(list[index], value);
    }

    int Number(std::size_t index) const
    {
        int number = 0;
        StandardParser::ParseInt(list[index], number);
        return number;
    }

    bool HasFamily(const std::string& family, std::size_t from = 0) const
    {
        return std::any_of(list.begin() + static_cast<std::ptrdiff_t>(from), list.end(),
                           [&](const Text& other) { return Hero::AreFamiliesCompatible(family, other); });
    }

    template <class E>
    static bool IsName(const Text& name, E value)
    {
        return ToLower(name) == ToLower(ToText(value));
    }
};

BattleDeed::Kind KindOf(QuestObjective objective)
{
    using enum QuestObjective;
    if (objective <= DeployHeroEvo) return BattleDeed::Kind::DeployChanged;
    if (objective <= ActivateHeroAbilityElement) return BattleDeed::Kind::AbilityCast;
    if (objective <= ActivateHeroFamilyBoostTier) return BattleDeed::Kind::Boosted;
    if (objective <= DefeatCreepWithHeroEvo) return BattleDeed::Kind::EnemyDefeated;
    return objective <= DealDamageWithHeroRole ? BattleDeed::Kind::DamageDealt : BattleDeed::Kind::HealingDone;
}

bool Counts(const QuestDataT& quest, const BattleDeed& deed, const HeroDataT& hero, const EnemyDataT* enemy)
{
    using enum QuestObjective;
    if (quest.Objective < DeployHero || quest.Objective > DealHealingWithHeroRole ||
        KindOf(quest.Objective) != deed.kind)
        return false;
    const Parameters p{quest.ObjectiveParameters};
    const std::string& id = deed.heroId;
    const auto enemyIsOf = [&](std::size_t index) { return enemy && p.NamesAt(index, enemy->Element); };
    switch (quest.Objective)
    {
    case DeployHero: return deed.isInPlay && p.HasOrIsEmpty(id);
    case DeployHeroElement:
    case ActivateHeroAbilityElement: return p.Names(hero.Element);
    case DeployHeroRole:
    case DefeatCreepWithHeroRole:
    case DealDamageWithHeroRole:
    case DealHealingWithHeroRole: return p.Names(hero.Role);
    case DeployHeroEvo:
    case DefeatCreepWithHeroEvo: return p.Count() > 0 && deed.evolution >= p.Number(0) && (p.Count() == 1 || p.Has(id));
    case ActivateHeroAbility:
    case ActivateHeroBoost:
    case DefeatCreepWithHero: return p.HasOrIsEmpty(id);
    case ActivateHeroFamilyBoost: return p.Count() == 0 || p.HasFamily(hero.FamilyId);
    case ActivateHeroBoostTier: return p.Count() > 0 && p.Number(0) == deed.boostLevel && (p.Count() == 1 || p.Has(id));
    case ActivateHeroFamilyBoostTier:
        return p.Count() > 0 && p.Number(0) == deed.boostLevel && (p.Count() == 1 || p.HasFamily(hero.FamilyId, 1));
    case DefeatCreep: return enemy && p.HasOrIsEmpty(deed.enemyId);
    case DefeatCreepElement: return enemy && p.Names(enemy->Element);
    case DefeatCreepElementWithHero: return p.Count() > 1 && enemyIsOf(0) && p.Has(id);
    case DefeatCreepElementWithHeroElement: return enemyIsOf(0) && p.NamesAt(1, hero.Element);
    case DefeatCreepElementWithHeroEvo:
        return p.Count() > 1 && enemyIsOf(0) && deed.evolution >= p.Number(1) && (p.Count() == 2 || p.Has(id));
    case DealDamageWithHero:
    case DealHealingWithHero: return p.Has(id);
    default: return false;
    }
}
} // namespace

void QuestService::ResetBattleQuestTracking()
{
    _inBattleQuestUpdates.clear();
}

void QuestService::Count(const BattleDeed& deed)
{
    const auto* hero = Row<SO_HeroData>(deed.heroId);
    if (!hero) return;
    const auto* enemy = deed.enemyId.empty() ? nullptr : Row<SO_EnemyData>(deed.enemyId);
    for (const auto& [id, quest] : _activeQuests)
    {
        if (!Counts(*Quest::GetData(id), deed, *hero, enemy)) continue;
        const auto counted = std::ranges::find(_inBattleQuestUpdates, id, &QuestInstance::Id);
        if (counted == _inBattleQuestUpdates.end())
            _inBattleQuestUpdates.push_back({id, quest->Progress + deed.amount});
        else
            counted->Progress += deed.amount;
    }
}

bool QuestService::MeetsQuestObjectiveOption(QuestObjectiveOption option, LevelCategory category, bool autoplay)
{
    using enum QuestObjectiveOption;
    const auto has = [&](QuestObjectiveOption flag) { return (option & flag) != None; };
    if (option == None || (has(Autobattle) && autoplay)) return true;
    switch (category)
    {
    case LevelCategory::Pvp: return has(PvP);
    case LevelCategory::Story: return has(Story);
    case LevelCategory::Dungeon: return has(Dungeon);
    case LevelCategory::EquipmentDungeon: return has(EquipmentDungeon);
    case LevelCategory::Challenge01: return has(Challenge01);
    case LevelCategory::Challenge02: return has(Challenge02);
    case LevelCategory::Challenge03: return has(Challenge03);
    case LevelCategory::Challenge04: return has(Challenge04);
    case LevelCategory::Challenge05: return has(Challenge05);
    case LevelCategory::Challenge06: return has(Challenge06);
    case LevelCategory::Challenge07: return has(Challenge07);
    default: return false;
    }
}

void QuestService::SendBattleQuestsProgress(const sim::BattleLog& log)
{
    if (_inBattleQuestUpdates.empty()) return;
    const bool autoplay = log.startedAsAuto && !log.tookOverAuto;
    const auto category = Level::TryGetLevelCategory(log.levelId).value_or(LevelCategory::Special);
    std::vector<Text> ids;
    std::vector<int> progress;
    for (const QuestInstance& quest : std::exchange(_inBattleQuestUpdates, {}))
    {
        if (!MeetsQuestObjectiveOption(Quest::GetData(quest.Id)->ObjectiveOptions, category, autoplay)) continue;
        ids.emplace_back(quest.Id);
        progress.push_back(quest.Progress);
    }
    SendProgress(std::move(ids), std::move(progress)).Forget();
}

Task<> QuestService::SendProgress(std::vector<Text> ids, std::vector<int> progress)
{
    co_await The<net::ServerCommunicator>().ProgressQuests(ids, progress);
    co_await RefreshAllQuests();
}
