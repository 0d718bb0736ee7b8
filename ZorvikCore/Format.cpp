#include "ZorvikCore/Format.h"
#include "ZorvikCore/DateTime.h"
#include "ZorvikCore/Reflect.h"
#include "ZorvikCore/Utf8.h"
#include <array>
#include <atomic>
#include <charconv>
#include <cmath>

namespace
{
using MaybeText = std::optional<std::string>;

std::atomic<NumberMarks> numberMarks = NumberMarks::PointAndComma;

constexpr const char* unbroken = "\u00a0"; // no-break space, so that a number is never split between lines

constexpr int FloatDigits = 7;
constexpr int DoubleDigits = 15;

// A decimal number: 0.DIGITS times ten to the power of `point`. No zeros at either end, so no digits at all for 0.
struct Decimal
{
    std::string digits;
    int point = 0;
    bool isNegative = false;

    explicit Decimal(std::uint64_t number, bool isNegative = false)
        : digits(std::to_string(number)), point(static_cast<int>(digits.size())), isNegative(isNegative)
    {
        Trim();
    }

    // Keeps the first `sureDigits` digits, but at least all before the point.
    Decimal(double number, int sureDigits) : isNegative(std::signbit(number))
    {
        std::array<char, 32> text; // "1.2345678901234567890e+05"
        const auto end =
            std::to_chars(text.data(), text.data() + text.size(), std::abs(number), std::chars_format::scientific, 19);
        const std::string_view written(text.data(), end.ptr);
        const auto e = written.find('e');
        digits = std::string(written.substr(0, 1)) + std::string(written.substr(2, e - 2));
        point = std::stoi(std::string(written.substr(e + 1))) + 1;
        Round(std::max(sureDigits, point));
    }

    void Round(int kept)
    {
        if (kept >= static_cast<int>(digits.size())) return Trim();
        const bool goesUp = kept >= 0 && digits[kept] >= '5';
        digits.resize(std::max(kept, 0));
        while (goesUp && !digits.empty() && digits.back() == '9') digits.pop_back();
        if (goesUp && digits.empty())
        {
            digits = "1";
            ++point;
        }
        else if (goesUp)
            ++digits.back();
        Trim();
    }

    void TakeHundredfold() { point += digits.empty() ? 0 : 2; }

    void Trim()
    {
        digits.erase(digits.find_last_not_of('0') + 1);
        if (digits.empty()) point = 0;
    }

    char At(int place) const { return place >= 0 && place < static_cast<int>(digits.size()) ? digits[place] : '0'; }
};

struct Places
{
    int whole = 1;
    int fewestDecimals = 0;
    int mostDecimals = 0;
    bool inThousands = false;
};

std::string_view DecimalMark(NumberMarks marks)
{
    return marks == NumberMarks::PointAndComma ? "." : ",";
}

std::string_view ThousandsMark(NumberMarks marks)
{
    return marks == NumberMarks::PointAndComma ? "," : marks == NumberMarks::CommaAndPoint ? "." : unbroken;
}

std::string Write(Decimal number, const Places& places, NumberMarks marks = numberMarks)
{
    number.Round(number.point + places.mostDecimals);
    std::string text;
    if (number.isNegative && !number.digits.empty()) text += '-';
    for (int left = std::max(number.point, places.whole); left > 0; left--)
    {
        text += number.At(number.point - left);
        if (places.inThousands && left > 1 && left % 3 == 1) text += ThousandsMark(marks);
    }
    const int decimals = std::max(places.fewestDecimals, static_cast<int>(number.digits.size()) - number.point);
    for (int i = 0; i < decimals; i++)
    {
        if (i == 0) text += DecimalMark(marks);
        text += number.At(number.point + i);
    }
    return text;
}

// Parses a number of up to three digits; empty if the text is anything else.
std::optional<int> Count(std::string_view text)
{
    int count = 0;
    const auto read = std::from_chars(text.data(), text.data() + text.size(), count);
    if (text.empty() || text.size() > 3 || text[0] == '-' || read.ptr != text.data() + text.size()) return {};
    return count;
}

// Formats a number without a form, for people and logs: very large and very small ones as 1.5E+20.
std::string GeneralText(Decimal number)
{
    constexpr Places all{1, 0, 400};
    const int exponent = number.point - 1;
    if (number.digits.empty() || (exponent >= -4 && exponent < DoubleDigits))
        return Write(number, all, NumberMarks::PointAndComma);
    number.point = 1;
    return Write(number, all, NumberMarks::PointAndComma) + (exponent < 0 ? "E-" : "E+") +
           Write(Decimal(std::abs(exponent)), {2});
}

MaybeText ByPlaces(Decimal number, std::string_view form)
{
    const bool isPercent = form.ends_with('%');
    if (isPercent) form.remove_suffix(1);
    if (isPercent) number.TakeHundredfold();
    if (form.find_first_of("0#") == form.npos) return {};

    Places places{0};
    bool isAfterPoint = false;
    for (const char c : form)
        if (c == '.' && !isAfterPoint)
            isAfterPoint = true;
        else if (c == ',' && !isAfterPoint)
            places.inThousands = true;
        else if (c != '0' && c != '#')
            return {};
        else if (isAfterPoint)
        {
            ++places.mostDecimals;
            if (c == '0') places.fewestDecimals = places.mostDecimals;
        }
        else if (c == '0' || places.whole > 0)
            ++places.whole;
    const bool hasGap = isPercent && numberMarks == NumberMarks::CommaAndSpace;
    return Write(number, places) + (hasGap ? unbroken : "") + (isPercent ? "%" : "");
}

std::string Hexadecimal(std::uint64_t number, int fewestDigits, bool isUpper)
{
    std::string text;
    for (; number != 0 || static_cast<int>(text.size()) < std::max(1, fewestDigits); number >>= 4)
        text.insert(text.begin(), (isUpper ? "0123456789ABCDEF" : "0123456789abcdef")[number & 15]);
    return text;
}

// `bits` are those of a whole number, which hexadecimal forms show; empty for a fraction.
MaybeText NumberText(Decimal number, std::optional<std::uint64_t> bits, std::string_view form)
{
    if (form.empty()) return bits ? Write(number, {}) : GeneralText(number);
    const auto count = form.size() > 1 ? Count(form.substr(1)) : std::nullopt;
    if (form.size() > 1 && !count) return ByPlaces(number, form);
    const int decimals = count.value_or(2);
    switch (form[0])
    {
    case 'D':
    case 'd': return bits ? MaybeText(Write(number, {std::max(1, count.value_or(1))})) : std::nullopt;
    case 'F':
    case 'f': return Write(number, {1, decimals, decimals});
    case 'N':
    case 'n': return Write(number, {1, decimals, decimals, true});
    case 'P':
    case 'p': number.TakeHundredfold(); return Write(number, {1, decimals, decimals, true}) + " %";
    case 'X':
    case 'x': return bits ? MaybeText(Hexadecimal(*bits, count.value_or(1), form[0] == 'X')) : std::nullopt;
    default: return ByPlaces(number, form);
    }
}

bool IsLetter(char c)
{
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
}

// Copies whatever isn't a letter, is quoted or follows a backslash. `writePart(letter, count, text)` writes the rest
// and refuses unknown letters.
template <class WritePart>
MaybeText ByParts(std::string_view form, WritePart writePart)
{
    std::string text;
    while (!form.empty())
    {
        const char c = form[0];
        std::size_t length = 1;
        if (IsLetter(c))
        {
            length = std::min(form.find_first_not_of(c), form.size());
            if (!writePart(c, static_cast<int>(length), text)) return {};
        }
        else if (c == '\\' || c == '\'' || c == '"')
        {
            const auto end = c == '\\' ? 2 : form.find(c, 1);
            if (end > form.size()) return {};
            text += form.substr(1, end - 1);
            length = c == '\\' ? 2 : end + 1;
        }
        else if (c != '%')
            text += c;
        form.remove_prefix(length);
    }
    return text;
}

void Pad(std::string& text, int number, int digits)
{
    text += Write(Decimal(std::abs(number)), {digits});
}

bool Fraction(std::string& text, std::int64_t ticks, int digits)
{
    if (digits > 7) return false;
    std::string all;
    Pad(all, static_cast<int>(ticks % TimeSpan::TicksPerSecond), 7);
    text += all.substr(0, digits);
    return true;
}

// Returns the full form that a single letter stands for.
std::string_view WholeForm(char letter)
{
    switch (letter)
    {
    case 'd': return "MM/dd/yyyy";
    case 'D': return "dddd, dd MMMM yyyy";
    case 'f': return "dddd, dd MMMM yyyy HH:mm";
    case 'g': return "MM/dd/yyyy HH:mm";
    case 'G': return "MM/dd/yyyy HH:mm:ss";
    case 's': return "yyyy-MM-dd'T'HH:mm:ss";
    case 't': return "HH:mm";
    case 'T': return "HH:mm:ss";
    default: return {};
    }
}

MaybeText TimeText(const DateTime& time, std::string_view form)
{
    static constexpr std::string_view months[] = {"January",   "February", "March",    "April",
                                                  "May",       "June",     "July",     "August",
                                                  "September", "October",  "November", "December"};
    static constexpr std::string_view days[] = {"Sunday",   "Monday", "Tuesday", "Wednesday",
                                                "Thursday", "Friday", "Saturday"};
    if (form.empty()) form = "G";
    if (form.size() == 1) form = WholeForm(form[0]);
    if (form.empty()) return {};
    return ByParts(form, [&time](char letter, int count, std::string& text) {
        const int two = std::min(count, 2);
        const auto name = [&](std::string_view name) { text += count == 3 ? name.substr(0, 3) : name; };
        switch (letter)
        {
        case 'y': Pad(text, count > 2 ? time.Year() : time.Year() % 100, count); return true;
        case 'M': count > 2 ? name(months[time.Month() - 1]) : Pad(text, time.Month(), two); return true;
        case 'd': count > 2 ? name(days[time.DayOfWeek()]) : Pad(text, time.Day(), two); return true;
        case 'H': Pad(text, time.Hour(), two); return true;
        case 'h': Pad(text, (time.Hour() + 11) % 12 + 1, two); return true;
        case 'm': Pad(text, time.Minute(), two); return true;
        case 's': Pad(text, time.Second(), two); return true;
        case 'f': return Fraction(text, time.Ticks(), count);
        case 't': text += std::string_view(time.Hour() < 12 ? "AM" : "PM").substr(0, two); return true;
        default: return false;
        }
    });
}

MaybeText SpanText(const TimeSpan& span, std::string_view form)
{
    if (form.empty() || form == "c") return span.ToText();
    if (form.size() == 1) return {};
    return ByParts(form, [&span](char letter, int count, std::string& text) {
        if (letter == 'f') return Fraction(text, std::abs(span.Ticks() % TimeSpan::TicksPerSecond), count);
        if (count > (letter == 'd' ? 8 : 2)) return false;
        switch (letter)
        {
        case 'd': Pad(text, span.Days(), count); return true;
        case 'h': Pad(text, span.Hours(), count); return true;
        case 'm': Pad(text, span.Minutes(), count); return true;
        case 's': Pad(text, span.Seconds(), count); return true;
        default: return false;
        }
    });
}

// Formats one placeholder. `item` is the part between its braces: "0", "0:N0", "0,-5:N0".
MaybeText ItemText(std::string_view item, std::span<const FormatArgument> arguments)
{
    const auto colon = std::min(item.find(':'), item.size());
    const auto comma = std::min(item.find(','), colon);
    const auto place = Count(item.substr(0, comma));
    if (!place || *place >= static_cast<int>(arguments.size())) return {};
    auto text = arguments[*place].ToText(item.substr(std::min(colon + 1, item.size())));
    if (!text || comma == colon) return text;

    auto alignment = item.substr(comma + 1, colon - comma - 1);
    const bool isLeft = alignment.starts_with('-');
    if (isLeft) alignment.remove_prefix(1);
    const auto width = Count(alignment);
    if (!width) return {};
    const auto length = static_cast<int>(Utf16Length(*text));
    if (length < *width) text->insert(isLeft ? text->size() : 0, *width - length, ' ');
    return text;
}
} // namespace

void SetNumberMarks(NumberMarks marks)
{
    numberMarks = marks;
}

FormatArgument::FormatArgument(const ValueType* type, const void* value) : FormatArgument("")
{
    if (!type) return;
    switch (type->kind)
    {
    case ValueKind::Text: *this = std::string_view(*static_cast<const std::string*>(value)); return;
    case ValueKind::Bool: *this = *static_cast<const bool*>(value); return;
    case ValueKind::Float: *this = *static_cast<const float*>(value); return;
    case ValueKind::Double: *this = *static_cast<const double*>(value); return;
    case ValueKind::Int:
    case ValueKind::UInt:
        _kind = type->kind == ValueKind::Int ? Kind::Int : Kind::UInt;
        _size = static_cast<unsigned char>(type->size);
        _whole = static_cast<std::uint64_t>(EnumNumber(*type, value));
        return;
    default: break;
    }
    const bool isTime = type == &TypeOf<DateTime>();
    _kind = isTime ? Kind::DateTime : type == &TypeOf<TimeSpan>() ? Kind::TimeSpan : Kind::Other;
    _value = value;
    _type = type;
}

std::optional<std::string> FormatArgument::ToText(std::string_view form) const
{
    switch (_kind)
    {
    case Kind::Text: return std::string(_text);
    case Kind::Int:
    case Kind::UInt: {
        const bool isNegative = _kind == Kind::Int && static_cast<std::int64_t>(_whole) < 0;
        return NumberText(Decimal(isNegative ? 0 - _whole : _whole, isNegative), _whole & ~0ull >> (64 - 8 * _size),
                          form);
    }
    case Kind::Float:
    case Kind::Double:
        if (std::isnan(_number)) return "NaN";
        if (std::isinf(_number)) return _number < 0 ? "-Infinity" : "Infinity";
        return NumberText(Decimal(_number, _kind == Kind::Float ? FloatDigits : DoubleDigits), {}, form);
    case Kind::DateTime: return TimeText(*static_cast<const DateTime*>(_value), form);
    case Kind::TimeSpan: return SpanText(*static_cast<const TimeSpan*>(_value), form);
    case Kind::Other: break;
    }
    // This Any doesn't own the value.
    return Any(*_type, std::shared_ptr<void>(std::shared_ptr<void>(), const_cast<void*>(_value))).ToText();
}

std::string FormatAll(std::string_view pattern, std::span<const FormatArgument> arguments)
{
    std::string text;
    for (std::size_t at = 0; at < pattern.size(); at++)
    {
        const char c = pattern[at];
        if (c != '{' && c != '}')
            text += c;
        else if (pattern.substr(at + 1).starts_with(c))
            text += pattern[++at];
        else
        {
            const auto end = pattern.find('}', at);
            const auto item = c == '{' && end != pattern.npos
                                  ? ItemText(pattern.substr(at + 1, end - at - 1), arguments)
                                  : std::nullopt;
            if (!item) return std::string(pattern);
            text += *item;
            at = end;
        }
    }
    return text;
}
