#include "tutorial/Sequence.h"
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "KeltoGameDataTypes/schema/enemies_generated.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/store_generated.h"
#include "ZorvikCore/ClosestWord.h"
#include "ZorvikCore/Json.h"
#include "engine/scene/Engine.h"
#include "toolkit/LocalizationService.h"
#include <algorithm>
#include <nlohmann/json.hpp>

namespace tutorial
{
REFLECT_ENUM(StepPartTypes, DEBUGForceRestart, MacroLevelInitialized, MacroEndOfGameVictory, MacroAwaitTaggedButton,
             Dialogue, FloatingLabel, RestrictDeployment, RestrictFacing, RestrictPlacement, WaitForTime, SetMana,
             SetManaCap, SetAbilityEnabled, SetGamespaceUI, SetGamespaceText, SetGamespaceImage,
             SetGamespaceImageCustom, SetHighlighter, SetUIBlockOverlay, TagVisibility, TagFocus, SpawnVfx3D, DragHand,
             WaitForEventOnGameStateChanged, WaitForEventOnEnemyPathCounter, WaitForEventOnEnemyAtTile,
             WaitForEventOnNextEnemyWave, WaitForEventOnAbilityUsed, WaitForEventOnUnitSelected,
             WaitForEventOnHeroInfoVisibility, Bubble, RestrictGameEnd, WaitForEventOnGameOver, SimulateNeutralClick,
             SetScreenDirectorCameraVisibility, WaitForEventOnEnemyDefeated, WaitForEventOnScreenOrDialog,
             AwaitTaggedButtonPress, SetHeroStatusEffect, DialogBubble, SetClickEventEnable,
             WaitForEventDeploymentPoints, SetContingency, WaitForEventCameraReachedDestination,
             SimulateTaggedButtonPress, EnsureDefocusHero, PlayExternalTutorial, RestrictHeroSelect, CancelDeployment,
             WaitForEventOnHeroSummoned, WaitForTagExistence, RestrictVictoryButtons, SetPlayerTeamHeroes,
             AskForLocalNotifications, WaitForEventOnHeroLevelUpComplete, WaitForEventOnDefeatRefundHidden,
             WaitForEventOnSummonedHeroShown, WaitForEventBasic, Flag, HardBlocker, OpenScreenOrDialog, StoryDialogue,
             ModifyHeroSidebar, WaitForEventPlayerHealthAt, StoryOverlay, CheckNftTransaction, SoftGuide,
             BranchingShowMe, RunNavigation, SummonSequence)
REFLECT_ENUM(ForceEndTutorialStyles, None, Combat, NonCombat, All)
REFLECT_ENUM(StepPartTelemetryStyle, NONE, ZORVIK, DRAVONI)
REFLECT(StepPart, void, Field(id), Field(pausesGame), Field(active), Field(telemetryStyle))

static std::vector<PartKind>& Kinds()
{
    static std::vector<PartKind> kinds;
    return kinds;
}

PartKinds::PartKinds(std::initializer_list<PartKind> kinds)
{
    Kinds().insert(Kinds().end(), kinds);
}

const std::vector<PartKind>& PartKinds::All()
{
    return Kinds();
}

const PartKind& PartKinds::Of(const ValueType& record)
{
    return *std::ranges::find(Kinds(), &record, &PartKind::record);
}

// --- names within parts

template <class Rows>
static bool HasRow(const std::string& id)
{
    const auto* rows = The<GameDataService>().GetResource<Rows>(false);
    return !rows || rows->GetItem(id);
}

static bool IsAsset(const std::string& address)
{
    auto* engine = engine::Engine::Current();
    return !engine || engine->Part<engine::Assets>().Exists(address);
}

// Returns false for a key without a text. A single lowercase word with "_" is a key, anything else a text to be shown.
static bool IsText(const std::string& text)
{
    const auto belongsToKey = [](char c) { return (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == '_'; };
    std::string found;
    return text.find('_') == text.npos || !std::ranges::all_of(text, belongsToKey) ||
           The<LocalizationService>().GetLocalizedString(text, found);
}

namespace
{
struct Naming
{
    bool (*isKnown)(const std::string&);
    const char* problem;
    std::vector<std::string_view> members;
};
} // namespace

static const Naming namings[] = {
    {&HasRow<SO_HeroData>,
     "no such hero",
     {"heroId", "alternativeHeroIds", "heroIds", "ensureHeroesIn", "ensureHeroesOut", "showOnly", "whitelistHeroes"}},
    {&HasRow<SO_EnemyData>, "no such enemy", {"enemyId", "enemyIds"}},
    {&HasRow<SO_StoreOfferData>, "no such offer", {"shopOfferId"}},
    {&IsAsset,
     "no such address",
     {"addressable", "speakerAddressable", "spriteAddressable", "image", "externalTutorialAddressable",
      "button1ExternalTutorial", "button2ExternalTutorial", "contingencyAddressable", "initContingencies",
      "tutorialAddressableId", "screenOrDialogAddress"}},
    {&IsText,
     "no such text",
     {"lines", "text", "title", "description", "captions", "speakerName", "displayString", "button1Text",
      "button2Text"}}};

static void ReportUnknownNames(const ValueType& type, const void* value, std::string_view member,
                               const std::string& place, std::vector<std::string>& problems)
{
    if (type.kind == ValueKind::Text)
    {
        const auto& text = *static_cast<const std::string*>(value);
        for (const Naming& naming : namings)
            if (!text.empty() && std::ranges::find(naming.members, member) != naming.members.end() &&
                !naming.isKnown(text))
                problems.push_back(place + ": " + naming.problem + ", " + text);
    }
    else if (type.kind == ValueKind::List || type.kind == ValueKind::Perhaps)
    {
        void* const list = const_cast<void*>(value); // at() needs a mutable list, but nothing is changed
        for (std::size_t i = 0; i < type.elements->count(value); i++)
            ReportUnknownNames(type.elements->type(), type.elements->at(list, i), member,
                               type.kind == ValueKind::List ? place + "[" + std::to_string(i) + "]" : place, problems);
    }
    else if (type.kind == ValueKind::Record)
    {
        const auto* part = static_cast<const char*>(value);
        for (const ClassInfo* record = &type.record(); record; part += record->toBase, record = record->base)
            for (const MemberInfo& inner : record->members)
                if (inner.IsField())
                    ReportUnknownNames(*inner.type, part + inner.offset, inner.name,
                                       place + "." + std::string(inner.name), problems);
    }
}

void ReportUnknownNames(const ValueType& type, const void* record, const std::string& place,
                        std::vector<std::string>& problems)
{
    ReportUnknownNames(type, record, {}, place, problems);
}

// --- reading

// Reports missing members without which a part has nothing to wait for.
static void ReportMissing(const ClassInfo& record, const nlohmann::json& members, const std::string& place,
                          std::vector<std::string>& problems)
{
    for (const MemberInfo& member : record.members)
        for (const std::string_view needed : {"tag", "screenOrDialogAddress", "externalTutorialAddressable"})
            if (member.name == needed && !members.contains(needed))
                problems.push_back(place + "." + std::string(needed) + ": missing");
}

static void ReportUncloseable(const nlohmann::json& members, const std::string& place,
                              std::vector<std::string>& problems)
{
    const nlohmann::json flat = members.flatten();
    for (const auto& [path, value] : flat.items())
        if (path.ends_with("/uncloseable") && value == true)
            problems.push_back(place + ".uncloseable: nothing would ever close it");
}

// Adds a part to its step, unless the part has a mistake.
static void ReadPart(const std::string& name, const nlohmann::json& members, const std::string& place, int number,
                     Sequence::Step& step, std::vector<std::string>& problems)
{
    const auto kind = std::ranges::find_if(Kinds(), [&](const PartKind& one) { return ToText(one.type) == name; });
    if (kind == Kinds().end())
    {
        std::vector<std::string> known;
        for (const PartKind& one : Kinds()) known.push_back(ToText(one.type));
        problems.push_back(place + name + ": there is no such part" + DidYouMean(name, known));
        return;
    }
    JsonReader reader;
    const auto record = kind->record->Make();
    reader.Read(*kind->record, record.get(), members, place + name);
    ReportMissing(kind->record->record(), members, place + name, reader.problems);
    ReportUncloseable(members, place + name, reader.problems);
    ReportUnknownNames(*kind->record, record.get(), place + name, reader.problems);
    if (reader.problems.empty()) step.parts.push_back({&*kind, number, record});
    problems.insert(problems.end(), reader.problems.begin(), reader.problems.end());
}

static void ReportUnknownMembers(const nlohmann::json& object, const std::vector<std::string>& known,
                                 const std::string& place, std::vector<std::string>& problems)
{
    for (const auto& [name, value] : object.items())
        if (std::ranges::find(known, name) == known.end())
            problems.push_back(place + name + ": unknown" + DidYouMeanOneOf(name, known));
}

static std::shared_ptr<Sequence> ReadSequence(const engine::AssetSource& source)
{
    auto sequence = std::make_shared<Sequence>();
    std::vector<std::string>& problems = sequence->mistakes;
    ReportUnknownMembers(source.json, {"steps", "forceEndStyle"}, "", problems);
    if (source.json.contains("forceEndStyle"))
    {
        JsonReader reader;
        reader.Read(TypeOf<ForceEndTutorialStyles>(), &sequence->forceEndStyle, source.json["forceEndStyle"],
                    "forceEndStyle");
        problems.insert(problems.end(), reader.problems.begin(), reader.problems.end());
    }
    for (const auto& written : source.json.at("steps"))
    {
        Sequence::Step step{written.value("id", ""), written.value("deactivated", false), {}};
        std::string place = "step " + std::to_string(sequence->steps.size() + 1) + ", ";
        ReportUnknownMembers(written, {"id", "deactivated", "parts"}, place, problems);
        place += "part ";
        int number = 0;
        for (const auto& part : written.value("parts", nlohmann::json::array()))
        {
            number++;
            for (const auto& [name, members] : part.items())
                ReadPart(name, members, place + std::to_string(number) + ", ", number, step, problems);
        }
        sequence->steps.push_back(std::move(step));
    }
    for (const std::string& problem : problems) source.Report(problem);
    return sequence;
}

static const bool registered = engine::Assets::Register<Sequence>("tutorial", &ReadSequence);
} // namespace tutorial
