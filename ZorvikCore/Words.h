#pragma once
// Splits the short texts that data and servers use for lists, and compares words.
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

// Splits the text at each of the separators.
std::vector<std::string> Split(std::string_view text, std::string_view separators, EmptyParts empty = EmptyParts::Drop);

// Removes the white space at both ends.
std::string_view Trim(std::string_view text);

// Converts only the letters A to Z.
std::string ToLower(std::string_view text);

// Returns lower-case letters without accents, for players who can't type them: "oeuvre d'ete" for "Œuvre d'été".
std::string ToPlainLetters(std::string_view text);

// Returns a key that sorts names in dictionary order. Accents only count if names are otherwise the same.
std::string SortKey(std::string_view name);
