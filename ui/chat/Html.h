#pragma once
// How players' texts travel: markup is written as character entities.
//
//     HtmlEncode("a < b")               // "a &lt; b"
//     HtmlDecode("caf&eacute; &#9749;") // "café ☕"
#include <string>
#include <string_view>

namespace chat
{
std::string HtmlEncode(std::string_view text);
std::string HtmlDecode(std::string_view text); // what is no entity stays as it is
} // namespace chat
