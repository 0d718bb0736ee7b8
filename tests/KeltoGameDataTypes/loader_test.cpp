#include "KeltoGameDataTypes/schema/heroes_tables.h"
#include "ZorvikCore/Json.h"
#include "ZorvikCore/Md5.h"
#include "tests/support/GameData.h"
#include "tests/support/Support.h"
#include <fstream>

namespace fs = std::filesystem;

namespace
{
// A folder of game data with one family.
struct LoaderTest : testing::Test
{
    fs::path folder = fs::temp_directory_path() / ("kelto-loader-test-" + std::to_string(::getpid()));
    fs::path copies = folder / "own/gamedata";
    std::string file = FileOf<data::HeroDataT>({{"hero_a", {}}});
    int asked = 0;

    void SetUp() override
    {
        fs::create_directories(folder / "built-in");
        Write(folder / "built-in/HeroData.bin", file);
        WriteCatalog(Md5(file));
        GameDataFolders folders;
        folders.BuiltIn = folder / "built-in";
        folders.Persistent = folder / "own";
        GameDataService::SetFolders(folders);
    }

    void TearDown() override
    {
        GameDataService::SetFolders({});
        fs::remove_all(folder);
    }

    static void Write(const fs::path& path, const std::string& text) { std::ofstream(path) << text; }

    void WriteCatalog(const std::string& hash)
    {
        Write(folder / "built-in/client.catalog", WriteJson(GameDataCatalog{.Entries = {{"HeroData.bin", hash}}}));
    }

    // From now on, the built-in folder seems to be in a package.
    void PutIntoPackage()
    {
        GameDataFolders folders;
        folders.BuiltIn = folder / "jar:file!built-in";
        folders.Persistent = folder / "own";
        folders.AskPackage = [this](std::string path) {
            asked++;
            std::ifstream in(folder / "built-in" / fs::path(path).filename());
            if (!in) return DoneTask(GameDataFolders::PackageReply{"", "no such file"});
            return DoneTask(GameDataFolders::PackageReply{{std::istreambuf_iterator<char>(in), {}}, ""});
        };
        GameDataService::SetFolders(folders);
    }

    static bool Load()
    {
        const auto service = Make<GameDataService>();
        const bool loaded = RunFlow(service->LoadFBResource<SO_HeroData>());
        EXPECT_EQ(loaded, service->GetResource<SO_HeroData>(false) != nullptr);
        return loaded;
    }
};
} // namespace

TEST_F(LoaderTest, KeepsWhatItLoaded)
{
    const auto service = Make<GameDataService>();
    EXPECT_EQ(service->GetResource<SO_HeroData>(), nullptr);
    EXPECT_EQ(TestLog::Lines("Trying to access game data before it's loaded").at(0).Field("type"), "SO_HeroData");

    const auto first = service->LoadFBResource<SO_HeroData>(), second = service->LoadFBResource<SO_HeroData>();
    ASSERT_TRUE(RunFlow(first)) << TestLog::Complaints();
    const auto* hero = service->GetResource<SO_HeroData>()->GetItem("hero_a");
    EXPECT_TRUE(RunFlow(second));
    EXPECT_EQ(service->GetResource<SO_HeroData>()->GetItem("hero_a"), hero);
}

TEST_F(LoaderTest, ReportsABadFileOnce)
{
    Write(folder / "built-in/HeroData.bin", "<html>\nnot found\xFF</html>");
    EXPECT_FALSE(Load());
    EXPECT_EQ(TestLog::Complaints(), "Failed to load game data\nFailed to load resource\n");
    const auto line = TestLog::Lines("Failed to load game data").at(0);
    EXPECT_EQ(line.Field("contents"), "<html><br>not found\uFFFD</html>");
    EXPECT_EQ(line.Field("length"), "24");

    fs::remove(folder / "built-in/HeroData.bin");
    EXPECT_FALSE(Load());
    Write(folder / "built-in/client.catalog", "{}");
    EXPECT_FALSE(Load());
    EXPECT_EQ(TestLog::Lines("Failed to find game data catalog entry").at(0).Field("name"), "HeroData.bin");
    Write(folder / "built-in/client.catalog", "<html>");
    EXPECT_FALSE(Load());
    EXPECT_EQ(TestLog::Lines("Failed to load game data catalog").size(), 1u);
}

TEST_F(LoaderTest, KeepsCopiesOfPackagedFiles)
{
    PutIntoPackage();
    EXPECT_TRUE(Load());
    const fs::path copy = copies / (Md5(file) + ".bin");
    EXPECT_EQ(fs::file_size(copy), file.size());

    asked = 0;
    EXPECT_TRUE(Load());
    EXPECT_EQ(asked, 1) << "only for the catalog";

    Write(copy, "damaged");
    EXPECT_TRUE(Load());
    EXPECT_EQ(fs::file_size(copy), file.size());

    GameDataService::ClearCache();
    EXPECT_FALSE(fs::exists(copies));
}

TEST_F(LoaderTest, RefusesPackagedFilesWithAWrongHash)
{
    PutIntoPackage();
    for (const std::string& hash : {std::string(32, '0'), std::string("../../../escaped")})
    {
        WriteCatalog(hash);
        EXPECT_FALSE(Load());
        EXPECT_EQ(TestLog::Lines("Failed to load game data").back().Field("hash"), Md5(file));
    }
    EXPECT_FALSE(fs::exists(copies));
}
