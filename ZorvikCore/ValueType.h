#pragma once
// Describes a type at run time, for values in an `Any`, reflected members, JSON and templates. `TypeOf<T>()` exists for
// every type; two types are the same if their addresses are.
#include "ZorvikCore/Object.h"
#include "ZorvikCore/TypeName.h"
#include <concepts>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <type_traits>
#include <unordered_map>
#include <vector>

struct ClassInfo;
struct ValueType;

template <class T>
constexpr const ValueType& TypeOf();

enum class ValueKind : unsigned char
{
    Other, // can be held and passed on
    Bool,
    Int,  // signed, of any width
    UInt, // unsigned, of any width
    Float,
    Double,
    Text,        // std::string
    Enumeration, // its names: Reflect.h
    Record,      // has a list of members
    List,        // std::vector
    Perhaps,     // std::optional, std::shared_ptr: none or one
    Map,         // with std::string as its key
    Object       // a pointer or Ref to an object
};

// Gives access to the elements of lists and maps, and to the value of an optional.
struct ElementAccess
{
    const ValueType& (*type)();
    std::size_t (*count)(const void* list);
    void* (*at)(void* list, std::size_t index);
    void (*resize)(void* list, std::size_t count);
    const std::string& (*key)(const void* map, std::size_t index) = nullptr;
    void* (*put)(void* map, const std::string& key) = nullptr;
};

struct ValueType
{
    const TypeName& (*name)();
    ValueKind kind;
    std::size_t size;
    void (*end)(void* value);                              // its destructor
    void (*begin)(void* place, void*) = nullptr;           // makes a default value there; null if there is none
    void (*copy)(void* place, void* from) = nullptr;       // makes a copy there; null if it can't be copied
    void (*assign)(void* to, const void* from) = nullptr;  // assigns a copy; null if it can't be assigned
    bool (*equal)(const void* a, const void* b) = nullptr; // null: compares by identity
    const ElementAccess* elements = nullptr;               // List, Perhaps, Map
    const ClassInfo& (*record)() = nullptr;                // Record
    ::Object* (*object)(const void*) = nullptr;            // Object: the living one that is held
    bool (*setObject)(void*, ::Object*) = nullptr;         // for a Ref; false for an object of another class
    std::string (*toText)(const void*) = nullptr;          // types with a text form of their own, such as DateTime:
    bool (*fromText)(void*, const std::string&) = nullptr; // `std::string ToText() const`, `static bool FromText(...)`

    // Return a new default value, or a copy; null if the type can't make one.
    std::shared_ptr<void> Make() const { return begin ? Boxed(nullptr, begin) : nullptr; }
    std::shared_ptr<void> Copy(const void* value) const
    {
        return copy ? Boxed(const_cast<void*>(value), copy) : nullptr;
    }

    // Allocates memory for a value, and calls `fill` to construct it there.
    std::shared_ptr<void> Boxed(void* from, void (*fill)(void* place, void* from)) const;
};

namespace valuetype
{
template <class T>
struct Elements
{
    static constexpr bool exist = false;
};

template <class T>
struct Elements<std::vector<T>>
{
    static constexpr bool exist = !std::is_same_v<T, bool>;
    static constexpr ValueKind kind = ValueKind::List;
    using List = std::vector<T>;
    static std::size_t Count(const void* list) { return static_cast<const List*>(list)->size(); }
    static void* At(void* list, std::size_t index) { return &(*static_cast<List*>(list))[index]; }
    static void Resize(void* list, std::size_t count) { static_cast<List*>(list)->resize(count); }
    static constexpr ElementAccess access{&TypeOf<T>, &Count, &At, &Resize};
};

template <class P, class T>
struct Perhaps
{
    static constexpr bool exist = std::is_default_constructible_v<T>;
    static constexpr ValueKind kind = ValueKind::Perhaps;
    static std::size_t Count(const void* holder) { return *static_cast<const P*>(holder) ? 1 : 0; }
    static void* At(void* holder, std::size_t)
    {
        return const_cast<std::remove_const_t<T>*>(&**static_cast<P*>(holder));
    }
    static void Resize(void* holder, std::size_t count)
    {
        auto& perhaps = *static_cast<P*>(holder);
        if (count == 0)
            perhaps.reset();
        else if constexpr (std::is_same_v<P, std::optional<T>>)
            perhaps.emplace();
        else
            perhaps = std::make_shared<T>();
    }
    static constexpr ElementAccess access{&TypeOf<std::remove_const_t<T>>, &Count, &At, &Resize};
};

template <class T>
struct Elements<std::optional<T>> : Perhaps<std::optional<T>, T>
{
};

template <class T>
    requires requires { T::StaticClass(); }
struct Elements<std::shared_ptr<T>> : Perhaps<std::shared_ptr<T>, T>
{
};

template <class M>
struct MapElements
{
    static constexpr bool exist = true;
    static constexpr ValueKind kind = ValueKind::Map;
    static auto Place(const void* map, std::size_t index)
    {
        return std::next(static_cast<M*>(const_cast<void*>(map))->begin(), static_cast<std::ptrdiff_t>(index));
    }
    static std::size_t Count(const void* map) { return static_cast<const M*>(map)->size(); }
    static void* At(void* map, std::size_t index) { return &Place(map, index)->second; }
    static void Clear(void* map, std::size_t) { static_cast<M*>(map)->clear(); }
    static const std::string& Key(const void* map, std::size_t index) { return Place(map, index)->first; }
    static void* Put(void* map, const std::string& key) { return &(*static_cast<M*>(map))[key]; }
    static constexpr ElementAccess access{&TypeOf<typename M::mapped_type>, &Count, &At, &Clear, &Key, &Put};
};

template <class T>
struct Elements<std::map<std::string, T>> : MapElements<std::map<std::string, T>>
{
};

template <class T>
struct Elements<std::unordered_map<std::string, T>> : MapElements<std::unordered_map<std::string, T>>
{
};

template <class T>
struct HeldObject
{
    static constexpr bool exist = false;
};

template <class T>
    requires std::is_class_v<T>
struct HeldObject<T*>
{
    static constexpr bool exist = std::is_base_of_v<Object, T>;
    static Object* Get(const void* holder)
    {
        return AsObject(const_cast<std::remove_const_t<T>*>(*static_cast<T* const*>(holder)));
    }
};

template <class T>
struct HeldObject<Ref<T>>
{
    static constexpr bool exist = true;
    static Object* Get(const void* holder)
    {
        T* living = static_cast<const Ref<T>*>(holder)->Get();
        return living ? AsObject(const_cast<std::remove_const_t<T>*>(living)) : nullptr;
    }
    static bool Set(void* holder, Object* object)
    {
        T* fitting = dynamic_cast<T*>(object);
        *static_cast<Ref<T>*>(holder) = fitting;
        return fitting || !object;
    }
};

template <class T>
concept HasOwnText = requires(const T& value, T& to) {
    { value.ToText() } -> std::convertible_to<std::string>;
    { T::FromText(std::string(), to) } -> std::same_as<bool>;
};

template <class T>
concept HasMembers = requires {
    { T::StaticClass() } -> std::same_as<const ClassInfo&>;
};

template <class T>
constexpr ValueKind KindOf()
{
    if constexpr (std::is_same_v<T, bool>)
        return ValueKind::Bool;
    else if constexpr (std::is_enum_v<T>)
        return ValueKind::Enumeration;
    else if constexpr (std::is_same_v<T, float>)
        return ValueKind::Float;
    else if constexpr (std::is_same_v<T, double>)
        return ValueKind::Double;
    else if constexpr (std::is_integral_v<T>)
        return std::is_signed_v<T> ? ValueKind::Int : ValueKind::UInt;
    else if constexpr (std::is_same_v<T, std::string>)
        return ValueKind::Text;
    else if constexpr (Elements<T>::exist)
        return Elements<T>::kind;
    else if constexpr (HeldObject<T>::exist)
        return ValueKind::Object;
    else if constexpr (HasMembers<T>)
        return ValueKind::Record;
    else
        return ValueKind::Other;
}

// Returns false for lists and records, which compare by identity, except for records with a text form.
template <class T>
constexpr bool ComparesByContent()
{
    if constexpr (Elements<T>::exist && std::is_copy_constructible_v<T>)
        return KindOf<T>() == ValueKind::Perhaps && std::equality_comparable<T>;
    else
        return std::is_scalar_v<T> || ((!HasMembers<T> || HasOwnText<T>) && std::equality_comparable<T>);
}

template <class T>
constexpr ValueType Describe()
{
    static_assert(alignof(T) <= alignof(std::max_align_t), "boxes have no place for it");
    ValueType type{&NameOf<T>, KindOf<T>(), sizeof(T), [](void* value) { static_cast<T*>(value)->~T(); }};
    if constexpr (std::is_default_constructible_v<T> && !std::is_abstract_v<T>)
        type.begin = [](void* place, void*) { new (place) T(); };
    if constexpr (std::is_copy_constructible_v<T>)
        type.copy = [](void* place, void* from) { new (place) T(*static_cast<const T*>(from)); };
    if constexpr (std::is_copy_assignable_v<T>)
        type.assign = [](void* to, const void* from) { *static_cast<T*>(to) = *static_cast<const T*>(from); };
    if constexpr (ComparesByContent<T>())
        type.equal = [](const void* a, const void* b) -> bool {
            return *static_cast<const T*>(a) == *static_cast<const T*>(b);
        };
    if constexpr (Elements<T>::exist) type.elements = &Elements<T>::access;
    if constexpr (HasMembers<T>) type.record = &T::StaticClass;
    if constexpr (HeldObject<T>::exist) type.object = &HeldObject<T>::Get;
    if constexpr (requires { &HeldObject<T>::Set; }) type.setObject = &HeldObject<T>::Set;
    if constexpr (HasOwnText<T>)
    {
        type.toText = [](const void* value) -> std::string { return static_cast<const T*>(value)->ToText(); };
        type.fromText = [](void* to, const std::string& text) { return T::FromText(text, *static_cast<T*>(to)); };
    }
    return type;
}

template <class T>
inline constexpr ValueType described = Describe<T>();
} // namespace valuetype

template <class T>
constexpr const ValueType& TypeOf()
{
    return valuetype::described<T>;
}
