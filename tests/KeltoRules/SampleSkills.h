#pragma once
// The skills of the sample world, as far as they change stats.
#include "KeltoGameDataTypes/SkillScripts.h"
#include "KeltoGameDataTypes/schema/skillscripts_generated.h"
#include "KeltoRules/SkillDefinitions.h"
#include "tests/support/SampleGameData.h"

class SampleSkills : public sim::ISkillDefinitionProvider
{
  public:
    explicit SampleSkills(const IGameDataProvider& gameData)
    {
        const auto& scripts = *gameData.GetResource<SO_SkillScripts>();
        for (const auto key : scripts.GetActionScriptKeys())
            _actions[std::string(key)].InnateBonusStatsId = scripts.GetActionScript(key)->CoreData->InnateBonusStatsId;
        for (const auto key : scripts.GetPassiveScriptKeys())
            _passives[std::string(key)].InnateBonusStatsId =
                scripts.GetPassiveScript(key)->CoreData->InnateBonusStatsId;
    }

    const sim::ActionData* GetActionData(std::string_view address) const override { return Get(_actions, address); }
    const sim::PassiveData* GetPassiveData(std::string_view address) const override { return Get(_passives, address); }

  private:
    template <class T>
    using Skills = std::map<std::string, T, std::less<>>;

    template <class T>
    static const T* Get(const Skills<T>& skills, std::string_view address)
    {
        const auto skill = skills.find(address);
        return skill == skills.end() ? nullptr : &skill->second;
    }

    Skills<sim::ActionData> _actions;
    Skills<sim::PassiveData> _passives;
};
