// Fuzzes texts that come from other players, translators and files.
#include "KeltoGameDataTypes/runtime/GameDataCatalog.h"
#include "KeltoGameDataTypes/runtime/HeroUniqueId.h"
#include "ZorvikCore/DateTime.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/FormulaCalculator.h"
#include "ZorvikCore/Json.h"
#include "ZorvikCore/StandardParser.h"
#include "engine/device/Notifications.h"
#include "engine/draw/Font.h"
#include "engine/draw/Markup.h"
#include "engine/draw/TextLayout.h"
#include "engine/scene/Engine.h"
#include "tests/fuzz/Fuzz.h"

using namespace engine;

static void ReadMarks(const std::string& text)
{
    static const TextStyles styles{{"green", "<color=#00ff00><b>"}, {"header", "<size=150%>"}};
    MarkedText marked, harmless, shown;
    ReadMarkup(text, Markup::Read, styles, marked);
    for (const auto& letter : marked.letters) Check(letter.run < marked.runs.size(), "a letter is of no run");
    for (const auto& link : marked.links)
        Check(link.first + link.length <= marked.letters.size(), "a link is longer than the text");
    ReadMarkup(WithoutMarkup(text), Markup::Read, styles, harmless);
    ReadMarkup(text, Markup::Show, styles, shown);
    Check(harmless.letters.size() == shown.letters.size() && harmless.links.empty(), "marks of others are read");
}

static void Lay(const std::string& text, unsigned choice)
{
    static Engine* const engine = Make<Engine>().release(); // never torn down
    static const Share<Font> font = engine->Part<Glyphs>().DefaultFont();
    static const Share<InlineSprites> noPictures;
    static TextLayout layout;
    TextSettings settings;
    settings.size = static_cast<float>(10 + choice % 7 * 9);
    settings.autoSize = choice & 64;
    settings.wraps = choice & 32;
    settings.overflow = static_cast<TextOverflow>(choice % 7);
    settings.alignment = choice & 128 ? TextAlignment::Justified : TextAlignment::Center;
    settings.styles = static_cast<FontStyles>(choice * 3 & 1023);
    layout.Set({text, font, noPictures}, settings, {0, 0, 200, 100});
}

static void ReadNumbers(const std::string& text)
{
    float real;
    int whole;
    std::int64_t large;
    Color color;
    StandardParser::ParseFloat(text, real);
    StandardParser::ParseInt(text, whole);
    StandardParser::ParseInt64(text, large);
    Color::FromText(text, color);
    HeroUniqueId id, again;
    if (HeroUniqueId::FromText(text, id)) Check(HeroUniqueId::FromText(id.ToText().Str(), again), "an id is lost");
}

// The first letter of the input says what reads it; for layouts the second one chooses among the settings.
void Try(std::string_view input)
{
    if (input.size() < 2) return;
    const std::string text(input.substr(1));
    switch (input[0])
    {
    case 'f': Format(text, 12345, -1.5f, "text", DateTime::UtcNow(), TimeSpan::FromHours(50.5)); break;
    case 'c': {
        float result;
        const auto variable = [](const std::string& name, float& value) {
            value = 3;
            return name == "a";
        };
        FormulaCalculator::Calculate(text, result, variable, false);
        break;
    }
    case 'n': ReadNumbers(text); break;
    case 'm': ReadMarks(text); break;
    case 'l': Lay(text.substr(1), static_cast<unsigned char>(text[0])); break;
    case 'j': {
        GameDataCatalog catalog;
        std::vector<Notification> notifications;
        ReadJson(text, catalog);
        ReadJson(text, notifications);
    }
    }
}

std::vector<std::string> Examples()
{
    return {"f{0:N0} of {1:0.0}, {2} until {3:yyyy-MM-dd HH:mm} {4}",
            "c(a + 2) * -3.5 ^ 2 / min(a, 4)",
            "n-1234.5e3",
            "n#a0b1c2",
            "nhero-17",
            "m<color=red>Hey <b>you</color></b> <link=x><size=150%>there</size></link><br><noparse><b></noparse>",
            "l0A <style=header>long</style> text, that is broken at its\nwords <size=40>and</size> cut",
            "l\xe0\xf0\x9f\x91\xa9\xe2\x80\x8d\xf0\x9f\x9a\x80 \xd7\xa9\xd7\x9c\xd7\x95\xd7\x9d <size=99999999>",
            R"(j{"Entries": [{"Name": "HeroData", "Hash": "0123456789abcdef"}]})",
            R"(j[{"channel": "rewards", "title": "Energy", "time": "2024-01-05T18:00:00"}])"};
}
