#pragma once
// Everything that the client knows about the battle at one moment. It is accumulated from frames, as a frame only
// contains what has changed.
//
//     state.BuildFromUpdate(frame, view);
//     for (const frames::ClientEnemyStateT& enemy : state.EnemyStateData) ...
//
// Lists keep the order in which units appeared. Copies are deep; copying into a state that was once as large doesn't
// allocate any memory.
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
    frames::SimUpdateFrameT BaseFrame; // the latest frame; its events are fired once
    frames::Items<frames::ClientEnemyStateT> EnemyStateData;
    frames::Items<frames::ClientDeployedHeroStateT> DeployedHeroState;
    frames::Items<frames::ClientUndeployedHeroStateT> UndeployedHeroState; // also keeps heroes deployed since
    frames::Items<frames::PlayerFrameStateT> PlayerState;

    // These only describe the latest frame.
    frames::Items<frames::ProjectileFrameStateT> ProjectileState;
    frames::TimeStreamInfoT MainTimeStreamState;
    frames::Items<frames::TimeStreamInfoT> AlteredTimestreamState;

    // Adds a frame of the simulation, and mirrors it if the player's view is mirrored.
    void BuildFromUpdate(const frames::SimUpdateFrameT& frame, const MapOfPlayer& view);
};

// Finds records by one of their members. Callers mostly ask in the order of the list, so each search starts behind the
// last record found.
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
