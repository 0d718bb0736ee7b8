#include "KeltoSimulation/units/LevelStatusEffects.h"
#include "KeltoGameDataTypes/runtime/GameplayLevelData.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoSimulation/ISimContext.h"
#include "KeltoSimulation/units/HeroUnit.h"
#include <algorithm>

namespace sim
{
LevelStatusEffects::LevelStatusEffects(ISimContext& context, const GameplayLevelData& level, EntityHandle source)
    : _source(source)
{
    Add(level.LevelStatusEffect1(), level.LevelStatusEffect1HeroFilter());
    Add(level.LevelStatusEffect2(), level.LevelStatusEffect2HeroFilter());
    HeroSpawnedEvent::RegisterListener<&LevelStatusEffects::HandleHeroSpawned>(context.GetEventHub(), this);
}

void LevelStatusEffects::Add(const std::string& id, const std::string& filterText)
{
    if (id.empty()) return;
    if (auto filter = LevelUtility::TryParseLevelStatusHeroFilterString(filterText))
        _effects.push_back({id, std::move(*filter)});
}

void LevelStatusEffects::HandleHeroSpawned(HeroUnit& hero)
{
    using Mode = LevelUtility::LevelStatusEffectHeroFilterMode;
    for (const auto& [id, filter] : _effects)
    {
        const bool isNamed = std::ranges::count(filter.familyIds, hero.GetHero().HeroData->FamilyId.Str()) > 0;
        if (filter.mode == Mode::None || isNamed == (filter.mode == Mode::HeroFamilyOnly))
            hero.ApplyStatus(id, _source);
    }
}
} // namespace sim
