#include "services/heroes/HeroVarService.h"
#include "KeltoGameDataTypes/Maps.h"
#include "KeltoGameDataTypes/schema/hero_variables_generated.h"
#include "services/heroes/SkillDefinitionService.h"
#include "services/heroes/TargetingService.h"
#include "toolkit/StartupManager.h"

std::optional<std::string> HeroVarService::TryResolveRangeId(const sim::RangeSelector& range,
                                                             const sim::HeroSnapshot& hero, int skillRank,
                                                             int ascension) const
{
    if (range.Mode == data::RangeSources::Static) return range.SelectedRangeId;
    return TryGetStringVar(range.SelectedRangeId, hero, skillRank, ascension);
}

std::optional<sim::HeroVarData> HeroVarService::GenerateHeroVarData(std::string_view heroId,
                                                                    const IGameDataProvider& gameData)
{
    const auto* rows = gameData.GetItem<SO_HeroStatsVariablesData>(heroId);
    if (!rows) return {};
    const auto* ranges = gameData.GetResource<SO_Ranges>();
    auto result =
        sim::HeroVarBuilder::BuildAndValidate(*rows, gameData.GetResource<SO_StatusEffectsData>(),
                                              [&](const std::string& id) { return ranges && ranges->GetRange(id); });
    return result.IsValid() ? std::optional(std::move(result.Data)) : std::nullopt;
}

// The three services stay until the program ends: a battle may outlive the session.
static Task<TaskResult> MakeHeroRules()
{
    const auto& gameData = The<GameDataService>();
    ServicesManager::Set<SkillDefinitionService>(Make<SkillDefinitionService>(gameData.GetResource<SO_SkillScripts>()));
    const auto* variables = ServicesManager::Set<HeroVarService>(Make<HeroVarService>(gameData));
    ServicesManager::Set<TargetingService>(Make<TargetingService>(gameData, *variables));
    return DoneTask(TaskResult::Success());
}

static const StartStep step{"HeroesService-herovars", &MakeHeroRules, {.after = {"GameData"}}};

std::string HeroVarService::ResolveTextId(const std::string& id, const sim::HeroSnapshot& hero) const
{
    const sim::HeroVarData* own = GetHeroVarData(hero.Id.Str());
    return own && own->Strings.contains(id) ? TryGetStringVar(id, hero).value_or(id) : id;
}
