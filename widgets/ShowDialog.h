#pragma once
// Screens and dialogs by address, for the `Show` and `Ask` of their classes.
#include "ZorvikCore/Any.h"
#include "ZorvikCore/Flow.h"
#include <string>

// Ends when the screen is there.
Task<> ShowScreen(std::string address, Any userData = {});

void ShowDialog(std::string address, Any userData = {});

// Ends when the dialog has gone, whoever closed it, and also if it can't be loaded.
Task<> ShowDialogUntilGone(std::string address, Any userData = {});
