#include "ZorvikCore/StandardParser.h"
#include <algorithm>
#include <charconv>
#include <limits>
#include <optional>
#include <string_view>
#include <utility>

namespace
{
// DIGITS times ten to the power of `exponent`. No zeros at either end, so no digits at all for 0.
struct Number
{
    std::string digits;
    int exponent = 0;
    bool isNegative = false;
};

bool IsBlank(char c)
{
    return c == ' ' || (c >= '\t' && c <= '\r');
}

bool IsDigit(char c)
{
    return c >= '0' && c <= '9';
}

// Marks that may occur once, on either side of the digits.
struct Surroundings
{
    bool hasSign = false;
    bool hasDollar = false;
    bool isOpen = false; // an opening parenthesis waits for the closing one
    bool isNegative = false;

    bool Take(char c, bool isBefore)
    {
        const bool isSign = c == '+' || c == '-' || (c == '(' && isBefore);
        if (isSign && !hasSign)
        {
            hasSign = true;
            isOpen = c == '(';
            isNegative = c != '+';
            return true;
        }
        if (c == ')' && !isBefore) return std::exchange(isOpen, false);
        return c == '$' && !std::exchange(hasDollar, true);
    }
};

std::optional<Number> Read(std::string_view text)
{
    Surroundings around;
    const auto skipSurroundings = [&](bool isBefore) {
        while (!text.empty() && (IsBlank(text[0]) || around.Take(text[0], isBefore))) text.remove_prefix(1);
    };
    skipSurroundings(true);

    Number number;
    bool hasDigits = false;
    bool isAfterPoint = false;
    for (; !text.empty(); text.remove_prefix(1))
    {
        const char c = text[0];
        if (IsDigit(c))
        {
            hasDigits = true;
            if (c != '0' || !number.digits.empty()) number.digits += c;
            if (isAfterPoint) --number.exponent;
        }
        else if (c == '.' && !isAfterPoint)
            isAfterPoint = true;
        else if (c != ',' || !hasDigits || isAfterPoint)
            break;
    }
    if (!hasDigits) return {};

    if (!text.empty() && (text[0] == 'e' || text[0] == 'E'))
    {
        text.remove_prefix(1);
        const bool isNegative = text.starts_with('-');
        if (isNegative || text.starts_with('+')) text.remove_prefix(1);
        if (text.empty() || !IsDigit(text[0])) return {};
        int exponent = 0;
        for (; !text.empty() && IsDigit(text[0]); text.remove_prefix(1))
            exponent = std::min(exponent * 10 + (text[0] - '0'), 100'000); // capped, far beyond every type
        number.exponent += isNegative ? -exponent : exponent;
    }
    skipSurroundings(false);
    if (!text.empty() || around.isOpen) return {};

    while (number.digits.ends_with('0'))
    {
        number.digits.pop_back();
        ++number.exponent;
    }
    number.isNegative = around.isNegative;
    return number;
}

template <class T>
bool ParseWhole(std::string_view text, T& value)
{
    const char* end = text.data() + text.size();
    if (const auto plain = std::from_chars(text.data(), end, value); plain.ec == std::errc() && plain.ptr == end)
        return true; // fast path: most texts are plain numbers

    value = 0;
    auto number = Read(text);
    if (!number) return false;
    if (number->digits.empty()) return true;
    if (number->exponent < 0 || number->exponent > std::numeric_limits<T>::digits10) return false;
    const std::string whole = (number->isNegative ? "-" : "") + number->digits + std::string(number->exponent, '0');
    return std::from_chars(whole.data(), whole.data() + whole.size(), value).ec == std::errc();
}
} // namespace

bool StandardParser::ParseFloat(const std::string& text, float& value)
{
    value = 0;
    const auto number = Read(text);
    if (!number)
    {
        std::string_view word = text;
        while (!word.empty() && IsBlank(word.front())) word.remove_prefix(1);
        while (!word.empty() && IsBlank(word.back())) word.remove_suffix(1);
        using Limits = std::numeric_limits<float>;
        if (word == "NaN") value = Limits::quiet_NaN();
        if (word == "Infinity") value = Limits::infinity();
        if (word == "-Infinity") value = -Limits::infinity();
        return value != 0;
    }
    const std::string plain = (number->isNegative ? "-" : "") + (number->digits.empty() ? "0" : number->digits) + "e" +
                              std::to_string(number->exponent);
    const auto read = std::from_chars(plain.data(), plain.data() + plain.size(), value);
    if (read.ec == std::errc()) return true;
    return static_cast<int>(number->digits.size()) + number->exponent < 0; // too small counts as 0, too large fails
}

bool StandardParser::ParseInt(const std::string& text, std::int32_t& value)
{
    return ParseWhole(text, value);
}

bool StandardParser::ParseInt64(const std::string& text, std::int64_t& value)
{
    return ParseWhole(text, value);
}
