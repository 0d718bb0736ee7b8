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

PlayerMemory::PlayerMemory(const char* key) : _key(key)
{
    All().push_back(key);
}

std::optional<std::string> PlayerMemory::Text() const
{
    return engine::Engine::Current() ? Preferences().Text(_key) : std::nullopt;
}

void PlayerMemory::Set(const std::string& text) const
{
    if (!engine::Engine::Current()) return;
    Preferences().Set(_key, text);
    Preferences().Save();
}

engine::Preferences& PlayerMemory::Preferences()
{
    return engine::Engine::Current()->Part<engine::Preferences>();
}

void PlayerMemory::BelongTo(const std::string& accountId)
{
    if (!engine::Engine::Current()) return;
    auto& preferences = Preferences();
    const auto owner = preferences.Text(ownerKey);
    if (owner == accountId) return;
    if (owner)
        for (const char* keys : All()) preferences.DeleteAll(keys);
    preferences.Set(ownerKey, accountId);
}
