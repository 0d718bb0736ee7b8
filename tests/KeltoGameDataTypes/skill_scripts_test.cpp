#include "KeltoGameDataTypes/Enums.h"
#include "KeltoGameDataTypes/Maps.h"
#include "KeltoGameDataTypes/SkillScripts.h"
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "KeltoGameDataTypes/schema/maps_tables.h"
#include "KeltoGameDataTypes/schema/skillscripts_tables.h"
#include "tests/support/Support.h"
#include <fstream>

using namespace data;

static std::string SampleFile(const char* name)
{
    std::ifstream file(GameDataFolders::BesideProgram() / name, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

static std::string FileOf(const SkillScriptsContainerT& scripts)
{
    flatbuffers::FlatBufferBuilder builder;
    builder.Finish(SkillScriptsContainer::Pack(builder, &scripts));
    return {reinterpret_cast<const char*>(builder.GetBufferPointer()), builder.GetSize()};
}

TEST(SkillScripts, FaultyOnesAreLeftOutAndTheOthersStay)
{
    SkillScriptsContainerT scripts;
    flatbuffers::GetRoot<SkillScriptsContainer>(SampleFile("SkillScripts.bin").data())->UnPackTo(&scripts);
    const auto action = [&](const char* key) -> ActionSkillScriptT& {
        const auto found = std::find(scripts.ActionScriptKeys.begin(), scripts.ActionScriptKeys.end(), key);
        return *scripts.ActionScripts.at(static_cast<std::size_t>(found - scripts.ActionScriptKeys.begin()));
    };

    action("goblin_attack").StepData->DamageSteps.at(0).MultValue->StatusEffectForCompare = nullptr;
    action("ogre_attack").TargetingData->TargetFiltering->MaxTargets->StaticValues.clear();
    action("bat_attack").StepData->StepNodes.at(1).IndexInArray = 1;
    // The steps of the lancer's area run below the area; now the area runs below one of them.
    auto& nodes = action("sun_lancer_ability").StepData->StepNodes;
    const auto area = std::find_if(nodes.begin(), nodes.end(), [](const auto& node) { return !node.Children.empty(); });
    ASSERT_NE(area, nodes.end());
    auto above = std::make_unique<StepNodeT>();
    above->StepType = area->StepType;
    nodes.back().Children.push_back(std::move(above));

    // Steps nested so deeply that recursion would overflow the stack.
    StepDataContainerT& deep = *action("dragon_attack").StepData;
    deep.CdTriggerSteps.resize(20'000);
    deep.StepNodes = std::vector<StepNodeT>(deep.CdTriggerSteps.size());
    for (std::size_t i = 0; i < deep.StepNodes.size(); i++)
    {
        deep.StepNodes[i].StepType = LogicStepTypes::TriggerCooldown;
        deep.StepNodes[i].IndexInArray = static_cast<int>(i);
        if (i > 0) deep.StepNodes[i - 1].Children.push_back(std::make_unique<StepNodeT>(deep.StepNodes[i]));
    }

    const SO_SkillScripts kept(FileOf(scripts));
    std::map<std::string, std::string> faults;
    for (const auto& line : TestLog::Lines("Skill script refused")) faults[line.Field("script")] = line.Field("fault");
    const std::map<std::string, std::string> expected = {
        {"goblin_attack", "StepData.DamageSteps[0].MultValue.StatusEffectForCompare is missing"},
        {"ogre_attack", "TargetingData.TargetFiltering.MaxTargets.StaticValues[0] is missing"},
        {"bat_attack", "StepData.StepNodes[1] lies outside its list"},
        {"dragon_attack", "StepData.StepNodes[101] lies too deep"},
        {"sun_lancer_ability", "StepData.StepNodes[3].Children[0] is a step above"}};
    EXPECT_EQ(faults, expected);

    EXPECT_EQ(kept.GetActionScriptKeys().size(), scripts.ActionScripts.size() - 5);
    EXPECT_EQ(kept.GetPassiveScriptKeys().size(), scripts.PassiveScripts.size());
    EXPECT_EQ(kept.GetActionScript("goblin_attack"), nullptr);
    const ActionSkillScriptT* archer = kept.GetActionScript("thorn_archer_attack");
    ASSERT_TRUE(archer);
    EXPECT_EQ(archer->StepData->ProjSteps.at(0).ProjDefId, "projectile_arrow");
    EXPECT_EQ(kept.GetPassiveScript("thorn_archer_attack"), nullptr);
}

TEST(SkillScripts, SampleScriptsAreSoundAndUseEveryKindOfStep)
{
    const SO_SkillScripts scripts(SampleFile("SkillScripts.bin"));
    EXPECT_TRUE(TestLog::Complaints().empty()) << TestLog::Complaints();
    std::set<LogicStepTypes> kinds;
    const auto addKinds = [&](const auto& script) {
        for (const StepNodeT& node : script.StepData->StepNodes) kinds.insert(node.StepType);
    };
    for (const auto key : scripts.GetActionScriptKeys()) addKinds(*scripts.GetActionScript(key));
    for (const auto key : scripts.GetPassiveScriptKeys()) addKinds(*scripts.GetPassiveScript(key));
    EXPECT_EQ(kinds.size(), std::size(EnumValuesLogicStepTypes()));
}

TEST(Maps, GroundPathsRunOverLowTiles)
{
    const SO_Maps maps(SampleFile("Maps.bin"));
    for (const auto id : maps.GetMapIds())
    {
        const MapT& map = *maps.GetMap(id);
        EXPECT_EQ(map.Width % 2, 1) << id << " can't be mirrored";
        for (const MapPathT& path : map.Paths)
        {
            for (std::size_t i = 1; i < path.Points.size() && path.PathEnumId > 0; i++)
            {
                const IntVec2 from = path.Points[i - 1], to = path.Points[i];
                const int stepX = (to.X() > from.X()) - (to.X() < from.X());
                const int stepY = (to.Y() > from.Y()) - (to.Y() < from.Y());
                for (int x = from.X(), y = from.Y(); x != to.X() || y != to.Y(); x += stepX, y += stepY)
                    EXPECT_EQ(map.Tiles.at(static_cast<std::size_t>(x + y * map.Width)).PlacementType,
                              TilePlacementTypes::LOW)
                        << id << " " << x << "," << y;
            }
        }
    }
}

// These numbers are stored in files.
TEST(ScriptEnums, NumbersStay)
{
    const std::pair<int, int> numbers[] = {{static_cast<int>(LogicEventTypes::OnProcessSkillHealing), 37},
                                           {static_cast<int>(LogicStepTypes::ApplyStatusEffect), 4},
                                           {static_cast<int>(LogicStepTypes::Mana), 15},
                                           {static_cast<int>(EntityContextVariables::HealingEntity), 15},
                                           {static_cast<int>(ExposedFloatEntityState::BlockingCount), 10},
                                           {static_cast<int>(ExposedBoolEntityState::IsBlocked), 10},
                                           {static_cast<int>(SkillProfiles::HeroTrait), 9},
                                           {static_cast<int>(PriorityType::Aerial), 9},
                                           {static_cast<int>(VariableOperations::Lerp), 8},
                                           {static_cast<int>(ContextTagTypes::ResponseEffect), -1},
                                           {static_cast<int>(CustomActionExecutionTypes::Force), 1}};
    for (const auto& [value, number] : numbers) EXPECT_EQ(value, number);
    EXPECT_EQ(HeroRoleFilters::Healer | HeroRoleFilters::RangedDps | HeroRoleFilters::MeleeDps |
                  HeroRoleFilters::Defender | HeroRoleFilters::Specialist,
              HeroRoleFilters::Everything);
    EXPECT_EQ(static_cast<int>(UnitElementFilters::Water | UnitElementFilters::Dark), 2 + 8);
}
