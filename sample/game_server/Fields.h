#pragma once
// Visits the fields of any plain struct or message, with their names. No field has to be registered:
//
//     struct Letters { std::vector<MessagesInfoT> all; int unread = 0; };
//
//     fields::ForEach<Letters>([&](auto field) {
//         names += field.name;                        // "all", "unread"
//         if (!(field.Of(before) == field.Of(now))) ...
//     });
#include <string_view>
#include <tuple>
#include <type_traits>
#include <utility>

namespace fields
{
struct Anything
{
    template <class T>
    operator T() const
    {
        __builtin_unreachable();
    }
};

// Counts the values that a struct can be initialised with; for a message, the fields of its schema.
template <class T, class... Values>
constexpr std::size_t Count()
{
    if constexpr (requires { T::MemberCount; })
        return T::MemberCount;
    else if constexpr (requires { T{Values()..., Anything()}; })
        return Count<T, Values..., Anything>();
    else
        return sizeof...(Values);
}

// clang-format off
template <class T>
constexpr auto All(T& record)
{
    constexpr std::size_t count = Count<std::remove_const_t<T>>();
    static_assert(count <= 32, "a struct with so many fields needs another line here");
#define FIELDS(n, ...) else if constexpr (count == n) { auto& [__VA_ARGS__] = record; return std::tie(__VA_ARGS__); }
    if constexpr (count == 0) return std::tie();
    FIELDS(1, a)
    FIELDS(2, a, b)
    FIELDS(3, a, b, c)
    FIELDS(4, a, b, c, d)
    FIELDS(5, a, b, c, d, e)
    FIELDS(6, a, b, c, d, e, f)
    FIELDS(7, a, b, c, d, e, f, g)
    FIELDS(8, a, b, c, d, e, f, g, h)
    FIELDS(9, a, b, c, d, e, f, g, h, i)
    FIELDS(10, a, b, c, d, e, f, g, h, i, j)
    FIELDS(11, a, b, c, d, e, f, g, h, i, j, k)
    FIELDS(12, a, b, c, d, e, f, g, h, i, j, k, l)
    FIELDS(13, a, b, c, d, e, f, g, h, i, j, k, l, m)
    FIELDS(14, a, b, c, d, e, f, g, h, i, j, k, l, m, n)
    FIELDS(15, a, b, c, d, e, f, g, h, i, j, k, l, m, n, o)
    FIELDS(16, a, b, c, d, e, f, g, h, i, j, k, l, m, n, o, p)
    FIELDS(17, a, b, c, d, e, f, g, h, i, j, k, l, m, n, o, p, q)
    FIELDS(18, a, b, c, d, e, f, g, h, i, j, k, l, m, n, o, p, q, r)
    FIELDS(19, a, b, c, d, e, f, g, h, i, j, k, l, m, n, o, p, q, r, s)
    FIELDS(20, a, b, c, d, e, f, g, h, i, j, k, l, m, n, o, p, q, r, s, t)
    FIELDS(21, a, b, c, d, e, f, g, h, i, j, k, l, m, n, o, p, q, r, s, t, u)
    FIELDS(22, a, b, c, d, e, f, g, h, i, j, k, l, m, n, o, p, q, r, s, t, u, v)
    FIELDS(23, a, b, c, d, e, f, g, h, i, j, k, l, m, n, o, p, q, r, s, t, u, v, w)
    FIELDS(24, a, b, c, d, e, f, g, h, i, j, k, l, m, n, o, p, q, r, s, t, u, v, w, x)
    FIELDS(25, a, b, c, d, e, f, g, h, i, j, k, l, m, n, o, p, q, r, s, t, u, v, w, x, y)
    FIELDS(26, a, b, c, d, e, f, g, h, i, j, k, l, m, n, o, p, q, r, s, t, u, v, w, x, y, z)
    FIELDS(27, a, b, c, d, e, f, g, h, i, j, k, l, m, n, o, p, q, r, s, t, u, v, w, x, y, z, A)
    FIELDS(28, a, b, c, d, e, f, g, h, i, j, k, l, m, n, o, p, q, r, s, t, u, v, w, x, y, z, A, B)
    FIELDS(29, a, b, c, d, e, f, g, h, i, j, k, l, m, n, o, p, q, r, s, t, u, v, w, x, y, z, A, B, C)
    FIELDS(30, a, b, c, d, e, f, g, h, i, j, k, l, m, n, o, p, q, r, s, t, u, v, w, x, y, z, A, B, C, D)
    FIELDS(31, a, b, c, d, e, f, g, h, i, j, k, l, m, n, o, p, q, r, s, t, u, v, w, x, y, z, A, B, C, D, E)
    FIELDS(32, a, b, c, d, e, f, g, h, i, j, k, l, m, n, o, p, q, r, s, t, u, v, w, x, y, z, A, B, C, D, E, F)
#undef FIELDS
}
// clang-format on

// Storage for a record that is never constructed. The compiler's text for the address of a field contains its name.
template <class T>
union Room {
    char nothing = 0;
    T record;
    constexpr Room() {}
    constexpr ~Room() {}
};

template <class T>
inline Room<T> room;

template <auto Address>
constexpr std::string_view Name()
{
    // "std::string_view fields::Name() [Address = &fields::room<Letters>.record.unread]"
    constexpr std::string_view text = __PRETTY_FUNCTION__;
    constexpr auto begin = text.rfind('.') + 1;
    return text.substr(begin, text.rfind(']') - begin);
}

template <class Owner, std::size_t Index>
struct Field
{
    static constexpr std::size_t index = Index;
    static constexpr std::string_view name = Name<&std::get<Index>(All(room<Owner>.record))>();

    template <class T>
    static constexpr auto& Of(T& record)
    {
        return std::get<Index>(All(record));
    }
};

struct Example
{
    int first, second;
};
static_assert(Field<Example, 1>::name == "second", "this compiler writes names otherwise");

template <class T, class Visit>
constexpr void ForEach(Visit&& visit)
{
    [&]<std::size_t... Index>(std::index_sequence<Index...>) {
        (visit(Field<T, Index>()), ...);
    }(std::make_index_sequence<Count<T>()>());
}
} // namespace fields
