#pragma once
// What a player has asked for, in a file: read again in the same order, it makes him who he was. A request is written
// before its reply goes out, so a program that is killed loses nothing that was answered.
//
//     Journal journal(folder / "player.journal");
//     SamplePlayer player(gameData, journal.Born());
//     journal.Read([&](DateTime time, std::span<const std::uint8_t> request) { ... });
//     journal.Write(DateTime::UtcNow(), request);
#include "ZorvikCore/DateTime.h"
#include <filesystem>
#include <fstream>
#include <functional>
#include <span>
#include <vector>

class Journal
{
  public:
    // Without a path nothing is kept. One that can't be read is put aside, and said so.
    explicit Journal(std::filesystem::path path);

    DateTime Born() const { return _born; }
    void Read(const std::function<void(DateTime, std::span<const std::uint8_t>)>& visit);
    void Write(DateTime time, std::span<const std::uint8_t> request);

  private:
    void Begin();

    std::filesystem::path _path;
    std::ofstream _file;
    DateTime _born = DateTime::UtcNow();
};
