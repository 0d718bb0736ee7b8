#pragma once
// Opens another session for a communicator whose own has ended. It belongs to that communicator and stays with it until
// a session is there: after a failure, the player decides when another resume takes its place.
#include "net/ServerCommunicator.h"

namespace net
{
class SessionResume : public Object
{
  public:
    explicit SessionResume(ServerCommunicator& old) : _old(old) {}

    Task<> Run(bool skipPlayerLaunch);

    // Takes the overlay away when the player has something to do.
    void UnblockPlayer();

    // Lets go of the player and of the session that was being opened. The old communicator has its requests back.
    void End();

    // The session that was being opened got no further. Answers the communicator whose requests wait for the next one.
    ServerCommunicator& Fail(std::string_view reason);

  private:
    void HandRequestsOver();
    void Replace();

    ServerCommunicator& _old;
    Owned<ServerCommunicator> _fresh;
    bool _blocksPlayer = false;
};
} // namespace net
