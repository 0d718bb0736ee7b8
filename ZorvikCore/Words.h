#pragma once
// Taking apart the short texts that data and servers use for lists, and comparing words.
//
//     Split("gold 5|gem 1", "|,")                  // "gold 5", "gem 1"
//     Split("1||3", "|", EmptyParts::Keep)         // "1", "", "3"
//     std::ranges::sort(names, {}, &SortKey);      // "Elan", "Élan", "Elfe"
#include <string>
#include <string_view>
#include <vector>

enum class EmptyParts
{
    Drop,
    Keep
};

// At each of the separators.
std::vector<std::string> Split(std::string_view text, std::string_view separators, EmptyParts empty = EmptyParts::Drop);

// Without the white space at both ends.
std::string_view Trim(std::string_view text);

// The letters A to Z; all others stay.
std::string ToLower(std::string_view text);

// Small letters without accents, as those who can't type them write: "Œuvre d'été" is "oeuvre d'ete".
std::string ToPlainLetters(std::string_view text);

// For names in the order of a dictionary. Accents count only between names that are otherwise alike.
std::string SortKey(std::string_view name);
