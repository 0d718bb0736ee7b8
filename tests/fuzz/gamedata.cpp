// Fuzzes game data files, and the abilities that are made of them.
#include "KeltoGameDataTypes/Families.h"
#include "KeltoGameDataTypes/Maps.h"
#include "KeltoGameDataTypes/SkillScripts.h"
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "KeltoRules/SkillDefinitions.h"
#include "tests/fuzz/Fuzz.h"
#include <fstream>

template <class Set>
static void ReadAll(const void* set)
{
    const auto& rows = *static_cast<const Set*>(set);
    for (const std::string_view key : rows.GetKeys()) rows.GetItem(key);
}

// The first byte of the input says which family follows.
void Try(std::string_view input)
{
    if (input.empty()) return;
    const auto& families = data::AllFamilies();
    const data::Family& family = *families[static_cast<unsigned char>(input[0]) % families.size()];
    try
    {
        const auto set = family.load(std::string(input.substr(1)));
        if (family.name == "SkillScripts")
            const sim::SkillDefinitionLibrary library(static_cast<const SO_SkillScripts*>(set.get()));
        if (family.name == "HeroData") ReadAll<SO_HeroData>(set.get());
        if (family.name == "LevelData") ReadAll<SO_LevelData>(set.get());
        if (family.name != "Maps") return;
        const auto& maps = *static_cast<const SO_Maps*>(set.get());
        for (const std::string_view id : maps.GetKeys()) maps.GetItem(id);
    }
    catch (const std::runtime_error&)
    {
        // The input is refused.
    }
}

std::vector<std::string> Examples()
{
    std::vector<std::string> examples;
    const auto& families = data::AllFamilies();
    for (std::size_t i = 0; i < families.size(); i++)
    {
        std::ifstream file(GameDataFolders::BesideProgram() / (std::string(families[i]->name) + ".bin"),
                           std::ios::binary);
        examples.push_back(std::string(1, static_cast<char>(i)));
        examples.back().append(std::istreambuf_iterator<char>(file), {});
    }
    return examples;
}
