#pragma once
// What differs from machine to machine, read from a JSON file: the one that KELTO_SETTINGS names, else
// ~/.config/kelto/settings.json. Everything has a default; a missing file is no error.
//
//     { "DataFolder": "/tmp/kelto" }
//     const Settings& settings = Settings::Current();
#include "engine/device/Device.h"

struct Settings
{
    RECORD(Settings)

    std::string DataFolder;  // where the game keeps its files; a folder of the user's by default
    std::string KeyFolder;   // where the key of its stored credentials lies; beside this file by default
    std::string AssetFolder; // screens, pictures and sounds; those of the sample by default

    std::string PlatformAddress; // of the account service; without it the program answers for all servers itself
    std::string GameServerKey = "e4a9c1f7b20d8e6a53c7f09b1d4e8a62"; // goes with every request to the game server
    std::string PartnerAddress, PartnerKey;                         // of the partner's sign-in
    std::string ChatAddress;                                        // without it, only the local servers have a chat
    std::string RegionHost;                                         // of match servers; the local one by default

    // Without these, nothing is sent, and no file written.
    std::string LogHost, LogToken; // https://… of the log collection
    std::string PartnerEventsAddress, PartnerEventsToken;
    std::string ObjectStoreAddress; // takes the logs of failed matches

    bool DeveloperMenu = true; // counts only while all servers are on this machine

    engine::DeviceFacts Device = engine::DeviceFacts::OfThisMachine(); // facts that are set here are believed

    static Settings Load();

    // The settings of this program; read when they are first asked for.
    static const Settings& Current();
    static void Use(Settings settings);
};
