#pragma once
// Texts are UTF-8. Rules about length ("at most 100 characters") count 16-bit units, as the servers do: a plain letter
// is one unit, an emoji two.
#include <cstddef>
#include <string>
#include <string_view>

// The code point at the front, which leaves the text. Bytes that are no valid UTF-8 read as U+FFFD, one by one.
char32_t TakeCodePoint(std::string_view& text);

std::size_t Utf16Length(std::string_view text);

// As much from the start as fits into that many units, without cutting a code point in two.
std::string_view Utf16Prefix(std::string_view text, std::size_t units);

// For sums and orders that are defined on the units themselves.
std::u16string ToUtf16(std::string_view text);
