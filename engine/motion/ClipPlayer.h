#pragma once
// Plays clips on its object, one at a time.
//
//     const Ref<ClipPlayer> player = target->GetOrAdd<ClipPlayer>();
//     player->Play(clip);
//     while (player && player->IsPlaying()) co_await NextFrame();
//
//     { "type": "ClipPlayer", "clips": ["login_idle", "login_in"], "playsWhenActive": false }
//
// A clip leaves everything as it is at its end, even if another one takes its place or its object is hidden before. One
// that repeats leaves everything as it last was.
#include "engine/motion/Motion.h"
#include "engine/motion/Pose.h"

namespace engine
{
class ClipPlayer : public Component, public Moving
{
    REFLECTED(ClipPlayer)
  public:
    // Plays a clip from its beginning, which is seen at once; it moves on after `wait` seconds. Does nothing on an object
    // that isn't active.
    void Play(const Share<Clip>& clip, float wait = 0);
    void Play(std::string_view name); // one of Clips()
    void Stop();

    // False on an object that isn't active, so that nobody waits for an end that doesn't come.
    bool IsPlaying() const { return _playing && IsActiveAndEnabled(); }

    const std::vector<Share<Clip>>& Clips() const { return _clips; }

    bool MoveOn(float seconds) override;
    void OnEnabled() override;
    void OnDisabled() override;

  private:
    void TakeEnd();

    std::vector<Share<Clip>> _clips;
    bool _playsWhenActive = true;
    std::optional<Pose> _pose;
    Share<Clip> _playing;
    float _time = 0;
};
} // namespace engine
