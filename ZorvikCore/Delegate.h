#pragma once
// A callback tied to the lifetime of its owner. Called when the owner is dead, it does nothing.
//
//     Delegate<void(int)> changed = Delegate<void(int)>::To<&Panel::OnChanged>(this);
//     Delegate<void(int)> logged{this, [this](int value) { ... }};
//     if (changed) changed(3);
//
// Two delegates to the same member of the same object are equal. A lambda with an owner lives as long as the delegate.
#include "ZorvikCore/Event.h"
#include <functional>

template <class F>
class Delegate;

template <class R, class... A>
class Delegate<R(A...)>
{
  public:
    Delegate() = default;
    Delegate(std::nullptr_t) {}

    // A function or lambda that needs no object.
    template <class F>
        requires(std::is_invocable_r_v<R, F, A...> && !std::is_same_v<std::remove_cvref_t<F>, Delegate>)
    Delegate(F function) : _closure(std::make_shared<std::function<R(A...)>>(std::move(function)))
    {
    }

    template <class F>
        requires std::is_invocable_r_v<R, F, A...>
    Delegate(Object* owner, F function) : Delegate(std::move(function))
    {
        _owner = owner;
        _owned = true;
    }

    template <auto M, class T>
    static Delegate To(T* object)
    {
        using C = typename MemberOf<decltype(M)>::Class;
        C* receiver = object;
        Delegate delegate;
        delegate._owner = AsObject(const_cast<std::remove_const_t<T>*>(object));
        delegate._owned = true;
        delegate._object = const_cast<void*>(static_cast<const void*>(receiver));
        delegate._call = [](void* to, A... a) -> R { return (static_cast<C*>(to)->*M)(static_cast<A>(a)...); };
        return delegate;
    }

    // False if a call would do nothing: the delegate is empty, or its owner is dead.
    explicit operator bool() const { return (_call || _closure) && (!_owned || _owner); }

    // Returns a default value when the owner is dead.
    R operator()(A... arguments) const
    {
        if (*this)
        {
            if (_call) return _call(_object, static_cast<A>(arguments)...);
            const auto closure = _closure; // the call may replace this delegate
            return (*closure)(static_cast<A>(arguments)...);
        }
        if constexpr (!std::is_void_v<R>)
        {
            if constexpr (std::is_default_constructible_v<R>)
                return R();
            else
                return NothingTask(static_cast<R*>(nullptr));
        }
    }

    friend bool operator==(const Delegate& a, const Delegate& b)
    {
        return a._object == b._object && a._call == b._call && a._closure == b._closure;
    }

  private:
    template <class T>
    static Task<T> NothingTask(Task<T>*)
    {
        if constexpr (std::is_void_v<T>)
            return DoneTask();
        else
            return DoneTask(T());
    }

    void* _object = nullptr;
    R (*_call)(void*, A...) = nullptr;
    std::shared_ptr<std::function<R(A...)>> _closure;
    Ref<Object> _owner;
    bool _owned = false;
};
