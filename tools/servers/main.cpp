// Runs the local servers until it is interrupted. The first line that it prints is the game server's address, which
// only changes if its port is taken.
//
//     kelto-servers                    with the players of the game on this machine
//     kelto-servers FOLDER FOLDER      a player in each folder; they can meet in matches. A line for each
//     kelto-servers --lose 10 FOLDER   over a bad connection: every tenth answer is lost
//     kelto-servers --slow 1 FOLDER    over a slow connection: each answer takes a second
#include "ZorvikCore/ConsoleLogger.h"
#include "engine/device/Application.h"
#include "sample/game_server/Proxy.h"
#include "sample/game_server/SampleGameServer.h"
#include "shell/Settings.h"
#include <algorithm>
#include <csignal>
#include <iostream>
#include <sys/stat.h>

int main(int count, char** arguments)
{
    std::vector<std::filesystem::path> folders(arguments + 1, arguments + count);
    int loseEvery = 0;
    double delay = 0;
    for (; folders.size() > 1 && (folders[0] == "--lose" || folders[0] == "--slow");
         folders.erase(folders.begin(), folders.begin() + 2))
        if (folders[0] == "--lose")
            loseEvery = std::atoi(folders[1].c_str());
        else
            delay = std::atof(folders[1].c_str());
    const bool isBadLine = loseEvery > 0 || delay > 0;
    if (std::ranges::any_of(folders, [](const auto& folder) { return folder.native().starts_with("-"); }))
    {
        std::cerr << "kelto-servers [--lose EVERY] [--slow SECONDS] [FOLDER ...]\n";
        return 1;
    }

    sigset_t ends;
    sigemptyset(&ends);
    sigaddset(&ends, SIGINT);
    sigaddset(&ends, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &ends, nullptr); // the server's threads inherit it

    umask(077); // players' files can only be read by their owner
    ServicesManager::Set<Logger>(Make<Logger>())->AddLogger(std::make_shared<ConsoleLogger>());
    WebRequestSender::MakeHttpClient("Kelto-Line");
    if (folders.empty()) folders.emplace_back(Settings::Current().DataFolder);
    std::vector<std::unique_ptr<SampleGameServer>> servers;
    std::vector<std::unique_ptr<Proxy>> lines;
    for (const auto& folder : folders)
    {
        const int place = static_cast<int>(servers.size()) + 1;
        const auto port = static_cast<std::uint16_t>(12300 + place);
        servers.push_back(
            std::make_unique<SampleGameServer>(folder, GameDataFolders::BesideProgram(), place, isBadLine ? 0 : port));
        servers.back()->OpenLinksWith(
            [folder](const std::string& link) { return engine::AppLinks::HandOver(folder, link); });
        std::string url = servers.back()->Url();
        if (isBadLine)
        {
            lines.push_back(std::make_unique<Proxy>(url, port));
            lines.back()->LoseEvery(loseEvery);
            lines.back()->AnswerAfter(delay);
            url = lines.back()->Url();
        }
        std::cout << url << std::endl;
        if (url.find(":" + std::to_string(port)) == url.npos)
            std::cerr << "Port " << port << " is taken: games whose settings name it play on other servers\n";
    }
    int signal = 0;
    sigwait(&ends, &signal);
    lines.clear();
    WebRequestSender::DisposeHttpClient();
}
