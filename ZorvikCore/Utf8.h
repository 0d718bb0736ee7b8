#pragma once
// Texts are UTF-8. Rules about length ("at most 100 characters") count 16-bit units, as the servers do: a plain letter
// is one unit, an emoji two.
#include <cstddef>
#include <string>
#include <string_view>

// Removes the first code point and returns it. Each byte that isn't valid UTF-8 reads as U+FFFD.
char32_t TakeCodePoint(std::string_view& text);

std::size_t Utf16Length(std::string_view text);

// Returns the longest prefix that fits into this many units without splitting a code point.
std::string_view Utf16Prefix(std::string_view text, std::size_t units);

// Whether a letter begins at this byte, as a reader sees it: an accent belongs to the letter before, and an emoji such as
// a flag has several code points.
bool BeginsLetter(std::string_view text, std::size_t at);

// For calculations that are defined on the 16-bit units themselves.
std::u16string ToUtf16(std::string_view text);
