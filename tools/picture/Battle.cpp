#include "tools/picture/Battle.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/client/ClientInputBuffer.h"
#include "battle/client/GameplayLoadingService.h"
#include "battle/client/SimViewService.h"
#include "battle/visuals/EntityPickingService.h"
#include "battle/visuals/EntityViews.h"
#include "services/heroes/HeroService.h"
#include "tools/battle/Script.h"
#include <fstream>

using namespace battle;

// What the simulation refuses is asked again a little later.
struct Orders : Object
{
    struct Order
    {
        sim::Command command;
        bool isWaiting = false;
    };

    std::vector<Order> orders;

    static HeroUniqueId IdOf(const std::string& heroId)
    {
        const HeroRecords heroes = ServicesManager::Get<HeroService>()->GetHeroes(heroId);
        if (heroes.empty()) throw std::invalid_argument("The player has no " + heroId);
        return heroes.front()->HeroUniqueId;
    }

    void Give(float now)
    {
        for (std::size_t i = 0; i < orders.size(); i++)
            if (!orders[i].isWaiting && orders[i].command.time <= now) Ask(i, now);
    }

    void Ask(std::size_t index, float now)
    {
        ClientInputBuffer* commands = SimInputService::Commands();
        if (!commands) return;
        const sim::Command& command = orders[index].command;
        orders[index].isWaiting = true;
        const ClientInputBuffer::Reply reply{this, [this, index, now](std::uint32_t, bool isDone) {
                                                 orders[index].isWaiting = isDone;
                                                 orders[index].command.time = now + 1;
                                             }};
        if (command.name == "deploy") commands->PurchaseHero(IdOf(command.hero), command.tile, command.facing, reply);
        if (command.name == "ability") commands->UseHeroAbil(IdOf(command.hero), reply);
        if (command.name == "sell") commands->SellHero(IdOf(command.hero), reply);
        if (command.name == "gadget") commands->ActivateGadget(command.tile, reply);
    }
};

void PlayBattle(const std::string& wanted, const std::function<void()>& advance)
{
    std::istringstream words(wanted);
    std::string path, second, chosen;
    std::getline(words, path, '@');
    std::getline(words, second, '@');
    std::getline(words, chosen);
    std::ifstream file(path);
    if (!file) throw std::invalid_argument("There is no " + path);
    const sim::Script script = sim::ReadScript(file);

    const Owned<Orders> orders = Make<Orders>();
    for (const sim::Command& command : script.commands) orders->orders.push_back({command});
    std::vector<HeroUniqueId> team;
    for (const std::string& hero : script.team) team.push_back(Orders::IdOf(hero));

    const auto loading =
        GameplayLoadingService::LoadAndPlayLevel(LevelLoadData::LocalLoad(script.level, team, "picture"));
    for (int i = 0; i < 6000 && loading.IsRunning(); i++) advance(), MainLoop::Sleep(0.0005);
    auto* battle = ServicesManager::Get<SimViewService>();
    if (loading.IsRunning() || !battle) throw std::runtime_error("The battle can't be loaded");

    const float until = second.empty() ? 0 : std::stof(second);
    for (int i = 0; i < 100000 && battle->GetMainSimElapsedTime() < until; i++)
    {
        orders->Give(battle->GetMainSimElapsedTime());
        advance();
    }
    if (chosen.empty()) return;
    ServicesManager::Get<EntityPickingService>()->TrySelect(
        battle->GetLocalPlayerView()->GetHeroView(Orders::IdOf(chosen)));
    for (int i = 0; i < 60; i++) advance();
}
