// Implements the interface by which `services/` asks about battles, and the debug commands for battles.
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "KeltoGameDataTypes/runtime/LevelUtility.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/runtime/WaveSpawnAnalysis.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "KeltoNetworking/game/battles_generated.h"
#include "ZorvikCore/ClosestWord.h"
#include "ZorvikCore/DebugCommand.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Reflect.h"
#include "battle/game/BattleReturn.h"
#include "battle/game/GameController.h"
#include "battle/game/GameplayLoadingService.h"
#include "services/GameDefs.h"
#include "services/IsSomebodyPlaying.h"
#include "services/above/IBattle.h"
#include "services/campaigns/WorldService.h"
#include "services/heroes/HeroService.h"
#include "shell/ContentDownloadService.h"
#include "toolkit/screens/ScreenDirector.h"
#include <algorithm>
#include <sstream>

namespace battle
{
namespace
{
// Returns the addresses of all assets that the first level needs, with any of the player's heroes.
std::vector<std::string> GetFirstLevelAddresses()
{
    const auto& gameData = The<AbGameDataService>();
    const std::string& levelId = SO_GameDefs::Current().firstLevelId;
    const auto level = LevelUtility::GetGameplayLevelData(levelId, gameData, true);
    if (!level) return {};
    std::vector<std::string> heroIds;
    for (const HeroRecord& hero : The<HeroService>().GetAllOwnedHeroes()) heroIds.push_back(hero->HeroId);
    return GameplayLoadingService::BuildAddressesRequiredForLevel(
        *level, heroIds, WaveSpawnAnalysis::GetEnemiesToLoad(The<GameDataService>(), gameData, levelId, {}));
}

class Battles : public GameService, public IBattle
{
  public:
    Battles()
    {
        ServicesManager::Share<IBattle>(this);
        if (auto* content = ServicesManager::Get<ContentDownloadService>())
            content->FirstLevelAddresses = {this, &GetFirstLevelAddresses};
    }

    bool IsRunning() const override
    {
        const auto* game = ServicesManager::Get<GameController>();
        return game && game->IsActive();
    }

    bool IsInteractive() const override
    {
        const auto* game = ServicesManager::Get<GameController>();
        return game && game->InGameplayState();
    }

    Task<bool> LeaveFor(std::vector<std::string> way) override
    {
        const auto* game = ServicesManager::Get<GameController>();
        if (!game || game->State() != GameState::GameOver ||
            !The<ScreenDirector>().IsScreenOrDialogInStack("ui-screen-level"))
            co_return false;
        co_await The<BattleReturn>().GoAlong(std::move(way));
        co_return true;
    }

    Task<std::string> LoadLevel(std::string levelId, std::string teamId, std::string battleId) override
    {
        const auto result = co_await GameplayLoadingService::LoadLevel(
            LevelLoadData::LocalLoad(std::move(levelId), std::move(teamId), std::move(battleId)));
        co_return result.success ? "" : result.DisplayCode() + " " + result.failReason;
    }

    float GetLoadProgress() const override
    {
        const auto* battle = ServicesManager::Get<GameplayLoadingService>();
        return battle ? battle->GetLoadProgress() : 0;
    }

    Task<> PlayLoadedLevel() override
    {
        auto* battle = ServicesManager::Get<GameplayLoadingService>(true);
        return battle ? battle->PlayLoadedLevel() : DoneTask();
    }
};

const MadeForPlayer<Battles> battles;

// Returns the player's heroes with these ids or, if there are none, the default team or the player's oldest heroes.
std::vector<HeroUniqueId> ChooseTeam(const std::vector<std::string>& wanted)
{
    const auto& heroes = The<HeroService>();
    std::vector<HeroUniqueId> chosen;
    for (const std::string& id : wanted)
        for (const HeroRecord& hero : heroes.GetAllOwnedHeroes())
            if (hero->HeroId == id)
            {
                chosen.push_back(hero->HeroUniqueId);
                break;
            }
    if (!chosen.empty()) return chosen;
    if (const TeamRecord team = heroes.GetDefaultTeam()) return team->HeroUniqueIds;
    std::vector<HeroUniqueId> team;
    for (const HeroRecord& hero : heroes.GetAllOwnedHeroes())
        if (team.size() < static_cast<std::size_t>(Constants().MaxHeroesOnATeam())) team.push_back(hero->HeroUniqueId);
    return team;
}

// Starts the level as its button does. A level that isn't open yet can be played too, but without rewards.
Task<DebugResult> PlayLevel(std::string input)
{
    NeedPlayer();
    std::istringstream words(input);
    std::string levelId;
    words >> levelId;
    const std::vector<std::string> wanted(std::istream_iterator<std::string>(words), {});
    if (!Row<SO_LevelData>(levelId)) co_return DebugResult{false, Format("Invalid level '{0}'", levelId)};
    const auto owned = The<HeroService>().GetAllOwnedHeroIds();
    for (const std::string& id : wanted)
        if (std::ranges::find(owned, id) == owned.end())
            co_return DebugResult{false, "You have no " + id + DidYouMean(id, owned)};
    const std::vector<HeroUniqueId> team = ChooseTeam(wanted);
    const auto reply = co_await The<WorldService>().StartBattle(levelId, false, team);
    if (!reply) co_return DebugResult{false, "The server doesn't answer"};
    const auto level = LevelUtility::GetGameplayLevelData(levelId, The<AbGameDataService>(), true);
    const auto mode = level && level->IsPvp() ? sim::GameMode::PlayerVsPlayer : sim::GameMode::SinglePlayer;
    co_await GameplayLoadingService::LoadAndPlayLevel(
        LevelLoadData::LocalLoad(levelId, team, reply->BattleId, false, mode));
    const std::string answer = gamemsg::EnumNameStartBattleResult(reply->Result);
    const bool counts = reply->Result == gamemsg::StartBattleResult::Started;
    co_return DebugResult{true, counts ? answer : "Played for nothing: " + answer};
}

Task<DebugResult> LeaveBattle(std::string place)
{
    const auto* game = ServicesManager::Get<GameController>();
    auto* out = ServicesManager::Get<BattleReturn>();
    if (!game || !game->IsActive() || !out) co_return DebugResult{false, "There is no battle"};
    static const std::vector<std::string> places = {"home", "map", "team"};
    if (!place.empty() && std::ranges::find(places, place) == places.end())
        co_return DebugResult{false, "No way leads there" + DidYouMeanOneOf(place, places)};
    using enum BattleReturn::InitStyle;
    const std::string levelId = game->GetLevelData()->Id;
    if (place == "map")
        co_await out->GoToMap(levelId, SelectNextLevel);
    else if (place == "team")
        co_await out->GoBackToLevelSelect(levelId, OpenLevel);
    else
        co_await out->GoToHome();
    co_return DebugResult{true, "Left " + levelId};
}

const DebugCommand playLevel{
    "Play Level", "Plays a level with the default team, or with heroes of yours. Format is 'level_id hero_id ...'",
    &PlayLevel};
const DebugCommand leaveBattle{"Leave Battle", "Format is 'home', 'map' or 'team'", &LeaveBattle};
} // namespace
} // namespace battle
