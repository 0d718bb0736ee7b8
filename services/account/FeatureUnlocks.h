#pragma once
// Parts of the game open step by step. Rows of SO_UnlockFeaturesData say when.
//
//     if (FeatureUnlocks::IsFeatureUnlocked(data::SystemId::Summon)) ...
//     FeatureUnlocks::AttemptUnlockableFeatureAction(SystemId::Mailbox, [this] { OpenMail(); }, "locked", "mail_locked");
//
// Each question is answered anew, by how far the player has come at this moment.
#include "KeltoGameDataTypes/Enums.h"
#include <functional>
#include <string>

struct FeatureUnlocks
{
    static bool IsFeatureUnlocked(data::SystemId feature);

    // The key of the feature's row: "quest_toast".
    static std::string ToSystemIDString(data::SystemId feature);

    // Calls `ifUnlocked`, or tells the player why he has to wait.
    static void AttemptUnlockableFeatureAction(data::SystemId feature, const std::function<void()>& ifUnlocked,
                                               std::string ifLockedTitle, std::string ifLockedDesc);
};
