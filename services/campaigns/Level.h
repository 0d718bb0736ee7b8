#pragma once
// Levels and campaigns: what they are, which is next, what they cost and what they are called.
//
//     const data::LevelDataT* next = Level::GetNextLevel(*level);         // null after the last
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
    static const data::LevelDataT* GetLevelData(std::string_view levelId); // if it is missing, logs an error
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

    // --- Their places in their campaign, from 0
    static int GetLevelIndex(const data::LevelDataT& level); // -1 if it isn't in its campaign
    static int GetLevelIndex(std::string_view campaignId, std::string_view levelId);
    static std::vector<std::string> GetLevelIds(std::string_view campaignId);
    // Returns the levels of a campaign except hidden ones and those for tests.
    static std::vector<const data::LevelDataT*> GetVisibleLevels(std::string_view campaignId);
    static const data::LevelDataT* TryGetLevelAtIndex(std::string_view campaignId, int index, bool failureOK = false);
    static const data::LevelDataT* GetNextLevel(const data::LevelDataT& level);
    static std::string GetCampaignFinalLevelId(std::string_view campaignId);

    struct Place
    {
        std::string campaignId;
        int index = 0;
        std::string levelId; // empty if there is no story
    };
    static Place GetHighestUnlockedCampaignLevel(); // of the story

    // --- Costs and texts
    static std::string GetLevelEnergyType(const data::LevelDataT& level); // empty if the level costs none
    static int GetLevelEnergyCost(const data::LevelDataT& level);
    // Replaces {{energy_sprite}} and {{energy_cost}} in the text; without a level, they are removed.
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
    static std::optional<DifficultyTag> GetDifficultyTag(const data::LevelDataT& level); // story levels only

    // Returns a colour of SO_ColorSetData. If there is none, logs an error and returns transparent.
    static Color GetColorSetColor(std::string_view setId, std::string_view itemId);
};

// The heroes that a level with a tutorial requires or allows until it is completed, by their ids in SO_HeroData.
struct LevelRestrictions
{
    using Ids = std::vector<std::string>;

    static bool ShouldIgnoreLevelRestrictions(const data::LevelDataT& level);
    static std::optional<Ids> GetRequiredHeroes(const data::LevelDataT& level);
    static std::optional<Ids> GetAllowedHeroes(const data::LevelDataT& level); // nullopt: all
    static bool IsHeroAllowed(const data::LevelDataT& level, std::string_view heroId);
    static std::optional<Ids> GetRequiredHeroFamilies(const data::LevelDataT& level); // also after it was completed
};

// The rewards for the stars of a chapter, in display order.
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
