#pragma once
// Small values that the game remembers from one start to the next.
//
//     auto& preferences = engine->Part<Preferences>();
//     preferences.Set("performance_override", 8);
//     preferences.Integer("performance_override").value_or(0)     // a missing value is not the same as 0 or ""
//
// Written by Save, when the program leaves the foreground, and when it ends. Secrets belong in the CredentialStore.
#include "engine/device/Files.h"
#include <map>
#include <set>
#include <variant>

namespace engine
{
class Preferences : public EnginePart
{
  public:
    Preferences();

    // Returns nullopt if the value is missing, or of another type.
    std::optional<std::string> Text(const std::string& key) const { return Get<std::string>(key); }
    std::optional<int> Integer(const std::string& key) const { return Get<int>(key); }
    std::optional<float> Number(const std::string& key) const { return Get<float>(key); }
    bool Has(const std::string& key) const { return _values.contains(key); }

    void Set(const std::string& key, std::string value) { Put(key, std::move(value)); }
    void Set(const std::string& key, const char* value) { Put(key, std::string(value)); }
    void Set(const std::string& key, int value) { Put(key, value); }
    void Set(const std::string& key, float value) { Put(key, value); }
    void Delete(const std::string& key);
    void DeleteAll(std::string_view beginning = ""); // all keys with this prefix

    void Save();

    void OnStep(Step) override {}
    void OnClose() override { Save(); }

  private:
    using Value = std::variant<std::string, int, float>;

    template <class T>
    std::optional<T> Get(const std::string& key) const
    {
        const auto found = _values.find(key);
        const T* value = found == _values.end() ? nullptr : std::get_if<T>(&found->second);
        return value ? std::optional(*value) : std::nullopt;
    }

    void Put(const std::string& key, Value value);
    void OnFocusChanged(bool isInFront);

    std::filesystem::path _file;
    std::map<std::string, Value> _values;
    std::set<std::string> _changed; // since the last save
};
} // namespace engine
