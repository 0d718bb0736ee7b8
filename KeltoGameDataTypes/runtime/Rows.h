#pragma once
// Rows of the registered game data, for code without a provider of its own. Null if there are none.
//
//     const data::HeroDataT* hero = Row<SO_HeroData>(id);
//     if (const auto* campaigns = AllRows<SO_CampaignData>()) for (std::string_view id : campaigns->GetKeys()) ...
#include "KeltoGameDataTypes/runtime/GameDataService.h"

template <class Set>
const Set* AllRows()
{
    const auto* gameData = ServicesManager::Get<GameDataService>();
    return gameData ? gameData->GetResource<Set>() : nullptr;
}

template <class Set>
const typename Set::ItemType* Row(std::string_view id)
{
    const Set* rows = AllRows<Set>();
    return rows ? rows->GetItem(id) : nullptr;
}
