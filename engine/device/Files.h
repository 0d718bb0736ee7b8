#pragma once
// Where the game reads and writes its files, and how it does so.
//
//     const auto folder = engine->Part<Folders>().writable / "news";
//     WriteFile(folder / "latest.json", text);              // whole or not at all
//     for (const auto& file : ListFiles(folder, "*.json")) ...
//
// Names come from code: what a server or game data says is no path.
#include "engine/scene/EnginePart.h"
#include <filesystem>
#include <optional>

namespace engine
{
// The program sets the folders before anybody reads or writes. Without `writable` nothing is kept beyond this run.
class Folders : public EnginePart
{
  public:
    std::filesystem::path builtIn;  // files that come with the program, and are only read
    std::filesystem::path writable; // files of this player
    std::filesystem::path keys;     // apart from `writable`, so that a copy of that gives away no secret

    void OnStep(Step) override {}
};

// Nothing if the file can't be read.
std::optional<std::string> ReadFile(const std::filesystem::path& file);

// The file is written aside and renamed, so that a crash leaves the old one. Makes the folder. A private file can be
// read by this user only. False, and a log line, if it fails.
enum class Access
{
    Usual,
    Private
};
bool WriteFile(const std::filesystem::path& file, std::string_view content, Access access = Access::Usual);

// The files whose names fit, such as "*.json", sorted. Without folders and their files.
std::vector<std::filesystem::path> ListFiles(const std::filesystem::path& folder, const std::string& pattern = "*");

void DeleteTree(const std::filesystem::path& folder);
} // namespace engine
