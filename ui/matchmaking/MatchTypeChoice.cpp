#include "ui/matchmaking/MatchTypeChoice.h"
#include "engine/device/Preferences.h"
#include "services/account/PlayerMemory.h"
#include "toolkit/LocalizationService.h"
#include "ui/matchmaking/PvpEvent.h"
#include "ui/matchmaking/PvpTeamSelect.h"

namespace matchmaking
{
REFLECT(MatchTypeChoice, engine::Component)

static constexpr const char* latestKey = "match_type";
static const PlayerMemory latest{latestKey};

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

PvPMatchType MatchTypeChoice::Latest()
{
    return static_cast<PvPMatchType>(PlayerMemory::Preferences().Integer(latestKey).value_or(0));
}

void MatchTypeChoice::OnChosen(int type)
{
    PlayerMemory::Preferences().Set(latestKey, type);
    PlayerMemory::Preferences().Save();
    changed.Fire();
}
} // namespace matchmaking
