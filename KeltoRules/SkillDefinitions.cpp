#include "KeltoRules/SkillDefinitions.h"
#include "KeltoGameDataTypes/SkillScripts.h"
#include "KeltoRules/SkillConversion.h"
#include "ZorvikCore/Logger.h"

namespace sim
{
static void Report(const char* error, std::string_view address)
{
    Logger::Error(error, Owner::Tag10, {{"address", std::string(address)}});
}

SkillDefinitionLibrary::SkillDefinitionLibrary(const SO_SkillScripts* scripts)
{
    if (!scripts) return;
    for (const auto key : scripts->GetActionScriptKeys())
        _skillData.emplace(key, ConvertScript(*scripts->GetActionScript(key)));
    for (const auto key : scripts->GetPassiveScriptKeys())
        if (!_skillData.emplace(key, ConvertScript(*scripts->GetPassiveScript(key))).second)
            Report("An action and a passive skill share an address", key);
}

const SkillDefinitionLibrary::Skill* SkillDefinitionLibrary::Find(std::string_view address) const
{
    if (address.empty()) return nullptr;
    const auto skill = _skillData.find(address);
    if (skill != _skillData.end()) return &skill->second;
    Report("missing skill data", address);
    return nullptr;
}

template <class T>
const T* SkillDefinitionLibrary::FindOfKind(std::string_view address) const
{
    const Skill* skill = Find(address);
    const T* data = std::get_if<T>(skill);
    if (skill && !data) Report("skill data does not match type", address);
    return data;
}

const SkillData* SkillDefinitionLibrary::GetSkillData(std::string_view address) const
{
    const Skill* skill = Find(address);
    return skill ? std::visit([](const SkillData& data) { return &data; }, *skill) : nullptr;
}

const ActionData* SkillDefinitionLibrary::GetActionData(std::string_view address) const
{
    return FindOfKind<ActionData>(address);
}

const PassiveData* SkillDefinitionLibrary::GetPassiveData(std::string_view address) const
{
    return FindOfKind<PassiveData>(address);
}
} // namespace sim
