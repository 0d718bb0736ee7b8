// Runs a battle headless, from its level, seed, team and commands:
//
//     battle FILE [again|replay]
//     battle balance LEVEL [BATTLES [HERO_LEVEL [HERO_SKILL [HERO ...]]]]
//
// The second form plays a level many times with random teams: Balance.h. The first prints the events of the battle;
// with `again`, of the same battle after a restart; with `replay`, of a replay of its recording. A battle that goes
// differently after the restart ends there, and prints the difference.
//
//     level level_1_1
//     seed 7
//     speed 2
//     team hero_tide_guard hero_thorn_archer
//     hero_level 5
//     hero_skill 2
//     0 deploy hero_tide_guard 8 4 NORTH
//     20 ability hero_tide_guard
//     25 boost hero_tide_guard
//     31.5 sell hero_tide_guard
//     40 gadget 5 3
//
// Commands begin with their time in seconds. In place of a team, "bots LOGIC LOGIC" lets the computer play a match. The
// output is a line for each event, the battle's log and a checksum of the states of all units and players. The same
// file gives the same output, in every build.
#include "ZorvikCore/ConsoleLogger.h"
#include "tools/battle/Runner.h"
#include <fstream>

int main(int count, char** arguments)
{
    const bool isBalance = count > 2 && arguments[1] == std::string_view("balance");
    std::ifstream file(count > 1 ? arguments[1] : "");
    if (!isBalance && (!file || count > 3))
    {
        if (count == 2) std::cerr << "There is no " << arguments[1] << "\n";
        std::cerr
            << "battle FILE [again|replay]\nbattle balance LEVEL [BATTLES [HERO_LEVEL [HERO_SKILL [HERO ...]]]]\n";
        return 2;
    }
    const auto number = [&](int index, int otherwise) {
        return count > index ? std::stoi(arguments[index]) : otherwise;
    };
    ServicesManager::Set<Logger>(Make<Logger>())->AddLogger(std::make_shared<ConsoleLogger>());
    int result = 0;
    try
    {
        if (isBalance)
            sim::Balance({arguments[2],
                          number(3, 100),
                          number(4, 1),
                          number(5, 1),
                          {arguments + std::min(count, 6), arguments + count}});
        else
        {
            const sim::Script script = sim::ReadScript(file);
            sim::Runner(script).Play(count == 3 ? arguments[2] : "");
        }
    }
    catch (const std::exception& error)
    {
        std::cerr << error.what() << "\n";
        result = 1;
    }
    ServicesManager::DeleteAll();
    return result;
}
