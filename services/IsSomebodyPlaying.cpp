#include "services/IsSomebodyPlaying.h"
#include "net/above/IPlayerSystems.h"
#include "toolkit/screens/ScreenDirector.h"
#include <stdexcept>

bool IsSomebodyPlaying()
{
    const auto* systems = ServicesManager::Get<net::IPlayerSystems>();
    const auto* director = ServicesManager::Get<ScreenDirector>();
    const bool isChoosingAccount = director && director->GetCurrentScreenKey() == "login";
    return (!systems || systems->HasFinished()) && !isChoosingAccount;
}

void NeedPlayer()
{
    if (!IsSomebodyPlaying()) throw std::runtime_error("Nobody is playing yet");
}
