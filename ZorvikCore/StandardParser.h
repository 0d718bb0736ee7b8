#pragma once
// Reads numbers from text in the same way on every device, whatever its language.
//
//     int count = 0;
//     if (!StandardParser::ParseInt(" 1,000 ", count)) ...      // 1000
//
// Accepts blanks around the number, a sign on either side or parentheses for negative values, commas among the whole
// digits, a decimal point, an exponent and a dollar sign. The value is 0 if parsing fails.
#include <cstdint>
#include <string>

struct StandardParser
{
    static bool ParseFloat(const std::string& text, float& value);

    // "1.0" and "1e3" are whole, "1.5" is not.
    static bool ParseInt(const std::string& text, std::int32_t& value);
    static bool ParseInt64(const std::string& text, std::int64_t& value);
    static bool ParseLong(const std::string& text, std::int64_t& value) { return ParseInt64(text, value); }
};
