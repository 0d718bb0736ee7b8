#pragma once
// Words that nobody wants to read, in names and in the chat. Which ones says the text "bad_word_filter" in the player's
// language, as a regular expression; without it, or with one that can't be read, every word is good.
//
//     if (BadWordFilter::Matches(name)) …
#include <string>

namespace BadWordFilter
{
bool Matches(const std::string& text);
std::string Replace(const std::string& text, const std::string& replacement); // each match
} // namespace BadWordFilter
