#include "KeltoGameDataTypes/SkillScripts.h"
#include "KeltoGameDataTypes/runtime/DataSetImpl.h"
#include "KeltoGameDataTypes/schema/skillscripts.families"
#include "KeltoGameDataTypes/schema/skillscripts_tables.h"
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

// Returns the path of the first record that is missing in a table or its child tables, such as
// "StepData.DamageSteps[2].MultValue". Empty if none is missing.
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

// Finds the first fault in a script's tree of steps. Nodes of unknown kinds are left to the code that builds the steps.
class StepTree
{
  public:
    explicit StepTree(const StepDataContainer& steps) : _steps(steps), _walks(VectorLength(steps.StepNodes())) {}

    std::string Fault() // returns an empty text if there is none
    {
        const std::size_t counts[] = {// by LogicStepTypes
                                      VectorLength(_steps.DamageSteps()),       VectorLength(_steps.RestoreSteps()),
                                      VectorLength(_steps.ProjSteps()),         SIZE_MAX,
                                      VectorLength(_steps.StatusSteps()),       VectorLength(_steps.VfxSteps()),
                                      VectorLength(_steps.AcquireSteps()),      VectorLength(_steps.VarSteps()),
                                      VectorLength(_steps.IfSteps()),           VectorLength(_steps.ResourceSteps()),
                                      VectorLength(_steps.KnockbackSteps()),    VectorLength(_steps.SoundSteps()),
                                      VectorLength(_steps.AffectorSteps()),     VectorLength(_steps.CdTriggerSteps()),
                                      VectorLength(_steps.CustomActionSteps()), VectorLength(_steps.ManaSteps())};
        static_assert(std::size(counts) == static_cast<std::size_t>(LogicStepTypes::MAX) + 1, "a kind of step lacks");
        for (unsigned i = 0; i < _walks.size(); i++)
        {
            const StepNode& node = *_steps.StepNodes()->Get(i);
            const auto type = static_cast<std::size_t>(node.StepType());
            if (type < std::size(counts) && static_cast<std::size_t>(node.IndexInArray()) >= counts[type])
                return Place(i) + " lies outside its list";
            if (!_nodes.emplace(NameOf(node), i).second) return Place(i) + " is there twice";
        }
        for (unsigned i = 0; i < _walks.size(); i++)
            if (const std::string fault = FaultBelow(i); !fault.empty()) return fault;
        return "";
    }

  private:
    using Name = std::pair<LogicStepTypes, int>;
    static Name NameOf(const StepNode& node) { return {node.StepType(), node.IndexInArray()}; }
    static std::string Place(unsigned node) { return Item("StepData.StepNodes", node); }

    std::string FaultBelow(unsigned node, int depth = 0)
    {
        if (_walks[node] == Walk::Done) return "";
        if (depth > 100) return Place(node) + " lies too deep";
        _walks[node] = Walk::Above;
        const auto* children = _steps.StepNodes()->Get(node)->Children();
        for (unsigned i = 0; i < VectorLength(children); i++)
        {
            const auto child = _nodes.find(NameOf(*children->Get(i)));
            if (child == _nodes.end()) return Item(Place(node) + ".Children", i) + " names no step";
            if (_walks[child->second] == Walk::Above) return Item(Place(node) + ".Children", i) + " is a step above";
            if (const std::string fault = FaultBelow(child->second, depth + 1); !fault.empty()) return fault;
        }
        _walks[node] = Walk::Done;
        return "";
    }

    enum class Walk
    {
        Ahead,
        Above,
        Done
    };

    const StepDataContainer& _steps;
    std::map<Name, unsigned> _nodes;
    std::vector<Walk> _walks; // the progress of each node
};

template <class Script>
static bool IsSound(std::string_view key, const Script& script)
{
    std::string fault = MissingRecord(reinterpret_cast<const std::uint8_t*>(&script), *Script::MiniReflectTypeTable());
    fault = fault.empty() ? StepTree(*script.StepData()).Fault() : fault + " is missing";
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
