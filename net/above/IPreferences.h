#pragma once
#include <string>

namespace net
{
// The preferences that outlive the program. Each change is saved at once.
class IPreferences
{
  public:
    virtual ~IPreferences() = default;

    virtual int GetInt(const std::string& key) const = 0; // 0 where there is none
    virtual void SetInt(const std::string& key, int value) = 0;
    virtual void Delete(const std::string& key) = 0;
};
} // namespace net
