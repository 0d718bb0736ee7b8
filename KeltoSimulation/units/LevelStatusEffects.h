#pragma once
// Gives the status effects of a level to each deployed hero, or only to heroes of some families, or to all but those.
//
//     LevelStatusEffects effects(context, level, levelLogic.GetEntityHandle());      // active while it exists
#include "KeltoGameDataTypes/runtime/LevelUtility.h"
#include "KeltoRules/Events.h"
#include "KeltoSimulation/Forward.h"

namespace sim
{
class LevelStatusEffects : public HubListener
{
  public:
    LevelStatusEffects(ISimContext& context, const GameplayLevelData& level, EntityHandle source);

  private:
    struct Effect
    {
        std::string id;
        LevelUtility::LevelStatusEffectHeroFilter filter;
    };

    void Add(const std::string& id, const std::string& filter);
    void HandleHeroSpawned(HeroUnit& hero);

    EntityHandle _source;
    std::vector<Effect> _effects;
};
} // namespace sim
