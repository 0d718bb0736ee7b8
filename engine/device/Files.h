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
// The program sets them before anybody reads or writes. With an empty one nothing is kept beyond this run.
class Folders : public EnginePart
{
  public:
    std::filesystem::path builtIn;  // comes with the program, and is only read
    std::filesystem::path writable; // of this player
    std::filesystem::path keys;     // apart from it, so that a copy of the other folder gives away no secret

    void OnStep(Step) override {}
};

// Nothing if it can't be read.
std::optional<std::string> ReadFile(const std::filesystem::path& file);

// Written aside and renamed, so that a crash leaves the old one. Makes the folder. What is private can be read by this
// user only. False, and a log line, if it fails.
enum class Access
{
    Usual,
    Private
};
bool WriteFile(const std::filesystem::path& file, std::string_view content, Access access = Access::Usual);

// Those whose name fits, such as "*.json", sorted. Without folders, and without what lies in them.
std::vector<std::filesystem::path> ListFiles(const std::filesystem::path& folder, const std::string& pattern = "*");

void DeleteTree(const std::filesystem::path& folder);
} // namespace engine
