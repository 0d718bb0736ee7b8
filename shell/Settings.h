#pragma once
// The settings of this machine, read from a JSON file: the one named by KELTO_SETTINGS, otherwise
// ~/.config/kelto/settings.json. Everything has a default; a missing file isn't an error.
//
//     { "DataFolder": "/tmp/kelto" }
//     const Settings& settings = Settings::Current();
#include "engine/device/Device.h"

struct Settings
{
    RECORD(Settings)

    std::string DataFolder;  // where the game keeps its files; by default in the user's home
    std::string KeyFolder;   // where the key of its stored credentials is; by default beside this file
    std::string AssetFolder; // screens, pictures and sounds; by default those of the sample

    std::string PlatformAddress; // of the account service; without it, the program runs all servers itself
    std::string GameServerKey = "e4a9c1f7b20d8e6a53c7f09b1d4e8a62"; // sent with every request to the game server
    std::string PartnerAddress, PartnerKey;                         // of the partner's sign-in
    std::string ChatAddress;                                        // without it, only the local servers have a chat
    std::string RegionHost;                                         // of match servers; the local one by default

    // Without these, nothing is sent, and no file written.
    std::string LogHost, LogToken; // https://… of the log collection
    std::string PartnerEventsAddress, PartnerEventsToken;
    std::string ObjectStoreAddress; // takes the logs of failed matches

    bool DeveloperMenu = true; // only applies while all servers are on this machine

    engine::DeviceFacts Device = engine::DeviceFacts::OfThisMachine(); // facts set here override the detected ones

    static Settings Load();

    // The settings of this program; read on first use.
    static const Settings& Current();
    static void Use(Settings settings);
};
