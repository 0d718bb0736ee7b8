#pragma once
// The sample's game data, and a player with 500 heroes.
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "ZorvikCore/MainLoop.h"
#include "bench/toolkit/Toolkit.h"
#include "engine/assets/Template.h"
#include "services/above/CollectibleEvents.h"
#include "services/heroes/HeroService.h"

struct ManyHeroes : Toolkit
{
    ManyHeroes()
    {
        auto* gameData = ServicesManager::Set<GameDataService>(Make<GameDataService>());
        std::vector<Task<bool>> loads;
        for (const data::Family* family : data::AllFamilies()) loads.push_back(gameData->LoadFamily(family, true));
        while (WhenAll(loads).IsRunning()) MainLoop::Frame();
        ServicesManager::Set<HeroService>(Make<HeroService>());
        const auto& ids = gameData->GetResource<SO_HeroData>()->GetKeys();
        for (int i = 0; i < 500; i++)
            HeroUpdated::Fire(std::make_shared<const HeroInstance>(
                HeroInstance{.HeroUniqueId = HeroUniqueId(std::to_string(i)),
                             .HeroId = std::string(ids[static_cast<std::size_t>(i) % ids.size()]),
                             .Level = 1}));
    }
};
