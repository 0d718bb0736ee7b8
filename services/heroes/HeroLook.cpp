#include "services/heroes/HeroLook.h"
#include "ZorvikCore/Words.h"
#include "engine/assets/Assets.h"
#include "engine/scene/Engine.h"
#include "services/heroes/HeroService.h"
#include <algorithm>

std::string heroes::InEvolvedLook(std::string address, const data::HeroDataT& row, int evolution)
{
    const bool isProud =
        evolution > std::max(static_cast<int>(row.NatStar), 4) &&
        engine::Engine::Current()->Part<engine::Assets>().Exists(ToLower(row.AssetName.Str()) + "_proud");
    if (isProud) address.insert(address.ends_with(']') ? address.size() - 1 : address.size(), "_proud");
    return address;
}

std::string heroes::InOwnLook(std::string address, const data::HeroDataT& row)
{
    const HeroRecord own = The<HeroService>().GetHeroWithHighestScore(row.Id);
    return own ? InEvolvedLook(std::move(address), row, own->Evolution) : address;
}
