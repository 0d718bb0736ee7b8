#pragma once
// The player's heroes, books and gear, as the collectible service brings them.
//
// Records are shared: listeners may keep them.
#include "ZorvikCore/Event.h"
#include <memory>
#include <string>
#include <vector>

class HeroUniqueId;
struct EquipmentInstance;
struct HeroInstance;

// A hero is new, or has changed.
struct HeroUpdated : Event<HeroUpdated, const std::shared_ptr<const HeroInstance>&>
{
};

struct HeroesRemoved : Event<HeroesRemoved, const std::vector<HeroUniqueId>&>
{
};

// Heroes have come or gone. After a renewed session it comes once more when teams and balances are known, too.
struct HeroesRefreshed : Event<HeroesRefreshed>
{
};

struct EquipmentUpdated : Event<EquipmentUpdated, const std::shared_ptr<const EquipmentInstance>&>
{
};

struct EquipmentRemoved : Event<EquipmentRemoved, const std::string& /*its id*/>
{
};

struct EquipmentRefreshed : Event<EquipmentRefreshed>
{
};

// The list of everything that the player owns has come.
struct NftsUpdated : Event<NftsUpdated>
{
};

struct NftLockChanged : Event<NftLockChanged, const std::string& /*its id*/, bool /*locked*/>
{
};

struct NftTransactionFinished : Event<NftTransactionFinished, bool /*succeeded*/, const std::string& /*its id*/>
{
};
