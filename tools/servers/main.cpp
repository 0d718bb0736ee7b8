// Runs the local servers until it is interrupted. The first line that it prints is the game server's address.
#include "sample/game_server/SampleGameServer.h"
#include <csignal>
#include <iostream>

int main()
{
    sigset_t ends;
    sigemptyset(&ends);
    sigaddset(&ends, SIGINT);
    sigaddset(&ends, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &ends, nullptr); // the server's threads inherit it

    const SampleGameServer server;
    std::cout << server.Url() << std::endl;
    int signal = 0;
    sigwait(&ends, &signal);
}
