#pragma once
#include <string>

namespace net
{
// The preferences that persist across runs. Each change is saved at once.
class IPreferences
{
  public:
    virtual ~IPreferences() = default;

    virtual int GetInt(const std::string& key) const = 0; // 0 if there is none
    virtual void SetInt(const std::string& key, int value) = 0;
    virtual void Delete(const std::string& key) = 0;
};
} // namespace net
