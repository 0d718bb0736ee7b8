#pragma once
// For messages about a word that nobody knows:
//
//     "there is no such member" + DidYouMean("Sise", {"Kind", "Size"})     // "there is no such member (did you mean Size?)"
#include <string>
#include <string_view>
#include <vector>

// Nothing where none is like it.
std::string DidYouMean(std::string_view word, const std::vector<std::string>& known);

// The same, or else all there are: "unknown; there are Kind, Size".
std::string DidYouMeanOneOf(std::string_view word, const std::vector<std::string>& known);
