#pragma once
// What happened in the lobby of the matchmaking, for accounts that the server has marked for it. The makers get it when
// the player leaves the lobby. For the main thread; others write to Lines(), which they may keep.
#include "ZorvikCore/NetLogger.h"
#include "ZorvikCore/Services.h"
#include <optional>

class MatchmakingLogService : public Service
{
  public:
    void StartLog(std::string lobbyId);
    void UploadLogIfNeeded(); // and ends the log; nobody waits

    void Log(std::string_view s, const LogFields& data = {});
    void LogException(const std::exception_ptr& e, std::string_view s, const LogFields& data = {});
    std::shared_ptr<INetLogger> Lines() const { return _lines; } // nothing while there is no log

  private:
    std::optional<bool> _enabled; // as the account was marked at the first lobby
    std::shared_ptr<NetLogger> _lines;
    std::string _lobbyId;
};
