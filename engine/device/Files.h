#pragma once
// Where the game reads and writes its files, and how it does so.
//
//     const auto folder = engine->Part<Folders>().writable / "news";
//     WriteFile(folder / "latest.json", text);              // whole or not at all
//     for (const auto& file : ListFiles(folder, "*.json")) ...
//
// File names come from code: never use a string from a server or from game data as a path.
#include "engine/scene/EnginePart.h"
#include <filesystem>
#include <optional>

namespace engine
{
// The program sets the folders before they are first used. Without `writable`, nothing is kept beyond this run.
class Folders : public EnginePart
{
  public:
    std::filesystem::path builtIn;  // read-only files that come with the program
    std::filesystem::path writable; // files of this player
    std::filesystem::path keys;     // apart from `writable`, so that a copy of that folder reveals no secrets

    void OnStep(Step) override {}
};

// Returns the file's content, or nullopt if it can't be read.
std::optional<std::string> ReadFile(const std::filesystem::path& file);

// Writes a temporary file and renames it, so that a crash leaves the old one intact. Creates the folder. A private file
// is readable by this user only. Logs a failure and returns false.
enum class Access
{
    Usual,
    Private
};
bool WriteFile(const std::filesystem::path& file, std::string_view content, Access access = Access::Usual);

// Lists the files in a folder whose names match a pattern such as "*.json", sorted. Not recursive.
std::vector<std::filesystem::path> ListFiles(const std::filesystem::path& folder, const std::string& pattern = "*");

void DeleteTree(const std::filesystem::path& folder);
} // namespace engine
