#include "services/heroes/HeroInstance.h"
#include "ZorvikCore/UniqueId.h"

HeroInstance HeroInstance::CreateFake(std::string heroId, int level, int ascension, int evolution, int skill,
                                      int heroScore, sim::HeroRandomization randomization)
{
    return {.HeroUniqueId = ::HeroUniqueId(""),
            .HeroId = std::move(heroId),
            .Level = level,
            .Ascension = ascension,
            .Evolution = evolution,
            .Skill = skill,
            .HeroScore = heroScore,
            .Randomization = std::move(randomization)};
}

HeroInstance HeroInstance::CreateFakeWithUniqueId(std::string heroId, int level, int ascension, int evolution,
                                                  int skill, int heroScore, sim::HeroRandomization randomization)
{
    HeroInstance hero =
        CreateFake(std::move(heroId), level, ascension, evolution, skill, heroScore, std::move(randomization));
    std::string guid = UniqueId::NewRandom();
    for (const std::size_t place : {8, 13, 18, 23}) guid.insert(place, "-");
    hero.HeroUniqueId = ::HeroUniqueId(guid);
    return hero;
}
