// What others ask of battles without knowing them, and what developers type.
#include "KeltoNetworking/game/battles_generated.h"
#include "ZorvikCore/DebugCommand.h"
#include "ZorvikCore/Reflect.h"
#include "battle/client/GameController.h"
#include "battle/client/GameplayLoadingService.h"
#include "services/above/IBattle.h"
#include "services/campaigns/WorldService.h"
#include "services/heroes/HeroService.h"

namespace battle
{
namespace
{
class Battles : public GameService, public IBattle
{
  public:
    Battles() { ServicesManager::Share<IBattle>(this); }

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

    Task<bool> LoadLevel(std::string levelId, std::string teamId, std::string battleId) override
    {
        const auto result = co_await GameplayLoadingService::LoadLevel(
            LevelLoadData::LocalLoad(std::move(levelId), std::move(teamId), std::move(battleId)));
        co_return result.success;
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

// With the default team, as if its button had been pressed.
Task<DebugResult> PlayLevel(std::string levelId)
{
    auto* world = ServicesManager::Get<WorldService>();
    const auto* heroes = ServicesManager::Get<HeroService>();
    const TeamRecord team = heroes ? heroes->GetDefaultTeam() : nullptr;
    if (!world || !team) co_return DebugResult{false, "There is no team"};
    const auto reply = co_await world->StartBattle(levelId, false, team->HeroUniqueIds);
    if (!reply || reply->Result != gamemsg::StartBattleResult::Started)
        co_return DebugResult{false, reply ? ToText(reply->Result) : "The server doesn't answer"};
    co_await GameplayLoadingService::LoadAndPlayLevel(LevelLoadData::LocalLoad(levelId, team->Id, reply->BattleId));
    co_return DebugResult{true, levelId};
}

const DebugCommand playLevel{"Play Level", "Plays a level with the default team. Format is 'level_id'", &PlayLevel};
} // namespace
} // namespace battle
