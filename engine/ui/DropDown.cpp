#include "engine/ui/DropDown.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Rectangles.h"
#include <algorithm>

namespace engine
{
REFLECT(DropDownOption, void, Field(text), Field(picture))
REFLECT(DropDownItem, Button, Field(_label), Field(_picture), Field(_chosen))
REFLECT(DropDown, Control, Field(_options), Prop(Value, "value"), Field(changed), Field(_caption), Field(_captionImage),
        Field(_list))

static void Show(Label* label, Image* image, const DropDownOption& option)
{
    if (label) label->SetText(option.text);
    if (!image) return;
    image->SetSprite(option.picture);
    image->Host()->SetActive(option.picture != nullptr);
}

void DropDownItem::Show(const DropDownOption& option, bool isChosen) const
{
    engine::Show(_label.Get(), _picture.Get(), option);
    if (_chosen) _chosen->SetActive(isChosen);
}

void DropDown::AddOptions(const std::vector<DropDownOption>& options)
{
    _options.insert(_options.end(), options.begin(), options.end());
    RefreshShownValue();
}

void DropDown::ClearOptions()
{
    _options.clear();
    _value = 0;
    RefreshShownValue();
}

void DropDown::RefreshShownValue()
{
    const auto value = static_cast<std::size_t>(_value);
    Show(_caption.Get(), _captionImage.Get(), value < _options.size() ? _options[value] : DropDownOption());
}

void DropDown::SetValue(int value)
{
    const int before = _value;
    SetValueSilently(value);
    if (_value != before) changed.Fire(_value);
}

void DropDown::SetValueSilently(int value)
{
    _value = std::clamp(value, 0, std::max(0, static_cast<int>(_options.size()) - 1));
    RefreshShownValue();
}

Image* DropDown::ItemImage() const
{
    const auto items = _list ? _list->GetInChildren<DropDownItem>(Inactive::Include) : std::vector<DropDownItem*>();
    return items.empty() ? nullptr : items.front()->Picture();
}

// --- the list

void DropDown::OnPointerClick(PointerEvent&)
{
    if (Interactable() && !_opened) Open();
}

void DropDown::OnDisabled()
{
    Control::OnDisabled();
    Close();
}

void DropDown::Open()
{
    const auto* canvas = Host()->GetInParents<Canvas>();
    if (!canvas || !_list) return;
    auto cover = Make<SceneObject>("DropDown List");
    cover->SetAnchoring({.anchorMin = {0, 0}, .anchorMax = {1, 1}});
    cover->Add<TouchArea>();
    cover->Add<Button>()->clicked.Add<&DropDown::Close>(this);
    _opened = canvas->Outermost().Host()->AddChild(std::move(cover));

    SceneObject* list = Copy(*_list.Get(), _opened.Get(), Keep::WorldPlace);

    const auto items = list->GetInChildren<DropDownItem>(Inactive::Include);
    if (items.empty()) return;
    SceneObject* const pattern = items.front()->Host();
    for (std::size_t i = 0; i < _options.size(); i++)
    {
        SceneObject* item = Copy(*pattern, pattern->Parent());
        item->SetActive(true);
        item->Get<DropDownItem>()->Show(_options[i], static_cast<int>(i) == _value);
        item->Get<DropDownItem>()->clicked.Add({this, [this, i] { Choose(static_cast<int>(i)); }});
    }
    DestroyNow(pattern);
    list->SetActive(true);

    // Keeps the list on the screen.
    RebuildLayout(*list);
    const float missing = WorldCorners(*_opened.Get())[0].y - WorldCorners(*list)[0].y;
    if (missing > 0) list->SetPosition(list->Position() + Vec3{0, missing, 0});
}

void DropDown::Choose(int value)
{
    Close();
    SetValue(value);
}

void DropDown::Close()
{
    Destroy(std::exchange(_opened, {}).Get());
}
} // namespace engine
