#include "services/players/PlayerService.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/TimeService.h"
#include "net/ServerCommunicator.h"
#include "services/GameDefs.h"
#include "services/account/AccountEvents.h"
#include "services/account/AccountService.h"
#include <algorithm>

static const MadeForPlayer<PlayerService> made;

PlayerService::PlayerService()
{
    AccountInitialized::RegisterListener<&PlayerService::OnAccountInitialized>(this);
}

void PlayerService::OnAccountInitialized()
{
    Fetch({The<AccountService>().GetId()}).Forget();
}

void PlayerService::ForgetIfOld()
{
    const DateTime now = TimeService::UTCNow();
    if ((now - _previousCacheUpdate).TotalSeconds() <= SO_GameDefs::Current().PlayerInfoCacheInvalidationDelayInSecs)
        return;
    std::erase_if(_playerInfoCache, [](const auto& player) { return player.first != The<AccountService>().GetId(); });
    _previousCacheUpdate = now;
}

PlayerService::PlayerInfo PlayerService::GetPlayerInfo(const std::string& playerAccountId)
{
    ForgetIfOld();
    return Find(playerAccountId);
}

// As long as the account is known, the player's own data come from AccountService, so they are current.
PlayerService::PlayerInfo PlayerService::Find(const std::string& playerAccountId) const
{
    const auto found = _playerInfoCache.find(playerAccountId);
    const PlayerInfo known = found == _playerInfoCache.end() ? nullptr : found->second;
    const auto& account = The<AccountService>();
    if (!account.IsInitied() || account.GetId() != playerAccountId) return known;
    std::string avatar;
    bool isFallback = false;
    account.TryGetAccountAvatar(avatar, isFallback);
    return std::make_shared<gamemsg::PlayerLookupInfoT>(
        gamemsg::PlayerLookupInfoT{.AccountId = playerAccountId,
                                   .ScreenName = account.GetAccountName(),
                                   .Discriminator = known ? known->Discriminator : Text(),
                                   .AccountAvatar = avatar,
                                   .AccountLevel = account.GetLevel()});
}

// Drops old results only at the beginning, so that a player who has just been fetched is always returned.
Task<PlayerService::PlayerInfos> PlayerService::FetchPlayerInfos(std::vector<std::string> playerAccountIds)
{
    ForgetIfOld();
    PlayerInfos players;
    std::vector<std::string> unknown;
    for (const std::string& id : playerAccountIds)
    {
        if (id.empty()) continue;
        if (auto player = Find(id))
            players[id] = std::move(player);
        else if (std::ranges::find(unknown, id) == unknown.end())
            unknown.push_back(id);
    }
    if (!unknown.empty()) co_await Fetch(unknown);
    for (const std::string& id : unknown)
    {
        if (auto player = Find(id))
            players[id] = std::move(player);
        else
            Logger::Error("Couldn't find accountId even after fetching from server.", Owner::Default,
                          {{"otherAccountId", id}});
    }
    co_return players;
}

Task<> PlayerService::Fetch(std::vector<std::string> playerAccountIds)
{
    const auto reply = co_await The<net::ServerCommunicator>().GetPlayerLookupData(
        gamemsg::Texts(playerAccountIds.begin(), playerAccountIds.end()));
    if (reply->Result != gamemsg::PlayerLookupRequestResult::Success) co_return;
    for (const auto& player : reply->Results)
        if (player && !player->AccountId.Str().empty()) _playerInfoCache[player->AccountId] = player;
}

std::string PlayerService::AvatarAddress(const std::string& avatar)
{
    return avatar.starts_with("atlas-hero_icons[")
               ? avatar
               : "atlas-hero_icons[" + (avatar.empty() ? "human_infantryman" : avatar) + "]";
}
