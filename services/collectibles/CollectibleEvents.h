#pragma once
// Changes to the player's heroes, books and gear, as the collectible service reports them.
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

// Heroes were added, changed or removed. After a renewed session it fires again when teams and balances are known too.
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

// Collectibles of any kind were fetched, or found to be gone.
struct NftsUpdated : Event<NftsUpdated>
{
};

struct NftLockChanged : Event<NftLockChanged, const std::string& /*its id*/, bool /*locked*/>
{
};

struct NftTransactionFinished : Event<NftTransactionFinished, bool /*succeeded*/, const std::string& /*its id*/>
{
};
