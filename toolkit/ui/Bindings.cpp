#include "toolkit/ui/Bindings.h"
#include "ZorvikCore/Logger.h"
#include "engine/ui/Command.h"
#include "engine/ui/Controls.h"
#include "toolkit/ui/Resources.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"

using namespace engine;

REFLECT(Binding, Component, Field(_property, "Property"), Field(_source, "Source"))
REFLECT(TextBinding, Binding)
REFLECT(ImageBinding, Binding, Field(_defaultSprite, "DefaultSprite"), Field(_loading, "Loading"))
REFLECT(ColorBinding, Binding)
REFLECT(EnableBinding, Binding, Field(_opposite, "Opposite"))
REFLECT(SliderValueBinding, Binding)
REFLECT(CommandBinding, Binding, Field(_setInteractableOnCanExecute, "SetInteractableOnCanExecute"))
REFLECT(OneWayBinding, Binding, Field(_target, "Target"), Field(_targetProperty, "TargetProperty"))

// --- common to all bindings

Component* Binding::Source() const
{
    return dynamic_cast<Component*>(_followed.Get());
}

void Binding::BindTo(Component* source, std::string property)
{
    _property = std::move(property);
    _source = dynamic_cast<INotifyPropertyChanged*>(source);
    Follow();
    ForceSync();
}

void Binding::OnCreated()
{
    Follow();
}

void Binding::OnEnabled()
{
    Follow(); // the object may have been moved
    ForceSync();
}

void Binding::OnParentChanged()
{
    if (_followed) return;
    Follow();
    ForceSync();
}

void Binding::Follow()
{
    if (_property.empty()) return;
    INotifyPropertyChanged* source = _source.Get();
    if (auto* given = dynamic_cast<Component*>(source))
    {
        void* object = given->Reflect().object;
        if (!FindMember(*given->Reflect().type, _property, object)) ReportMissing(*given);
    }
    if (!source) source = FindPropertyOwner<INotifyPropertyChanged>(Host(), _property);
    if (!source && _followed) return; // keeps its source: the object has only been moved away, as by a tutorial
    if (!source)
        if (const auto* context = Host()->GetInParents<ViewModel>()) ReportMissing(*context);
    if (source == _followed.Get()) return;
    const auto handler = INotifyPropertyChanged::Handler::To<&Binding::OnPropertyChanged>(this);
    if (_followed) _followed->RemovePropertyListener(handler);
    if (source) source->AddPropertyListener(handler);
    _followed = source;
}

void Binding::ReportMissing(const Component& context) const
{
    Logger::Warning("There was no property found for " + const_cast<Component&>(context).Reflect().type->name.full +
                        " by the name of " + _property + ".",
                    Owner::Tag7, {{"object", Host()->Name()}}, ReportingMethod::LocalOnly);
}

Any Binding::Value() const
{
    Component* source = Source();
    return source ? ReadMember(source->Reflect(), _property) : Any();
}

void Binding::ForceSync()
{
    if (_followed) OnValueChanged({}, Value());
}

void Binding::OnPropertyChanged(const PropertyChange& change)
{
    // An earlier listener may have changed the property again, so read it.
    if (change.PropertyName == _property) OnValueChanged(change.PreviousValue, Value());
}

// Returns the widget that a binding changes. If it is missing, the template is wrong, so that is logged.
template <class T>
static T* FindWidget(const Component& binding)
{
    if (T* widget = binding.Host()->Get<T>()) return widget;
    Logger::Warning("A binding has no " + std::string(NameOf<T>().brief) + " beside it", Owner::Tag7,
                    {{"object", binding.Host()->Name()}}, ReportingMethod::LocalOnly);
    return nullptr;
}

// --- texts, images, colours

void TextBinding::OnValueChanged(const Any& previous, const Any& now)
{
    if (previous == now) return;
    if (auto* text = FindWidget<ZorvikText>(*this)) text->SetText(now.ToText());
}

void ImageBinding::OnValueChanged(const Any&, const Any& now)
{
    _wanted.clear();
    if (_loading) _loading->SetActive(false);
    if (const auto* sprite = now.Get<Share<Sprite>>(); sprite && *sprite)
    {
        Show(*sprite);
        return;
    }
    const auto address = ValueAs<std::string>(now).value_or("");
    const bool isDefault = address.empty() || address == "default";
    if (!isDefault)
        _wanted = address;
    else if (_hasShown)
        _wanted = _defaultSprite;
    else
    {
        HidePicture();
        return;
    }
    if (_wanted.empty())
        Show(nullptr);
    else
    {
        if (!_hasShown) HidePicture();
        Load(_wanted).Forget();
    }
}

void ImageBinding::HidePicture()
{
    auto* image = Host()->Get<Image>();
    if (!image) return;
    HideUntilLoaded(*image);
    KeepWithinReach(*image);
}

// Keeps a button pressable while its own image is missing or loading.
void ImageBinding::KeepWithinReach(const Image& image)
{
    if (image.ReceivesPointer() && Host()->Get<Button>()) Host()->GetOrAdd<TouchArea>();
}

Task<> ImageBinding::Load(std::string address)
{
    try
    {
        const auto loading = LoadForWidget<Sprite>(Host(), address, "main_ui");
        if (_loading) _loading->SetActive(loading.IsRunning());
        auto sprite = co_await loading;
        if (!sprite && !_defaultSprite.empty())
            sprite = co_await LoadForWidget<Sprite>(Host(), _defaultSprite, "main_ui");
        if (address != _wanted) co_return;
        Show(sprite);
        if (_loading) _loading->SetActive(false);
    }
    catch (const std::exception&)
    {
        Logger::Exception(std::current_exception(), "Exception happened while trying to set a data-bound image",
                          Owner::Tag7, {{"address", address}}, ReportingMethod::LocalOnly);
    }
}

void ImageBinding::Show(Share<Sprite> sprite)
{
    auto* image = FindWidget<Image>(*this);
    if (!image || (!sprite && !_hasShown)) return;
    if (!sprite) KeepWithinReach(*image);
    image->SetEnabled(sprite != nullptr); // without a sprite it would be a white box
    image->SetSprite(std::move(sprite));
    _hasShown = true;
}

void ColorBinding::OnValueChanged(const Any&, const Any& now)
{
    if (!now) return;
    if (auto* image = FindWidget<Image>(*this)) image->SetColor(ValueAs<Color>(now).value_or(Color{0, 0, 0, 0}));
}

// --- active objects, sliders

void EnableBinding::OnCreated()
{
    Binding::OnCreated();
    ForceSync();
}

void EnableBinding::OnValueChanged(const Any&, const Any& now)
{
    Host()->SetActive(now.GetOr(false) != _opposite);
}

void SliderValueBinding::OnValueChanged(const Any&, const Any& now)
{
    if (auto* slider = FindWidget<Slider>(*this)) slider->SetValue(ValueAs<float>(now).value_or(0));
}

// --- commands

void CommandBinding::OnCreated()
{
    if (auto* button = FindWidget<ZorvikButton>(*this)) button->SetAction<&CommandBinding::Run>(this);
    Binding::OnCreated();
}

void CommandBinding::OnValueChanged(const Any&, const Any& now)
{
    if (_command) _command->canExecuteChanged.Remove<&CommandBinding::OnCanExecuteChanged>(this);
    _command = now.GetOr(std::shared_ptr<Command>());
    if (_command) _command->canExecuteChanged.Add<&CommandBinding::OnCanExecuteChanged>(this);
    OnCanExecuteChanged();
}

void CommandBinding::OnCanExecuteChanged()
{
    if (!_command || !_setInteractableOnCanExecute) return;
    if (auto* button = Host()->Get<ZorvikButton>()) button->SetInteractable(_command->CanExecute());
}

Task<> CommandBinding::Run()
{
    if (const auto command = _command) co_await command->ExecuteAsync();
}

// --- other objects

void OneWayBinding::SetTarget(Component* target, std::string property)
{
    _target = target;
    _targetProperty = std::move(property);
}

void OneWayBinding::OnValueChanged(const Any&, const Any& now)
{
    Component* target = _target.Get();
    if (!target || WriteMember(target->Reflect(), _targetProperty, now) || !now) return;
    Logger::Warning("A bound property doesn't take the value", Owner::Tag7,
                    {{"object", Host()->Name()}, {"property", _targetProperty}, {"value", now.ToText()}},
                    ReportingMethod::LocalOnly);
}
