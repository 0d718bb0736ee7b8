#pragma once
// Reflection: one list of members for each class, in its .cpp. Templates, bindings, settings, JSON and logs read it.
//
//     class HeroPanel : public UiView             struct Offer                    // a plain record
//     {                                           {
//         REFLECTED(HeroPanel)                        RECORD(Offer)
//         ...                                         std::string Title;
//     };                                          };
//
//     REFLECT(HeroPanel, UiView, Field(_title), Prop(Level), Read(Power))
//     REFLECT(Offer, void, Field(Title))
//     REFLECT_ENUM(Side, Left, Right)
//
// `Field` is a data member, known without its leading underscore; `Prop` a pair `X()` and `SetX(value)`; `Read` a
// getter alone; `Method` a function with one parameter or none, that template files may name as a handler.
// All but `Method` can have another name: `Field(_x, "name")`. The base is `void` if it has no list itself.
#include "ZorvikCore/Any.h"
#include "ZorvikCore/Flow.h"
#include <iterator>
#include <span>

struct MemberInfo
{
    std::string_view name;
    const ValueType* type = nullptr;
    std::ptrdiff_t offset = 0; // for fields only: other members have functions
    Any (*get)(const void*) = nullptr;
    void (*set)(void*, const void*) = nullptr;

    bool IsField() const { return !get; }
    bool CanWrite() const { return !get || set; }
};

struct ClassInfo
{
    const TypeName& name;
    const ClassInfo* base;
    std::ptrdiff_t toBase; // where the base lies inside the object
    std::span<const MemberInfo> members;
    void* (*create)(); // creates an object, as a pointer to this class; null if it is abstract or needs arguments
    Object* (*asObject)(void*);
};

// An object and its actual class, even if the caller only knows one of its bases.
struct Reflected
{
    const ClassInfo* type = nullptr;
    void* object = nullptr;
};

// Finds a class by full or brief name, case-sensitive. If several share a brief name, only their full names work.
const ClassInfo* FindClass(std::string_view name);
bool IsSharedByClasses(std::string_view briefName);
bool IsA(const ClassInfo& type, const ClassInfo& base);

// Looks among the class's own members, then its bases'. Makes `object` point to the base that has the member.
const MemberInfo* FindMember(const ClassInfo& type, std::string_view name, void*& object);

// Returns the member's current value; empty if there is no such member.
Any ReadMember(Reflected from, std::string_view name);

// Converts numbers to each other, texts to enumerations and to types with a text form, objects to references to their
// class. Returns false if there is no such member, it is read-only, or the value doesn't fit.
bool WriteMember(Reflected to, std::string_view name, const Any& value);
bool Assign(const ValueType& type, void* to, const Any& value);

// Returns the value as a T, converted as above; empty if it doesn't fit.
template <class T>
std::optional<T> ValueAs(const Any& value)
{
    if constexpr (std::is_same_v<T, Any>)
        return value;
    else if constexpr (std::is_pointer_v<T>)
    {
        T object = value.AsA<std::remove_pointer_t<T>>();
        return object ? std::optional(object) : std::nullopt;
    }
    else
    {
        T converted{};
        return Assign(TypeOf<T>(), &converted, value) ? std::optional(std::move(converted)) : std::nullopt;
    }
}

namespace reflection
{
template <class M>
struct ParameterOf;

template <class C, class R, class A>
struct ParameterOf<R (C::*)(A)>
{
    using Type = std::remove_cvref_t<A>;
};

template <class C, class R, class A>
struct ParameterOf<R (C::*)(A) const> : ParameterOf<R (C::*)(A)>
{
};
} // namespace reflection

// Converts `argument` to the type of M's parameter, and passes it to `goOn`. If the method M has no parameter, calls
// `goOn` without one. Returns false if the argument doesn't fit.
template <auto M, class T, class F>
bool WithArgument(const Any& argument, F&& goOn)
{
    if constexpr (std::is_invocable_v<decltype(M), T&>)
        goOn();
    else
    {
        auto value = ValueAs<typename reflection::ParameterOf<decltype(M)>::Type>(argument);
        if (!value) return false;
        goOn(std::move(*value));
    }
    return true;
}

// The value of a `Method` member. It can be called as long as its object exists.
struct BoundMethod
{
    void* object = nullptr;
    bool (*call)(void* object, const Any& argument) = nullptr; // false if the argument doesn't fit
    Task<> (*start)(void* object) = nullptr;                   // ends when the method has; null if it has a parameter
};

struct EnumInfo
{
    const ValueType& type;
    std::vector<std::pair<std::string_view, std::int64_t>> values;
};

const EnumInfo* FindEnum(const ValueType& type);
std::int64_t EnumNumber(const ValueType& type, const void* value);
std::string EnumText(const ValueType& type, std::int64_t number); // the number itself if it has no name
std::optional<std::int64_t> EnumFromText(const ValueType& type, std::string_view text, bool ignoreCase);

// Returns the name of an enumeration's value: "Healer".
template <class E>
    requires std::is_enum_v<E>
std::string ToText(E value)
{
    return EnumText(TypeOf<E>(), static_cast<std::int64_t>(value));
}

enum class Case
{
    Exact,
    Ignored
};

// Reads a name, several names joined by commas, or a number.
template <class E>
std::optional<E> FromText(std::string_view text, Case letters = Case::Exact)
{
    const auto number = EnumFromText(TypeOf<E>(), text, letters == Case::Ignored);
    return number ? std::optional(static_cast<E>(*number)) : std::nullopt;
}

namespace reflection
{
struct ClassEntry
{
    explicit ClassEntry(const ClassInfo& info);
};

struct EnumEntry
{
    explicit EnumEntry(EnumInfo info);
};

template <class C, class T>
MemberInfo Member(std::string_view name, T C::* member, std::string_view otherName = {})
    requires(!std::is_function_v<T>)
{
    if (name.starts_with('_')) name.remove_prefix(1);
    return {otherName.empty() ? name : otherName, &TypeOf<T>(), __builtin_bit_cast(std::ptrdiff_t, member)};
}

template <auto Get, class C, class R>
MemberInfo Getter(std::string_view name, R (C::*)() const, std::string_view otherName = {})
{
    using T = std::remove_cvref_t<R>;
    return {otherName.empty() ? name : otherName, &TypeOf<T>(), 0,
            [](const void* object) { return Any((static_cast<const C*>(object)->*Get)()); }};
}

// The setter's argument may differ in type from the getter's result: a value, a reference, a text view.
template <auto Get, auto Set, class C, class R>
MemberInfo Property(std::string_view name, R (C::*getter)() const, std::string_view otherName = {})
{
    using T = std::remove_cvref_t<R>;
    MemberInfo member = Getter<Get>(name, getter, otherName);
    member.set = [](void* object, const void* value) {
        (static_cast<C*>(object)->*Set)(*static_cast<const T*>(value));
    };
    return member;
}

template <auto M, class C>
MemberInfo Method(std::string_view name)
{
    static constexpr auto call = [](void* object, const Any& argument) {
        C& self = *static_cast<C*>(object);
        return WithArgument<M, C>(argument, [&](auto&&... value) { static_cast<void>((self.*M)(value...)); });
    };
    return {name, &TypeOf<BoundMethod>(), 0, [](const void* object) {
                BoundMethod method{const_cast<void*>(object), call};
                if constexpr (std::is_invocable_v<decltype(M), C&>)
                    method.start = [](void* self) -> Task<> {
                        if constexpr (std::is_same_v<std::invoke_result_t<decltype(M), C&>, Task<>>)
                            return (static_cast<C*>(self)->*M)();
                        static_cast<void>((static_cast<C*>(self)->*M)());
                        return DoneTask();
                    };
                return Any(method);
            }};
}

template <class C, class B>
ClassInfo Class(std::span<const MemberInfo> members)
{
    ClassInfo info{NameOf<C>(), nullptr, 0, members, nullptr, nullptr};
    if constexpr (!std::is_void_v<B>)
    {
        info.base = &B::StaticClass();
        auto* const somewhere = reinterpret_cast<C*>(0x10000);
        info.toBase = reinterpret_cast<char*>(static_cast<B*>(somewhere)) - reinterpret_cast<char*>(somewhere);
    }
    if constexpr (std::is_default_constructible_v<C> && !std::is_abstract_v<C>)
        info.create = []() -> void* { return new C(); };
    if constexpr (std::is_base_of_v<Object, C>)
        info.asObject = [](void* object) -> Object* { return static_cast<C*>(object); };
    return info;
}
} // namespace reflection

// clang-format off
#define REFLECTED(C)                                                                                                   \
  public:                                                                                                              \
    static const ClassInfo& StaticClass();                                                                             \
    _Pragma("clang diagnostic push")                                                                                   \
    _Pragma("clang diagnostic ignored \"-Winconsistent-missing-override\"") /* the first class overrides nothing */    \
    virtual Reflected Reflect() { return {&StaticClass(), this}; }                                                     \
    _Pragma("clang diagnostic pop")                                                                                    \
  private:                                                                                                             \
    struct Members;
// clang-format on

#define RECORD(C)                                                                                                      \
    static const ClassInfo& StaticClass();                                                                             \
    struct Members;

#define REFLECT(C, B, ...)                                                                                             \
    struct C::Members                                                                                                  \
    {                                                                                                                  \
        using Self = C;                                                                                                \
        static std::span<const MemberInfo> List()                                                                      \
        {                                                                                                              \
            static const MemberInfo list[] = {REFLECT_EACH(REFLECT_MEMBER, __VA_ARGS__) MemberInfo{}};                 \
            return {list, std::size(list) - 1};                                                                        \
        }                                                                                                              \
    };                                                                                                                 \
    const ClassInfo& C::StaticClass()                                                                                  \
    {                                                                                                                  \
        static const ClassInfo info = ::reflection::Class<C, B>(Members::List());                                      \
        return info;                                                                                                   \
    }                                                                                                                  \
    static const ::reflection::ClassEntry ClassEntry_##C(C::StaticClass());

#define REFLECT_ENUM(E, ...)                                                                                           \
    static const ::reflection::EnumEntry EnumEntry_##E([] {                                                            \
        using Self = E;                                                                                                \
        return EnumInfo{TypeOf<E>(), {REFLECT_EACH(REFLECT_VALUE, __VA_ARGS__)}};                                      \
    }());

// For an enumeration of a schema, whose names come with the generated code.
#define REFLECT_SCHEMA_ENUM(E)                                                                                         \
    static const ::reflection::EnumEntry EnumEntry_##E([] {                                                            \
        EnumInfo info{TypeOf<E>(), {}};                                                                                \
        for (const E value : EnumValues##E())                                                                          \
            info.values.emplace_back(EnumName##E(value), static_cast<std::int64_t>(value));                            \
        return info;                                                                                                   \
    }());

#define REFLECT_MEMBER(m) REFLECT_##m
#define REFLECT_Field(m, ...) ::reflection::Member(#m, &Self::m __VA_OPT__(, ) __VA_ARGS__),
#define REFLECT_Prop(m, ...) ::reflection::Property<&Self::m, &Self::Set##m>(#m, &Self::m __VA_OPT__(, ) __VA_ARGS__),
#define REFLECT_Read(m, ...) ::reflection::Getter<&Self::m>(#m, &Self::m __VA_OPT__(, ) __VA_ARGS__),
#define REFLECT_Method(m) ::reflection::Method<&Self::m, Self>(#m),
#define REFLECT_VALUE(v) {#v, static_cast<std::int64_t>(Self::v)},

// Applies a macro to each argument, up to a hundred of them.
#define REFLECT_PARENS ()
#define REFLECT_EACH(m, ...) __VA_OPT__(REFLECT_E4(REFLECT_AGAIN(m, __VA_ARGS__)))
#define REFLECT_AGAIN(m, a, ...) m(a) __VA_OPT__(REFLECT_NEXT REFLECT_PARENS(m, __VA_ARGS__))
#define REFLECT_NEXT() REFLECT_AGAIN
#define REFLECT_E4(...) REFLECT_E3(REFLECT_E3(REFLECT_E3(REFLECT_E3(__VA_ARGS__))))
#define REFLECT_E3(...) REFLECT_E2(REFLECT_E2(REFLECT_E2(REFLECT_E2(__VA_ARGS__))))
#define REFLECT_E2(...) REFLECT_E1(REFLECT_E1(REFLECT_E1(REFLECT_E1(__VA_ARGS__))))
#define REFLECT_E1(...) __VA_ARGS__
