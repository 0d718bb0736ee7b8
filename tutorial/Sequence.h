#pragma once
// A tutorial as it is written: a sequence of steps, each with its parts. "NAME.tutorial.json" is loaded by NAME:
//
//     { "steps": [ { "id": "archer", "parts": [
//         { "StoryDialogue": { "speakerName": "name_guide", "lines": ["first_battle_archer"] } },
//         { "WaitForEventOnHeroSummoned": { "heroId": "hero_thorn_archer" } } ] } ] }
//
// README.md lists the kinds of parts. A kind is a record with its members, and a flow that plays it. The flow ends with
// the tutorial, and its guards undo what it has changed:
//
//     struct WaitForTime : StepPart
//     {
//         RECORD(WaitForTime)
//         float delay = 0;
//     };
//     REFLECT(WaitForTime, StepPart, Field(delay))
//
//     static Task<> Play(TutorialRun&, WaitForTime part) { co_await Delay(part.delay); }
//     static const PartKinds kinds{PartKind::Of<WaitForTime>(StepPartTypes::WaitForTime)};
#include "ZorvikCore/Flow.h"
#include "ZorvikCore/Reflect.h"
#include "engine/assets/Assets.h"
#include "services/above/ITutorials.h"

namespace tutorial
{
class TutorialRun;

enum class StepPartTypes : std::int32_t
{
    DEBUGForceRestart = -1000,
    MacroLevelInitialized = -102,
    MacroEndOfGameVictory = -101,
    MacroAwaitTaggedButton = -100,
    Dialogue = 0,
    FloatingLabel = 1,
    RestrictDeployment = 2,
    RestrictFacing = 3,
    RestrictPlacement = 4,
    WaitForTime = 5,
    SetMana = 6,
    SetManaCap = 7,
    SetAbilityEnabled = 8,
    SetGamespaceUI = 9,
    SetGamespaceText = 10,
    SetGamespaceImage = 11,
    SetGamespaceImageCustom = 12,
    SetHighlighter = 13,
    SetUIBlockOverlay = 14,
    TagVisibility = 15,
    TagFocus = 16,
    SpawnVfx3D = 17,
    DragHand = 18,
    WaitForEventOnGameStateChanged = 19,
    WaitForEventOnEnemyPathCounter = 20,
    WaitForEventOnEnemyAtTile = 21,
    WaitForEventOnNextEnemyWave = 22,
    WaitForEventOnAbilityUsed = 23,
    WaitForEventOnUnitSelected = 24,
    WaitForEventOnHeroInfoVisibility = 25,
    Bubble = 26,
    RestrictGameEnd = 27,
    WaitForEventOnGameOver = 28,
    SimulateNeutralClick = 29,
    SetScreenDirectorCameraVisibility = 30,
    WaitForEventOnEnemyDefeated = 31,
    WaitForEventOnScreenOrDialog = 32,
    AwaitTaggedButtonPress = 33,
    SetHeroStatusEffect = 34,
    DialogBubble = 35,
    SetClickEventEnable = 36,
    WaitForEventDeploymentPoints = 37,
    SetContingency = 38,
    WaitForEventCameraReachedDestination = 39,
    SimulateTaggedButtonPress = 40,
    EnsureDefocusHero = 41,
    PlayExternalTutorial = 42,
    RestrictHeroSelect = 43,
    CancelDeployment = 44,
    WaitForEventOnHeroSummoned = 45,
    WaitForTagExistence = 46,
    RestrictVictoryButtons = 47,
    SetPlayerTeamHeroes = 48,
    AskForLocalNotifications = 49,
    WaitForEventOnHeroLevelUpComplete = 50,
    WaitForEventOnDefeatRefundHidden = 51,
    WaitForEventOnSummonedHeroShown = 52,
    WaitForEventBasic = 53,
    Flag = 54,
    HardBlocker = 55,
    OpenScreenOrDialog = 56,
    StoryDialogue = 57,
    ModifyHeroSidebar = 58,
    WaitForEventPlayerHealthAt = 59,
    StoryOverlay = 60,
    CheckNftTransaction = 61,
    SoftGuide = 62,
    BranchingShowMe = 63,
    RunNavigation = 64,
    SummonSequence = 65
};

enum class StepPartTelemetryStyle
{
    NONE,
    ZORVIK,
    DRAVONI
};

// The members that all parts have.
struct StepPart
{
    RECORD(StepPart)
    std::string id; // for people, and for checkpoints
    bool pausesGame = false;
    bool active = true; // otherwise the part is skipped
    StepPartTelemetryStyle telemetryStyle{};
};

struct PartKind
{
    StepPartTypes type;
    const ValueType* record;
    const StepPart& (*common)(const void* part);
    Task<> (*play)(TutorialRun&, const void* part);

    template <class T>
    static PartKind Of(StepPartTypes type)
    {
        return {type, &TypeOf<T>(), [](const void* part) -> const StepPart& { return *static_cast<const T*>(part); },
                [](TutorialRun& run, const void* part) { return Play(run, *static_cast<const T*>(part)); }};
    }
};

// Registers kinds of parts: one statement beside their flows.
struct PartKinds
{
    PartKinds(std::initializer_list<PartKind> kinds);
    static const std::vector<PartKind>& All();
    static const PartKind& Of(const ValueType& record);
};

struct Sequence : engine::Asset
{
    struct Part
    {
        const PartKind* kind = nullptr;
        int number = 0; // in its step, from 1
        std::shared_ptr<const void> record;
        const StepPart& Common() const { return kind->common(record.get()); }
    };

    struct Step
    {
        std::string id;           // for people, and for checkpoints
        bool deactivated = false; // the step is skipped
        std::vector<Part> parts;
    };

    std::vector<Step> steps;
    std::vector<std::string> mistakes;                                     // each was logged, and its part is left out
    ForceEndTutorialStyles forceEndStyle = ForceEndTutorialStyles::Combat; // for a tutorial that no screen has started
};

// Reports names of heroes, enemies, offers, assets and texts that don't exist. Each problem begins with its place.
void ReportUnknownNames(const ValueType& type, const void* record, const std::string& place,
                        std::vector<std::string>& problems);
} // namespace tutorial
