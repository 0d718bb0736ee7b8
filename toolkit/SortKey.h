#pragma once
// Names in the order of a dictionary. Accents count only between names that are otherwise alike.
//
//     std::ranges::sort(names, {}, &SortKey); // "Elan", "Élan", "Elfe"
#include <string>
#include <string_view>

std::string SortKey(std::string_view name);
