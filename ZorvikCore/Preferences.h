#pragma once
// What a player chose on this device and the program remembers: numbers by name. Each change is saved at once.
//
//     if (auto* preferences = ServicesManager::Get<IPreferences>()) preferences->SetInt("music", 0);
#include <string>

class IPreferences
{
  public:
    virtual ~IPreferences() = default;

    virtual int GetInt(const std::string& key, int otherwise = 0) const = 0;
    virtual void SetInt(const std::string& key, int value) = 0;
    virtual void Delete(const std::string& key) = 0;
};
