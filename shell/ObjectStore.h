#pragma once
// Uploads the logs of failed matches, and of matchmaking, to a server:
//
//     ObjectStore::Upload("client_7_session.txt", log.GetLog()).Forget();       // doesn't wait for it
#include "ZorvikCore/Flow.h"
#include <string>

namespace ObjectStore
{
// Tries once; a failure is logged. Without an address in the settings nothing is sent.
Task<bool> Upload(std::string key, std::string content);
} // namespace ObjectStore
