#include "battle/visuals/EntityLoading.h"
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "KeltoGameDataTypes/runtime/GameplayLevelData.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/combat_objects_generated.h"
#include "KeltoGameDataTypes/schema/enemies_generated.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoSimulation/map/MapData.h"
#include "ZorvikCore/Words.h"
#include "battle/visuals/EntityDependencyLoader.h"
#include "engine/assets/Template.h"
#include "engine/draw/Sprite.h"
#include "services/campaigns/EnemyUtility.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroLook.h"
#include "shell/ContentDownloadService.h"
#include "toolkit/ResourceCache.h"

namespace battle
{
static const std::string battleGroup = "main_combat";
static const std::string heroIcons = "atlas-hero_icons";

std::string ModelAddress(std::string_view assetName)
{
    return ToLower(assetName);
}

std::string ModelAddress(const sim::HeroSnapshot& hero)
{
    const data::HeroDataT* row = Hero::GetHeroData(hero.Id);
    return row ? heroes::InEvolvedLook(ModelAddress(row->AssetName), *row, hero.Evo) : "";
}

template <class T>
static Task<bool> Load(std::string address, std::string group)
{
    if (address.empty()) co_return false;
    co_return co_await The<ResourceCache>().LoadAssetToGroup<T>(std::move(address), std::move(group)) != nullptr;
}

static Task<bool> Download(std::vector<std::string> addresses)
{
    return The<ContentDownloadService>().DownloadDependencies(std::move(addresses));
}

// --- heroes

// Logs assets that aren't downloaded yet, because the loading bar stands still while they are fetched.
static Task<> ReportMissingDownloads(sim::HeroSnapshot hero, std::vector<std::string> addresses, Models models)
{
    auto& content = The<ContentDownloadService>();
    for (const std::string& address : addresses)
        if (const std::int64_t size = co_await content.CheckDownloadSize({address}); size > 0)
            Logger::Warning("Loading bar hitch due to hero assets were not downloaded before calling this method",
                            Owner::Tag10,
                            {{"heroID", hero.Id},
                             {"forGameplay", models == Models::Load ? "True" : "False"},
                             {"address", address},
                             {"downloadSizeRemaining", std::to_string(size)}});
}

static Task<HeroLoadingTaskResult> LoadHero(sim::HeroSnapshot hero, std::string cacheGroup, Models models)
{
    HeroLoadingTaskResult result;
    std::vector<std::string> addresses{heroIcons};
    if (models == Models::Load) addresses.push_back(result.ViewAsset = ModelAddress(hero));
    co_await ReportMissingDownloads(hero, addresses, models);
    bool hasModel = models == Models::Skip;
    if (!hasModel) hasModel = co_await Load<engine::Template>(result.ViewAsset, battleGroup);
    if (!hasModel)
        Logger::Error("Could not load the model of a hero", Owner::Tag10,
                      {{"heroId", hero.Id}, {"address", result.ViewAsset}});
    const bool hasNeeds =
        EntityDependencyLoader::Check(co_await EntityDependencyLoader::LoadHero(hero, std::move(cacheGroup)));
    result.Success = hasModel && hasNeeds;
    co_return result;
}

Task<AllHeroesLoadedTaskResult> LoadHeroes(std::vector<sim::HeroSnapshot> heroes, std::string cacheGroup, Models models)
{
    std::vector<Task<HeroLoadingTaskResult>> loads;
    for (const sim::HeroSnapshot& hero : heroes) loads.push_back(LoadHero(hero, cacheGroup, models));
    AllHeroesLoadedTaskResult all;
    for (std::size_t i = 0; i < heroes.size() && all.WasSuccessful(); i++)
    {
        HeroLoadingTaskResult hero;
        try
        {
            hero = co_await loads[i];
        }
        catch (const std::exception&)
        {
            Logger::Exception(std::current_exception(), "Exception on hero load", Owner::Tag10,
                              {{"heroId", heroes[i].Id}});
        }
        if (!hero.Success) Logger::Error("Could not load hero", Owner::Tag10, {{"HeroId", heroes[i].Id}});
        all.HeroLoadResults.push_back(std::move(hero));
    }
    co_return all;
}

Task<bool> DownloadAndLoadHeroes(std::vector<sim::HeroSnapshot> heroes, std::string cacheGroup)
{
    std::vector<std::string> addresses{heroIcons};
    for (const sim::HeroSnapshot& hero : heroes)
    {
        const data::HeroDataT* row = Hero::GetHeroData(hero.Id);
        if (!row)
            Logger::Error("Invalid hero ID", Owner::Tag10, {{"heroId", hero.Id}});
        else if (row->AssetName.Str() != hero.Id)
        {
            Logger::Warning("Unexpected mismatch between heroes.csv id and asset_name", Owner::Tag10,
                            {{"heroId", hero.Id}});
            addresses.push_back(ModelAddress(row->AssetName));
        }
        addresses.push_back(hero.Id);
    }
    if (!co_await Download(std::move(addresses))) co_return false;
    co_return (co_await LoadHeroes(std::move(heroes), std::move(cacheGroup), Models::Skip)).WasSuccessful();
}

// --- enemies

Task<EnemyLoadingTaskResult> LoadEnemies(std::vector<std::string> enemyIds)
{
    EnemyLoadingTaskResult result;
    std::vector<Task<bool>> models, icons;
    for (const std::string& id : enemyIds)
    {
        const data::EnemyDataT* row = Row<SO_EnemyData>(id);
        if (!row)
        {
            Logger::Error("Invalid enemy ID", Owner::Tag10, {{"enemyId", id}});
            co_return result;
        }
        const std::string model = ModelAddress(row->AssetName);
        const std::string element = ToLower(data::EnumNameElementSystemTypes(row->Element));
        models.push_back(Load<engine::Template>(model, battleGroup));
        icons.push_back(Load<engine::Sprite>(EnemyUtility::GetIcon(*row), battleGroup));
        icons.push_back(Load<engine::Sprite>("atlas-icons[icon_attribute_" + element + "]", battleGroup));
        if (!EntityDependencyLoader::Check(co_await EntityDependencyLoader::LoadEnemy(id, battleGroup)))
            co_return result;
        result.EnemyViewAddresses.insert(model);
    }
    bool haveModels = true;
    for (const auto& model : models) haveModels = co_await model && haveModels;
    for (const auto& icon : icons) co_await icon;
    result.Success = haveModels;
    co_return result;
}

// --- the map

static Task<bool> LoadRunes(sim::MapData map)
{
    const auto* runes = AllRows<SO_RunesData>();
    if (!runes) co_return true;
    for (const std::string_view id : runes->GetKeys())
    {
        if (!map.ReferencesRuneOrGadgetId(id)) continue;
        co_await Load<engine::Sprite>(runes->GetItem(id)->IconAddress, battleGroup);
        const auto needs = co_await EntityDependencyLoader::LoadRune(std::string(id), battleGroup);
        if (!EntityDependencyLoader::Check(needs)) co_return false;
    }
    co_return true;
}

static Task<bool> LoadGadget(const data::GadgetsDataT* gadget, std::string id)
{
    if (gadget->ViewAddress.Str().empty() || gadget->BannerTextureAddress.Str().empty())
    {
        Logger::Error("Aborted loading gadget", Owner::Tag10, {{"id", id}});
        co_return false;
    }
    if (!co_await Load<engine::Template>(gadget->ViewAddress, battleGroup))
    {
        Logger::Error("Could not load the view template of a gadget", Owner::Tag10, {{"id", id}});
        co_return false;
    }
    co_await Load<engine::Sprite>(gadget->BannerTextureAddress, battleGroup);
    co_return EntityDependencyLoader::Check(co_await EntityDependencyLoader::LoadGadget(std::move(id), battleGroup));
}

Task<MapLoadingTaskResult> LoadMap(GameplayLevelData level)
{
    MapLoadingTaskResult result;
    const std::string levelId = level.Id();
    const auto& gameData = The<GameDataService>();
    const std::string key = "mapdata-" + level.MapDataAsset();
    const auto map = sim::MapData::Load(key, gameData);
    if (!map)
    {
        Logger::Error("Could not load level placement", Owner::Tag10, {{"map", levelId}});
        co_return result;
    }
    if (!co_await LoadRunes(*map)) co_return result;
    const auto* gadgets = gameData.GetResource<SO_GadgetsData>();
    for (const std::string_view id : gadgets ? gadgets->GetKeys() : std::vector<std::string_view>())
    {
        if (!map->ReferencesRuneOrGadgetId(id)) continue;
        const data::GadgetsDataT* gadget = gadgets->GetItem(id);
        if (!co_await LoadGadget(gadget, std::string(id))) co_return result;
        result.GadgetViewAddresses.insert(gadget->ViewAddress);
    }
    result.Success = EntityDependencyLoader::Check(co_await EntityDependencyLoader::LoadLevel(levelId, battleGroup));
    co_return result;
}
} // namespace battle
