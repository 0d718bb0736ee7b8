#include "engine/draw/Markup.h"
#include "ZorvikCore/StandardParser.h"
#include "ZorvikCore/Utf8.h"
#include <algorithm>

namespace engine
{
namespace
{
constexpr std::string_view endOfPlain = "</noparse>";

struct Tag
{
    std::string_view name;
    std::string_view value; // without quotes
    bool isClosing = false;
};

// Parses what stands between two angle brackets. Returns nullopt if that can't be a tag.
std::optional<Tag> ReadTag(std::string_view inner)
{
    Tag tag;
    if (inner.starts_with('/'))
    {
        tag.isClosing = true;
        inner.remove_prefix(1);
    }
    if (inner.starts_with("sprite name="))
    {
        tag.name = "sprite";
        inner.remove_prefix(7);
        if (inner.ends_with('/')) inner.remove_suffix(1);
    }

    const auto equals = inner.find('=');
    if (tag.name.empty()) tag.name = inner.substr(0, equals);
    if (equals == inner.npos) return tag;
    if (tag.isClosing) return std::nullopt;
    tag.value = inner.substr(equals + 1);
    // Texts exported from tables have doubled quotes.
    while (tag.value.size() >= 2 && tag.value.front() == '"' && tag.value.back() == '"')
        tag.value = tag.value.substr(1, tag.value.size() - 2);
    return tag;
}

class Reader
{
  public:
    Reader(const TextStyles& styles, MarkedText& into) : _styles(styles), _into(into) { _into.runs.emplace_back(); }

    void Read(std::string_view text, Markup markup)
    {
        bool isPlain = markup == Markup::Show;
        while (!text.empty())
        {
            if (text.front() == '<' && markup == Markup::Read)
            {
                if (isPlain && text.starts_with(endOfPlain))
                {
                    isPlain = false;
                    text.remove_prefix(endOfPlain.size());
                    continue;
                }
                const auto end = text.find('>');
                if (!isPlain && end != text.npos)
                {
                    const std::string_view inner = text.substr(1, end - 1);
                    if (inner == "noparse" || Apply(inner))
                    {
                        isPlain = inner == "noparse";
                        text.remove_prefix(end + 1);
                        continue;
                    }
                }
            }
            Add(TakeCodePoint(text), isPlain && markup == Markup::Read);
        }
        for (const Open& open : _open) EndLink(open);
    }

  private:
    struct Open
    {
        std::string_view name;
        TextRun change; // only what this tag changes
        std::size_t link = 0;
    };

    void Add(char32_t code, bool isQuoted = false)
    {
        _into.letters.push_back({code, static_cast<std::uint32_t>(_into.runs.size() - 1), isQuoted});
    }

    bool Apply(std::string_view inner)
    {
        const auto tag = ReadTag(inner);
        if (!tag) return false;
        if (tag->isClosing) return Close(tag->name);
        if (tag->name == "br" && tag->value.empty())
            Add('\n');
        else if (tag->name == "sprite")
            AddSprite(tag->value);
        else
        {
            Open open{tag->name, {}, _into.links.size()};
            if (!Change(*tag, open.change)) return false;
            if (tag->name == "link") _into.links.push_back({std::string(tag->value), _into.letters.size(), 0});
            _open.push_back(std::move(open));
            StartRun();
        }
        return true;
    }

    void AddSprite(std::string_view name)
    {
        const TextRun around = _into.runs.back();
        _into.runs.push_back(around);
        _into.runs.back().sprite = name;
        Add(U'\uFFFC');
        _into.runs.push_back(around);
    }

    bool Change(const Tag& tag, TextRun& run) const
    {
        const std::string value(tag.value);
        if (tag.name == "b" && value.empty()) return run.isBold = true;
        if (tag.name == "u" && value.empty()) return run.isUnderlined = true;
        if (tag.name == "link") return true;
        if (tag.name == "color")
        {
            Color color;
            if (!Color::FromText(value, color)) return false;
            run.color = color;
            return true;
        }
        if (tag.name == "size")
        {
            const bool isShare = value.ends_with('%');
            float number = 0;
            if (!StandardParser::ParseFloat(value.substr(0, value.size() - (isShare ? 1 : 0)), number)) return false;
            number = std::min(number, isShare ? 1000.0f : 500.0f); // larger letters would only fill the memory
            (isShare ? run.scale : run.size) = isShare ? number / 100 : number;
            return number > 0;
        }
        if (tag.name != "style" || value.empty()) return false;
        const auto style = _styles.find(value);
        for (std::string_view rest = style == _styles.end() ? std::string_view() : style->second; !rest.empty();)
        {
            const auto end = rest.find('>');
            const auto part =
                rest.starts_with('<') && end != rest.npos ? ReadTag(rest.substr(1, end - 1)) : std::nullopt;
            if (!part || part->name == "style" || !Change(*part, run)) break;
            rest.remove_prefix(end + 1);
        }
        return true;
    }

    bool Close(std::string_view name)
    {
        static constexpr std::string_view names[] = {"color", "size", "style", "link", "b", "u", "noparse"};
        if (std::find(std::begin(names), std::end(names), name) == std::end(names)) return false;
        const auto open = std::find_if(_open.rbegin(), _open.rend(), [name](const Open& o) { return o.name == name; });
        if (open == _open.rend()) return true;
        EndLink(*open);
        _open.erase(std::next(open).base());
        StartRun();
        return true;
    }

    void EndLink(const Open& open)
    {
        if (open.name != "link") return;
        TextLink& link = _into.links[open.link];
        link.length = _into.letters.size() - link.first;
    }

    // Starts a new run in the style of all open tags, applied one after the other.
    void StartRun()
    {
        TextRun run;
        for (const Open& open : _open)
        {
            if (open.change.color) run.color = open.change.color;
            if (open.change.size > 0) run.size = open.change.size, run.scale = 1;
            run.scale *= open.change.scale;
            run.isBold |= open.change.isBold;
            run.isUnderlined |= open.change.isUnderlined;
        }
        _into.runs.push_back(std::move(run));
    }

    const TextStyles& _styles;
    MarkedText& _into;
    std::vector<Open> _open;
};
} // namespace

std::string WithoutMarkup(std::string_view text)
{
    // A closing tag in the text is broken up, so that players can't add tags of their own.
    std::string safe = "<noparse>";
    for (std::size_t end; (end = text.find(endOfPlain)) != text.npos; text.remove_prefix(end + 1))
        safe.append(text.substr(0, end + 1)).append("</noparse><noparse>");
    return safe.append(text).append(endOfPlain);
}

void ReadMarkup(std::string_view text, Markup markup, const TextStyles& styles, MarkedText& into)
{
    into.letters.clear();
    into.runs.clear();
    into.links.clear();
    Reader(styles, into).Read(text, markup);
}
} // namespace engine
