#pragma once
// Plays clips on its object, one at a time.
//
//     const Ref<ClipPlayer> player = target->GetOrAdd<ClipPlayer>();
//     player->Play(clip);
//     while (player && player->IsPlaying()) co_await NextFrame();
//
//     { "type": "ClipPlayer", "clips": ["login_idle", "login_in"], "playsWhenActive": false }
//
// A clip leaves everything in its end state, even if another clip replaces it or its object is hidden first. A looping
// clip, or one that is stopped, leaves everything as it last was.
#include "engine/motion/Motion.h"
#include "engine/motion/Pose.h"

namespace engine
{
class ClipPlayer : public Component, public Moving
{
    REFLECTED(ClipPlayer)
  public:
    // Plays a clip from the beginning. Its first moment is shown at once, the rest follows after `wait` seconds. Does
    // nothing on an object that isn't active.
    void Play(const Share<Clip>& clip, float wait = 0);
    void Play(std::string_view name); // one of Clips()
    void Stop();

    // False while the object isn't active, so that nobody waits forever.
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
