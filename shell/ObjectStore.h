#pragma once
// Where logs of failed matches go.
//
//     ObjectStore::Upload("client_7_session.txt", log.GetLog()).Forget();       // nobody waits for it
#include "ZorvikCore/Flow.h"
#include <string>

namespace ObjectStore
{
// Tries once; a failure is logged. Without an address in the settings nothing is sent.
Task<bool> Upload(std::string key, std::string content);
} // namespace ObjectStore
