#pragma once
// Tags in texts:
//
//     <sprite name=x>  <color=red> <color=#rrggbbaa>  <size=20> <size=25%>  <style=green>  <link=id>  <b> <u> <noparse>
//     <br>
//
// Tags that hold for a stretch of text end with </color> and so on, or with the text. They nest, also crosswise. A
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
// Shows a text as it is, whatever is in it: names and messages of other players.
std::string WithoutMarkup(std::string_view text);

// The look that a stretch of letters shares.
struct TextRun
{
    std::optional<Color> color; // none: the label's
    float size = 0;             // in units; 0: the label's
    float scale = 1;
    bool isBold = false, isUnderlined = false;
    std::string sprite; // the stretch is this picture

    friend bool operator==(const TextRun&, const TextRun&) = default;
};

struct TextLink
{
    std::string id;
    std::size_t first = 0, length = 0; // letters
};

// Letters are code points; a picture is one letter.
struct MarkedLetter
{
    char32_t code;
    std::uint32_t run;
    bool isQuoted = false; // by <noparse>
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
    Show // as written
};

// Named styles are texts of opening tags: "green" is "<color=#5c5>".
using TextStyles = std::map<std::string, std::string>;

void ReadMarkup(std::string_view text, Markup markup, const TextStyles& styles, MarkedText& into);
} // namespace engine
