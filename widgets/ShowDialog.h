#pragma once
// Dialogs by address, for the `Show` and `Ask` of their classes. Without a ScreenDirector nothing happens.
#include "ZorvikCore/Any.h"
#include "ZorvikCore/Flow.h"
#include <string>

void ShowDialog(std::string address, Any userData = {});

// Ends when it has gone, whoever closed it, and also if it can't be had.
Task<> ShowDialogUntilGone(std::string address, Any userData = {});
