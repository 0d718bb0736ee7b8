#pragma once
// What levels and campaigns are, where they stand, and what they are called.
//
//     const data::LevelDataT* next = Level::GetNextLevel(*level);         // nothing after the last
//     if (Level::GetLevelEnergyCost(*level) > wallet->GetCurrency(Level::GetLevelEnergyType(*level))) ...
#include "KeltoGameDataTypes/Enums.h"
#include "engine/draw/Color.h"
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace data
{
struct CampaignDataT;
struct LevelDataT;
struct StarRewardsDataT;
} // namespace data

struct Level
{
    static const data::LevelDataT* GetLevelData(std::string_view levelId); // a missing one is logged
    static const data::CampaignDataT* GetCampaignData(std::string_view campaignId);

    // --- What they are
    static bool IsDungeon(std::string_view campaignId);
    static bool IsDungeon(const data::LevelDataT& level);
    static bool IsEquipmentDungeon(const data::LevelDataT& level);
    static bool IsStoryLevel(const data::LevelDataT& level);
    static bool IsChallengeModeCampaign(const data::CampaignDataT& campaign);
    static bool IsTestLevel(const data::LevelDataT& level);
    static bool IsLevelHidden(const data::LevelDataT& level);
    static bool IsTestCampaign(const data::CampaignDataT& campaign);
    static bool IsCampaignHidden(const data::CampaignDataT& campaign);
    static std::optional<data::Difficulty> TryGetCampaignDifficulty(std::string_view campaignId);
    static std::optional<data::LevelCategory> TryGetLevelCategory(std::string_view levelId);

    // --- What is open to the player
    static bool IsDungeonLocked();
    static bool IsEquipmentDungeonUnlocked();
    static bool IsChallengeModeUnlocked();
    static bool IsChallengeModeActive(); // one of its campaigns is open now

    // --- Where they stand in their campaign, from 0 on
    static int GetLevelIndex(const data::LevelDataT& level); // -1: nowhere
    static int GetLevelIndex(std::string_view campaignId, std::string_view levelId);
    static std::vector<std::string> GetLevelIds(std::string_view campaignId);
    static std::vector<const data::LevelDataT*> GetVisibleLevels(std::string_view campaignId); // without test levels
    static const data::LevelDataT* TryGetLevelAtIndex(std::string_view campaignId, int index, bool failureOK = false);
    static const data::LevelDataT* GetNextLevel(const data::LevelDataT& level);
    static std::string GetCampaignFinalLevelId(std::string_view campaignId);

    struct Place
    {
        std::string campaignId;
        int index = 0;
        std::string levelId; // empty where there is no story
    };
    static Place GetHighestUnlockedCampaignLevel(); // of the story

    // --- Costs and texts
    static std::string GetLevelEnergyType(const data::LevelDataT& level); // empty where the level costs none
    static int GetLevelEnergyCost(const data::LevelDataT& level);
    // "{{energy_sprite}} {{energy_cost}}"; empty without a level
    static std::string ReplaceEnergyTextVariables(std::string text, const data::LevelDataT* level);
    static std::string GetLevelNumber(const data::LevelDataT& level);
    static std::string GetLevelTitle(const data::LevelDataT& level);
    static std::string GetLevelDescription(const data::LevelDataT& level);
    static std::string GetLevelNumberAndTitle(const data::LevelDataT& level);

    struct DifficultyTag
    {
        std::string text;
        Color background;
    };
    static std::optional<DifficultyTag> GetDifficultyTag(const data::LevelDataT& level); // only levels of the story

    // A colour of SO_ColorSetData. Transparent, and an error, where there is none.
    static Color GetColorSetColor(std::string_view setId, std::string_view itemId);
};

// Which heroes a level wants, while it teaches the player: until it is completed. By their ids in SO_HeroData.
struct LevelRestrictions
{
    using Ids = std::vector<std::string>;

    static bool ShouldIgnoreLevelRestrictions(const data::LevelDataT& level);
    static std::optional<Ids> GetRequiredHeroes(const data::LevelDataT& level);
    static std::optional<Ids> GetAllowedHeroes(const data::LevelDataT& level); // nothing: all
    static bool IsHeroAllowed(const data::LevelDataT& level, std::string_view heroId);
    static std::optional<Ids> GetRequiredHeroFamilies(const data::LevelDataT& level); // also once it is completed
};

// What the stars of a chapter bring, in the order in which it is shown.
struct ChapterStarReward
{
    enum class RewardState : std::int32_t
    {
        Empty,
        Future,
        Claimable,
        Past,
        FutureClaimed
    };

    using Rows = std::vector<const data::StarRewardsDataT*>;

    static Rows GetSortedStarRewardsData(data::LevelCategory category, data::Difficulty difficulty);
    static Rows GetStarRewardsDataForGroup(std::string_view groupId);
};
