#include "battle/hud/DefeatDialog.h"
#include "engine/motion/TimelinePlayer.h"

namespace battle
{
// Plays the defeat dialog's opening animation, a timeline, and tells the dialog when it is over.
class DefeatScreenTimelineInterface : public engine::Component
{
    REFLECTED(DefeatScreenTimelineInterface)
  public:
    void StartTimeline(bool showAnimation);
    void OnScreenFinished(); // called by the timeline

  private:
    Ref<DefeatDialog> _parent;
    Ref<engine::TimelinePlayer> _director;
};

REFLECT(DefeatScreenTimelineInterface, engine::Component, Field(_parent), Field(_director), Method(OnScreenFinished))

void DefeatScreenTimelineInterface::StartTimeline(bool showAnimation)
{
    engine::TimelinePlayer* director = _director.Get();
    if (!director) return;
    director->Rebuild();
    director->SetTime(showAnimation ? 0 : director->Duration());
    director->Play();
}

void DefeatScreenTimelineInterface::OnScreenFinished()
{
    if (_parent) _parent->OnTimelineFinished();
}
} // namespace battle
