#include "KeltoGameDataTypes/SkillScripts.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/skillscripts.families"
#include "KeltoGameDataTypes/schema/skillscripts_generated.h"
#include "ZorvikCore/Logger.h"
#include <map>

using namespace data;
using flatbuffers::ReadScalar;
using flatbuffers::uoffset_t;
using flatbuffers::VectorLength;

static std::string Item(const std::string& list, std::size_t index)
{
    return list + "[" + std::to_string(index) + "]";
}

// The first record that a table lacks, itself or in what it holds, or nothing: "StepData.DamageSteps[2].MultValue".
static std::string MissingRecord(const std::uint8_t* start, const flatbuffers::TypeTable& type)
{
    if (&type == FloatAttrTypeTable())
    {
        const auto& number = *reinterpret_cast<const FloatAttr*>(start);
        if (number.AttrType() == FloatAttributeType::Static && !VectorLength(number.StaticValues()))
            return "StaticValues[0]";
    }
    const auto& table = *reinterpret_cast<const flatbuffers::Table*>(start);
    for (std::size_t i = 0; i < type.num_elems; i++)
    {
        const flatbuffers::TypeCode code = type.type_codes[i];
        if (code.base_type != flatbuffers::ET_SEQUENCE) continue;
        const flatbuffers::TypeTable& below = *type.type_refs[code.sequence_ref]();
        const std::uint8_t* record = table.GetAddressOf(static_cast<std::uint16_t>(4 + 2 * i));
        if (!record && !code.is_repeating) return type.names[i];
        if (!record || below.st != flatbuffers::ST_TABLE) continue;

        std::size_t count = 1;
        if (code.is_repeating)
        {
            record += ReadScalar<uoffset_t>(record);
            count = ReadScalar<uoffset_t>(record);
            record += sizeof(uoffset_t);
        }
        for (std::size_t row = 0; row < count; row++, record += sizeof(uoffset_t))
        {
            const std::string missing = MissingRecord(record + ReadScalar<uoffset_t>(record), below);
            if (missing.empty()) continue;
            return (code.is_repeating ? Item(type.names[i], row) : type.names[i]) + "." + missing;
        }
    }
    return "";
}

// The first fault in the tree of steps, or nothing. Nodes of no known kind are left to whoever builds the steps.
static std::string TreeFault(const StepDataContainer& steps)
{
    constexpr std::size_t any = SIZE_MAX;
    const std::size_t counts[] = {// by LogicStepTypes
                                  VectorLength(steps.DamageSteps()),       VectorLength(steps.RestoreSteps()),
                                  VectorLength(steps.ProjSteps()),         any,
                                  VectorLength(steps.StatusSteps()),       VectorLength(steps.VfxSteps()),
                                  VectorLength(steps.AcquireSteps()),      VectorLength(steps.VarSteps()),
                                  VectorLength(steps.IfSteps()),           VectorLength(steps.ResourceSteps()),
                                  VectorLength(steps.KnockbackSteps()),    VectorLength(steps.SoundSteps()),
                                  VectorLength(steps.AffectorSteps()),     VectorLength(steps.CdTriggerSteps()),
                                  VectorLength(steps.CustomActionSteps()), VectorLength(steps.ManaSteps())};

    const auto nameOf = [](const StepNode& node) { return std::pair(node.StepType(), node.IndexInArray()); };
    std::map<std::pair<LogicStepTypes, int>, unsigned> nodes;
    for (unsigned i = 0; i < VectorLength(steps.StepNodes()); i++)
    {
        const StepNode& node = *steps.StepNodes()->Get(i);
        const auto type = static_cast<std::size_t>(node.StepType());
        if (type < std::size(counts) && static_cast<std::size_t>(node.IndexInArray()) >= counts[type])
            return Item("StepNodes", i) + " lies outside its list";
        if (!nodes.emplace(nameOf(node), i).second) return Item("StepNodes", i) + " is there twice";
    }

    enum class Walk
    {
        Ahead,
        Above,
        Done
    };
    std::vector<Walk> walks(nodes.size());
    const auto faultBelow = [&](const auto& self, unsigned index) -> std::string {
        walks[index] = Walk::Above;
        const auto* children = steps.StepNodes()->Get(index)->Children();
        for (unsigned i = 0; i < VectorLength(children); i++)
        {
            const auto child = nodes.find(nameOf(*children->Get(i)));
            const std::string place = Item(Item("StepNodes", index) + ".Children", i);
            if (child == nodes.end()) return place + " names no step";
            if (walks[child->second] == Walk::Above) return place + " is a step above";
            const std::string fault = walks[child->second] == Walk::Done ? "" : self(self, child->second);
            if (!fault.empty()) return fault;
        }
        walks[index] = Walk::Done;
        return "";
    };
    for (unsigned i = 0; i < walks.size(); i++)
    {
        const std::string fault = walks[i] == Walk::Done ? "" : faultBelow(faultBelow, i);
        if (!fault.empty()) return fault;
    }
    return "";
}

template <class Script>
static bool IsSound(std::string_view key, const Script& script)
{
    std::string fault = MissingRecord(reinterpret_cast<const std::uint8_t*>(&script), *Script::MiniReflectTypeTable());
    if (!fault.empty())
        fault += " is missing";
    else
        fault = TreeFault(*script.StepData());
    if (fault.empty()) return true;
    Logger::Error("Skill script refused", Owner::Tag10, {{"script", std::string(key)}, {"fault", fault}});
    return false;
}

static const SkillScriptsContainer& Root(const std::string& bytes)
{
    return *flatbuffers::GetRoot<SkillScriptsContainer>(bytes.data());
}

SO_SkillScripts::SO_SkillScripts(std::string&& file)
    : FileBytes{Checked<SkillScriptsContainer>(file)},
      _passives(Root(bytes).PassiveScriptKeys(), Root(bytes).PassiveScripts(), IsSound<PassiveSkillScript>),
      _actions(Root(bytes).ActionScriptKeys(), Root(bytes).ActionScripts(), IsSound<ActionSkillScript>)
{
}

template class data::ItemsByKey<PassiveSkillScriptT>;
template class data::ItemsByKey<ActionSkillScriptT>;
