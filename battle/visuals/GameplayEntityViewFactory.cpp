#include "battle/visuals/GameplayEntityViewFactory.h"
#include "KeltoGameDataTypes/schema/combat_objects_generated.h"
#include "KeltoGameDataTypes/schema/enemies_generated.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoRules/SkillData.h"
#include "ZorvikCore/Logger.h"
#include "battle/visuals/EntityLoading.h"
#include "battle/visuals/Figure.h"
#include "engine/assets/Template.h"
#include "engine/world/Picking.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroService.h"
#include "toolkit/ResourceCache.h"

namespace battle
{
static const std::string runeKey = "rune_view_pool_key";

// --- pools

void GameplayEntityViewFactory::DisposeAll()
{
    for (const auto& [address, pool] : _viewPools)
        for (const auto& view : pool.all)
            if (view) dynamic_cast<IEntityView&>(*view.Get()).Dispose();
    _viewPools.clear();
}

void GameplayEntityViewFactory::Init(engine::SceneObject& root, const std::vector<ViewAssetConfig>& assets)
{
    DisposeAll();
    _root = &root;
    const auto& cache = The<ResourceCache>();
    const auto fill = [this](Pool& pool, std::size_t count) {
        while (pool.free.size() < count) pool.free.emplace_back(MakeView(pool));
    };
    for (const ViewAssetConfig& asset : assets)
    {
        if (_viewPools.contains(asset.address)) continue;
        const auto loaded = cache.GetResource<engine::Template>(asset.address);
        const engine::SceneObject* model = loaded ? loaded->Root() : nullptr;
        if (!model || (!model->Get<UnitViewDataConfig>() && !model->Get<GadgetView>()))
        {
            Logger::Error(model ? "The template of an entity view has no config" : "An entity view has no template",
                          Owner::Tag10, {{"id", asset.address}});
            continue;
        }
        Pool& pool = _viewPools[asset.address];
        pool.asset = loaded;
        fill(pool, asset.defaultPoolSize);
    }
    fill(_viewPools[runeKey], 1);
}

// Makes a view, which is out of sight until it is used. Until then, it is also inactive, except for runes.
engine::Component* GameplayEntityViewFactory::MakeView(Pool& pool)
{
    engine::SceneObject* object = pool.asset ? engine::Copy(*pool.asset->Root(), _root.Get())
                                             : _root->AddChild(Make<engine::SceneObject>("Rune"));
    engine::Component* view = nullptr;
    if (!pool.asset)
        view = object->Add<RuneView>();
    else if (object->Get<GadgetView>())
        view = object->Get<GadgetView>();
    else
    {
        UnitGameplayView* unit = object->Get<HeroViewDataConfig>()
                                     ? static_cast<UnitGameplayView*>(object->Add<HeroGameplayView>())
                                     : object->Add<EnemyGameplayView>();
        object->GetOrAdd<engine::CapsuleCollider>();
        unit->Init();
        view = unit;
    }
    object->SetPosition(outOfSight);
    if (pool.asset) object->SetActive(false);
    pool.all.emplace_back(view);
    return view;
}

engine::Component* GameplayEntityViewFactory::Take(const std::string& key)
{
    const auto found = _viewPools.find(key);
    if (found == _viewPools.end() || !_root) return nullptr;
    Pool& pool = found->second;
    while (!pool.free.empty())
    {
        const Ref<engine::Component> view = pool.free.back();
        pool.free.pop_back();
        if (view) return view.Get();
    }
    return MakeView(pool);
}

template <class T>
T* GameplayEntityViewFactory::TakeAs(const std::string& key, const std::string& unitId)
{
    auto* view = dynamic_cast<T*>(Take(key));
    if (!view) Logger::Error("Incorrect View Type", Owner::Tag10, {{"unit id", unitId}, {"template", key}});
    return view;
}

void GameplayEntityViewFactory::ReturnView(IEntityView& view)
{
    view.Dispose();
    auto* component = dynamic_cast<engine::Component*>(&view);
    for (auto& [address, pool] : _viewPools)
        if (std::ranges::find(pool.all, Ref(component)) != pool.all.end() &&
            std::ranges::find(pool.free, Ref(component)) == pool.free.end())
            pool.free.emplace_back(component);
}

// --- views

template <class Row>
static UnitViewBindingData BindingOf(const Row& row, std::string address)
{
    return {std::move(address),   "#f01010",   {row.HealthBarScaleX, row.HealthBarScaleY, 1},
            row.HealthBarYOffset, row.Element, std::is_same_v<Row, data::HeroDataT>};
}

HeroGameplayView* GameplayEntityViewFactory::CreateHeroView(const sim::HeroSnapshot& hero, sim::PlayerHandle owner)
{
    const data::HeroDataT* row = Hero::GetHeroData(hero.Id);
    const std::string address = ModelAddress(hero);
    auto* view = row ? TakeAs<HeroGameplayView>(address, row->Id) : nullptr;
    if (!view) return nullptr;

    // Uses the skill rank of the player's own hero, even if the level changes the hero.
    sim::HeroSnapshot asOwned = hero;
    if (const HeroRecord owned = The<HeroService>().GetHero(hero.HeroUniqueId)) asOwned.Skill = owned->Skill;
    const sim::ActionData* ability = HeroGameplayView::FindAbility(asOwned);
    view->BindToSim(hero, owner, ability && ability->IsAutocast, BindingOf(*row, address));
    return view;
}

EnemyGameplayView* GameplayEntityViewFactory::CreateEnemyView(const frames::EnemySpawnInitDataT& spawned,
                                                              const data::EnemyDataT& enemy)
{
    if (!_viewPools.contains(enemy.AssetName))
    {
        Logger::Error("An enemy's view has no template", Owner::Tag10, {{"unit id", enemy.Id}});
        return nullptr;
    }
    auto* view = TakeAs<EnemyGameplayView>(enemy.AssetName, enemy.Id);
    if (!view) return nullptr;
    view->BindEnemyView(spawned, enemy, BindingOf(enemy, enemy.AssetName));
    view->SetInPlay(spawned.EntityHandle, spawned.TimeHandle);
    return view;
}

RuneView* GameplayEntityViewFactory::CreateRuneView(const data::RunesDataT& rune)
{
    return TakeAs<RuneView>(runeKey, rune.Id);
}

GadgetView* GameplayEntityViewFactory::CreateGadgetView(const data::GadgetsDataT& gadget)
{
    return TakeAs<GadgetView>(gadget.ViewAddress, gadget.Id);
}
} // namespace battle
