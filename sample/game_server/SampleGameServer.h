#pragma once
// A game server on this machine, for playing and testing. It knows one player, and remembers him where it has a folder.
//
//     SampleGameServer server;                      // with the game data beside the program; forgets when it ends
//     SampleGameServer server(dataFolder);          // goes on with the player who is in "player.journal" there
//     login.url = server.Url();                     // "http://127.0.0.1:40123/"
//
// It answers what start-up, home, teams, battles, matches, bounties and the shop ask; anything else with an empty reply.
// Two servers in one program, for a first and a second player, let them meet in matches. Other players are invented:
// they talk in the chat, and stand on the leaderboards. The player's heroes and gear are at "collectibles".
//
// Whoever wants trouble opens one of these addresses below its own:
//
//     trouble/timeout       the next request is not answered
//     trouble/500           the next one fails
//     trouble/expired       the session has ended: the player has to log in again
//     trouble/compressed    the same, told in a compressed reply
//     trouble/maintenance   begins in a minute, and lasts two
//     trouble/stall, trouble/cut, trouble/unconfirmed, trouble/unloaded: see sample/match_server/MatchServer.h
//     trouble/ban           the player can't write in the chat for a minute
//
// tomorrow lets a day pass: by the player's clock, the next time that he starts the game.
#include "KeltoGameDataTypes/runtime/GameDataService.h"

class SampleGameServer
{
  public:
    explicit SampleGameServer(std::filesystem::path playerFolder = {},
                              std::filesystem::path gameData = GameDataFolders::BesideProgram(), int number = 1);
    ~SampleGameServer();

    std::string Url() const;

  private:
    struct State;
    std::unique_ptr<State> _state;
};
