#pragma once
// Who other players are: name, picture and level, by their account's id.
//
//     const auto players = co_await The<PlayerService>().FetchPlayerInfos(ids);
//     if (const auto found = players.find(id); found != players.end()) Show(found->second->ScreenName);
//
// What is known is kept for some minutes. The player himself is always known.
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

    PlayerInfo GetPlayerInfo(const std::string& playerAccountId);                  // nothing before a fetch
    Task<PlayerInfos> FetchPlayerInfos(std::vector<std::string> playerAccountIds); // without unknown players

    static std::string AvatarAddress(const std::string& avatar); // of the picture

  private:
    void OnAccountInitialized();
    void ForgetIfOld();
    PlayerInfo Find(const std::string& playerAccountId) const;
    Task<> Fetch(std::vector<std::string> playerAccountIds);

    PlayerInfos _playerInfoCache;
    DateTime _previousCacheUpdate;
};
