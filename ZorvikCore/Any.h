#pragma once
// Holds a value of any type: arguments of screens, error data, models, property values.
//
//     Any model = hero;                                                // a std::shared_ptr<Hero>
//     if (auto* hero = model.Get<std::shared_ptr<Hero>>()) ...
//     if (auto* panel = model.AsA<HeroPanel>()) ...                    // an object, also by a base or an interface
//
// Numbers, texts, enumerations and pointers compare by content; records and lists by identity: copies of one Any
// are equal, two that were made from equal records are not.
#include "ZorvikCore/ValueType.h"

class Any
{
  public:
    Any() = default;
    Any(std::nullptr_t) {}
    Any(const char* text) : Any(std::string(text)) {}
    Any(std::string_view text) : Any(std::string(text)) {}

    template <class T>
        requires(!std::is_same_v<std::remove_cvref_t<T>, Any>)
    Any(T&& value) : _type(&TypeOf<std::decay_t<T>>())
    {
        _box = _type->Boxed(const_cast<void*>(static_cast<const void*>(&value)), [](void* place, void* from) {
            new (place) std::decay_t<T>(std::forward<T>(*static_cast<std::remove_reference_t<T>*>(from)));
        });
    }

    // For a value whose type is only known at run time.
    Any(const ValueType& type, std::shared_ptr<void> box) : _type(box ? &type : nullptr), _box(std::move(box)) {}

    explicit operator bool() const { return _type != nullptr; } // whether it holds a value, even `false`
    const ValueType* Type() const { return _type; }
    const void* Data() const { return _box.get(); }

    template <class T>
    bool Is() const
    {
        return _type == &TypeOf<T>();
    }

    // Returns the value if its type is exactly T, otherwise null.
    template <class T>
    const T* Get() const
    {
        return Is<T>() ? static_cast<const T*>(_box.get()) : nullptr;
    }

    template <class T>
    T GetOr(T otherwise) const
    {
        const T* value = Get<T>();
        return value ? *value : otherwise;
    }

    // Returns the object that the held pointer or Ref refers to; null if it is dead or not a T.
    template <class T>
    T* AsA() const
    {
        return _type && _type->object ? dynamic_cast<T*>(_type->object(_box.get())) : nullptr;
    }

    // Returns the value in a readable form, for people and logs; empty without a value.
    std::string ToText() const;

    friend bool operator==(const Any& a, const Any& b)
    {
        if (a._type != b._type) return false;
        if (a._box == b._box) return true;
        return a._type->equal && a._type->equal(a._box.get(), b._box.get());
    }

  private:
    const ValueType* _type = nullptr;
    std::shared_ptr<void> _box;
};
