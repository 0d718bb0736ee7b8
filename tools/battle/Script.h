#pragma once
// Reads the battles of `sample/battles/`, in the format that main.cpp beside this file describes.
#include "KeltoGameDataTypes/Enums.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoRules/HeroUtility.h"
#include "ZorvikCore/Reflect.h"
#include "ZorvikCore/Vectors.h"
#include <sstream>

namespace sim
{
struct Command
{
    float time = 0;
    std::string name;
    std::string hero;
    Int2 tile;
    data::Facing facing = data::Facing::NONE;
};

struct Script
{
    std::string level;
    int seed = 0;
    float speed = 1;
    int heroLevel = 1;
    int heroSkill = 1;
    std::vector<std::string> team;
    std::map<std::string, HeroUniqueId> ids; // the player's ids of these heroes; heroes without one are numbered
    std::vector<std::string> bots;
    std::vector<Command> commands;
};

inline Command ReadCommand(const std::string& time, std::istream& line)
{
    Command command;
    std::string facing = "NONE";
    line >> command.name;
    if (command.name != "gadget") line >> command.hero;
    if (command.name == "gadget" || command.name == "deploy") line >> command.tile.x >> command.tile.y;
    if (command.name == "deploy") line >> facing;
    const auto knownFacing = FromText<data::Facing>(facing);
    if (!line || !(std::istringstream(time) >> command.time) || !knownFacing) line.setstate(std::ios::badbit);
    command.facing = knownFacing.value_or(data::Facing::NONE);
    return command;
}

// Makes a hero as a player would own it: evolved as far as its level requires.
inline HeroSnapshot RaisedHero(const std::string& id, int level, int skill, const IGameDataProvider& gameData)
{
    const auto* row = gameData.GetItem<SO_HeroData>(id);
    if (!row) throw std::invalid_argument("There is no such hero: " + id);
    int evolution = row->NatStar;
    const int last = HeroUtility::GetMaxEvolution(row->NatStar, gameData);
    while (evolution < last && HeroUtility::GetLevelCap(row, evolution, gameData) < level) evolution++;
    return HeroUtility::CreateFake(id, level, 0, evolution, skill);
}

inline Script ReadScript(std::istream& file)
{
    Script script;
    for (std::string text; std::getline(file, text);)
    {
        std::istringstream line(text);
        std::string word;
        if (!(line >> word)) continue;
        if (word == "level")
            line >> script.level;
        else if (word == "seed")
            line >> script.seed;
        else if (word == "speed")
            line >> script.speed;
        else if (word == "hero_level")
            line >> script.heroLevel;
        else if (word == "hero_skill")
            line >> script.heroSkill;
        else if (word == "team")
            while (line >> word) script.team.push_back(word);
        else if (word == "bots")
            while (line >> word) script.bots.push_back(word);
        else
            script.commands.push_back(ReadCommand(word, line));
        if (!(script.speed > 0) || line.bad() || (line.fail() && !line.eof()))
            throw std::invalid_argument("It can't be read: " + text);
    }
    return script;
}
} // namespace sim
