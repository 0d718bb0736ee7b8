#include "engine/assets/Template.h"
#include "engine/draw/Sprite.h"
#include "engine/world/Quality.h"
#include "tests/support/Support.h"
#include "toolkit/ResourceCache.h"
#include <filesystem>
#include <fstream>

using namespace engine;

namespace
{
class ResourceCacheTest : public testing::Test
{
  protected:
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("kelto-resources-" + std::to_string(getpid()));
    Owned<Engine> engine = Make<Engine>();
    ResourceCache* cache = ServicesManager::Set<ResourceCache>(Make<ResourceCache>());

    ResourceCacheTest()
    {
        std::filesystem::create_directories(folder);
        std::ofstream(folder / "all.sprites.json") << R"({ "star": { "size": "8, 8", "layers": [] } })";
        std::ofstream(folder / "icons.atlas.json") << R"({ "lock": "star" })";
        std::ofstream(folder / "broken.template.json") << "{";
        engine->Part<Assets>().AddFolder(folder);
    }

    ~ResourceCacheTest() override
    {
        ServicesManager::Delete<ResourceCache>();
        engine->Close();
        std::filesystem::remove_all(folder);
    }

    bool IsLoadedAfterUnloading(const std::string& address) const
    {
        cache->UnloadUnused();
        return cache->IsLoaded(address);
    }
};
} // namespace

TEST_F(ResourceCacheTest, AnAssetStaysUntilTheLastGroupThatAskedForItIsGone)
{
    const auto first = cache->LoadAssetToGroup<Sprite>("star", "a");
    const auto second = cache->LoadAssetToGroup<Sprite>("star", "b"); // joins the load
    EXPECT_TRUE(cache->IsGroupLoadingAssets("b"));
    RunFlow(cache->AwaitGroup("b"));
    ASSERT_TRUE(second.IsDone());
    const auto star = second.Get();
    ASSERT_TRUE(star);
    EXPECT_EQ(first.Get(), star);
    EXPECT_FALSE(cache->IsGroupLoadingAssets("b"));
    EXPECT_TRUE(cache->LoadAssetToGroup<Sprite>("star", "a").IsDone()); // it is loaded already
    EXPECT_THROW(cache->GetResource<Template>("star"), std::runtime_error);

    cache->RemoveGroup("a");
    EXPECT_TRUE(IsLoadedAfterUnloading("star"));
    cache->RemoveAssetFromGroup("star", "b");
    EXPECT_TRUE(cache->IsLoaded("star"));
    EXPECT_FALSE(IsLoadedAfterUnloading("star"));
    EXPECT_EQ(star->Name(), "star"); // for those that still show it
}

TEST_F(ResourceCacheTest, AGroupThatIsDroppedDuringALoadKeepsNothing)
{
    const auto load = cache->LoadAssetToGroup<Sprite>("star", "a");
    cache->RemoveGroup("a");
    EXPECT_TRUE(RunFlow(load));
    EXPECT_FALSE(IsLoadedAfterUnloading("star"));
}

TEST_F(ResourceCacheTest, TemplatesDontCountAsLoadingPictures)
{
    std::ofstream(folder / "hero.template.json") << "{}";
    engine->Part<Assets>().AddFolder(folder);
    const auto hero = cache->LoadAssetToGroup<Template>("hero", "a");
    EXPECT_FALSE(cache->IsLoadingPictures());
    const auto star = cache->LoadAssetToGroup<Sprite>("star", "a");
    EXPECT_TRUE(cache->IsLoadingPictures());
    EXPECT_TRUE(RunFlow(star));
    EXPECT_FALSE(cache->IsLoadingPictures());
    EXPECT_TRUE(RunFlow(hero));
}

TEST_F(ResourceCacheTest, AnAtlasBringsItsSprites)
{
    const auto first = cache->LoadAssetToGroup<Atlas>("icons", "a");
    ASSERT_TRUE(RunFlow(cache->LoadAssetToGroup<Atlas>("icons", "b"))); // joins the load
    EXPECT_TRUE(cache->GetResource<Sprite>("icons[lock]"));
    EXPECT_TRUE(first.IsDone());
    EXPECT_TRUE(IsLoadedAfterUnloading("icons[lock]"));
    cache->RemoveAssetFromGroup("icons[lock]", "a");
    EXPECT_FALSE(IsLoadedAfterUnloading("icons[lock]"));
}

TEST_F(ResourceCacheTest, UploadsGetMoreTimeWhileSomethingIsLoaded)
{
    const int& time = engine->Part<Quality>().uploadMilliseconds;
    AUPHelper::StopLoading(false);
    AUPHelper::StartLoading();
    AUPHelper::StartLoading();
    AUPHelper::StopLoading(false);
    EXPECT_EQ(time, 5);
    AUPHelper::StopLoading(false);
    EXPECT_EQ(time, 2);
    AUPHelper::StartLoading();
    AUPHelper::StartLoading();
    AUPHelper::StopLoading(true);
    EXPECT_EQ(time, 2);
}

TEST_F(ResourceCacheTest, AFailedLoadGivesNullAndCanBeRetried)
{
    for (const auto& [address, isDownloaded] : {std::pair("missing", "false"), std::pair("broken", "true")})
    {
        for (int attempt = 0; attempt < 2; attempt++)
            EXPECT_FALSE(RunFlow(cache->LoadAssetToGroup<Template>(address, "a")));
        EXPECT_FALSE(cache->IsLoaded(address));
        const auto line = TestLog::Lines("An asset can't be loaded").back();
        EXPECT_EQ(line.Field("address"), address);
        EXPECT_EQ(line.Field("isDownloaded"), isDownloaded);
    }
    EXPECT_EQ(TestLog::Lines("An asset can't be loaded").size(), 4);
    EXPECT_FALSE(RunFlow(cache->LoadAssetToGroup<Template>("", "a")));
}
