#pragma once
// Bindings keep widgets like the properties of view models. They stand in templates, beside the widgets that they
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
// The property is that of the nearest view model upwards that has it, the binding's own object included, or of the
// "Source" that is named. A change reaches the widget inside the setter. An object with an EnableBinding is active in
// the template: objects that never woke follow nothing. Code binds with the views' operations (UIView.h), or adds a
// binding and calls BindTo.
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

// The nearest T upwards that has the property.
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

    // Shows the present value at once. Without a source, the nearest one that has the property is taken.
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
    Ref<INotifyPropertyChanged> _source;   // the one that the template or the code names
    Ref<INotifyPropertyChanged> _followed; // the source that the binding listens to
};

class TextBinding : public Binding
{
    REFLECTED(TextBinding)
  protected:
    void OnValueChanged(const Any& previous, const Any& now) override;
};

// An empty address and "default" show the default sprite, once something else was shown. Without any sprite the image
// is switched off, for the pointer too. "Loading" is seen while a picture is on its way.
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
    std::string _wanted; // the latest address: slower loads of earlier ones show nothing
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

// Makes the button run a command. The button is interactable as long as the command can be run.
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
