#include "services/account/PlayerMemory.h"
#include "engine/device/Preferences.h"
#include "engine/scene/Engine.h"
#include <vector>

static constexpr const char* ownerKey = "last_account_id";

static std::vector<const char*>& All()
{
    static std::vector<const char*> all;
    return all;
}

PlayerMemory::PlayerMemory(const char* keys)
{
    All().push_back(keys);
}

void PlayerMemory::BelongTo(const std::string& accountId)
{
    auto* engine = engine::Engine::Current();
    if (!engine) return;
    auto& preferences = engine->Part<engine::Preferences>();
    const auto owner = preferences.Text(ownerKey);
    if (owner == accountId) return;
    if (owner)
        for (const char* keys : All()) preferences.DeleteAll(keys);
    preferences.Set(ownerKey, accountId);
}
