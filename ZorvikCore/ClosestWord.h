#pragma once
// Suggests the word that was probably meant, for messages about an unknown one:
//
//     "there is no such member" + DidYouMean("Sise", {"Kind", "Size"})     // "there is no such member (did you mean Size?)"
#include <string>
#include <string_view>
#include <vector>

// Returns an empty text if no known word is similar.
std::string DidYouMean(std::string_view word, const std::vector<std::string>& known);

// Lists all known words if none is similar: "unknown; there are Kind, Size".
std::string DidYouMeanOneOf(std::string_view word, const std::vector<std::string>& known);
