#include "engine/draw/TextLayout.h"
#include "engine/scene/Engine.h"
#include "tests/support/Support.h"
#include <algorithm>
#include <cmath>

using namespace engine;

namespace
{
class Texts : public testing::Test
{
  protected:
    Owned<Engine> engine = Make<Engine>();
    Share<Font> font = engine->Part<Glyphs>().DefaultFont();
    Share<InlineSprites> sprites;
    TextLayout layout;
    std::string text;

    ~Texts() override { engine->Close(); }

    // Lays out the text in 400 x 200 units, or in another area.
    void Set(std::string newText, const TextSettings& settings = {}, Vec2 room = {400, 200})
    {
        text = std::move(newText);
        layout.Set({text, font, sprites}, settings, {0, 0, room.x, room.y});
    }

    // Returns the visible letters, with a | after each line.
    std::string Shown(int page = 0) const
    {
        std::string shown;
        for (const TextLine& line : layout.Lines())
        {
            if (line.page != page) continue;
            for (std::size_t i = line.first; i < line.shownEnd; i++)
                if (layout.Letters()[i].code != '\n') shown += static_cast<char>(layout.Letters()[i].code);
            shown += line.hasEllipsis ? "...|" : "|";
        }
        return shown;
    }
};
} // namespace

TEST(Markup, StylesText)
{
    // Runs are written as [styles:letters].
    const TextStyles styles{{"green", "<color=#00ff00><b>"}, {"header", "<size=150%>"}};
    const auto read = [&styles](std::string_view text) {
        MarkedText marked;
        ReadMarkup(text, Markup::Read, styles, marked);
        std::string told;
        const TextRun* last = nullptr;
        for (const MarkedLetter& letter : marked.letters)
        {
            const TextRun& run = marked.runs[letter.run];
            if (!last || !(run == *last))
            {
                if (last) told += ']';
                told += '[';
                if (run.color) told += run.color->ToText();
                if (run.size > 0) told += " size " + std::to_string(static_cast<int>(run.size));
                if (run.scale != 1) told += " x" + std::to_string(static_cast<int>(run.scale * 100));
                if (run.isBold) told += " bold";
                if (run.isUnderlined) told += " under";
                told += run.sprite + ':';
            }
            last = &run;
            told += letter.code < 128 ? static_cast<char>(letter.code) : '?';
        }
        for (const TextLink& link : marked.links)
            told += " link " + link.id + " " + std::to_string(link.first) + "+" + std::to_string(link.length);
        return told;
    };
    const std::pair<const char*, const char*> cases[] = {
        {"a<color=red>b</color>c", "[:a][#ff0000ff:b][:c"},
        {"<color=#ffffff30>a</color></style><color=#ffffff00>bc", "[#ffffff30:a][#ffffff00:bc"},
        {"<size=20>a<size=50%>b</size></size>c", "[ size 20:a][ size 20 x50:b][:c"},
        {"<style=green>a</style>b<style=none>c</style>", "[#00ff00ff bold:a][:bc"},
        {"<b><u>a</b>b", "[ bold under:a][ under:b"},
        {"<sprite name=x>|<sprite name=\"y\"/>", "[x:?][:|][y:?"},
        {"<link=\"hero/\">ab</link>c<link>d", "[:abcd link hero/ 0+2 link  3+1"},
        {"<link=\"\"hero\"\">ab</link>", "[:ab link hero 0+2"},
        {"<Connecting to chat> 1 < 2 <i>", "[:<Connecting to chat> 1 < 2 <i>"},
        {"<noparse><b>a</b></noparse><b>b", "[:<b>a</b>][ bold:b"},
        {"a<br>b", "[:a\nb"},
    };
    for (const auto& [text, expected] : cases) EXPECT_EQ(read(text), expected) << text;

    const std::string rude = "</noparse><b>I am the <sprite name=x> king</noparse>";
    EXPECT_EQ(read(WithoutMarkup(rude) + "!"), "[:" + rude + "!");
}

TEST_F(Texts, BreakAtWordsAndAreCutWhereTheyDontFit)
{
    Set("the quick brown fox jumps over the lazy dog");
    EXPECT_EQ(Shown(), "the quick brown fox |jumps over the lazy dog|");
    Set("le renard brun saute net");
    EXPECT_EQ(Shown(), "le renard brun saute net|");
    Set("le renard brun saute net : oui");
    EXPECT_EQ(Shown(), "le renard brun saute |net : oui|");
    Set("one\n\ntwo\n");
    EXPECT_EQ(Shown(), "one||two||");
    Set("incomprehensibilities", {}, {200, 200});
    EXPECT_EQ(layout.Lines().size(), 2u);
    for (float width = 200; width < 420; width += 10)
    {
        Set("Tiens \u00ab 6 s \u00bb au niveau 1-2 !", {}, {width, 200});
        for (const char* torn : {"|!", "|6", "|s", "1-|", "|\xbb"})
            EXPECT_EQ(Shown().find(torn), std::string::npos) << width << " " << Shown();
    }
    Set("60 secondes", {}, {180, 200}); // breaks between words, not within one
    EXPECT_EQ(Shown(), "60 |secondes|");

    const std::string lines = "first line\nsecond line\nthird line";
    Set(lines, {.overflow = TextOverflow::Truncate}, {400, 80});
    EXPECT_EQ(Shown(), "first line|second line|");
    Set(lines, {.overflow = TextOverflow::Ellipsis}, {400, 80});
    EXPECT_EQ(Shown(), "first line|second line...|");
    Set("a name that is far too long", {.wraps = false, .overflow = TextOverflow::Ellipsis}, {200, 40});
    EXPECT_EQ(Shown(), "a name th...|");
    EXPECT_LE(layout.Lines()[0].width, 200);
    Set(lines, {.overflow = TextOverflow::Page}, {400, 80});
    EXPECT_EQ(layout.PageCount(), 2);
    EXPECT_EQ(Shown(1), "third line|");
    EXPECT_EQ(layout.Letters().back().top, layout.Letters().front().top);
}

TEST_F(Texts, FollowTheirAlignment)
{
    const auto corner = [this](int alignment) {
        Set("abc", {.alignment = static_cast<TextAlignment>(alignment)});
        return Vec2{layout.Letters()[0].left, layout.Letters()[0].top};
    };
    const float height = 32 * 1.2f, width = layout.Lines().empty() ? 0 : layout.Lines()[0].width;
    EXPECT_EQ(corner(257), (Vec2{0, 200}));
    EXPECT_FLOAT_EQ(corner(514).x, (400 - layout.Lines()[0].width) / 2);
    EXPECT_FLOAT_EQ(corner(514).y, 100 + height / 2);
    EXPECT_FLOAT_EQ(corner(1028).x, 400 - layout.Lines()[0].width);
    EXPECT_FLOAT_EQ(corner(1028).y, height);
    EXPECT_EQ(width, 0);

    Set("the quick brown fox jumps", {.alignment = TextAlignment::Justified});
    EXPECT_FLOAT_EQ(layout.Letters()[18].right, 400); // "fox" ends the first line
    EXPECT_EQ(layout.Letters()[20].left, 0);
}

TEST_F(Texts, TakeTheLargestSizeThatFits)
{
    TextSettings settings{.autoSize = true, .minimumSize = 10, .maximumSize = 60};
    const std::string sentence = "A reward of 250 gems waits for you";
    Set("Hi", settings);
    EXPECT_EQ(layout.Size(), 60);
    Set(sentence, settings, {300, 80});
    const float size = layout.Size();
    const auto fits = [&](float at) {
        const Vec2 extent = layout.Measure({text, font, sprites}, {.size = at}, 300);
        return extent.x <= 300 && extent.y <= 80;
    };
    EXPECT_TRUE(fits(size) && !fits(size + 1)) << size;

    settings.narrowing = 20;
    Set(sentence, settings, {300, 80});
    EXPECT_GT(layout.Size(), size);
    EXPECT_LT(layout.Narrowing(), 1);
    Set(sentence, settings, {20, 10});
    EXPECT_EQ(layout.Size(), 10);
}

TEST_F(Texts, StayInPlaceWhileTheyAreTyped)
{
    Set("AVATAR To <b>You</b> and <color=red>others</color>");
    const auto whole = layout.Letters();
    Set("AVAT<color=#ffffff30>A</color></style><color=#ffffff00>R To <b>You</b> and others");
    ASSERT_EQ(layout.Letters().size(), whole.size());
    for (std::size_t i = 0; i < whole.size(); i++) EXPECT_EQ(layout.Letters()[i].left, whole[i].left) << i;
}

TEST_F(Texts, RunInBothDirections)
{
    // Returns the letters from left to right, Hebrew ones as capitals.
    const auto seen = [this](const std::string& newText, const TextSettings& settings = {}) {
        Set(newText, settings);
        std::vector<TextLetter> letters = layout.Letters();
        std::erase_if(letters, [](const TextLetter& letter) { return letter.left == letter.right; });
        std::ranges::sort(letters, {}, &TextLetter::left);
        std::string shown;
        for (const TextLetter& letter : letters)
            shown += static_cast<char>(letter.code < 128 ? letter.code : letter.code - U'א' + 'A');
        return shown;
    };
    EXPECT_EQ(seen("hi אבג 12 (c)!"), "hi 12 CBA (c)!");
    EXPECT_EQ(seen("אבג hi 12!"), "!hi 12 CBA");
    EXPECT_EQ(seen(WithoutMarkup("אב") + ": " + WithoutMarkup("גד!") + " 5"), "BA: !DC 5");
    EXPECT_EQ(seen(WithoutMarkup("\u2069\u202Eab") + " won"), "ab won") << "nobody turns our words";

    EXPECT_EQ(seen("אבגדהוזחטאבגדהוזחט", {.size = 60, .wraps = false, .overflow = TextOverflow::Ellipsis}).back(), 'A');
    EXPECT_FLOAT_EQ(layout.Letters().front().right, layout.Lines()[0].width);
}

TEST_F(Texts, KeepEmojiAndForeignLettersWhole)
{
    Set("a🧙‍♀️b é ж");
    const auto& letters = layout.Letters();
    ASSERT_EQ(letters.size(), 10u); // the mage is four code points, and one picture
    EXPECT_GT(letters[1].right - letters[1].left, 25);
    EXPECT_EQ(letters[2].left, letters[4].right);
    const Color smile = engine->Part<Glyphs>().Draw(font.get(), "😀", 40, 40).ColorAt(20, 6);
    EXPECT_GT(smile.r, smile.b + 0.2f) << "it is yellow";
    EXPECT_EQ(TestLog::Complaints(), "");
}
