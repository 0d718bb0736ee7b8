#pragma once
// Functions that open screens and dialogs by address, for the `Show` and `Ask` of their classes.
#include "ZorvikCore/Any.h"
#include "ZorvikCore/Flow.h"
#include <string>

// Opens a screen. Ends when it is open.
Task<> ShowScreen(std::string address, Any userData = {});

void ShowDialog(std::string address, Any userData = {});

// Opens a dialog. Ends when it has been closed, by whatever means, or can't be loaded.
Task<> ShowDialogUntilGone(std::string address, Any userData = {});
