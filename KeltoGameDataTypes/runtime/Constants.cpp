#include "KeltoGameDataTypes/runtime/Constants.h"
#include "KeltoGameDataTypes/schema/tuning_generated.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Reflect.h"
#include "ZorvikCore/StandardParser.h"
#include "ZorvikCore/Words.h"
#include <algorithm>

Constants::Constants() : _gameData(ServicesManager::Get<GameDataService>()) {}

bool Constants::TryGetConstantsItemValue(std::string_view key, std::string_view context, std::string& value) const
{
    const auto* constants = _gameData ? _gameData->GetResource<SO_ConstantsData>() : nullptr;
    const auto* row = constants ? constants->GetItem(key) : nullptr;
    value = row ? row->Value.Str() : "";
    if (row && row->Value) return true;

    const char* reason = !_gameData   ? "Missing Game Data Service"
                         : !constants ? "Missing Constants Data"
                         : !row       ? "Missing Key in Constants Data"
                                      : "Cell has no value";
    Logger::Error("Error attempting to get constants item value", Owner::Default,
                  {{"Failure Reason", reason}, {"Key", std::string(key)}, {"Context", std::string(context)}});
    return false;
}

std::string Constants::Text(std::string_view key, std::string_view context) const
{
    std::string value;
    TryGetConstantsItemValue(key, context, value);
    return value;
}

int Constants::GetIntItemValue(std::string_view id) const
{
    int number = 0;
    StandardParser::ParseInt(Text(id), number);
    return number;
}

float Constants::GetFloatItemValue(std::string_view id) const
{
    float number = 0;
    StandardParser::ParseFloat(Text(id), number);
    return number;
}

std::vector<std::string> Constants::List(std::string_view key) const
{
    const std::string text = Text(key);
    return Split(text, text.find('|') != std::string::npos ? "|" : ",");
}

float Constants::Entry(std::string_view key, int index) const
{
    std::string text = Text(key);
    std::erase(text, ' ');
    const auto entries = Split(text, "|", EmptyParts::Keep);
    float number = 0;
    const bool exists = index >= 0 && static_cast<std::size_t>(index) < entries.size();
    return exists && StandardParser::ParseFloat(entries[static_cast<std::size_t>(index)], number) ? number : -1;
}

float Constants::GetPotentialMaxHeroScore(int naturalStars) const
{
    return Entry("potential_max_hero_score", naturalStars - 1);
}

float Constants::GetHeroScoreIndividualTraitValue(data::LootQuality rarity) const
{
    return Entry("hero_score_individual_trait_value", static_cast<int>(rarity));
}

std::string Constants::ValidRequirementColor() const
{
    return Text("material_requirement_text_color", "ValidRequirementColor");
}

std::string Constants::InvalidRequirementColor() const
{
    return Text("material_missing_text_color", "InvalidRequirementColor");
}

std::string Constants::GetCoreStatLabelStringId(data::StatTypes stat) const
{
    return Text("text_" + ToText(stat), "GetCoreStatLabelStringId");
}

std::string Constants::StarSpriteId(bool inColor) const
{
    return Text(inColor ? "star_sprite_id" : "star_bw_sprite_id", "StarSpriteId");
}

std::string Constants::AscensionSpriteId() const
{
    return Text("ascension_sprite_id", "AscensionSpriteId");
}

std::string Constants::GetEvolutionInlineSpriteId(int evolution) const
{
    return Text("icon_evolution_" + std::to_string(evolution), "GetEvolutionInlineSpriteId");
}

std::string Constants::GetLeaderboardTierIcon(int tier) const
{
    std::string text = Text("leaderboard_tier_icons");
    std::erase(text, ' ');
    const auto keys = Split(text, "|", EmptyParts::Keep);
    return tier >= 0 && static_cast<std::size_t>(tier) < keys.size() ? Text(keys[static_cast<std::size_t>(tier)]) : "";
}

std::vector<float> Constants::GetGameSpeeds() const
{
    std::vector<float> speeds;
    for (const auto& entry : Split(Text("game_speeds"), ","))
        if (!StandardParser::ParseFloat(entry, speeds.emplace_back())) return {};
    return speeds;
}

std::vector<int> Constants::GetPvpBoostCostFlat() const
{
    std::vector<int> costs;
    for (const auto& entry : Split(Text("pvp_boost_cost_flat"), ","))
        StandardParser::ParseInt(entry, costs.emplace_back());
    return costs;
}
