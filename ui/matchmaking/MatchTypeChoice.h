#pragma once
// Fills the DropDown beside it: a quick match, or one against a friend. Hidden until the player may choose.
#include "engine/ui/DropDown.h"

namespace matchmaking
{
enum class PvPMatchType : std::int32_t;

class MatchTypeChoice : public engine::Component
{
    REFLECTED(MatchTypeChoice)
  public:
    engine::Signal<> changed;

    PvPMatchType Value() const;
    void SetValue(PvPMatchType type);

    void OnCreated() override;

  private:
    void OnChosen(int) { changed.Fire(); }
    engine::DropDown& List() const;
};
} // namespace matchmaking
