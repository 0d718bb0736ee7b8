#pragma once
// Makes the views of a battle while it loads, and hands them out. Enemies' views are pooled.
//
//     auto* factory = ServicesManager::Set<GameplayEntityViewFactory>(Make<GameplayEntityViewFactory>());
//     factory->Init(*entityViews, {{"goblin", 5}, {"thorn_archer", 1}});       // their templates are loaded
//     EnemyGameplayView* view = factory->CreateEnemyView(spawned, *enemyData); // in play; null if it fails
//     factory->ReturnView(*view);
//
// A template has a HeroViewDataConfig, an EnemyViewDataConfig or a GadgetView at its root. A missing template is
// logged, and the others still work.
#include "SimUpdateDataTypes/records_generated.h"
#include "ZorvikCore/Services.h"
#include "battle/visuals/EnemyGameplayView.h"
#include "battle/visuals/HeroGameplayView.h"
#include "battle/visuals/TileObjectViews.h"
#include "engine/assets/Assets.h"
#include <map>

namespace engine
{
class Template;
}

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
    void Init(engine::SceneObject& root, const std::vector<ViewAssetConfig>& assets); // a second call starts over

    HeroGameplayView* CreateHeroView(const sim::HeroSnapshot& hero, sim::PlayerHandle owner);
    EnemyGameplayView* CreateEnemyView(const frames::EnemySpawnInitDataT& spawned, const data::EnemyDataT& enemy);
    RuneView* CreateRuneView(const data::RunesDataT& rune);         // call InitNewRune next
    GadgetView* CreateGadgetView(const data::GadgetsDataT& gadget); // call InitNewGadget next

    void ReturnView(IEntityView& view);

    void OnDestroy() override { DisposeAll(); }

  private:
    // The views of one template.
    struct Pool
    {
        engine::Share<engine::Template> asset; // null for runes
        std::vector<Ref<engine::Component>> all, free;
    };

    engine::Component* MakeView(Pool& pool);
    engine::Component* Take(const std::string& key);
    template <class T>
    T* TakeAs(const std::string& key, const std::string& unitId);
    void DisposeAll();

    Ref<engine::SceneObject> _root;
    std::map<std::string, Pool> _viewPools; // by the address of the template
};
} // namespace battle
