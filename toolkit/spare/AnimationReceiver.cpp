#include "engine/scene/Component.h"
#include "engine/ui/Signal.h"

// Passes on a clip's events: { "type": "AnimationReceiver", "event": [ … ] }
class AnimationReceiver : public engine::Component
{
    REFLECTED(AnimationReceiver)
  public:
    void OnAnimationEventReceived(const std::string& id) { _event.Fire(id); }

  private:
    engine::Signal<std::string> _event;
};

REFLECT(AnimationReceiver, engine::Component, Field(_event), Method(OnAnimationEventReceived))
