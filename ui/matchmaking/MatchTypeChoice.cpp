#include "ui/matchmaking/MatchTypeChoice.h"
#include "toolkit/LocalizationService.h"
#include "ui/matchmaking/PvpEvent.h"
#include "ui/matchmaking/PvpTeamSelect.h"

namespace matchmaking
{
REFLECT(MatchTypeChoice, engine::Component)

engine::DropDown& MatchTypeChoice::List() const
{
    return Host()->Need<engine::DropDown>();
}

void MatchTypeChoice::OnCreated()
{
    List().AddOptions({{Translate("label_pvp_quick_match_button")}, {Translate("label_pvp_private_match_button")}});
    List().changed.Add(Delegate<void(int)>::To<&MatchTypeChoice::OnChosen>(this));
    Host()->SetActive(PvpUiUtility::CanPickMatchType());
}

PvPMatchType MatchTypeChoice::Value() const
{
    return static_cast<PvPMatchType>(List().Value());
}

void MatchTypeChoice::SetValue(PvPMatchType type)
{
    List().SetValueSilently(static_cast<int>(type));
    changed.Fire();
}
} // namespace matchmaking
