#pragma once
// Named tuning values that don't belong to any table row:
//
//     if (team.size() < Constants().MaxHeroesOnATeam()) ...
//     const float cycle = Constants(gameData).GetPvpWaveCycleSeconds();       // the simulation has data of its own
//
// A missing value is logged, and reads as 0 or empty; one that isn't a number reads as 0.
#include "KeltoGameDataTypes/Enums.h"
#include "KeltoGameDataTypes/runtime/GameDataService.h"

class Constants
{
  public:
    Constants(); // uses the registered game data
    explicit Constants(const IGameDataProvider& gameData) : _gameData(&gameData) {}

    int GetIntItemValue(std::string_view id) const;
    float GetFloatItemValue(std::string_view id) const;
    // `context` identifies the caller in the log.
    bool TryGetConstantsItemValue(std::string_view key, std::string_view context, std::string& value) const;

    std::string GetGameDataVersion() const { return Text("GAME_DATA_VERSION"); }

    // Energy.
    float GetEnergyRegenTimeInHours() const { return GetFloatItemValue("energy_regen_time_in_hours"); }
    float GetPvpEnergyRegenTimeInHours() const { return GetFloatItemValue("pvp_energy_regen_time_in_hours"); }
    int PvPMaxEnergy() const { return GetIntItemValue("max_pvp_energy"); }
    float GetEquipEnergyRegenTimeInHours() const { return GetFloatItemValue("equip_energy_regen_time_in_hours"); }
    int MaxEquipEnergy() const { return GetIntItemValue("max_equip_energy"); }

    // Teams.
    int MaxHeroesOnATeam() const { return GetIntItemValue("max_heroes_on_a_team"); }
    int InitialPvPTeamSlot() const { return GetIntItemValue("initial_team_pvp_slot"); }
    int PvPTeamCount() const { return GetIntItemValue("pvp_team_count"); }
    int PvPTeamSize() const { return GetIntItemValue("pvp_team_size"); }

    // The hero score.
    float GetHeroScoreMultiplier() const { return GetFloatItemValue("hero_score_multiplier"); }
    float GetPotentialMaxHeroScore(int naturalStars) const; // -1 if there is no value
    float GetHeroScoreScalingWeight() const { return GetFloatItemValue("hero_score_scaling_weight"); }
    float GetHeroScoreAscensionWeight() const { return GetFloatItemValue("hero_score_ascension_weight"); }
    int GetHeroScoreMaxAscension() const { return GetIntItemValue("hero_score_max_ascension"); }
    float GetHeroScoreSkillRankWeight() const { return GetFloatItemValue("hero_score_skill_rank_weight"); }
    int GetHeroScoreMaxSkillRank() const { return GetIntItemValue("hero_score_max_skill_rank"); }
    float GetHeroScoreTraitWeight() const { return GetFloatItemValue("hero_score_trait_weight"); }
    float GetHeroScoreIndividualTraitValue(data::LootQuality rarity) const; // -1 if there is no value

    // The score of equipment.
    float GetEquipScorePotentialMaxScore() const { return GetFloatItemValue("equipment_score_potential_max_score"); }
    float GetEquipScorePotentialSetScore() const { return GetFloatItemValue("equipment_score_potential_set_score"); }
    float GetEquipScoreScalingWeight() const { return GetFloatItemValue("equipment_score_scaling_weight"); }
    float GetEquipScoreRarityWeight() const { return GetFloatItemValue("equipment_score_rarity_weight"); }
    float GetEquipScoreAcensionWeight() const { return GetFloatItemValue("equipment_score_ascension_weight"); }
    float GetEquipScoreMaxLevel() const { return GetFloatItemValue("equipment_score_max_level"); }
    float GetEquipScoreStarWeight() const { return GetFloatItemValue("equipment_score_star_weight"); }
    float GetEquipScoreMaxStarLevel() const { return GetFloatItemValue("equipment_score_max_star_level"); }
    float GetEquipScoreMaxRarity() const { return GetFloatItemValue("equipment_score_max_rarity"); }
    float GetEquipScoreMaxAscensionLevel() const { return GetFloatItemValue("equipment_score_max_ascension_level"); }

    // Texts, colors and images.
    std::vector<std::string> ElementalMaterialTiers() const { return List("elemental_mat_tiers"); }
    std::string ValidRequirementColor() const;
    std::string InvalidRequirementColor() const;
    std::string GetCoreStatLabelStringId(data::StatTypes stat) const;
    std::string StarSpriteId(bool inColor) const;
    std::string AscensionSpriteId() const;
    std::string GetEvolutionInlineSpriteId(int evolution) const;
    std::string GetPassiveTextId() const { return Text("passive_text_id"); }
    std::string GetLootTableDefaultImageId() const { return Text("lootTable_default_image"); }
    std::string GetLeaderboardTierIcon(int tier) const;

    // Battles.
    float GetHeroDeployReselectDelay() const { return GetFloatItemValue("hero_deploy_reselect_delay"); }
    std::vector<float> GetGameSpeeds() const; // empty if one of them isn't a number
    float GetPvpGameSpeed() const { return GetFloatItemValue("pvp_game_speed"); }
    float GetPvpWaveCycleSeconds() const { return GetFloatItemValue("pvp_wave_cycle_seconds"); }
    float GetPvpWaveCycleCompressionFactor() const { return GetFloatItemValue("pvp_wave_cycle_compression_factor"); }
    int GetPvpBoostLevelMax() const { return GetIntItemValue("pvp_boost_level_max"); }
    float GetPvpBoostCostPercent() const { return GetFloatItemValue("pvp_boost_cost_percent"); }
    std::vector<int> GetPvpBoostCostFlat() const;
    float GetPvpSendMoreCooldown() const { return GetFloatItemValue("pvp_send_more_cooldown"); }
    int GetPvpSendMoreMaxCharges() const { return GetIntItemValue("pvp_send_more_max_charges"); }
    float GetPvpRoundEndSendMoreDisable() const { return GetFloatItemValue("pvp_round_end_send_more_disable"); }
    std::vector<std::string> GetPvpIntroTutorials() const { return List("pvp_intro_tutorials"); }

  private:
    std::string Text(std::string_view key, std::string_view context = {}) const;
    std::vector<std::string> List(std::string_view key) const; // split at "|" if there is one, otherwise at ","
    float Entry(std::string_view key, int index) const;        // in a list split at "|"; -1 if there is no number

    const IGameDataProvider* _gameData;
};
