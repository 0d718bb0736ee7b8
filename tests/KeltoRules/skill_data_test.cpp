#include "KeltoGameDataTypes/SkillScripts.h"
#include "KeltoGameDataTypes/schema/combat_objects_generated.h"
#include "KeltoGameDataTypes/schema/skillscripts_generated.h"
#include "KeltoRules/GridRanges.h"
#include "KeltoRules/HeroVariables.h"
#include "KeltoRules/SkillConversion.h"
#include "KeltoRules/SkillDefinitions.h"
#include "tests/support/SampleGameData.h"
#include "tests/support/Support.h"

using namespace sim;
using data::LogicEventTypes, data::LogicStepTypes;

TEST(Skills, AllOfTheSampleWorldAreComplete)
{
    const SampleGameData gameData;
    const auto& scripts = *gameData.GetResource<SO_SkillScripts>();
    const SkillDefinitionLibrary skills(&scripts);
    const HeroVarSystem variables(gameData);
    const GridRangeLibrary ranges(gameData, variables);

    std::size_t steps = 0;
    const auto check = [&](std::string_view key) {
        const SkillData* skill = skills.GetSkillData(key);
        ASSERT_TRUE(skill) << key;
        steps += skill->AllSteps.size();
        for (const auto& id : skill->DependencyData.StaticRanges) EXPECT_TRUE(ranges.GetRange(id));
        for (const auto& id : skill->DependencyData.DirectScriptRefs) EXPECT_TRUE(skills.GetPassiveData(id));
        for (const auto& id : skill->DependencyData.ProjUsed)
            EXPECT_TRUE(gameData.GetItem<SO_ProjectileData>(id)) << key << " " << id;
        for (const auto& id : skill->DependencyData.StaticStatusEffects)
            EXPECT_TRUE(gameData.GetItem<SO_StatusEffectsData>(id)) << key << " " << id;
    };
    for (const auto key : scripts.GetActionScriptKeys()) check(key);
    for (const auto key : scripts.GetPassiveScriptKeys()) check(key);
    EXPECT_GT(steps, scripts.GetActionScriptKeys().size());

    const ActionData* ability = skills.GetActionData("sun_lancer_ability");
    ASSERT_TRUE(ability);
    EXPECT_EQ(ability->ManaConfig.ManaPerBasicAttackCast, 4);
    EXPECT_TRUE(ability->AutoTargetsEntities());
    const LogicSequence& cast = *ability->EventSteps.Find(LogicEventTypes::OnCast);
    ASSERT_EQ(cast.size(), 2u);
    EXPECT_EQ(std::get<PlayVfxStepData>(cast[0]->Data).RotationOrientation, Orientation::DeriveFromSpawnedFacing);
    const auto& wave = std::get<AcquireTargetsThenDoData>(cast[1]->Data);
    EXPECT_EQ(wave.ArcDegrees, 70);
    ASSERT_EQ(wave.Do.size(), 2u);
    EXPECT_EQ(std::get<DamageStepData>(wave.Do[0]->Data).MultiplierValue.VariableName, "ability_power");
    EXPECT_EQ(std::get<ApplyKnockbackStepData>(wave.Do[1]->Data).KnockbackSpeedValue.StaticValue, 6);

    EXPECT_TRUE(skills.GetActionData("sun_lancer_attack")->DependencyData.RangeVars.Contains("attack_range"));
    EXPECT_EQ(skills.GetActionData(""), nullptr);
    EXPECT_EQ(TestLog::Complaints(), "");
    EXPECT_EQ(skills.GetPassiveData("sun_lancer_attack"), nullptr);
    EXPECT_EQ(skills.GetSkillData("nobody_attack"), nullptr);
    EXPECT_EQ(TestLog::Complaints(), "skill data does not match type\nmissing skill data\n");
}

// Returns the names of the sounds that steps play, in their order.
static std::string Sounds(const LogicSequence& steps)
{
    std::string names;
    for (const auto* step : steps) names += std::get<PlaySoundStepData>(step->Data).SoundAssetAddress;
    return names;
}

TEST(Skills, StepsRunByPositionAndInTheirBranch)
{
    const SampleGameData gameData;
    data::PassiveSkillScriptT script;
    const auto& sample = *gameData.GetResource<SO_SkillScripts>();
    for (const auto key : sample.GetPassiveScriptKeys())
        if (!sample.GetPassiveScript(key)->StepData->IfSteps.empty()) script = *sample.GetPassiveScript(key);
    auto& rows = *script.StepData;
    ASSERT_FALSE(rows.IfSteps.empty());

    // A choice with sounds as its children, by group and position; the first sound also runs on its own.
    const int places[][2] = {{0, 2}, {1, 1}, {0, 0}, {1, 0}, {2, 1}, {1, 1}};
    rows.StepNodes = {{}, {}};
    rows.StepNodes[0].IsRoot = true;
    rows.StepNodes[0].ContainingEvent = LogicEventTypes::OnSellHero;
    rows.StepNodes[0].StepType = LogicStepTypes::IfThenDo;
    rows.StepNodes[1].StepType = static_cast<LogicStepTypes>(3); // there is no such kind
    rows.SoundSteps.clear();
    for (const auto& [group, position] : places)
    {
        data::StepNodeT node;
        node.IsRoot = rows.SoundSteps.empty();
        node.ContainingEvent = LogicEventTypes::OnUnitKilled;
        node.StepType = LogicStepTypes::PlaySound;
        node.IndexInArray = static_cast<int>(rows.SoundSteps.size());
        rows.StepNodes[0].Children.push_back(std::make_unique<data::StepNodeT>(node));
        node.SiblingGroupId = group;
        node.SiblingPosition = position;
        rows.StepNodes.push_back(node);
        rows.SoundSteps.emplace_back().SoundAssetAddress = std::string(1, static_cast<char>('a' + node.IndexInArray));
    }
    rows.StepNodes[0].Children.push_back(std::make_unique<data::StepNodeT>(rows.StepNodes[1]));
    script.CoreData->Cooldown->ValueSource = data::ValueSources::Random;
    script.CoreData->Cooldown->VarName = "pause";
    script.Interval->AttrType = data::FloatAttributeType::StaticArray;

    const PassiveData skill = ConvertScript(script);
    EXPECT_EQ(TestLog::Complaints(), "Could not find step for step node\n");
    EXPECT_EQ(skill.AllSteps.size(), 7u);
    const auto& choice = std::get<IfThenDoStepData>(skill.EventSteps.At(LogicEventTypes::OnSellHero).at(0)->Data);
    EXPECT_EQ(Sounds(choice.Then), "cea");
    EXPECT_EQ(Sounds(choice.Else), "dbf");
    EXPECT_EQ(skill.EventSteps.At(LogicEventTypes::OnUnitKilled), LogicSequence{choice.Then.at(2)});
    EXPECT_TRUE(skill.EventSteps.At(LogicEventTypes::OnWindupStart).empty());
    EXPECT_EQ(skill.Cooldown.VariableName, "pause");
    EXPECT_EQ(skill.Interval.RawValue, 0);
}
