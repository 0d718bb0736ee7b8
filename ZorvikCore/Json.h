#pragma once
// JSON for everything that has a list of members (Reflect.h).
//
//     Offer offer;
//     std::vector<std::string> problems;
//     if (!ReadJson(text, offer, &problems)) ...        // not JSON at all, or not of this shape
//     std::string body = WriteJson(offer);
//
// Members that the text lacks keep their defaults, unknown ones are skipped; both, and values that don't fit, leave
// the rest readable. Enumerations are written by name and read by name or number. What is absent isn't written.
#include "ZorvikCore/Reflect.h"
#include <nlohmann/json_fwd.hpp>

nlohmann::json ToJson(const ValueType& type, const void* value);

// Fills the value and answers whether everything fitted. A problem names its place: "Rewards[2].Amount: not a number".
bool FromJson(const ValueType& type, void* value, const nlohmann::json& json, std::vector<std::string>* problems,
              const std::string& place = {});

// For objects that are known by a base.
nlohmann::json ToJson(Reflected object);
bool FromJson(Reflected object, const nlohmann::json& json, std::vector<std::string>* problems,
              const std::string& place = {});

std::string WriteJson(const ValueType& type, const void* value);
bool ReadJson(std::string_view text, const ValueType& type, void* value, std::vector<std::string>* problems);

template <class T>
std::string WriteJson(const T& value)
{
    return WriteJson(TypeOf<T>(), &value);
}

// False when the text is no JSON, or something in it didn't fit.
template <class T>
bool ReadJson(std::string_view text, T& value, std::vector<std::string>* problems = nullptr)
{
    return ReadJson(text, TypeOf<T>(), &value, problems);
}
