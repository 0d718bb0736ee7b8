#pragma once
// Strings with placeholders for values, as translations write them.
//
//     Format("{0:N0} / {1}", 12345, "all")              // 12,345 / all
//     Format("{0:%d}d {0:%h}h", timeLeft)               // 2d 5h
//     Format("{0,5}|{0,-5}|{{}}", 7)                    //     7|7    |{}
//
// Takes whole numbers, fractions, bool, strings, enumerations, `DateTime`, `TimeSpan` and `Any`. A faulty pattern (a
// missing value, a stray brace, a form that doesn't suit the value) is returned unchanged: a bad translation is visible
// on the screen and breaks nothing.
// The form is the part after the colon. Without one, fractions show their reliable digits (7 for a float, 15 for a
// double), and look the same everywhere, for machines. With one, they are for people: 1.5 or 1,5 (`SetNumberMarks`).
//
//     numbers     D2 F1 N0 P0 X8, or places: 00 0.## #0.00 #,##0 0%       halves round away from zero
//     DateTime    yyyy MM dd HH mm ss fff, MMMM and dddd for names, tt; alone: d D f g G s t T
//     TimeSpan    d hh mm ss fff; one letter alone with %, other letters with \ or in quotes: d\d\ hh\h
#include <concepts>
#include <cstdint>
#include <initializer_list>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>

class Any;
class DateTime;
class TimeSpan;
struct ValueType;

template <class T>
constexpr const ValueType& TypeOf(); // an enumeration needs Reflect.h where it is formatted

// The decimal mark, and the thousands separator.
enum class NumberMarks : unsigned char
{
    PointAndComma, // 12,345.6
    CommaAndSpace, // 12 345,6
    CommaAndPoint  // 12.345,6
};
void SetNumberMarks(NumberMarks marks);

// One value to be formatted. Only refers to it, so it is valid only during the call that it is made for.
class FormatArgument
{
  public:
    FormatArgument(std::string_view text) : _kind(Kind::Text), _text(text) {}
    FormatArgument(const char* text) : FormatArgument(std::string_view(text)) {}
    FormatArgument(char) = delete;
    FormatArgument(float number) : _kind(Kind::Float), _number(number) {}
    FormatArgument(double number) : _kind(Kind::Double), _number(number) {}
    FormatArgument(const DateTime& time) : _kind(Kind::DateTime), _value(&time) {}
    FormatArgument(const TimeSpan& span) : _kind(Kind::TimeSpan), _value(&span) {}

    template <std::integral T>
    FormatArgument(T number)
        : _kind(std::is_signed_v<T> ? Kind::Int : Kind::UInt), _size(sizeof(T)),
          _whole(static_cast<std::uint64_t>(number))
    {
        if constexpr (std::same_as<T, bool>) *this = number ? "True" : "False";
    }

    template <class E>
        requires std::is_enum_v<E>
    FormatArgument(const E& value) : FormatArgument(&TypeOf<E>(), &value)
    {
    }

    // Only for an Any itself, not for values that could be converted to one.
    template <std::same_as<Any> A>
    FormatArgument(const A& value) : FormatArgument(value.Type(), value.Data())
    {
    }

    // Formats the value; empty if the form doesn't suit it.
    std::optional<std::string> ToText(std::string_view form) const;

  private:
    enum class Kind : unsigned char
    {
        Text,
        Int,
        UInt,
        Float,
        Double,
        DateTime,
        TimeSpan,
        Other
    };

    FormatArgument(const ValueType* type, const void* value);

    Kind _kind;
    unsigned char _size = 0;
    std::uint64_t _whole = 0;
    double _number = 0;
    std::string_view _text;
    const void* _value = nullptr;
    const ValueType* _type = nullptr; // only for Kind::Other
};

std::string FormatAll(std::string_view pattern, std::span<const FormatArgument> arguments);

template <class... T>
std::string Format(std::string_view pattern, const T&... arguments)
{
    return FormatAll(pattern, std::initializer_list<FormatArgument>{FormatArgument(arguments)...});
}
