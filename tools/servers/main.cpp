// Runs the local servers until it is interrupted. The first line that it prints is the game server's address.
//
//     kelto-servers FOLDER FOLDER      a player in each folder; they can meet in matches. A line for each
#include "ZorvikCore/ConsoleLogger.h"
#include "sample/game_server/SampleGameServer.h"
#include <csignal>
#include <iostream>
#include <sys/stat.h>

int main(int count, char** folders)
{
    sigset_t ends;
    sigemptyset(&ends);
    sigaddset(&ends, SIGINT);
    sigaddset(&ends, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &ends, nullptr); // the server's threads inherit it

    umask(077); // what players have is their owner's business
    ServicesManager::Set<Logger>(Make<Logger>())->AddLogger(std::make_shared<ConsoleLogger>());
    std::vector<std::unique_ptr<SampleGameServer>> servers;
    for (int i = 1; i < std::max(count, 2); i++)
    {
        const std::filesystem::path folder = i < count ? folders[i] : "";
        servers.push_back(std::make_unique<SampleGameServer>(folder, GameDataFolders::BesideProgram(), i));
        std::cout << servers.back()->Url() << std::endl;
    }
    int signal = 0;
    sigwait(&ends, &signal);
}
