#pragma once
// Tags in texts, for colours, pictures, links and the like:
//
//     <sprite name=x>  <color=red> <color=#rrggbbaa>  <size=20> <size=25%>  <style=green>  <link=id>  <b> <u> <noparse>
//     <br>
//
// Tags that apply to a stretch of text end with </color> and so on, or with the text. They can nest and overlap. A
// closing tag without its opening one is dropped; anything else in angle brackets is shown as written.
#include "engine/draw/Color.h"
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine
{
// Escapes a text, such as a player's name or message, so that its tags are shown as written.
std::string WithoutMarkup(std::string_view text);

// The style of a stretch of letters.
struct TextRun
{
    std::optional<Color> color; // if missing, the label's colour
    float size = 0;             // in units; 0 means the label's size
    float scale = 1;
    bool isBold = false, isUnderlined = false;
    std::string sprite; // if set, the stretch consists of this picture

    friend bool operator==(const TextRun&, const TextRun&) = default;
};

struct TextLink
{
    std::string id;
    std::size_t first = 0, length = 0; // in letters
};

// A letter of a text. Letters are code points; a picture counts as one letter.
struct MarkedLetter
{
    char32_t code;
    std::uint32_t run;
    bool isQuoted = false; // within <noparse>
};

struct MarkedText
{
    std::vector<MarkedLetter> letters;
    std::vector<TextRun> runs;
    std::vector<TextLink> links;
};

enum class Markup
{
    Read,
    Show // show tags as written
};

// Named styles are texts of opening tags: "green" is "<color=#5c5>".
using TextStyles = std::map<std::string, std::string>;

void ReadMarkup(std::string_view text, Markup markup, const TextStyles& styles, MarkedText& into);
} // namespace engine
