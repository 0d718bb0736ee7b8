#include "ui/heroes/HeroRecords.h"

namespace heroes
{
HeroTraits GetTraits(const HeroInstance&)
{
    return {};
}

std::shared_ptr<const HeroPersonalityModel> GetPersonality(const HeroInstance&)
{
    return nullptr;
}
} // namespace heroes
