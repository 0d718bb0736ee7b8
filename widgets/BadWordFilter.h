#pragma once
// Words that nobody wants to read, in names and in the chat. The text "bad_word_filter" in the player's language lists
// them as a regular expression; without it, or if it can't be read, every word is good.
//
//     if (BadWordFilter::Matches(name)) …
#include <string>

namespace BadWordFilter
{
bool Matches(const std::string& text);
std::string Replace(const std::string& text, const std::string& replacement); // each match
} // namespace BadWordFilter
