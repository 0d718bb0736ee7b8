#include "tools/picture/Battle.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/client/SimInputService.h"
#include "battle/client/TickManager.h"
#include "battle/game/AutoPlayService.h"
#include "battle/game/GameplayLoadingService.h"
#include "battle/visuals/EntityPickingService.h"
#include "battle/visuals/HeroGameplayView.h"
#include "battle/visuals/SimViewService.h"
#include "services/heroes/HeroService.h"
#include "tools/battle/Runner.h"
#include <fstream>

using namespace battle;

// Runs the battle headless and returns its recording.
static std::shared_ptr<const AutoPlayServerLog> Record(const sim::Script& script)
{
    sim::Runner runner(script);
    auto recording = std::make_shared<AutoPlayServerLog>();
    static_cast<sim::AutoplayLog&>(*recording) = runner.Fight().autoLog;
    recording->levelId = script.level;
    recording->heroSnapshots = runner.GetTeam();
    return recording;
}

void PlayBattle(const std::string& wanted, const std::function<void()>& advance)
{
    std::istringstream words(wanted);
    std::string path, second, chosen;
    std::getline(words, path, '@');
    std::getline(words, second, '@');
    std::getline(words, chosen);
    std::ifstream file(path);
    if (!file) throw std::invalid_argument("There is no " + path);
    sim::Script script = sim::ReadScript(file);
    for (const std::string& hero : script.team)
        if (const HeroRecords own = The<HeroService>().GetHeroes(hero); !own.empty())
            script.ids[hero] = own.front()->HeroUniqueId;
    if (!script.bots.empty()) throw std::invalid_argument("Only battles with a team of one's own can be drawn");

    LevelLoadData battle = LevelLoadData::LocalLoad(script.level, std::vector<HeroUniqueId>(), "picture");
    battle.Recording = Record(script);
    const auto loading = GameplayLoadingService::LoadAndPlayLevel(battle);
    for (int i = 0; i < 6000 && loading.IsRunning(); i++) advance(), MainLoop::Sleep(0.0005);
    auto* view = ServicesManager::Get<SimViewService>();
    auto* ticks = ServicesManager::Get<TickManager>();
    if (loading.IsRunning() || !view || !ticks) throw std::runtime_error("The battle can't be loaded");
    for (int i = 0; i < 5 && ticks->GetGameSpeed() != script.speed; i++) ticks->ToggleGameSpeed();

    const float until = second.empty() ? 0 : std::stof(second);
    for (int i = 0; i < 100000 && view->GetMainSimElapsedTime() < until; i++) advance();
    // Ends autoplay, so that the screen looks as in manual play.
    if (ClientInputBuffer* commands = SimInputService::Commands()) commands->CancelAutoplay();
    for (int i = 0; i < 6; i++) advance();
    if (chosen.empty()) return;
    const auto hero = std::ranges::find_if(battle.Recording->heroSnapshots,
                                           [&](const sim::HeroSnapshot& one) { return one.Id == chosen; });
    if (hero == battle.Recording->heroSnapshots.end()) throw std::invalid_argument("The team has no " + chosen);
    The<EntityPickingService>().TrySelect(view->GetLocalPlayerView()->GetHeroView(hero->HeroUniqueId));
    for (int i = 0; i < 60; i++) advance();
}
