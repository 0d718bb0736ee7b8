#pragma once
#include "ZorvikCore/Format.h"
#include "toolkit/LocalizationService.h"

namespace heroes
{
// The text of a key, with the values in it.
template <class... A>
std::string Translate(const std::string& key, const A&... values)
{
    std::string text = LocalizationService::Translate(key);
    if constexpr (sizeof...(A) == 0)
        return text;
    else
        return Format(text, values...);
}
} // namespace heroes
