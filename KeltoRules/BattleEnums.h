#pragma once
// Enums of the battle that the client uses too. Update frames have their own versions of them, with the same values.
#include <cstdint>

namespace sim
{
enum class ActionPhases : std::int32_t
{
    Inactive,
    Preperation,
    TargetingBuffer,
    Windup,
    CastInterval,
    Backswing
};

enum class AutoState : std::int32_t
{
    NotRunning,
    RecordingOnly,
    AutoplayActive,
    AutoplayActiveAndDiverged
};

// How a unit left the battle.
enum class DestroyType : std::int32_t
{
    KilledInCombat,
    Leaked,
    Cleanup,
    Sold,
    Wiped
};

enum class GadgetViewActionState : std::int32_t
{
    ActionNotReady,
    ActionReady,
    ActionActive
};

enum class HeroAbilState : std::int32_t
{
    Activateable,
    Cancelable,
    NotUsable
};

enum class Orientation : std::int32_t
{
    DefaultWorldSpace,
    BoneLocalSpace,
    DeriveFromSpawnedFacing,
    DeriveFromCustomForward
};

enum class SimControllerState : std::int32_t
{
    PreStart,
    Running,
    GameOver
};

enum class TickModePreferences : std::int32_t
{
    Paused,
    SlowMo,
    Normal,
    NoPreference
};

enum class UnitViewActivityState : std::int32_t
{
    Idle,
    Moving,
    Stunned,
    Stalling,
    PerformingAction
};
} // namespace sim
