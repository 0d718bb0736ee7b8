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
#include <functional>
#include <nlohmann/json_fwd.hpp>

nlohmann::json ToJson(const ValueType& type, const void* value);
nlohmann::json ToJson(Reflected object); // known by whatever base

class JsonReader
{
  public:
    // Problems name their place: "Rewards[2].Amount: no int".
    std::vector<std::string> problems;

    bool ignoresCase = false; // takes members whose names are in other letter cases

    // For members that are references to objects: finds the object that a text names, now or later. Without this
    // function such members are a problem.
    std::function<bool(const ValueType& type, void* member, const std::string& text, const std::string& place)>
        reference;

    // Fill the value and answer whether everything fitted.
    bool Read(const ValueType& type, void* value, const nlohmann::json& from, const std::string& place = {});
    bool Read(Reflected object, const nlohmann::json& from, const std::string& place = {});
    bool ReadMember(Reflected object, const std::string& name, const nlohmann::json& from,
                    const std::string& place = {});

    // Notes a problem; answers false.
    bool Report(const std::string& place, std::string_view what);

  private:
    class Part;

    bool ReadHere(const ValueType& type, void* value, const nlohmann::json& from);
    bool ReadHere(Reflected object, const nlohmann::json& from);
    bool ReadMemberHere(Reflected object, const std::string& name, const nlohmann::json& from);
    bool ReadElements(const ValueType& type, void* value, const nlohmann::json& from);
    bool ReportHere(std::string_view what) { return Report(_place, what); }

    std::string _place; // of what is being read
};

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
