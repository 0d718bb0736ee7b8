#pragma once
// Reads and writes JSON for every type that has a list of members (Reflect.h).
//
//     Offer offer;
//     std::vector<std::string> problems;
//     if (!ReadJson(text, offer, &problems)) ...        // not JSON at all, or not of this shape
//     std::string body = WriteJson(offer);
//
// Members missing from the text keep their defaults. Unknown ones are skipped; neither they nor values that don't fit
// affect the rest. Enumerations are written by name and read by name or number. Absent values aren't written.
#include "ZorvikCore/Reflect.h"
#include <functional>
#include <nlohmann/json_fwd.hpp>

nlohmann::json ToJson(const ValueType& type, const void* value);
nlohmann::json ToJson(Reflected object); // writes the members of its class and of all bases

class JsonReader
{
  public:
    // Problems name their place: "Rewards[2].Amount: no int".
    std::vector<std::string> problems;

    bool ignoresCase = false; // accepts member names in any letter case

    // For members that are references to objects: finds the object that a text names, now or later. Without this
    // function such members are reported as problems.
    std::function<bool(const ValueType& type, void* member, const std::string& text, const std::string& place)>
        reference;

    // Fill the value and return whether everything fitted.
    bool Read(const ValueType& type, void* value, const nlohmann::json& from, const std::string& place = {});
    bool Read(Reflected object, const nlohmann::json& from, const std::string& place = {});
    bool ReadMember(Reflected object, const std::string& name, const nlohmann::json& from,
                    const std::string& place = {});

    // Adds a problem to the list, and returns false.
    bool Report(const std::string& place, std::string_view what);

  private:
    class Part;

    bool ReadHere(const ValueType& type, void* value, const nlohmann::json& from);
    bool ReadHere(Reflected object, const nlohmann::json& from);
    bool ReadMemberHere(Reflected object, const std::string& name, const nlohmann::json& from);
    bool ReadElements(const ValueType& type, void* value, const nlohmann::json& from);
    bool ReportHere(std::string_view what) { return Report(_place, what); }

    std::string _place; // path of the value being read
};

std::string WriteJson(const ValueType& type, const void* value);
bool ReadJson(std::string_view text, const ValueType& type, void* value, std::vector<std::string>* problems);

template <class T>
std::string WriteJson(const T& value)
{
    return WriteJson(TypeOf<T>(), &value);
}

// Returns false if the text isn't JSON, or something in it didn't fit.
template <class T>
bool ReadJson(std::string_view text, T& value, std::vector<std::string>* problems = nullptr)
{
    return ReadJson(text, TypeOf<T>(), &value, problems);
}
