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
    const json values = json::parse(*content, nullptr, false);
    if (!values.is_object())
    {
        Logger::Error("The preferences can't be read", Owner::Tag10, {{"path", _file}});
        std::error_code error;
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
    Value& known = _values[key];
    _isChanged |= known != value;
    known = std::move(value);
}

void Preferences::Delete(const std::string& key)
{
    _isChanged |= _values.erase(key) > 0;
}

void Preferences::DeleteAll(std::string_view beginning)
{
    _isChanged |= std::erase_if(_values, [=](const auto& value) { return value.first.starts_with(beginning); }) > 0;
}

void Preferences::Save()
{
    if (!_isChanged || _file.empty()) return;
    json values = json::object();
    for (const auto& [key, value] : _values) std::visit([&](const auto& known) { values[key] = known; }, value);
    // Texts that are no valid UTF-8 must not stop the rest.
    if (WriteFile(_file, values.dump(4, ' ', false, json::error_handler_t::replace))) _isChanged = false;
}

void Preferences::OnFocusChanged(bool isInFront)
{
    if (!isInFront) Save();
}
} // namespace engine
