#pragma once
// Names of types for logs, settings and templates: "data.Role" and "Role".
#include <string>
#include <string_view>
#include <typeinfo>

struct TypeName
{
    std::string full;       // namespaces and enclosing classes included, joined by "."
    std::string_view brief; // the part after the last "."

    explicit TypeName(std::string_view written);
    TypeName(const TypeName&) = delete;
};

// Returns the name of a type known only at run time: `TypeNameOf(typeid(object))`.
TypeName TypeNameOf(const std::type_info& type);

template <class T>
constexpr std::string_view WrittenName()
{
    // "std::string_view WrittenName() [T = data::Role]"
    constexpr std::string_view text = __PRETTY_FUNCTION__;
    constexpr auto start = text.find("[T = ") + 5;
    return text.substr(start, text.rfind(']') - start);
}

template <class T>
const TypeName& NameOf()
{
    static const TypeName name(WrittenName<T>());
    return name;
}
