#pragma once
// The sample's game with 500 heroes, and an empty canvas.
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "bench/support/WholeGame.h"
#include "engine/assets/Template.h"
#include "engine/ui/Canvas.h"
#include "services/collectibles/CollectibleEvents.h"
#include "services/heroes/HeroService.h"

struct ManyHeroes : WholeGame
{
    engine::Assets* assets = &engine->Part<engine::Assets>();
    engine::SceneObject* canvas = engine->ActiveScene()->AddRoot(Make<engine::SceneObject>("Canvas"));

    ManyHeroes()
    {
        canvas->Add<engine::Canvas>();
        const auto& ids = The<GameDataService>().GetResource<SO_HeroData>()->GetKeys();
        for (int i = 0; i < 500; i++)
            HeroUpdated::Fire(std::make_shared<const HeroInstance>(
                HeroInstance{.HeroUniqueId = HeroUniqueId(std::to_string(i)),
                             .HeroId = std::string(ids[static_cast<std::size_t>(i) % ids.size()]),
                             .Level = 1}));
    }
};
