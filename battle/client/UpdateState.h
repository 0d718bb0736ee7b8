#pragma once
// All that the client knows of the battle at one moment, gathered from its frames. A frame only tells what changed.
//
//     state.BuildFromUpdate(frame, mirror, map);
//     for (const frames::ClientEnemyStateT& enemy : state.EnemyStateData) ...
//
// Lists keep the order in which units came. Copies share nothing, and once they have been as large, nothing allocates.
#include "SimUpdateDataTypes/ClientRecords.h"
#include "battle/client/CoordinateMirror.h"

namespace battle
{
class LevelMapView;

struct UpdateState
{
    frames::SimUpdateFrameT BaseFrame; // the last one; its events are told once
    frames::Items<frames::ClientEnemyStateT> EnemyStateData;
    frames::Items<frames::ClientDeployedHeroStateT> DeployedHeroState;
    frames::Items<frames::ClientUndeployedHeroStateT> UndeployedHeroState; // also of heroes who were deployed since
    frames::Items<frames::PlayerFrameStateT> PlayerState;

    // Of the last frame.
    frames::Items<frames::ProjectileFrameStateT> ProjectileState;
    frames::TimeStreamInfoT MainTimeStreamState;
    frames::Items<frames::TimeStreamInfoT> AlteredTimestreamState;

    // Frames come as the simulation sees the battle. The map is that of the player.
    void BuildFromUpdate(const frames::SimUpdateFrameT& frame, CoordinateMirror mirror, const LevelMapView* map);
};

template <class Record, class Key, class Handle>
Record* FindRecord(frames::Items<Record>& records, Key Record::* key, const Handle& wanted)
{
    for (Record& record : records)
        if (record.*key == wanted) return &record;
    return nullptr;
}
} // namespace battle
