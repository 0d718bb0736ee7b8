#pragma once
// What differs from machine to machine, read from a JSON file: the one that KELTO_SETTINGS names, else
// ~/.config/kelto/settings.json. Everything has a default; a missing file is no error.
//
//     { "DataFolder": "/tmp/kelto" }
#include "platform/device/Device.h"

struct Settings
{
    RECORD(Settings)

    std::string DataFolder;  // where the game keeps its files; a folder of the user's by default
    std::string KeyFolder;   // where the key of its stored credentials lies; beside this file by default
    std::string AssetFolder; // screens, pictures and sounds; those of the sample by default
    std::string LogHost;     // https://… of the log collection; without host and token nothing is sent
    std::string LogToken;

    engine::DeviceFacts Device = engine::DeviceFacts::OfThisMachine(); // what is set here is believed

    static Settings Load();
};
