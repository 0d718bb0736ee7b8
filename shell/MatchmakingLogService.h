#pragma once
// Logs what happens in the matchmaking lobby, for accounts that the server has marked for it. The log is uploaded when
// the player leaves the lobby. Main thread only; other threads write to Lines(), which they may keep.
#include "ZorvikCore/NetLogger.h"
#include "ZorvikCore/Services.h"
#include <optional>

class MatchmakingLogService : public Service
{
  public:
    void StartLog(std::string lobbyId);
    void UploadLogIfNeeded(); // and ends the log; doesn't wait

    void Log(std::string_view s, const LogFields& data = {});
    void LogException(const std::exception_ptr& e, std::string_view s, const LogFields& data = {});
    std::shared_ptr<INetLogger> Lines() const { return _lines; } // null while there is no log

  private:
    std::optional<bool> _enabled; // as the account was marked at the first lobby
    std::shared_ptr<NetLogger> _lines;
    std::string _lobbyId;
};
