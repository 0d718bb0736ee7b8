#include "engine/device/GameServices.h"

namespace engine
{
Task<std::string> GameAccounts::SignIn()
{
    Answer given = answer();
    if (!given.identityToken.empty()) _present = given;
    return DoneTask(std::move(given.status));
}
} // namespace engine
