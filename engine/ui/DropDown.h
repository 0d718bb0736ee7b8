#pragma once
// Lets the player choose one of several options. A press shows them in a list above everything else, until one is
// chosen or the player presses outside the list.
//
//     _sorting->ClearOptions();
//     _sorting->AddOptions({{"Level"}, {"Name"}});
//     _sorting->SetValue(1);
//     _sorting->changed.Add<&Barracks::OnSortSelected>(this);
//
// The list is a copy of an inactive object of the template, with one DropDownItem in it, which is copied for each
// option.
#include "engine/ui/Controls.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"

namespace engine
{
struct DropDownOption
{
    RECORD(DropDownOption)
    std::string text;
    Share<Sprite> picture;
};

class DropDownItem : public Button
{
    REFLECTED(DropDownItem)
  public:
    void Show(const DropDownOption& option, bool isChosen) const;
    Image* Picture() const { return _picture.Get(); }

  private:
    Ref<Label> _label;
    Ref<Image> _picture;      // hidden if the option has none
    Ref<SceneObject> _chosen; // only visible on the chosen option
};

class DropDown : public Control, public IPointerClick
{
    REFLECTED(DropDown)
  public:
    Signal<int> changed;

    const std::vector<DropDownOption>& Options() const { return _options; }
    void AddOptions(const std::vector<DropDownOption>& options);
    void ClearOptions();
    void RefreshShownValue();

    int Value() const { return _value; } // the position of the chosen option
    void SetValue(int value);
    void SetValueSilently(int value);

    Label* Caption() const { return _caption.Get(); }
    Image* ItemImage() const; // of the item that is copied for each option

    void OnCreated() override { RefreshShownValue(); }
    void OnDisabled() override;
    void OnPointerClick(PointerEvent& event) override;
    void Close();

  private:
    void Open();
    void Choose(int value);

    std::vector<DropDownOption> _options;
    int _value = 0;
    Ref<Label> _caption;
    Ref<Image> _captionImage;
    Ref<SceneObject> _list;

    Ref<SceneObject> _opened; // covers the canvas, with the list on it
};
} // namespace engine
