#include "engine/ui/InputField.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/Utf8.h"
#include "engine/device/Device.h"
#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include <algorithm>
#include <cmath>

namespace engine
{
REFLECT(InputField, Control, Prop(Text, "text"), Field(_masked), Field(_characterLimit), Field(_keepsKeys),
        Field(changed), Field(selected), Field(ended), Field(submitted), Field(_label), Field(_placeholder),
        Field(_caret), Method(Focus))

void InputField::OnCreated()
{
    if (_label) _alignment = _label->Alignment();
    ShowText();
}

void InputField::SetText(const std::string& text)
{
    const std::string before = _text;
    SetTextSilently(text);
    if (_text != before) changed.Fire(std::string(_text));
}

void InputField::SetTextSilently(const std::string& text)
{
    Select(false);
    const auto limit = static_cast<std::size_t>(_characterLimit);
    _text = limit ? std::string(Utf16Prefix(text, limit)) : text;
    ShowText();
}

void InputField::SetMasked(bool masked)
{
    _masked = masked;
    ShowText();
}

void InputField::Focus()
{
    if (!Interactable()) return;
    auto& pointers = Engine::Current()->Part<Pointers>();
    pointers.Select(Host());
    if (pointers.Selected() == Host()) OnSelect(); // even if it was already selected, but without the focus
}

void InputField::FocusOnAll()
{
    Focus();
    Select(_isFocused);
}

void InputField::OnPointerDown(PointerEvent& event)
{
    Control::OnPointerDown(event);
    Select(false);
    Focus();
}

void InputField::OnSelect()
{
    Control::OnSelect();
    if (!Interactable() || std::exchange(_isFocused, true)) return;
    _focusedAt = MainLoop::GameTime();
    _focusedIn = MainLoop::FrameCount();
    selected.Fire();
    ShowText();
}

void InputField::OnDeselect()
{
    Control::OnDeselect();
    End();
}

void InputField::OnDisabled()
{
    Control::OnDisabled();
    End();
}

void InputField::End()
{
    if (!std::exchange(_isFocused, false)) return;
    Select(false);
    ShowText();
    ended.Fire(std::string(_text));
}

void InputField::OnFrame()
{
    if (!_isFocused || _focusedIn == MainLoop::FrameCount()) return; // this frame's keys were typed into another field
    const std::string typed = Engine::Current()->Part<Input>().Typed();
    const auto line = typed.find('\n');
    if (Engine::Current()->Part<Input>().IsKeyHeld(Key::Control)) UseClipboard();
    if (!typed.empty()) Type(std::string_view(typed).substr(0, line));
    ShowCaret();
    if (Engine::Current()->Part<Input>().IsKeyDown(Key::Tab)) HandKeysOn();
    if (line == typed.npos) return;
    submitted.Fire(std::string(_text));
    // The listener may have moved the focus to another field.
    if (_isFocused && !_keepsKeys) Engine::Current()->Part<Pointers>().Select(nullptr);
}

// Moves the focus to the next field of the group, or to the previous one while Shift is held.
void InputField::HandKeysOn()
{
    for (const SceneObject* group = Host()->Parent(); group && !group->Get<Canvas>(); group = group->Parent())
    {
        const auto fields = group->GetInChildren<InputField>();
        if (fields.size() < 2) continue;
        const auto own = static_cast<std::size_t>(std::ranges::find(fields, this) - fields.begin());
        const bool isBackwards = Engine::Current()->Part<Input>().IsKeyHeld(Key::Shift);
        fields[(own + (isBackwards ? fields.size() - 1 : 1)) % fields.size()]->Focus();
        return;
    }
}

// Selects the whole text, or deselects it. Typing replaces the selected text.
void InputField::Select(bool all)
{
    const bool isSelected = all && !_text.empty();
    if (std::exchange(_isSelected, isSelected) == isSelected || !_label) return;
    _label->SetStyles(
        static_cast<FontStyles>(static_cast<int>(_label->Styles()) ^ static_cast<int>(FontStyles::Highlight)));
}

void InputField::UseClipboard()
{
    const auto& input = Engine::Current()->Part<Input>();
    auto& device = Engine::Current()->Part<Device>();
    const auto isPressed = [&input](char letter) { return input.IsKeyDown(Key(letter)); };
    if (isPressed('a')) Select(true);
    const bool cuts = isPressed('x');
    if ((cuts || isPressed('c')) && _isSelected && !_masked)
    {
        device.SetClipboard(_text);
        if (cuts) Type("\b");
    }
    if (!isPressed('v')) return;
    std::string pasted = device.Clipboard();
    std::erase_if(pasted, [](unsigned char letter) { return letter < ' '; }); // including line ends
    Type(pasted);
}

void InputField::Type(std::string_view typed)
{
    const auto counts = [](char letter) { return static_cast<unsigned char>(letter) >= ' ' || letter == '\b'; };
    if (std::ranges::none_of(typed, counts)) return;
    std::string text = _isSelected ? "" : _text;
    for (const char letter : typed)
    {
        if (static_cast<unsigned char>(letter) >= ' ') text += letter;
        if (letter != '\b') continue;
        while (!text.empty() && (text.back() & 0xC0) == 0x80) text.pop_back(); // the rest of a multi-byte code point
        if (!text.empty()) text.pop_back();
    }
    SetText(text);
}

void InputField::ShowText()
{
    if (_placeholder) _placeholder->SetActive(_text.empty());
    Label* label = _label.Get();
    if (!label) return;
    std::string shown = _text;
    if (_masked)
    {
        shown.clear();
        for (std::string_view rest = _text; !rest.empty(); TakeCodePoint(rest)) shown += '*';
    }
    label->SetPlain(true);
    label->SetText(shown);

    // If a long text doesn't fit, its end stays in view while the player types.
    const bool isTooLong = label->PreferredSize().x > label->Host()->LocalRect().width;
    const bool endsLeft = isTooLong && label->Layout().Lines().back().isRightToLeft;
    const int row = static_cast<int>(_alignment) & ~15;
    const int end = static_cast<int>(endsLeft ? TextAlignment::Left : TextAlignment::Right) & 15;
    label->SetAlignment(_isFocused && isTooLong ? static_cast<TextAlignment>(row | end) : _alignment);
    ShowCaret();
}

// Shows the caret, which blinks after the last letter.
void InputField::ShowCaret()
{
    SceneObject* caret = _caret.Get();
    if (!caret || !_label) return;
    caret->SetActive(_isFocused && std::fmod(MainLoop::GameTime() - _focusedAt, 1.0) < 0.5);
    if (!caret->ActiveSelf()) return;
    const TextLine& line = _label->Layout().Lines().back();
    const Rect room = _label->Host()->LocalRect(); // blanks at the end may lie outside
    const float x = std::max(room.x, std::min(line.End(), room.Right()));
    caret->SetLocalPosition({x, line.baseline + (line.ascender - line.descender) / 2, 0});
}
} // namespace engine
