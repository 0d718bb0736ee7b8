#pragma once
// Tells the network layer what it needs to know about the device.
#include "ZorvikCore/Services.h"
#include "net/above/IDevice.h"
#include "net/above/IPreferences.h"

class DeviceAnswers : public Service, public net::IDevice, public net::IPreferences
{
  public:
    DeviceAnswers();

    void Describe(gamemsg::LoginRequestT& request) override;

    int GetInt(const std::string& key) const override;
    void SetInt(const std::string& key, int value) override;
    void Delete(const std::string& key) override;
};
