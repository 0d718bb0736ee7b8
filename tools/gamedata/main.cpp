// Turns the game data's JSON files into the files that the game reads: one for each family, and their catalog.
//
//     gamedata SCHEMAS ROWS ASSETS OUT [COPIES]        folders below the current one; OUT is created
//
// Only files that changed are written. COPIES, for benchmarks, is how many times each row is written.
#include "ZorvikCore/Md5.h"
#include "ZorvikCore/Sort.h"
#include "tools/gamedata/AssetNames.h"
#include "tools/gamedata/Writer.h"
#include "tools/gamedata/checks/Checks.h"
#include <filesystem>
#include <fstream>
#include <iostream>

static void WriteFile(const std::filesystem::path& path, const std::string& bytes)
{
    std::ifstream old(path, std::ios::binary);
    if (old && std::string(std::istreambuf_iterator<char>(old), {}) == bytes) return;
    std::ofstream file(path, std::ios::binary);
    file << bytes;
    if (!file.flush()) throw std::runtime_error("The file can't be written: " + path.string());
}

// Repeats each row this many times, under different keys.
static void AddCopies(FamilyRows& family, int copies)
{
    for (RowList& list : family.lists)
    {
        std::vector<Row> all;
        for (const Row& row : list.rows)
            for (int i = 0; i < copies; i++)
            {
                all.push_back(row);
                if (i > 0) all.back().key += "." + std::to_string(1000 + i);
            }
        if (list.keys) std::ranges::sort(all, {}, &Row::key);
        list.rows = std::move(all);
    }
}

static int Build(const std::string& schemas, const std::string& rows, const std::string& assets,
                 const std::filesystem::path& out, int copies)
{
    Schema schema(schemas);
    Mistakes mistakes;
    auto families = ReadRows(schema, rows, mistakes);
    const Ids names = ReadAssetNames(assets);
    std::map<std::string, std::string> files;
    const auto write = [&](Mistakes& found) {
        Writer writer(schema, families, names, found);
        for (const FamilyRows& family : families) files[family.name + ".bin"] = writer.Write(family);
    };
    write(mistakes);
    if (mistakes.lines.empty()) // mistakes within single rows come first
    {
        CheckScripts(families, mistakes);
        CheckProgress(families, mistakes);
        CheckLevels(families, names, mistakes);
    }
    // A misnamed member causes further mistakes elsewhere, so it comes first.
    const auto isMisnamed = [](const auto& line) { return line.find("there is no such member") != line.npos; };
    StableSort(mistakes.lines, [&](const auto& a, const auto& b) { return isMisnamed(a) && !isMisnamed(b); });
    for (const auto& line : mistakes.lines) std::cerr << line << "\n";
    if (!mistakes.lines.empty()) return 1;
    if (copies > 1)
    {
        for (FamilyRows& family : families) AddCopies(family, copies);
        Mistakes ofCopies; // the copies' mistakes, such as unknown keys, aren't reported
        write(ofCopies);
    }

    std::filesystem::create_directories(out);
    nlohmann::json catalog;
    for (const auto& [name, bytes] : files)
    {
        WriteFile(out / name, bytes);
        catalog["Entries"].push_back({{"Name", name}, {"Hash", Md5(bytes)}});
    }
    WriteFile(out / "client.catalog", catalog.dump(1) + "\n");
    return 0;
}

int main(int count, char** arguments)
{
    if (count != 5 && count != 6)
    {
        std::cerr << "gamedata SCHEMAS ROWS ASSETS OUT [COPIES]\n";
        return 2;
    }
    try
    {
        return Build(arguments[1], arguments[2], arguments[3], arguments[4], count == 6 ? std::stoi(arguments[5]) : 1);
    }
    catch (const std::exception& error)
    {
        std::cerr << error.what() << "\n";
        return 1;
    }
}
