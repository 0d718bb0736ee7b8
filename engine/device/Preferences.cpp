#include "engine/device/Preferences.h"
#include "ZorvikCore/Logger.h"
#include "engine/device/Application.h"
#include <nlohmann/json.hpp>

using nlohmann::json;

namespace engine
{
Preferences::Preferences()
{
    FocusChanged::RegisterListener<&Preferences::OnFocusChanged>(this);
    const auto& folder = Engine::Current()->Part<Folders>().writable;
    if (folder.empty()) return;
    _file = folder / "preferences.json";
    const auto content = ReadFile(_file);
    if (!content) return;
    using enum std::filesystem::perms;
    std::error_code error;
    std::filesystem::permissions(_file, owner_read | owner_write, error); // earlier versions let others read it
    const json values = json::parse(*content, nullptr, false);
    if (!values.is_object())
    {
        Logger::Error("The preferences can't be read", Owner::Tag10, {{"path", _file}});
        std::filesystem::rename(_file, _file.string() + ".broken", error);
        return;
    }
    for (const auto& [key, value] : values.items())
    {
        if (value.is_string()) _values[key] = value.get<std::string>();
        if (value.is_number_integer()) _values[key] = value.get<int>();
        if (value.is_number_float()) _values[key] = value.get<float>();
    }
}

void Preferences::Put(const std::string& key, Value value)
{
    const auto [known, isNew] = _values.try_emplace(key, value);
    if (!isNew && known->second == value) return;
    known->second = std::move(value);
    _changed.insert(key);
}

void Preferences::Delete(const std::string& key)
{
    if (_values.erase(key) > 0) _changed.insert(key);
}

void Preferences::DeleteAll(std::string_view beginning)
{
    std::erase_if(_values, [&](const auto& value) {
        const bool goes = value.first.starts_with(beginning);
        if (goes) _changed.insert(value.first);
        return goes;
    });
}

void Preferences::Save()
{
    if (_changed.empty() || _file.empty()) return;
    // Another running game may have written other values to this file in the meantime. They are kept.
    json values = json::parse(ReadFile(_file).value_or(""), nullptr, false);
    const bool isNew = !values.is_object();
    if (isNew) values = json::object();
    for (const std::string& key : _changed) values.erase(key);
    for (const auto& [key, value] : _values)
        if (isNew || _changed.contains(key)) std::visit([&](const auto& known) { values[key] = known; }, value);
    // Invalid UTF-8 in one text must not prevent the rest from being saved.
    const std::string text = values.dump(4, ' ', false, json::error_handler_t::replace);
    if (WriteFile(_file, text, Access::Private)) _changed.clear(); // the player's e-mail address is in there
}

void Preferences::OnFocusChanged(bool isInFront)
{
    if (!isInFront) Save();
}
} // namespace engine
