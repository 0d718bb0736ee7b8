#pragma once
// The platform's and the partner's names for the device's language.
#include <string_view>

namespace login
{
struct LanguageNames
{
    const char* code; // the device's code, such as "en"
    const char* name; // the platform's name
    const char* partner;
};

const LanguageNames& NamesOfLanguage(std::string_view code);
} // namespace login
