#include "services/campaigns/Level.h"
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "KeltoGameDataTypes/schema/presentation_generated.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Sort.h"
#include "ZorvikCore/Words.h"
#include "services/wallet/Currency.h"
#include "toolkit/LocalizationService.h"
#include <algorithm>

using data::CampaignDataT;
using data::LevelDataT;
using enum data::LevelCategory;

static AbGameDataProvider::Rows<SO_CampaignLevelsData> LevelsOf(std::string_view campaignId)
{
    return The<AbGameDataService>().GetItemList<SO_CampaignLevelsData>(campaignId, false);
}

const LevelDataT* Level::GetLevelData(std::string_view levelId)
{
    return The<AbGameDataService>().GetItem<SO_LevelData>(levelId);
}

const CampaignDataT* Level::GetCampaignData(std::string_view campaignId)
{
    return Row<SO_CampaignData>(campaignId);
}

// --- What they are

static bool IsOfCategory(std::string_view campaignId, data::LevelCategory category)
{
    const auto* campaign = Level::GetCampaignData(campaignId);
    return campaign && campaign->Category == category;
}

bool Level::IsDungeon(std::string_view campaignId)
{
    return IsOfCategory(campaignId, Dungeon);
}

bool Level::IsDungeon(const LevelDataT& level)
{
    return IsOfCategory(level.CampaignId, Dungeon);
}

bool Level::IsEquipmentDungeon(const LevelDataT& level)
{
    return IsOfCategory(level.CampaignId, EquipmentDungeon);
}

bool Level::IsStoryLevel(const LevelDataT& level)
{
    return IsOfCategory(level.CampaignId, Story);
}

bool Level::IsChallengeModeCampaign(const CampaignDataT& campaign)
{
    return campaign.Category >= Challenge01 && campaign.Category <= Challenge07;
}

bool Level::IsTestLevel(const LevelDataT& level)
{
    return level.LevelState.Str() == "test";
}

bool Level::IsLevelHidden(const LevelDataT& level)
{
    return level.LevelState.Str() == "hidden";
}

bool Level::IsTestCampaign(const CampaignDataT& campaign)
{
    return campaign.CampaignState.Str() == "test";
}

bool Level::IsCampaignHidden(const CampaignDataT& campaign)
{
    return campaign.CampaignState.Str() == "hidden";
}

std::optional<data::Difficulty> Level::TryGetCampaignDifficulty(std::string_view campaignId)
{
    const auto* campaign = GetCampaignData(campaignId);
    return campaign ? std::optional(campaign->Difficulty) : std::nullopt;
}

std::optional<data::LevelCategory> Level::TryGetLevelCategory(std::string_view levelId)
{
    const auto* level = GetLevelData(levelId);
    const auto* campaign = level ? GetCampaignData(level->CampaignId) : nullptr;
    return campaign ? std::optional(campaign->Category) : std::nullopt;
}

// --- Their places

int Level::GetLevelIndex(const LevelDataT& level)
{
    return GetLevelIndex(level.CampaignId.Str(), level.Id.Str());
}

int Level::GetLevelIndex(std::string_view campaignId, std::string_view levelId)
{
    const auto levels = LevelsOf(campaignId);
    const auto place = std::ranges::find_if(levels, [&](const auto* step) { return step->Level.Str() == levelId; });
    return place == levels.end() ? -1 : static_cast<int>(place - levels.begin());
}

std::vector<std::string> Level::GetLevelIds(std::string_view campaignId)
{
    std::vector<std::string> ids;
    for (const auto* step : LevelsOf(campaignId)) ids.push_back(step->Level);
    return ids;
}

std::vector<const LevelDataT*> Level::GetVisibleLevels(std::string_view campaignId)
{
    std::vector<const LevelDataT*> levels;
    for (const auto* step : LevelsOf(campaignId))
        if (const auto* level = GetLevelData(step->Level.Str());
            level && !IsLevelHidden(*level) && !IsTestLevel(*level))
            levels.push_back(level);
    return levels;
}

const LevelDataT* Level::TryGetLevelAtIndex(std::string_view campaignId, int index, bool failureOK)
{
    const auto levels = LevelsOf(campaignId);
    if (index >= 0 && index < std::ssize(levels)) return GetLevelData(levels[index]->Level);
    if (!failureOK)
        Logger::Error("Failed to get level at index", Owner::Tag9,
                      {{"CampaignId", std::string(campaignId)},
                       {"LevelIndex", std::to_string(index)},
                       {"CampaignLevelCount", std::to_string(levels.empty() ? -1 : std::ssize(levels))}});
    return nullptr;
}

const LevelDataT* Level::GetNextLevel(const LevelDataT& level)
{
    const int index = GetLevelIndex(level);
    return index < 0 ? nullptr : TryGetLevelAtIndex(level.CampaignId.Str(), index + 1, true);
}

std::string Level::GetCampaignFinalLevelId(std::string_view campaignId)
{
    const auto levels = LevelsOf(campaignId);
    return levels.empty() ? "" : levels.back()->Level.Str();
}

// --- Costs and texts

static CurrencyPair EnergyOf(const LevelDataT& level)
{
    for (const CurrencyPair& part : Currency::ParseCurrencyRequirements(level.Cost.Str()))
        if (part.id == "energy" || part.id == "equip_energy") return part;
    return {};
}

std::string Level::GetLevelEnergyType(const LevelDataT& level)
{
    return EnergyOf(level).id;
}

int Level::GetLevelEnergyCost(const LevelDataT& level)
{
    return EnergyOf(level).quantity;
}

static void ReplaceEach(std::string& text, std::string_view what, const std::string& with)
{
    for (auto at = text.find(what); at != std::string::npos; at = text.find(what, at + with.size()))
        text.replace(at, what.size(), with);
}

std::string Level::ReplaceEnergyTextVariables(std::string text, const LevelDataT* level)
{
    const CurrencyPair energy = level ? EnergyOf(*level) : CurrencyPair();
    ReplaceEach(text, "{{energy_sprite}}", energy.id.empty() ? "" : Format("<sprite name={0}>", energy.id));
    ReplaceEach(text, "{{energy_cost}}", energy.quantity < 1 ? "" : std::to_string(energy.quantity));
    return text;
}

std::string Level::GetLevelNumber(const LevelDataT& level)
{
    return Translate(level.LevelNum);
}

std::string Level::GetLevelTitle(const LevelDataT& level)
{
    return Translate(level.TitleId);
}

std::string Level::GetLevelDescription(const LevelDataT& level)
{
    return Translate(level.Description);
}

std::string Level::GetLevelNumberAndTitle(const LevelDataT& level)
{
    const std::string title = GetLevelTitle(level);
    return TranslateOr("level_info_number_and_title", title, GetLevelNumber(level), title);
}

std::optional<Level::DifficultyTag> Level::GetDifficultyTag(const LevelDataT& level)
{
    const auto* campaign = GetCampaignData(level.CampaignId.Str());
    if (!campaign || campaign->Category != Story) return {};
    const std::string name = data::EnumNameDifficulty(campaign->Difficulty);
    return DifficultyTag{TranslateOr("difficulty_" + ToLower(name), name),
                         GetColorSetColor("color_tags", ToLower(name))};
}

Color Level::GetColorSetColor(std::string_view setId, std::string_view itemId)
{
    constexpr Color transparent{0, 0, 0, 0};
    LogFields fields{{"set id", std::string(setId)}, {"item id", std::string(itemId)}};
    const auto fail = [&](std::string_view message) {
        Logger::Error(message, Owner::Tag9, fields, ReportingMethod::LocalOnly);
        return transparent;
    };
    const auto* colors = Row<SO_ColorSetData>(setId);
    if (!colors) return fail("Color set not found");
    const std::string wanted = ToLower(itemId);
    const auto item =
        std::ranges::find_if(*colors, [&](const auto& row) { return ToLower(row.ItemId.Str()) == wanted; });
    if (item == colors->end()) return fail("Color set item not found");
    Color color;
    if (Color::FromText(item->ColorCode, color)) return color;
    fields.emplace_back("color code", item->ColorCode);
    return fail("Invalid color set item color code");
}

// --- Which heroes a level wants

// Returns the parameters of the first restriction with this directive: "directive parameter parameter".
static std::optional<LevelRestrictions::Ids> FindDirectiveParameters(const LevelDataT& level,
                                                                     std::string_view directive)
{
    for (const Text& restriction : level.LevelRestrictions)
    {
        auto words = Split(restriction.Str(), " ", EmptyParts::Keep);
        if (words.empty() || ToLower(words.front()) != directive) continue;
        words.erase(words.begin());
        return words;
    }
    return {};
}

std::optional<LevelRestrictions::Ids> LevelRestrictions::GetRequiredHeroes(const LevelDataT& level)
{
    if (ShouldIgnoreLevelRestrictions(level)) return {};
    return FindDirectiveParameters(level, "requiredheroes");
}

std::optional<LevelRestrictions::Ids> LevelRestrictions::GetAllowedHeroes(const LevelDataT& level)
{
    if (ShouldIgnoreLevelRestrictions(level)) return {};
    return FindDirectiveParameters(level, "allowedheroes");
}

bool LevelRestrictions::IsHeroAllowed(const LevelDataT& level, std::string_view heroId)
{
    const auto allowed = GetAllowedHeroes(level);
    return !allowed || std::ranges::find(*allowed, heroId) != allowed->end();
}

std::optional<LevelRestrictions::Ids> LevelRestrictions::GetRequiredHeroFamilies(const LevelDataT& level)
{
    return FindDirectiveParameters(level, "requiredherofamilies");
}

// --- Rewards for stars

template <class Passes>
static ChapterStarReward::Rows SortedStarRewards(Passes passes)
{
    ChapterStarReward::Rows rows;
    if (const auto* rewards = AllRows<SO_StarRewardsData>())
        for (const std::string_view id : rewards->GetKeys())
            if (const auto* row = rewards->GetItem(id); passes(*row)) rows.push_back(row);
    StableSort(rows, [](const auto* a, const auto* b) { return a->DisplayOrder < b->DisplayOrder; });
    return rows;
}

ChapterStarReward::Rows ChapterStarReward::GetSortedStarRewardsData(data::LevelCategory category,
                                                                    data::Difficulty difficulty)
{
    return SortedStarRewards([&](const auto& row) { return row.Category == category && row.Difficulty == difficulty; });
}

ChapterStarReward::Rows ChapterStarReward::GetStarRewardsDataForGroup(std::string_view groupId)
{
    return SortedStarRewards([&](const auto& row) { return row.GroupId.Str() == groupId; });
}
