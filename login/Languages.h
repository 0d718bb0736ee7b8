#pragma once
// What the platform and the partner call the device's language.
#include <string_view>

namespace login
{
struct LanguageNames
{
    const char* code; // the device's: "en"
    const char* name; // the platform's
    const char* partner;
};

const LanguageNames& NamesOfLanguage(std::string_view code);
} // namespace login
