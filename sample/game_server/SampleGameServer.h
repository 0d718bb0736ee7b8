#pragma once
// The game server and the platform on this machine, for playing and testing. They keep all accounts and players, on
// disk if they have a folder.
//
//     SampleGameServer server;                      // with the game data beside the program; forgets when it ends
//     SampleGameServer server(dataFolder);          // goes on with the "players.db" there, which others may use too
//     PlayerLaunch::SetAddress(server.Url());       // "http://127.0.0.1:40123/"
//
// An unknown device gets a new player. `playersDevice` belongs to the sample's player, who has all heroes and has
// finished the tutorials. An account is played on one device at a time: the latest. Most other players are invented:
// they talk in the chat, and stand on the leaderboards. Players who are known here, or on another of these servers in
// the same program, meet in matches and in the chat. E-mails are confirmed at the third check, and each code that would
// be sent is 123456.
//
// To simulate a fault, open one of these addresses below the server's own:
//
//     trouble/timeout       the next request to the game server is not answered
//     trouble/500           the next one fails
//     trouble/down          all of them fail until trouble/over
//     trouble/lost          the next one is done, but its answer is lost, and all further ones fail until trouble/over
//     trouble/expired       the session has ended: the player has to log in again
//     trouble/compressed    the same, in a compressed reply
//     trouble/maintenance   begins in a minute, and lasts two; trouble/over calls it off
//     trouble/region        at the next start, the player's region isn't served
//     trouble/closed        at the next start, the servers are down for maintenance
//     trouble/conflict      the next login finds a second account of the player
//     trouble/code          the next login asks for a code
//     trouble/update        at the next login, the game data are outdated
//     trouble/transaction   a hero is being sold, which fails after five seconds
//     trouble/stall, trouble/cut, trouble/unconfirmed, trouble/unloaded: see sample/match_server/MatchServer.h
//     trouble/ban           nobody can write in the chat for a minute
//
// The address "tomorrow" sets the players' clocks a day ahead, for the next time that they start the game.
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include <functional>

class SampleGameServer
{
  public:
    explicit SampleGameServer(std::filesystem::path playerFolder = {},
                              std::filesystem::path gameData = GameDataFolders::BesideProgram(), int number = 1,
                              std::uint16_t port = 0);
    ~SampleGameServer();

    std::string Url() const;

    // The partner's page returns to the game by a link, which a desktop's browser can't open. `open` is called on the
    // server's thread, and returns false if no game is running.
    void OpenLinksWith(std::function<bool(const std::string& link)> open);

    // The device and the token of the sample's player.
    static constexpr const char* playersDevice = "5a3e0000000000000000000000000000";
    static constexpr const char* playersToken = "sample";

  private:
    struct State;
    std::unique_ptr<State> _state;
};
