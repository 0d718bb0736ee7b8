#pragma once
// Says which parts of the game the player has unlocked. The rows of SO_UnlockFeaturesData have the requirements.
//
//     if (FeatureUnlocks::IsFeatureUnlocked(data::SystemId::Summon)) ...
//     FeatureUnlocks::AttemptUnlockableFeatureAction(SystemId::Mailbox, [this] { OpenMail(); }, "locked", "mail_locked");
//
// Nothing is cached: each call checks how far the player has come.
#include "KeltoGameDataTypes/Enums.h"
#include <functional>
#include <string>

struct FeatureUnlocks
{
    static bool IsFeatureUnlocked(data::SystemId feature);

    // Returns the key of the feature's row: "quest_toast".
    static std::string ToSystemIDString(data::SystemId feature);

    // Calls `ifUnlocked`, or tells the player why the feature is locked.
    static void AttemptUnlockableFeatureAction(data::SystemId feature, const std::function<void()>& ifUnlocked,
                                               std::string ifLockedTitle, std::string ifLockedDesc);
};
