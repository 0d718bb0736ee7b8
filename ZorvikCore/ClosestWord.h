#pragma once
// For messages about a word that nobody knows:
//
//     "there is no such member" + DidYouMean("Sise", {"Kind", "Size"})     // "there is no such member (did you mean Size?)"
#include <string>
#include <string_view>
#include <vector>

// Empty where no known word is like this one.
std::string DidYouMean(std::string_view word, const std::vector<std::string>& known);

// Names all known words where none is like this one: "unknown; there are Kind, Size".
std::string DidYouMeanOneOf(std::string_view word, const std::vector<std::string>& known);
