#pragma once
// Looks up other players: name, picture and level, by account id.
//
//     const auto players = co_await The<PlayerService>().FetchPlayerInfos(ids);
//     if (const auto found = players.find(id); found != players.end()) Show(found->second->ScreenName);
//
// Results are cached for some minutes, the player's own data for good.
#include "KeltoNetworking/game/players_generated.h"
#include "ZorvikCore/DateTime.h"
#include "services/GameService.h"
#include <map>

class PlayerService : public GameService
{
  public:
    using PlayerInfo = std::shared_ptr<const gamemsg::PlayerLookupInfoT>;
    using PlayerInfos = std::map<std::string, PlayerInfo>; // by account id

    PlayerService();

    PlayerInfo GetPlayerInfo(const std::string& playerAccountId);                  // null before a fetch
    Task<PlayerInfos> FetchPlayerInfos(std::vector<std::string> playerAccountIds); // without unknown players

    static std::string AvatarAddress(const std::string& avatar); // the address of the picture

  private:
    void OnAccountInitialized();
    void ForgetIfOld();
    PlayerInfo Find(const std::string& playerAccountId) const;
    Task<> Fetch(std::vector<std::string> playerAccountIds);

    PlayerInfos _playerInfoCache;
    DateTime _previousCacheUpdate;
};
