#pragma once
// Bindings keep widgets in sync with the properties of view models. In templates, they are beside the widgets that they
// change:
//
//     { "type": "TextBinding", "Property": "HeroName" }                    the text beside it: ZorvikText
//     { "type": "ImageBinding", "Property": "Portrait" }                   Image; an address or a sprite
//     { "type": "ColorBinding", "Property": "RarityColor" }                Image; a colour or its text
//     { "type": "EnableBinding", "Property": "IsNew" }                     shows its own object, "Opposite" hides it
//     { "type": "SliderValueBinding", "Property": "Volume" }               Slider
//     { "type": "CommandBinding", "Property": "RankUpCommand" }            ZorvikButton
//     { "type": "OneWayBinding", "Property": "Hero", "Target": "@Card", "TargetProperty": "Model" }
//
// A binding follows the nearest view model that has the property, searching upwards from its own object, unless it
// names a "Source". A change reaches the widget before the setter returns. An object with an EnableBinding must be
// active in the template: the bindings of objects that never woke don't run. Code binds with the methods of views
// (UIView.h), or adds a binding and calls BindTo.
#include "engine/draw/Sprite.h"
#include "toolkit/ui/ViewModel.h"

namespace engine
{
class Image;
class Slider;
} // namespace engine

class ZorvikButton;

template <class T>
bool HasMember(T& component, std::string_view name)
{
    Reflected reflected = component.Reflect();
    return FindMember(*reflected.type, name, reflected.object) != nullptr;
}

// Returns the nearest T that has the property, searching upwards from the object `from`.
template <class T>
T* FindPropertyOwner(engine::SceneObject* from, std::string_view name)
{
    for (engine::SceneObject* at = from; at; at = at->Parent())
        for (const auto& component : at->Components())
            if (T* owner = dynamic_cast<T*>(component.get()); owner && HasMember(*component, name)) return owner;
    return nullptr;
}

class Binding : public engine::Component, public engine::IParentChanged
{
    REFLECTED(Binding)
  public:
    const std::string& Property() const { return _property; }
    engine::Component* Source() const;

    // Binds to a property of the source, or if that is null, of the nearest one that has it. Shows the value at once.
    void BindTo(engine::Component* source, std::string property);

    Any Value() const;
    void ForceSync();

    void OnCreated() override;
    void OnEnabled() override;
    void OnParentChanged() override;

  protected:
    // `previous` is empty when the binding begins or is synchronized. `now` is empty if there is no such property.
    virtual void OnValueChanged(const Any& previous, const Any& now) = 0;

  private:
    void Follow();
    void ReportMissing(const engine::Component& context) const;
    void OnPropertyChanged(const PropertyChange& change);

    std::string _property;
    Ref<INotifyPropertyChanged> _source;   // the one named by the template or by code
    Ref<INotifyPropertyChanged> _followed; // the source that the binding listens to
};

class TextBinding : public Binding
{
    REFLECTED(TextBinding)
  protected:
    void OnValueChanged(const Any& previous, const Any& now) override;
};

// An empty address or "default" shows the default sprite, but only after something else was shown. Without a sprite the
// image is disabled; the button beside it still takes touches. "Loading" is active while a sprite loads.
class ImageBinding : public Binding
{
    REFLECTED(ImageBinding)
  protected:
    void OnValueChanged(const Any& previous, const Any& now) override;

  private:
    Task<> Load(std::string address);
    void Show(engine::Share<engine::Sprite> sprite);
    void HidePicture();
    void KeepWithinReach(const engine::Image& image);

    std::string _defaultSprite;
    Ref<engine::SceneObject> _loading;
    bool _hasShown = false;
    std::string _wanted; // the latest address: slower loads of earlier ones are ignored
};

class ColorBinding : public Binding
{
    REFLECTED(ColorBinding)
  protected:
    void OnValueChanged(const Any& previous, const Any& now) override;
};

class EnableBinding : public Binding
{
    REFLECTED(EnableBinding)
  public:
    void OnCreated() override;
    void OnEnabled() override {} // the binding itself switches its object on and off

  protected:
    void OnValueChanged(const Any& previous, const Any& now) override;

  private:
    bool _opposite = false;
};

class SliderValueBinding : public Binding
{
    REFLECTED(SliderValueBinding)
  protected:
    void OnValueChanged(const Any& previous, const Any& now) override;
};

// Makes the button run a command. The button is interactable while the command can be run.
class CommandBinding : public Binding
{
    REFLECTED(CommandBinding)
  public:
    void OnCreated() override;

  protected:
    void OnValueChanged(const Any& previous, const Any& now) override;

  private:
    Task<> Run();
    void OnCanExecuteChanged();

    bool _setInteractableOnCanExecute = true;
    std::shared_ptr<engine::Command> _command;
};

// Writes the value to a property of another object.
class OneWayBinding : public Binding
{
    REFLECTED(OneWayBinding)
  public:
    void SetTarget(engine::Component* target, std::string property);

  protected:
    void OnValueChanged(const Any& previous, const Any& now) override;

  private:
    Ref<engine::Component> _target;
    std::string _targetProperty;
};
