#pragma once
// A single-line text field. Pressing it, or Focus(), gives it the keyboard focus; pressing elsewhere takes it away, and
// so does the return key unless the field `keepsKeys`. The tab key moves it through the fields of a group. With the
// control key, A selects the whole text, and C, X and V use the device's clipboard; but masked text never gets there.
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
    void OnSelect() override;
    void OnDeselect() override;
    void OnFrame() override;

  private:
    void HandKeysOn();
    void Type(std::string_view typed);
    void Select(bool all);
    void UseClipboard();
    void End();
    void ShowText();
    void ShowCaret();

    std::string _text;
    bool _masked = false;
    bool _keepsKeys = false; // keeps the focus after the return key, to type several messages in a row
    int _characterLimit = 0;
    Ref<Label> _label;
    Ref<SceneObject> _placeholder; // visible while there is no text
    Ref<SceneObject> _caret;       // a child of the label

    TextAlignment _alignment = TextAlignment::Left; // the label's original alignment
    bool _isFocused = false, _isSelected = false;
    double _focusedAt = 0;
    std::uint64_t _focusedIn = 0; // the frame in which it got the focus
};
} // namespace engine
