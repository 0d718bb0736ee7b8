#pragma once
// What quests may ask for. The builder of the game data refuses an objective that nobody counts, and the server can only
// count those listed here.
#include "KeltoGameDataTypes/schema/enums_generated.h"

// Whether anybody counts it. The comments say what a quest may name in ObjectiveParameters, so that only that counts.
constexpr bool IsCounted(data::QuestObjective objective)
{
    using enum data::QuestObjective;
    switch (objective)
    {
    case AccountLevel:
    case BountyComplete:
    case LinkAccount:
    case MultiplayerMatchFinished:
    case PlayerLogin: return true;

    case BountyStarComplete:         // the bounty's stars: "3"
    case CollectCalendarReward:      // a calendar
    case CurrencyAcquire:            // a currency
    case CurrencySpend:              // a currency
    case DefeatCategory:             // the category of a campaign: "Story"
    case DefeatLevel:                // a level
    case EarnCombatStars:            // a campaign
    case EquipmentAssignedToHero:    // a kind of gear
    case EquipmentLevel:             // a kind of gear
    case HeroAscend:                 // a hero
    case HeroEvolve:                 // a hero
    case HeroLevel:                  // a hero
    case HeroSkillUp:                // a hero
    case HeroSummon:                 // a hero
    case HeroSummonElement:          // an element: "Fire"
    case HeroSummonStar:             // the hero's natural stars: "5"
    case HeroSummonTome:             // a book
    case PlayCategory:               // the category of a campaign
    case PlayLevel:                  // a level
    case QuestGroupCollected:        // a group of quests
    case StorePurchase: return true; // an offer

    default: return objective >= DeployHero && objective <= DealHealingWithHeroRole; // the game does: BattleQuests.cpp
    }
}

struct CountedObjective
{
    data::QuestObjective id;

    consteval CountedObjective(data::QuestObjective objective) : id(objective)
    {
        if (!IsCounted(objective)) throw "It is missing in the list above.";
    }
};
