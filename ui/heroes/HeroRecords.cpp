#include "ui/heroes/HeroRecords.h"
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoRules/HeroUtility.h"
#include "ZorvikCore/Logger.h"
#include "services/heroes/Hero.h"
#include "toolkit/LocalizationService.h"

namespace heroes
{
HeroTraits GetTraits(const HeroInstance& hero)
{
    HeroTraits traits;
    const auto* gameData = ServicesManager::Get<GameDataService>();
    if (!gameData || hero.Randomization.TraitIds.empty()) return traits;
    const auto snapshot = Hero::ConvertHeroInstanceToSnapshot(hero);
    for (const std::string& id : hero.Randomization.TraitIds)
    {
        const auto* row = gameData->GetItem<SO_TraitsData>(id);
        if (!row || traits.size() == sim::TRAIT_REQUIRED_ASCENSION.size()) continue;
        auto trait = std::make_shared<HeroTraitModel>();
        trait->Id = id;
        trait->Name = row->NameStringId.Str();
        const std::string description = LocalizationService::Translate(row->DescStringId.Str());
        trait->Description = Hero::GenerateVarString(snapshot, description, -1, -1, id);
        trait->IconAddress = row->IconAddress.Str();
        trait->RequiredAscension = sim::TRAIT_REQUIRED_ASCENSION[traits.size()];
        trait->IsUnlocked = hero.Ascension >= trait->RequiredAscension;
        traits.push_back(std::move(trait));
    }
    return traits;
}

std::shared_ptr<const HeroPersonalityModel> GetPersonality(const HeroInstance& hero)
{
    const std::string& id = hero.Randomization.PersonalityId;
    if (id.empty()) return nullptr;
    auto personality = std::make_shared<HeroPersonalityModel>();
    personality->Id = id;
    const auto* gameData = ServicesManager::Get<GameDataService>();
    const auto* row = gameData ? gameData->GetItem<SO_HeroPersonalitiesData>(id) : nullptr;
    if (!row)
    {
        Logger::Error("Personality data not found", Owner::Default, {{"personalityId", id}});
        return personality;
    }
    personality->Title = row->TitleStringId.Str();
    personality->PersonalityTypeText = row->PersonalityTypeStringId.Str();
    personality->EffectedStats = row->StatTypes;
    personality->StatModifiers = row->StatValues;
    personality->Background = row->BackgroundImage.Str();
    personality->HeroId = hero.HeroId;
    return personality;
}
} // namespace heroes
