#include "KeltoGameDataTypes/AiLogic.h"
#include "KeltoGameDataTypes/Maps.h"
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/runtime/LevelUtility.h"
#include "KeltoGameDataTypes/runtime/WaveSpawnAnalysis.h"
#include "KeltoGameDataTypes/schema/ailogic_tables.h"
#include "KeltoGameDataTypes/schema/enemies_tables.h"
#include "KeltoGameDataTypes/schema/heroes_tables.h"
#include "KeltoGameDataTypes/schema/levels_tables.h"
#include "KeltoGameDataTypes/schema/maps_tables.h"
#include "KeltoGameDataTypes/schema/matches_tables.h"
#include "KeltoGameDataTypes/schema/waves_tables.h"
#include "tests/support/GameData.h"
#include "tests/support/Support.h"

using namespace data;
using Action = LevelCombatControllerAction;
using Ids = std::vector<std::string>;

namespace
{
struct NoGroups : IHasAbDataConfig
{
    AbTests none;
    const AbTests& GetActiveNonDefaultTestTypes() const override { return none; }
};

struct Levels : testing::Test
{
    TestGameData gameData;
    NoGroups groups;
    AbGameDataProvider abGameData{gameData, groups};

    // The level "story" with the battle "story_battle", and the match "arena".
    Levels()
    {
        gameData.Add<SO_LevelData>(
            {{"story", {{.GameplayData = "story_battle"}}}, {"arena", {{.GameplayData = "arena"}}}});
        gameData.Add<SO_RawGameplayLevelData>(
            {{"story_battle", {{.Id = "story_battle", .LevelCombatId = "script", .HeroLimit = 6, .IsPvp = true}}}});
        gameData.Add<SO_RawGameplayLevelDataPvp>({{"arena",
                                                   {{.Id = "arena",
                                                     .LevelCombatId = "script",
                                                     .StartingHealths = {20, 30},
                                                     .SecondaryLevelCamera = VirtualCameraTag::PvP,
                                                     .PlayerLevelCameras = {VirtualCameraTag::PvPLeft},
                                                     .SuddenDeathLevelCombatId = "sudden_death"}}},
                                                  {"story_battle", {{.Id = "never"}}}});
        gameData.Add<SO_EnemyData>({{"bat", {}}, {"goblin", {}}, {"ogre", {}}});
        gameData.Add<SO_CreepBuffData>({{"swift", {.StatusEffectId = "status_swift"}},
                                        {"thick", {.StatusEffectId = "status_thick"}},
                                        {"plain", {}}});
    }

    void AddScripts(const std::vector<LevelCombatControllerDataT>& script,
                    const std::map<std::string, std::vector<EnemyWaveDataT>>& waves)
    {
        gameData.Add<SO_LevelCombatControllerData>(
            {{"script", script}, {"sudden_death", {{.StepId = "1", .WaveData = "last"}}}});
        gameData.Add<SO_EnemyWaveData>(waves);
    }
};
} // namespace

TEST_F(Levels, WorkForBattlesAndMatches)
{
    for (const char* id : {"story", "story_battle"})
    {
        const auto story = LevelUtility::GetGameplayLevelData(id, abGameData);
        ASSERT_TRUE(story) << id;
        EXPECT_EQ(story->Id(), "story_battle");
        EXPECT_FALSE(story->IsPvp());
        EXPECT_EQ(story->HeroLimit(0), 6);
        EXPECT_EQ(story->HeroLimit(1), 6);
        EXPECT_EQ(story->MatchSeconds(), -1);
        EXPECT_EQ(story->SuddenDeathLevelCombatId(), "");
    }

    const auto arena = LevelUtility::GetGameplayLevelData("arena", abGameData);
    ASSERT_TRUE(arena);
    EXPECT_TRUE(arena->IsPvp());
    EXPECT_EQ(arena->StartingHealth(1), 30);
    EXPECT_EQ(arena->LevelCameras(0, true), VirtualCameraTag::PvPLeft);
    EXPECT_EQ(arena->LevelCameras(1, false), VirtualCameraTag::PvP);
    EXPECT_THROW(arena->StartingHealth(2), std::out_of_range);
    EXPECT_FALSE(LevelUtility::GetGameplayLevelData("other", abGameData));
    EXPECT_EQ(TestLog::Complaints(), "");
    EXPECT_FALSE(LevelUtility::GetGameplayLevelData("other", abGameData, true));
    EXPECT_EQ(TestLog::Lines("Gameplay Level Data was neither PvM nor PvP").at(0).Field("lvlId"), "other");
}

TEST_F(Levels, ListEachEnemyOnceWithItsFirstBuff)
{
    AddScripts({{.Action = Action::SpawnRandom, .WaveData = "choices"}, {.WaveData = "wave"}, {.WaveData = "no_wave"}},
               {{"chosen", {{.UnitSpawned = "ogre", .CreepBuffId1 = "swift"}, {.UnitSpawned = "stranger"}}},
                {"wave",
                 {{.UnitSpawned = "goblin", .CreepBuffId1 = "thick", .CreepBuffId2 = "swift"},
                  {.UnitSpawned = "ogre", .CreepBuffId1 = "thick"},
                  {.UnitSpawned = "bat", .CreepBuffId2 = "swift"},
                  {.UnitSpawned = "goblin"}}}});
    gameData.Add<SO_RandomWaveData>({{"choices", {{.EnemyWaveDataId = "chosen"}}}});

    const auto level = LevelUtility::GetGameplayLevelData("story", abGameData);
    const auto enemies = LevelUtility::GetEnemySpawnData(*level, gameData, abGameData);
    const auto enemy = [&](const char* id) { return gameData.GetItem<SO_EnemyData>(id); };
    ASSERT_EQ(enemies.size(), 3u);
    EXPECT_EQ(enemies[0].enemy, enemy("ogre"));
    EXPECT_EQ(enemies[0].buff, nullptr);
    EXPECT_EQ(enemies[1].enemy, enemy("goblin"));
    EXPECT_EQ(enemies[1].buff, gameData.GetItem<SO_CreepBuffData>("thick"));
    EXPECT_EQ(enemies[2].enemy, enemy("bat"));
    EXPECT_EQ(enemies[2].buff, nullptr);
}

TEST_F(Levels, CountWhatTheirScriptsSpawn)
{
    AddScripts({{.StepId = "1", .WaveData = "wave", .SendMoreWaveDatas = {"more", ""}},
                {.StepId = "2", .Action = Action::Wait, .WaveData = "restart"},
                {.StepId = "3", .WaveData = "wave"}},
               {{"wave", {{.UnitSpawned = "goblin", .CreepBuffId1 = "swift"}, {.UnitSpawned = "goblin"}, {}}},
                {"more", {{.UnitSpawned = "bat"}}},
                {"restart", {{.RestartWave = true}}},
                {"last", {{.UnitSpawned = "ogre", .CreepBuffId1 = "plain", .CreepBuffId2 = "thick"}}}});
    const auto enemies =
        WaveSpawnAnalysis::GetEnemiesUsedInCombatController(gameData, abGameData, "story", "script", {});
    EXPECT_EQ(enemies.enemyIds, (Ids{"goblin", "bat"}));
    EXPECT_EQ(enemies.totalCount, 4);
    ASSERT_EQ(enemies.wavesByStepId.size(), 2u);
    EXPECT_EQ(enemies.wavesByStepId.at("3").size(), 3u) << "with the row that spawns nobody";
    EXPECT_EQ(WaveSpawnAnalysis::CountEnemiesUsedInFirstCombatController(gameData, abGameData, "story"), 4);
    EXPECT_FALSE(WaveSpawnAnalysis::CombatControllerHasRestartWave(abGameData, "script")) << "a wait spawns nothing";

    const auto arena = LevelUtility::GetGameplayLevelData("arena", abGameData);
    EXPECT_EQ(WaveSpawnAnalysis::GetStatusEffectIdsToLoad(gameData, abGameData, *arena),
              (Ids{"status_swift", "status_swift", "status_thick"}));
}

TEST_F(Levels, LoadEnemiesThatPlayersSend)
{
    AddScripts({{.WaveData = "wave"}}, {{"wave", {{.UnitSpawned = "goblin"}}},
                                        {"sent", {{.UnitSpawned = "troll"}, {}}},
                                        {"last", {{.UnitSpawned = "ogre"}}}});
    gameData.Add<SO_PvpKillSentEnemyData>({{"bat", {.Spawns = {"dragon"}}}, {"goblin", {.Spawns = {"goblin", "bat"}}}});
    gameData.Add<SO_PvpDeploySentEnemyWaveData>({{"Defender_4_Water", {.PvpWave = "sent"}}});
    gameData.Add<SO_HeroData>(
        {{"guard", {.NatStar = 4, .Role = Role::Defender, .Element = ElementSystemTypes::Water}}, {"mage", {}}});

    const Ids heroes{"mage", "guard", "stranger"};
    EXPECT_EQ(WaveSpawnAnalysis::GetEnemiesToLoad(gameData, abGameData, "arena", heroes),
              (Ids{"goblin", "bat", "troll", "ogre"}));
    EXPECT_EQ(WaveSpawnAnalysis::GetEnemiesToLoad(gameData, abGameData, "story", heroes), Ids{"goblin"});
}

// Each hero that an opponent places finds a suitable tile, on the opponent's side.
TEST(SampleOpponents, FitTheirMap)
{
    const auto gameData = Make<GameDataService>();
    for (const Family* family : AllFamilies()) ASSERT_TRUE(RunFlow(gameData->LoadFamily(family, true))) << family->name;
    const auto& maps = *gameData->GetResource<SO_Maps>();
    const MapT& arena = *maps.GetMap("mapdata-map_arena");
    const auto& opponents = *gameData->GetResource<SO_AiLogic>();
    for (const auto id : opponents.GetIds())
    {
        const auto side =
            id.ends_with("_west") ? PvpPlayerRestrictionTypes::PLAYER_1 : PvpPlayerRestrictionTypes::PLAYER_2;
        for (const PlacementT& placement : opponents.GetAiLogic(id)->Placements)
        {
            const auto index = static_cast<std::size_t>(placement.Tile.X() + placement.Tile.Y() * arena.Width);
            const TileInfoT& tile = arena.Tiles.at(index);
            const auto height =
                tile.PlacementType == TilePlacementTypes::HIGH ? EntityPlacementFlags::HIGH : EntityPlacementFlags::LOW;
            const auto* hero = gameData->GetItem<SO_HeroData>(placement.HeroId);
            EXPECT_EQ(hero->Placement & height, height) << id << " " << hero->Id.Str();
            EXPECT_EQ(tile.PvpRestrictionType, side) << id << " " << hero->Id.Str();
        }
    }
}

TEST(LevelStatusHeroFilter, ReadsModeAndFamilies)
{
    using Mode = LevelUtility::LevelStatusEffectHeroFilterMode;
    struct Case
    {
        const char* text;
        std::optional<Mode> mode;
        Ids familyIds;
    };
    const Case cases[] = {
        {"", Mode::None, {}},
        {"AllButHeroFamily family_a family_b", Mode::AllButHeroFamily, {"family_a", "family_b"}},
        {"herofamilyonly  family_a", Mode::HeroFamilyOnly, {"", "family_a"}},
        {"none family_a", Mode::None, {"family_a"}},
        {"none", {}, {}},
        {"everybody family_a", {}, {}},
    };
    for (const auto& c : cases)
    {
        const auto filter = LevelUtility::TryParseLevelStatusHeroFilterString(c.text);
        ASSERT_EQ(filter.has_value(), c.mode.has_value()) << c.text;
        if (!filter) continue;
        EXPECT_EQ(filter->mode, *c.mode) << c.text;
        EXPECT_EQ(filter->familyIds, c.familyIds) << c.text;
    }
    EXPECT_EQ(TestLog::Lines("TryParseLevelStatusHeroFilterString Failed, string did not contain 2 parts").size(), 1u);
    EXPECT_EQ(TestLog::Lines("TryParseLevelStatusHeroFilterString Failed, filter type not recognized").size(), 1u);
}
