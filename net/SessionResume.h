#pragma once
// Opens another session for a communicator whose own has ended. It belongs to that communicator and stays with it until
// a session is open: after a failure, the player decides when another resume replaces it.
#include "net/ServerCommunicator.h"

namespace net
{
class SessionResume : public Object
{
  public:
    explicit SessionResume(ServerCommunicator& old) : _old(old) {}

    Task<> Run(bool skipPlayerLaunch);

    // Removes the overlay when the player has something to do.
    void UnblockPlayer();

    // Unblocks the player and drops the session that was being opened. The old communicator gets its requests back.
    void End();

    // Gives up the session that was being opened. Returns the communicator whose requests wait for the next one.
    ServerCommunicator& Fail(std::string_view reason);

  private:
    void HandRequestsOver();
    void Replace();

    ServerCommunicator& _old;
    Owned<ServerCommunicator> _fresh;
    bool _blocksPlayer = false;
};
} // namespace net
