#include "ui/collectibles/spare/TimelineTracks.h"
#include <algorithm>
#include <sstream>

using namespace engine;

namespace collectibles
{
REFLECT(TimeClip, void, Field(start), Field(end), Field(timesToLoop))
REFLECT(TimeTrack, TimelineTrack, Field(clips))
REFLECT(TimelineManager, Component)

void TimeTrack::Show(TimelinePlayer& player)
{
    const double now = player.Time();
    const bool hasJumped = std::exchange(_jumps, player.Jumps()) != player.Jumps();
    for (TimeClip& clip : clips)
    {
        if (now <= player.InitialTime()) clip.loopCount = 0; // the timeline starts over
        const bool wasWithin = std::exchange(clip.isWithin, now >= clip.start && now < clip.end);
        if (!wasWithin || clip.isWithin || hasJumped) continue;
        if (clip.timesToLoop >= 0 && clip.loopCount >= clip.timesToLoop) continue;
        clip.loopCount++;
        clip.isWithin = true;
        player.SetTime(clip.start);
        _jumps = player.Jumps();
        return;
    }
}

double TimeTrack::EndTime() const
{
    double end = 0;
    for (const TimeClip& clip : clips) end = std::max(end, clip.end);
    return end;
}

void TimelineManager::OnMarker(TimelinePlayer& player, const Marker& marker)
{
    if (marker.signal != "loop") return;
    double secondsToLoop = 0;
    int timesToLoop = 1;
    std::istringstream(marker.text) >> secondsToLoop >> timesToLoop;
    int& count = _loopMarkerCounter[&marker];
    if (count >= timesToLoop) return;
    count++;
    player.SetTime(player.Time() - secondsToLoop);
}
} // namespace collectibles
