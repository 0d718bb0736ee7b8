#include "ui/matchmaking/PvpTeamSelect.h"

namespace matchmaking
{
Task<> PvpTeamSelect::Show(std::string, bool, bool)
{
    return DoneTask();
}

Task<> PvpTeamSelect::Show(std::string, PvPMatchType)
{
    return DoneTask();
}
} // namespace matchmaking
