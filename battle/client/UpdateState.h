#pragma once
// All that the client knows of the battle at one moment, gathered from its frames: a frame only tells what changed.
//
//     state.BuildFromUpdate(frame, view);
//     for (const frames::ClientEnemyStateT& enemy : state.EnemyStateData) ...
//
// Lists keep the order in which units came. Copies share nothing, and once they have been as large, nothing allocates.
#include "KeltoSimulation/map/MapData.h"
#include "SimUpdateDataTypes/ClientRecords.h"
#include "battle/client/CoordinateMirror.h"

namespace battle
{
// How a player sees the map.
struct MapOfPlayer
{
    std::optional<sim::MapData> map; // mirrored, if the player's view is
    CoordinateMirror mirror;
};

struct UpdateState
{
    frames::SimUpdateFrameT BaseFrame; // the latest frame; its events are told once
    frames::Items<frames::ClientEnemyStateT> EnemyStateData;
    frames::Items<frames::ClientDeployedHeroStateT> DeployedHeroState;
    frames::Items<frames::ClientUndeployedHeroStateT> UndeployedHeroState; // also of heroes who were deployed since
    frames::Items<frames::PlayerFrameStateT> PlayerState;

    // Of the last frame.
    frames::Items<frames::ProjectileFrameStateT> ProjectileState;
    frames::TimeStreamInfoT MainTimeStreamState;
    frames::Items<frames::TimeStreamInfoT> AlteredTimestreamState;

    // Adds a frame of the simulation, which sees nothing mirrored.
    void BuildFromUpdate(const frames::SimUpdateFrameT& frame, const MapOfPlayer& view);
};

// Finds records by a member of theirs. Callers mostly ask in the order of the list, so the search goes on behind the
// record that it found last.
template <class Record, class Key>
class RecordFinder
{
  public:
    RecordFinder(frames::Items<Record>& records, Key Record::* key) : _records(records), _key(key) {}

    Record* Find(const Key& wanted)
    {
        const std::size_t count = _records.size();
        for (std::size_t i = 0; i < count; i++, _next++)
        {
            if (_next >= count) _next = 0;
            if (_records[_next].*_key == wanted) return &_records[_next++];
        }
        return nullptr;
    }

  private:
    frames::Items<Record>& _records;
    Key Record::* _key;
    std::size_t _next = 0;
};
} // namespace battle
