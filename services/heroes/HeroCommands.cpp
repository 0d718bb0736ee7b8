// Developer commands for the progress of heroes.
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoNetworking/game/debug_generated.h"
#include "ZorvikCore/DebugCommand.h"
#include "ZorvikCore/Format.h"
#include "net/ServerCommunicator.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroService.h"
#include "toolkit/LocalizationService.h"
#include <algorithm>

using namespace gamemsg;

namespace
{
struct Progress
{
    int level, ascension, evolution, skill;
};

constexpr Progress highest{1000, 1000, 1000, 1000};
} // namespace

static net::ServerCommunicator& Server()
{
    return The<net::ServerCommunicator>();
}

// Limits the wanted progress to what a hero can reach.
static Progress Clamp(const Progress& wanted, const data::HeroDataT& row)
{
    const int evolution = Hero::GetMaxEvolution(row.NatStar);
    const int ascension = Hero::GetMaxAscension(row.NatStar, evolution);
    const int skill = Hero::GetMaxSkillRank(row.NatStar, evolution, ascension);
    return {std::max(1, std::min(wanted.level, Hero::GetLevelCap(&row, evolution))),
            std::max(0, std::min(wanted.ascension, ascension)), std::max(1, std::min(wanted.evolution, evolution)),
            std::max(1, std::min(wanted.skill, skill))};
}

// Refuses an evolution below the hero's natural stars.
static std::optional<DebugResult> Refuse(const Progress& wanted, const data::HeroDataT& row)
{
    if (wanted.evolution >= row.NatStar) return {};
    return DebugResult{false,
                       Format("{0} has {1} stars, and no evolution below that", Hero::GetName(&row), row.NatStar)};
}

static Task<DebugResult> SetProgress(HeroRecord hero, Progress wanted)
{
    if (!hero) co_return DebugResult{false, "Hero not owned"};
    const auto* row = Hero::GetHeroData(hero->HeroId);
    if (!row) co_return DebugResult{false, "Non-existing hero id"};
    if (const auto refusal = Refuse(wanted, *row)) co_return *refusal;
    const Progress progress = Clamp(wanted, *row);
    const auto reply = co_await Server().DebugSetHeroProgression(hero->HeroUniqueId, progress.level, progress.ascension,
                                                                 progress.evolution, progress.skill);
    co_return DebugResult::Of(reply);
}

template <class Choose>
static Reply<DebugResponseT> SetAll(Choose choose)
{
    std::vector<std::shared_ptr<DebugHeroProgressionRecordT>> records;
    for (const HeroRecord& hero : The<HeroService>().GetAllOwnedHeroes())
        if (const auto* row = Hero::GetHeroData(hero->HeroId))
        {
            const Progress progress = choose(*row);
            auto record = std::make_shared<DebugHeroProgressionRecordT>();
            record->HeroUniqueId = hero->HeroUniqueId.ToText();
            record->Level = progress.level;
            record->Ascension = progress.ascension;
            record->Evo = progress.evolution;
            record->Skill = progress.skill;
            records.push_back(std::move(record));
        }
    return Server().DebugSetMultipleHeroesProgression(records);
}

static Task<DebugResult> SetHero(std::string heroId, int level, int ascension, int evolution, int skill)
{
    if (!Hero::GetHeroData(heroId)) return DoneTask(DebugResult{false, "Non-existing hero id"});
    return SetProgress(The<HeroService>().GetHeroWithHighestScore(heroId), {level, ascension, evolution, skill});
}

static Task<DebugResult> SetUniqueHero(std::string id, int level, int ascension, int evolution, int skill)
{
    HeroUniqueId uniqueId;
    HeroUniqueId::FromText(id, uniqueId);
    return SetProgress(Hero::GetHeroInstance(uniqueId), {level, ascension, evolution, skill});
}

static Task<DebugResult> SetAllHeroes(int level, int ascension, int evolution, int skill)
{
    const Progress wanted{level, ascension, evolution, skill};
    for (const HeroRecord& hero : The<HeroService>().GetAllOwnedHeroes())
        if (const auto* row = Hero::GetHeroData(hero->HeroId))
            if (const auto refusal = Refuse(wanted, *row)) co_return *refusal;
    co_return DebugResult::Of(co_await SetAll([&](const auto& row) { return Clamp(wanted, row); }));
}

static Reply<DebugResponseT> MaxAllHeroes()
{
    return SetAll([](const auto& row) { return Clamp(highest, row); });
}

static Reply<DebugResponseT> ResetAllHeroes()
{
    return SetAll([](const auto& row) { return Progress{1, 0, row.NatStar, 1}; });
}

static Task<DebugResult> ListHeroes()
{
    std::string text;
    for (const HeroRecord& hero : The<HeroService>().GetAllOwnedHeroes())
    {
        const auto* row = Hero::GetHeroData(hero->HeroId);
        if (!row) return DoneTask(DebugResult{false, "missing hero data"});
        text += Format("<link=\"{0}\"><u><color=#9999ff>{1} ({2}): Level {3}, Evo {4}, Asc {5}, Skill "
                       "{6}</color></u></link><br><br>",
                       hero->HeroUniqueId.ToText().Str(), Hero::GetName(row), hero->HeroId, hero->Level,
                       hero->Evolution, hero->Ascension, hero->Skill);
    }
    return DoneTask(DebugResult{true, text});
}

static const DebugCommand commands[] = {
    {"Set Hero Progress", "Sets a hero to specified progress\nFormat: \"<hero ID> <level> <asc> <evo> <skill>\"",
     &SetHero},
    {"Set Unique Hero Progress",
     "Sets a specific hero to specified progress\nFormat: \"<hero unique ID> <level> <asc> <evo> <skill>\"",
     &SetUniqueHero},
    {"Set All Hero Progress", "Sets all your heroes to specified progress\nFormat: \"<level> <asc> <evo> <skill>\"",
     &SetAllHeroes},
    {"Max All Heroes Progress", "Max All Heroes Progress (level, asc, evo, skill)", &MaxAllHeroes},
    {"Reset All Heroes Progress", "Reset All Heroes Progress (level, asc, evo, skill)", &ResetAllHeroes},
    {"Get All Owned Heroes' Info",
     "Displays info on all owned heroes<br> Tap a line to copy the hero's UniqueId to clipboard", &ListHeroes}};
