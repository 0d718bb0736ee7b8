// The program that turns rows written as JSON into game data files.
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "tests/support/Support.h"
#include <fstream>
#include <regex>
#include <sstream>

namespace fs = std::filesystem;

namespace
{
struct Builder : testing::Test
{
    fs::path folder = fs::temp_directory_path() / ("kelto-builder-test-" + std::to_string(::getpid()));

    void SetUp() override
    {
        Write("assets/all.sprites.json", R"({"icon-sword": {}})");
        Write("schema/items.families",
              "KEYED(Item)\nKEYED(Wall)\nKEYED_LIST(Price)\nPLAIN(Tip)\nKEYED_LIST(StringData)\n"
              "KEYED_LIST(EnemyWaveData)\n");
        Write("schema/items.fbs", R"(namespace data;
            attribute "ref";
            attribute "phrase";
            attribute "needed";
            enum Kind : byte { Sword, Shield }
            struct Point { x:short; y:short; }
            table Item { kind:Kind; size:int; place:Point; parts:[string] (ref: "Item"); is_new:bool;
                picture:string (ref: "asset.sprite"); }
            table Price (ref: "Item") { amounts:[float]; of:Thing; }
            enum Source : byte { Static, HeroProgressionVariable }
            table Thing { source:Source; id:string (ref: "Item"); }
            table EnemyWaveData { spawn_time:float; }
            table Wall { height:int (needed); }
            table Tip { text:string (ref: "StringData"); condition:string (phrase);
                like:string (ref: "Tip.Text"); }
            table StringData { filename:string; id:string; text:string; })");
    }

    void TearDown() override { fs::remove_all(folder); }

    void Write(const fs::path& path, const std::string& text)
    {
        fs::create_directories((folder / path).parent_path());
        std::ofstream(folder / path) << text;
    }

    // Makes a copy of the sample's rows, with its schemas and assets.
    void CopySample()
    {
        const fs::path source = GameDataFolders::BesideProgram().parent_path() / "../..";
        fs::create_directories(folder / "KeltoGameDataTypes");
        fs::copy(source / "KeltoGameDataTypes/schema", folder / "KeltoGameDataTypes/schema");
        fs::remove_all(folder / "assets");
        fs::create_directory_symlink(source / "sample/assets", folder / "assets");
        fs::copy(source / "sample/data", folder / "rows", fs::copy_options::recursive);
    }

    // Runs the program, and returns its complaints; empty if there are none.
    std::string Build(const std::string& schemas = "schema")
    {
        const fs::path program = GameDataFolders::BesideProgram().parent_path() / "gamedata";
        const std::string log = folder / "log";
        std::ostringstream command; // puts paths in quotes
        command << "cd " << folder << " && " << program << " " << schemas << " rows assets out >log 2>&1";
        const bool isDone = std::system(command.str().c_str()) == 0;
        std::ifstream file(log);
        std::string text(std::istreambuf_iterator<char>(file), {});
        EXPECT_EQ(isDone, text.empty()) << text;
        return text;
    }
};
} // namespace

TEST_F(Builder, RefusesMistakes)
{
    const struct
    {
        const char *file, *rows, *complaint;
    } cases[] = {
        {"Item.json", R"({"a": {"Sise": 1}})",
         "rows/Item.json: a.Sise: there is no such member in Item (did you mean Size?)\n"},
        {"Item.json", R"({"a": {"Size": "1"}})", "rows/Item.json: a.Size: expected a whole number\n"},
        {"Item.json", R"({"a": {"Size": 3000000000}})", "rows/Item.json: a.Size: the number is too large\n"},
        {"Item.json", R"({"a": {"Kind": "Bow"}})", "rows/Item.json: a.Kind: there is no Bow in Kind\n"},
        {"Item.json", R"({"a": {"Place": {"Z": 1}}})", "rows/Item.json: a.Place.Z: there is no such member in Point\n"},
        {"Item.json", R"({"a": {"IsNew": 1}})", "rows/Item.json: a.IsNew: expected true or false\n"},
        {"Item.json", R"({"a": {"Parts": ["a", "b"]}})", "rows/Item.json: a.Parts: there is no b in Item\n"},
        {"Item.json", R"({"a": {"Parts": ["a "]}})",
         "rows/Item.json: a.Parts: \"a \" begins or ends with a blank: the game wouldn't find it\n"},
        {"Item.json", R"({"each": [{"Size": 1}], "a": {}})", "rows/Item.json: each: expected an object\n"},
        {"Item.json", R"({"a": {"Picture": "icon-sword"}, "b": {"Picture": "icon-sward"}})",
         "rows/Item.json: b.Picture: there is no icon-sward in asset.sprite (did you mean icon-sword?)\n"},
        {"Item.json", R"({"a": {}, "a": {}})", "rows/Item.json: \"a\" occurs twice in one object\n"},
        {"Item.json", R"([{}])", "rows/Item.json: expected an object of rows by key\n"},
        {"Item.json", R"({"a": {} "b": {}})",
         "rows/Item.json: parse error at line 1, column 12: syntax error while parsing object - unexpected string "
         "literal; expected '}'\n"},
        {"Item/more.json", R"({"b": {}})",
         "rows/Item.json: b: there is another row with this key: rows/Item/more.json: b\n"},
        {"Price.json", R"({"b": [{"Amounts": [1.5, true]}]})", "rows/Price.json: b[0].Amounts[1]: expected a number\n"},
        {"Price.json", R"({"c": []})", "rows/Price.json: c: there is no c in Item\n"},
        {"Price.json",
         R"({"b": [{"Of": {"Source": "HeroProgressionVariable", "Id": "c"}}, {"Of": {"Source": "Static", "Id": "c"}}]})",
         "rows/Price.json: b[1].Of.Id: there is no c in Item\n"},
        {"EnemyWaveData.json", R"({"wave": [{"SpawnTime": "2"}]})",
         "rows/EnemyWaveData.json: wave: (/SpawnTime) type must be number, but is string\n"},
        {"Price.json", R"({"b": [{"Amounts": [1e39]}]})",
         "rows/Price.json: b[0].Amounts[0]: the number is too large\n"},
        {"Wall.json", R"({"a": {"Height": 0}, "b": {}})",
         "rows/Wall.json: a.Height: is needed\nrows/Wall.json: b.Height: is needed\n"},
        {"Tip.json", R"([{"Condition": "is_weekday sat sun, min_acount_level 3"}])",
         "rows/Tip.json: [0].Condition: there is no reward or condition min_acount_level (did you mean "
         "min_account_level?)\n"},
        {"Tip.json", R"([{"Condition": "min_account_age 1,000"}])",
         "rows/Tip.json: [0].Condition: there is no reward or condition 000 (write 1000, not 1,000)\n"},
        {"Tip.json", R"([{"Text": "play"}, {"Like": "play"}, {"Like": "stop"}])",
         "rows/Tip.json: [2].Like: there is no stop in Tip.Text\n"},
        {"texts/en/menu.json", R"({"play": "Play", "stop": "Stop"})",
         "rows/texts/en/menu.json: stop: is not there in fr\n"},
        {"Item/more.json", R"({"c": {"like": "d"}})", "rows/Item/more.json: c.like: there is no d to be like\n"},
        {"Item/more.json", R"({"c": {"like": "b", "blade": "b"}})",
         "rows/Item/more.json: c.blade: what it is like has no {blade}\n"},
        {"features/axe.json", R"({"Itme": {}})",
         "rows/features/axe.json: Itme: there is no such family (did you mean Item?)\n"},
        {"features/axe.json", R"({"Item": {"axe +": {}}})",
         "rows/features/axe.json: Item: axe +: there is nothing to add to\n"},
        {"features/axe.json", R"({"Item": {"b +": {"Parts": ["c"]}}})",
         "rows/Item.json: b.Parts (or rows/features/axe.json: Item: b +): there is no c in Item\n"},
    };
    for (const auto& c : cases)
    {
        fs::remove_all(folder / "rows");
        Write("rows/Item.json", R"({"b": {}})");
        Write("rows/texts/fr/menu.json", R"({"play": "Jouer"})");
        Write(fs::path("rows") / c.file, c.rows);
        EXPECT_EQ(Build(), c.complaint);
        EXPECT_FALSE(fs::exists(folder / "out"));
    }
}

// If the file were just skipped, everything in it would seem to be missing.
TEST_F(Builder, ReportsABrokenAssetFile)
{
    Write("assets/all.sprites.json", R"({"icon-sword": {})");
    Write("rows/Item.json", R"({"b": {"Picture": "icon-sword"}})");
    EXPECT_TRUE(Build().starts_with("assets/all.sprites.json: parse error at line 1"));
}

// Builds the whole sample, with some mistakes that the schemas allow.
TEST_F(Builder, RefusesWhatABattleWouldIgnore)
{
    CopySample();
    // In `from`, # stands for any number.
    const auto change = [&](const fs::path& path, const std::string& from, const std::string& to) {
        std::ifstream file(folder / "rows" / path);
        const std::string text(std::istreambuf_iterator<char>(file), {});
        std::string pattern = std::regex_replace(from, std::regex(R"([\[\]{}$.])"), R"(\$&)");
        pattern = std::regex_replace(pattern, std::regex("#"), R"([\d.]+)");
        std::smatch found;
        ASSERT_TRUE(std::regex_search(text, found, std::regex(pattern))) << path << " lacks " << from;
        Write("rows" / path, found.prefix().str() + to + found.suffix().str());
    };
    change("SkillScripts/raven_witch.json", R"("DeploymentCurrency": #)", R"("DeploymentCurrency": -1)");
    change("LootTableData.json", R"("HeroKey": "hero_tide_dancer")", R"("HeroKey": "hero_tide_guard")");
    change("SkillScripts/moss_healer.json", R"("Duration": #)", R"("Duration": "6s")");
    change("SkillScripts/moss_healer.json", R"("Value1": #)", R"("Value1": "$wisdom")");
    change("SkillScripts/sun_lancer.json", R"("$ability_power")", R"("$ability_force")");
    change("SkillScripts/sun_lancer.json", R"("CircleRadius": #,)", "");
    change("SkillScripts/tide_guard.json", R"("Stacks": 1,)", "");
    change("texts/en/abilities.json", "{ability_power}", "{ability_force}");
    change("CampaignLevelsData.json", R"({"Level": "level_1_4"})", R"({"Level": "level_1_4"}, {"Level": "level_2_1"})");
    change("Maps.json", "[8, 5], [8, 0]", "[8, 5], [8, 3]");
    change("CampaignLevelsData.json", R"({"Level": "level_2_4"})", R"({"Level": "level_2_3"})");
    change("LevelData/levels.json", R"("LevelNum": "1-2", "CampaignId": "chapter_1_normal")", R"("LevelNum": "1-2")");
    change("EnemyLevelData.json", R"("MaxHealth": )", R"("MaxHealth": -)");
    change("EnemyLevelData.json", "\"stats_bat\": [\n    {\"Level\": 1", "\"stats_bat\": [\n    {\"Level\": 9");
    change("ProjectileData.json", R"("GroundSpeed": #, )", "");
    change("HeroStatsSkillRankData.json", R"("SkillRank": 5)", R"("SkillRank": 6)");
    change("EnemyWaveData/waves.json", R"("SpawnTime": #, "BountyMin": #, "RestartWave")",
           R"("BountyMin": 1, "RestartWave")");
    change("LevelCombatControllerData.json", R"("PercentDead", "ConditionValue": #)",
           R"("PercentDead", "ConditionValue": 500)");
    change("LevelCombatControllerData.json", R"("Action": "Wait")",
           R"("Action": "Wait", "ConditionType": "PercentDead")");
    change("LevelCombatControllerData.json", R"("WaveData": "level_1_2_2")", R"("Action": "SpawnCrate")");
    change("LevelCombatControllerData.json", R"("StepId": "5", "WaveData": "level_1_3_5")",
           R"("StepId": "4", "WaveData": "level_1_3_5")");
    change("EnemyWaveData/waves.json", R"("SpawnPath": "GroundedA")", R"("SpawnPath": "GroundedC")");
    change("EnemyWaveData/waves.json", R"("enemy_bat", "SpawnPath": "FlyingA")",
           R"("enemy_goblin", "SpawnPath": "FlyingA")");
    change("SkillScripts/tide_guard.json", R"("SloMoExtentionDuration": #)",
           R"("SloMoExtentionDuration": "$ability_duration")");
    change("LootTableData.json", R"("nobody_ld": [])",
           R"("nobody_ld": [{"Weighting": 1, "LootTableKey": "nobody_ld"}])");
    change("TimespanData.json", "29991231", "31.12.2999");
    change("ConstantsData.json", "pvp_energy_regen_time_in_hours", "pvp_energy_regen_time_in_hour");
    change("AccountLevelData.json", R"("3")", R"("33")");
    change("MailboxesData.json", R"("Title": "mail_festival")", R"("Title": "mail_festivel")");
    change("QuestData/missions.json", R"("PlayerLogin")", R"("HeroLevelTo")");
    Write("rows/features/mistakes.json", R"({
        "HeroStatsVariablesData": {"hero_thorn_archer +": [{"Variable": "luck", "VarData": ["60%"]}]},
        "StoreOfferData": {"offer_endless": [{
            "Items": ["currency energy 1"], "Aisle": "supplies", "ConditionsShow": "has_purchased offer_starter"}]},
        "LevelCombatControllerData": {"level_empty": [{"StepId": "1", "ConditionValue": 3}]},
        "RawGameplayLevelData": {"level_capped": {
            "like": "level_1_4", "LevelCombatId": "level_1_4", "CurrencyCap": 0, "DeploymentEnergyRegenPerMinute": 0}}})");
    const std::string complaints = Build("KeltoGameDataTypes/schema");
    for (const char* expected : {"DeploymentCurrency: points are only given",
                                 "timespan_open: expected two dates",
                                 "has no pvp_energy_regen_time_in_hours",
                                 "AccountLevelData: has no level 3",
                                 "mail_festival.Title: there is no mail_festivel",
                                 "is free without end",
                                 "quest_daily_login.Objective: nobody counts HeroLevelTo",
                                 "level_empty: has no waves",
                                 "level_capped.CurrencyCap: is needed",
                                 "nobody_ld: always leads back to itself",
                                 "hero_tide_dancer: is in no book",
                                 "ApplyStatusEffect.Duration: nobody sets the variable 6s",
                                 "Variable.Value1: hero_moss_healer has no $wisdom",
                                 "VarData: 60% is no number",
                                 "hero_sun_lancer has no $ability_force",
                                 "Steps.OnCast[1].AcquireTargetsThenDo: reaches nobody",
                                 "ApplyStatusEffect: does nothing without Stacks",
                                 "_ability_desc: hero_thorn_archer has no {ability_force}",
                                 "the path GroundedA ends within the map",
                                 "level_2_4: is not in CampaignLevelsData",
                                 "level_1_2[0].CampaignId: the level is in chapter_1_normal",
                                 "stats_goblin[0].MaxHealth: expected more than 0",
                                 "enemy_bat has no health at level 1, in level_1_",
                                 "projectile_arrow: never arrives",
                                 "(hero_tide_guard): has no SkillRank 5",
                                 "SpawnTime: the wave restarts at once",
                                 "level_1_1[2].ConditionValue: above 100 percent",
                                 "level_2_4[4].ConditionType: only a wave has enemies to count",
                                 "level_1_2[1].Action: the script ends here",
                                 "level_1_3[4].StepId: there is another step 4",
                                 "levels-meadow has only",
                                 "level_1_1_1[0]: the map of level_1_1 has no path GroundedC",
                                 "walks on FlyingA",
                                 "SloMoExtentionDuration: is the same for all heroes"})
        EXPECT_NE(complaints.find(expected), std::string::npos) << expected << "\n" << complaints;
}

// What is rare isn't always a mistake.
TEST_F(Builder, AcceptsUnusualRowsThatMeanSomething)
{
    CopySample();
    Write("rows/features/unusual.json", R"({
        "StoreOfferData": {"offer_once": [{
            "Items": ["currency energy 1"], "Aisle": "supplies", "ConditionsHide": "has_purchased offer_once"}]},
        "LevelData": {"level_1_5": {
            "like": "level_1_4", "TitleId": "level_1_4", "Description": "level_1_4_desc", "LevelState": "hidden",
            "Locked": true, "GameplayData": ""}},
        "CampaignData": {"challenge_cave": {"like": "challenge_tower", "LevelsMap": ""}},
        "CampaignLevelsData": {"chapter_1_normal +": [{"Level": "level_1_5"}], "challenge_cave": []},
        "LevelCombatControllerData": {"pause": [
            {"StepId": "1", "ConditionValue": 8}, {"StepId": "2", "WaveData": "wave_poor"}]},
        "EnemyWaveData": {"wave_poor": [{"UnitSpawned": "enemy_goblin", "SpawnPath": "GroundedA"}]},
        "RawGameplayLevelData": {"level_poor": {
            "like": "level_1_4", "LevelCombatId": "pause", "CurrencyCap": 0, "DeploymentEnergyRegenPerMinute": 0}},
        "ProjectileData": {"projectile_last": {"like": "projectile_arrow", "FixedLifetime": 3.40282347e+38}},
        "MailboxesData": {"mail_year": {
            "Title": "Happy New Year!", "Body": "Enjoy.", "Timespans": ["dt_newcomer+7+d"]}}})");
    EXPECT_EQ(Build("KeltoGameDataTypes/schema"), "");
}

// Each feature has its own files, whose rows add to those of other files, or copy them.
TEST_F(Builder, MergesTheFilesOfFeatures)
{
    Write("rows/Item.json", R"({
        "each": {"Size": "[{Kind}, at least 3]"},
        "pattern blade": {"Kind": 1, "edge": "stone", "Parts": ["{edge}", "stone"]},
        "stone": {"Kind": 5}})");
    Write("rows/Price.json", R"({"stone": [{"Of": {"Id": "stone"}, "Amounts": [2]}]})");
    Write("rows/features/axe.json", R"({
        "Item": {"axe": {"like": "blade", "edge": "sword", "Parts +": ["axe"]}, "sword": {"like": "blade"}},
        "Price": {"stone +": [{"Amounts": [7]}]},
        "Tip": [{"Text": "chop"}],
        "texts": {"en": {"chop": "Chop"}, "fr": {"chop": "Coupe"}}})");
    ASSERT_EQ(Build(), "");
    const auto read = [&] {
        std::map<std::string, std::string> files;
        for (const char* name : {"Item.bin", "Price.bin"})
        {
            std::ifstream built(folder / "out" / name, std::ios::binary);
            files[name] = {std::istreambuf_iterator<char>(built), {}};
        }
        return files;
    };
    const auto made = read();

    // The same rows, written out in full, give the same files.
    fs::remove_all(folder / "rows/features");
    Write("rows/texts/en/a.json", R"({"chop": "Chop"})");
    Write("rows/texts/fr/a.json", R"({"chop": "Coupe"})");
    Write("rows/Item.json", R"({
        "axe": {"Kind": 1, "Size": 3, "Parts": ["sword", "stone", "axe"]},
        "stone": {"Kind": 5, "Size": 5},
        "sword": {"Kind": 1, "Size": 3, "Parts": ["stone", "stone"]}})");
    Write("rows/Price.json", R"({"stone": [{"Of": {"Id": "stone"}, "Amounts": [2]}, {"Amounts": [7]}]})");
    ASSERT_EQ(Build(), "");
    EXPECT_EQ(read(), made);
}

TEST_F(Builder, WritesOnlyWhatChanged)
{
    Write("rows/Item.json", R"({"b": {"Kind": "Shield", "Place": {"X": 1, "Y": 2}}, "a": {"Parts": ["b"]}})");
    EXPECT_EQ(Build(), "");
    const auto items = fs::last_write_time(folder / "out/Item.bin"), tips = fs::last_write_time(folder / "out/Tip.bin");
    Write("rows/Item.json", "{}");
    EXPECT_EQ(Build(), "");
    EXPECT_NE(fs::last_write_time(folder / "out/Item.bin"), items);
    EXPECT_EQ(fs::last_write_time(folder / "out/Tip.bin"), tips);
}
