#pragma once
// Encodes players' texts for the servers, and decodes them again: markup is sent as character entities.
//
//     HtmlEncode("a < b")               // "a &lt; b"
//     HtmlDecode("caf&eacute; &#9749;") // "café ☕"
#include <string>
#include <string_view>

namespace chat
{
std::string HtmlEncode(std::string_view text);
std::string HtmlDecode(std::string_view text); // only replaces entities
} // namespace chat
