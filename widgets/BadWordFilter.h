#pragma once
// Finds offensive words in names and in the chat. The text "bad_word_filter" in the player's language lists them as a
// regular expression; if it is missing or invalid, every word is allowed.
//
//     if (BadWordFilter::Matches(name)) …
#include <string>

namespace BadWordFilter
{
bool Matches(const std::string& text);
std::string Replace(const std::string& text, const std::string& replacement); // replaces each match
} // namespace BadWordFilter
