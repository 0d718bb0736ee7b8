#pragma once
// What happened in the lobby of the matchmaking, for accounts that the server has marked for it.
#include "ZorvikCore/NetLogger.h"
#include "ZorvikCore/Services.h"

class MatchmakingLogService : public Service
{
  public:
    void StartLog(std::string lobbyId);
    void UploadLogIfNeeded(); // when the player leaves the lobby; nobody waits for it

    // From any thread, like the lines themselves.
    void Log(std::string_view s, const LogFields& data = {});
    void LogException(const std::exception_ptr& e, std::string_view s, const LogFields& data = {});
    std::shared_ptr<INetLogger> Lines() const { return _lines; } // nothing while there is no log

  private:
    std::shared_ptr<NetLogger> _lines;
    std::string _lobbyId;
};
