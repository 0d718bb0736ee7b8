#pragma once
// View models: components that hold what a screen shows, as properties that announce their changes.
//
//     class HeroViewModel : public ViewModel
//     {
//         REFLECTED(HeroViewModel)
//       public:
//         PROPERTY(data::Role, Role)
//         PROPERTY(int, Level, 1)                                          // initially 1
//         PROPERTY(std::shared_ptr<engine::Command>, RankUpCommand)
//     };
//
//     REFLECT(HeroViewModel, ViewModel, Prop(Role), Prop(Level), Prop(RankUpCommand))
//
// The templates' bindings (Bindings.h) find them by name. A setter stores first, then notifies; exceptions of a
// listener reach the caller of the setter. Records and lists without a comparison of their own count as changed
// whenever they are set.
#include "ZorvikCore/Delegate.h"
#include "engine/scene/SceneObject.h"

namespace engine
{
class Command;
}

struct PropertyChange
{
    std::string_view PropertyName;
    Any PreviousValue, NewValue; // both empty if only the name is given: read the property instead
};

// Announces changes of its properties. Implemented by components with a list of members.
class INotifyPropertyChanged
{
  public:
    using Handler = Delegate<void(const PropertyChange&)>;

    virtual ~INotifyPropertyChanged() = default;

    // Listeners are called in the order in which they were added; each is kept once. An exception stops the rest.
    void AddPropertyListener(const Handler& handler);
    void RemovePropertyListener(const Handler& handler);
    bool HasPropertyListeners() const { return _handlers && !_handlers->empty(); }

    void NotifyPropertyChanged(std::string_view name, const Any& previous = {}, const Any& now = {}) const;

  private:
    std::shared_ptr<const std::vector<Handler>> _handlers; // a running notification keeps the list that it started with
};

// Compares two values of a property: NaN equals NaN, and 0 equals -0.
template <class T>
bool IsSameValue(const T& a, const T& b)
{
    if constexpr (std::is_floating_point_v<T>)
        return a == b || (a != a && b != b);
    else if constexpr (valuetype::ComparesByContent<T>())
        return a == b;
    else
        return false;
}

enum class Notify
{
    OnChange,
    Always
};

class ViewModel : public engine::Component, public INotifyPropertyChanged
{
    REFLECTED(ViewModel)
  public:
    // The record that this view model presents, set by lists, screens or bindings. Override SetModel to take it:
    // if (auto* hero = model.Get<std::shared_ptr<Hero>>()) …
    virtual const Any& Model() const { return _model; }
    virtual void SetModel(const Any& model) { SetValue(_model, model, "Model"); }

    // Sets a field, and notifies the listeners if it has changed, or with Notify::Always. Returns whether it did so.
    template <class T>
    bool SetValue(T& field, std::type_identity_t<T> value, std::string_view name, Notify notify = Notify::OnChange)
    {
        if (notify == Notify::OnChange && IsSameValue(field, value)) return false;
        std::swap(field, value);
        if (HasPropertyListeners()) NotifyPropertyChanged(name, Any(std::move(value)), Any(field));
        return true;
    }

    // Keeps a property of this view model in sync with one of the nearest view model that has it, searching upwards.
    void BindOneWay(std::string sourceProperty, std::string targetProperty);

    // Search from this view model upwards; null if no view model has the member.
    ViewModel* FindViewModelWithProperty(std::string_view name);
    std::shared_ptr<engine::Command> FindCommandInParent(std::string_view name);

    // Returns the type's default if there is no such property, or its value doesn't fit.
    template <class T>
    T GetValueOfProperty(std::string_view name)
    {
        return ValueAs<T>(ReadMember(Reflect(), name)).value_or(T{});
    }

  private:
    Any _model;
};

// Declares a property of a view model: X() and SetX(value). The optional last argument is its initial value.
#define PROPERTY(T, Name, ...)                                                                                         \
  public:                                                                                                              \
    const T& Name() const                                                                                              \
    {                                                                                                                  \
        return _##Name;                                                                                                \
    }                                                                                                                  \
    bool Set##Name(T value)                                                                                            \
    {                                                                                                                  \
        return ViewModel::SetValue(_##Name, std::move(value), #Name); /* a property may be called Value */             \
    }                                                                                                                  \
                                                                                                                       \
  private:                                                                                                             \
    T _##Name{__VA_ARGS__};                                                                                            \
                                                                                                                       \
  public:
