#pragma once
// A single-line text field. Pressing it, or Focus(), gives it the keyboard focus; pressing elsewhere takes it away, and
// so does the return key unless the field `keepsKeys`. The tab key moves it through the fields of a group.
//
// A press places the caret, and so do the arrow keys, home and end. It selects text if the pointer moves on or the shift
// key is held; a second press selects a word. With the control key, the caret moves by words, A selects the whole text,
// and C, X and V use the device's clipboard; but masked text never gets there.
//
//     { "type": "InputField", "label": "@./Text", "placeholder": "@./Hint", "caret": "@./Text/Caret",
//       "characterLimit": 24, "submitted": [ { "target": "@", "method": "OnInputSubmit" } ] }
#include "engine/ui/Controls.h"
#include "engine/ui/Label.h"

namespace engine
{
class InputField : public Control, public IFrameStep
{
    REFLECTED(InputField)
  public:
    Signal<const std::string&> changed;
    Signal<> selected;
    Signal<const std::string&> ended;     // the field has lost the focus
    Signal<const std::string&> submitted; // by the return key, before it ends

    const std::string& Text() const { return _text; }
    void SetText(const std::string& text);
    void SetTextSilently(const std::string& text);

    bool IsMasked() const { return _masked; } // for passwords
    void SetMasked(bool masked);
    int CharacterLimit() const { return _characterLimit; } // in 16-bit units; 0: no limit
    void SetCharacterLimit(int limit) { _characterLimit = limit; }

    void Focus();
    void FocusOnAll(); // selects the text, so that typing replaces it
    bool IsFocused() const { return _isFocused; }

    void OnCreated() override;
    void OnDisabled() override;
    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnSelect() override;
    void OnDeselect() override;
    void OnFrame() override;

  private:
    void HandKeysOn();
    void Type(std::string_view typed);
    void Press(char key);
    void Insert(std::string_view letters);
    std::pair<std::size_t, std::size_t> Selection() const;
    void Select(std::size_t from, std::size_t to);
    void SelectWord();
    void UseClipboard();
    void End();
    std::size_t PlaceBeside(bool isBack) const;
    std::size_t PlaceAt(Vec2 pointer) const;
    float CaretAt(std::size_t letter) const;
    void ShowText();
    void ShowCaret();

    std::string _text;
    std::size_t _caretPlace = 0, _selectedFrom = 0; // in the text; what lies between them is selected
    bool _masked = false;
    bool _keepsKeys = false; // keeps the focus after the return key, to type several messages in a row
    int _characterLimit = 0;
    Ref<Label> _label;             // its margins are the field's: they scroll a long text
    Ref<SceneObject> _placeholder; // visible while there is no text
    Ref<SceneObject> _caret;       // a child of the label

    TextAlignment _alignment = TextAlignment::Left; // the label's original alignment
    bool _isFocused = false;
    double _blinksFrom = 0;
    std::optional<Vec2> _pressed; // where the pointer went down, which selects as it moves on
    double _pressedAt = -1;
    std::uint64_t _focusedIn = 0; // the frame in which it got the focus
};
} // namespace engine
