#include "engine/ui/InputField.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/Utf8.h"
#include "engine/device/Device.h"
#include "engine/draw/Screen.h"
#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Rectangles.h"
#include <algorithm>
#include <cmath>

namespace engine
{
REFLECT(InputField, Control, Prop(Text, "text"), Field(_masked), Field(_characterLimit), Field(_keepsKeys),
        Field(changed), Field(selected), Field(ended), Field(submitted), Field(_label), Field(_placeholder),
        Field(_caret), Method(Focus))

// Whether this is a key among what was typed, or another character that isn't a letter.
static bool IsKey(char letter)
{
    return static_cast<unsigned char>(letter) < ' ' || letter == TextKey::Delete;
}

static std::size_t CountCodePoints(std::string_view text)
{
    std::size_t count = 0;
    for (; !text.empty(); count++) TakeCodePoint(text);
    return count;
}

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
    const auto limit = static_cast<std::size_t>(_characterLimit);
    if (const std::string_view kept = limit ? Utf16Prefix(text, limit) : text; kept != _text)
    {
        _text = std::string(kept);
        Select(_text.size(), _text.size());
    }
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
    if (_isFocused) Select(0, _text.size());
}

void InputField::OnPointerDown(PointerEvent& event)
{
    Control::OnPointerDown(event);
    Focus();
    if (!_isFocused) return;
    constexpr double doublePress = 0.4; // seconds
    const std::size_t place = PlaceAt(event.position);
    const auto [first, end] = Selection();
    const bool isSecond = first <= place && place <= end && MainLoop::GameTime() < _pressedAt + doublePress;
    _pressedAt = MainLoop::GameTime();
    if (isSecond) return SelectWord();
    _pressed = event.position;
    Select(Engine::Current()->Part<Input>().IsKeyHeld(Key::Shift) ? _selectedFrom : place, place);
}

void InputField::OnPointerUp(PointerEvent& event)
{
    Control::OnPointerUp(event);
    _pressed.reset();
}

void InputField::OnSelect()
{
    Control::OnSelect();
    if (!Interactable() || std::exchange(_isFocused, true)) return;
    _blinksFrom = MainLoop::GameTime();
    _focusedIn = MainLoop::FrameCount();
    selected.Fire();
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
    _pressed.reset();
    Select(_caretPlace, _caretPlace);
    ShowText();
    ended.Fire(std::string(_text));
}

void InputField::OnFrame()
{
    if (!_isFocused || _focusedIn == MainLoop::FrameCount()) return; // this frame's keys were typed into another field
    const Vec2 pointer = Engine::Current()->Part<Input>().PointerPosition();
    if (_pressed && Length(pointer - *_pressed) > Engine::Current()->Part<Pointers>().DragThreshold())
        Select(_selectedFrom, PlaceAt(pointer));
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

std::pair<std::size_t, std::size_t> InputField::Selection() const
{
    return std::minmax({_selectedFrom, _caretPlace});
}

// Selects a part of the text, which typing replaces. The caret is at `to`, which may lie before the other end.
void InputField::Select(std::size_t from, std::size_t to)
{
    if (_selectedFrom != from || _caretPlace != to) _blinksFrom = MainLoop::GameTime();
    _selectedFrom = from;
    _caretPlace = to;
}

void InputField::SelectWord()
{
    const std::size_t blank = _caretPlace > 0 ? _text.rfind(' ', _caretPlace - 1) : _text.npos;
    if (_masked)
        Select(0, _text.size());
    else
        Select(blank + 1, std::min(_text.find(' ', _caretPlace), _text.size())); // npos + 1 is 0
}

void InputField::UseClipboard()
{
    const auto& input = Engine::Current()->Part<Input>();
    auto& device = Engine::Current()->Part<Device>();
    const auto isPressed = [&input](char letter) { return input.IsKeyDown(Key(letter)); };
    if (isPressed('a')) Select(0, _text.size());
    const bool cuts = isPressed('x');
    if ((cuts || isPressed('c')) && _caretPlace != _selectedFrom && !_masked)
    {
        const auto [first, end] = Selection();
        device.SetClipboard(_text.substr(first, end - first));
        if (cuts) Type("\b");
    }
    if (!isPressed('v')) return;
    std::string pasted = device.Clipboard();
    std::erase(pasted, '\r');
    pasted.erase(pasted.find_last_not_of('\n') + 1);
    std::ranges::replace_if(pasted, IsKey, ' '); // lines become one
    Type(pasted);
}

void InputField::Type(std::string_view typed)
{
    const std::string before = _text;
    while (!typed.empty())
    {
        const auto letters = static_cast<std::size_t>(std::ranges::find_if(typed, IsKey) - typed.begin());
        if (letters > 0)
            Insert(typed.substr(0, letters));
        else
            Press(typed.front());
        typed.remove_prefix(std::max<std::size_t>(letters, 1));
    }
    if (_text == before) return;
    ShowText();
    changed.Fire(std::string(_text));
}

void InputField::Press(char key)
{
    const auto [first, end] = Selection();
    const bool isSelected = first < end, selects = Engine::Current()->Part<Input>().IsKeyHeld(Key::Shift);
    const bool isRightToLeft = _label && _label->Layout().Lines().back().isRightToLeft;
    std::size_t place = _caretPlace;
    switch (key)
    {
    case TextKey::Home: place = 0; break;
    case TextKey::End: place = _text.size(); break;
    case TextKey::Left:
    case TextKey::Right: {
        const bool isBack = (key == TextKey::Left) != isRightToLeft;
        place = !isSelected || selects ? PlaceBeside(isBack) : isBack ? first : end;
        break;
    }
    case TextKey::Backspace:
    case TextKey::Delete:
        if (!isSelected) _caretPlace = PlaceBeside(key == TextKey::Backspace);
        return Insert("");
    default: return;
    }
    Select(selects ? _selectedFrom : place, place);
}

// Replaces what is selected.
void InputField::Insert(std::string_view letters)
{
    const auto [first, end] = Selection();
    _text.erase(first, end - first);
    if (_characterLimit > 0)
    {
        const std::size_t limit = static_cast<std::size_t>(_characterLimit), used = Utf16Length(_text);
        std::size_t fitting = Utf16Prefix(letters, limit - std::min(limit, used)).size();
        while (!BeginsLetter(letters, fitting)) fitting--;
        letters = letters.substr(0, fitting);
    }
    _text.insert(first, letters);
    Select(first + letters.size(), first + letters.size());
}

// Returns the caret's next place: a letter further, or a word while the control key is held.
std::size_t InputField::PlaceBeside(bool isBack) const
{
    const bool byWords = Engine::Current()->Part<Input>().IsKeyHeld(Key::Control);
    const auto isPlace = [&](std::size_t at) {
        if (at == 0 || at == _text.size()) return true;
        return byWords ? !_masked && _text[at - 1] == ' ' && _text[at] != ' ' : BeginsLetter(_text, at);
    };
    std::size_t place = _caretPlace;
    if (place == (isBack ? 0 : _text.size())) return place;
    do place += isBack ? -1 : 1;
    while (!isPlace(place));
    return place;
}

// Returns the place in the text that is nearest to the pointer.
std::size_t InputField::PlaceAt(Vec2 pointer) const
{
    const auto point = _label ? ScreenToLocal(*_label->Host(), pointer) : std::nullopt;
    if (!point) return _text.size();
    std::size_t nearest = 0;
    float distance = std::abs(CaretAt(0) - point->x);
    std::string_view rest = _text;
    for (std::size_t letter = 1; !rest.empty(); letter++)
    {
        TakeCodePoint(rest);
        const std::size_t place = _text.size() - rest.size();
        const float own = std::abs(CaretAt(letter) - point->x);
        if (own >= distance || !BeginsLetter(_text, place)) continue;
        nearest = place;
        distance = own;
    }
    return nearest;
}

// Returns the caret's x before a letter of the label, or after the last one.
float InputField::CaretAt(std::size_t letter) const
{
    const TextLayout& layout = _label->Layout();
    if (letter >= layout.Letters().size()) return layout.Lines().back().End();
    const TextLetter& next = layout.Letters()[letter];
    return next.isRightToLeft ? next.right : next.left;
}

void InputField::ShowText()
{
    if (_placeholder) _placeholder->SetActive(_text.empty());
    if (!_label) return;
    _label->SetPlain(true);
    _label->SetText(_masked ? std::string(CountCodePoints(_text), '*') : _text);
    ShowCaret();
}

// Shows the caret, which blinks, and what is selected.
void InputField::ShowCaret()
{
    Label* label = _label.Get();
    if (!label) return;
    const auto letterAt = [this](std::size_t place) {
        return CountCodePoints(std::string_view(_text).substr(0, place));
    };
    const auto [first, end] = Selection();
    label->Mark(letterAt(first), letterAt(end));

    // If a long text doesn't fit, the part around the caret is in view while the player types.
    const TextLine& line = label->Layout().Lines().back();
    const float width = line.right - line.left, x = CaretAt(letterAt(_caretPlace)) - line.left;
    const Rect rect = label->Host()->LocalRect();
    const float room = std::max(0.0f, rect.width - (_caret ? _caret->LocalRect().width : 0));
    const bool isTooLong = _isFocused && width > room;
    const float hidden = isTooLong ? std::clamp(-label->Margins().left, x - room, std::min(x, width - room)) : 0;
    const int row = static_cast<int>(_alignment) & ~15, left = static_cast<int>(TextAlignment::Left) & 15;
    label->SetAlignment(isTooLong ? static_cast<TextAlignment>(row | left) : _alignment);
    label->SetMargins({.left = -hidden});

    SceneObject* caret = _caret.Get();
    if (!caret) return;
    caret->SetActive(_isFocused && std::fmod(MainLoop::GameTime() - _blinksFrom, 1.0) < 0.5);
    if (!_isFocused) return;
    const TextLine& shown = label->Layout().Lines().back();
    const float place = std::clamp(shown.left + x, rect.x, rect.x + room); // blanks at the end may lie outside
    caret->SetLocalPosition({place, shown.baseline + (shown.ascender - shown.descender) / 2, 0});
    const Rect own = caret->LocalRect();
    const auto from = LocalToScreen(*caret, {own.x, own.y}), to = LocalToScreen(*caret, {own.Right(), own.Top()});
    if (from && to)
        Engine::Current()->Part<Screen>().ShowTypingAt({from->x, from->y, to->x - from->x, to->y - from->y});
}
} // namespace engine
