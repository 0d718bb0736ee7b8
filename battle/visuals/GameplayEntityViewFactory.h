#pragma once
// Makes the views of a battle while it loads, and hands them out. Enemies' views are used again and again.
//
//     auto* factory = ServicesManager::Set<GameplayEntityViewFactory>(Make<GameplayEntityViewFactory>());
//     factory->Init(*entityViews, {{"goblin", 5}, {"thorn_archer", 1}});       // their templates are loaded
//     EnemyGameplayView* view = factory->CreateEnemyView(spawned, *enemyData); // in play; nothing if it fails
//     factory->ReturnView(*view);
//
// A template has a HeroViewDataConfig, an EnemyViewDataConfig or a GadgetView at its root. One that is missing is
// logged, and the others serve.
#include "ZorvikCore/Services.h"
#include "battle/visuals/EntityViews.h"
#include <map>

namespace battle
{
struct ViewAssetConfig
{
    std::string address;
    std::uint32_t defaultPoolSize = 1;
};

class GameplayEntityViewFactory : public Service
{
  public:
    GameplayEntityViewFactory();
    ~GameplayEntityViewFactory() override;

    void Init(engine::SceneObject& root, const std::vector<ViewAssetConfig>& assets); // anew, if it is called again

    HeroGameplayView* CreateHeroView(const sim::HeroSnapshot& hero, sim::PlayerHandle owner);
    EnemyGameplayView* CreateEnemyView(const frames::EnemySpawnInitDataT& spawned, const data::EnemyDataT& enemy);
    RuneView* CreateRuneView(const data::RunesDataT& rune);         // then InitNewRune
    GadgetView* CreateGadgetView(const data::GadgetsDataT& gadget); // then InitNewGadget

    void ReturnView(IEntityView& view);

    void OnDestroy() override;

  private:
    struct Pools;
    std::unique_ptr<Pools> _pools;
};
} // namespace battle
