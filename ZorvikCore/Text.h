#pragma once
// A string that may be null, which is not the same as empty. The strings of schema records have this type.
//
//     if (row.IconId) Load(row.IconId.Str());
//     reply.Name = "";                        // empty, but not null
#include <optional>
#include <string>
#include <string_view>

class Text
{
  public:
    Text() = default;
    Text(std::nullptr_t) {}
    Text(const char* text) : _text(text) {}
    Text(const char* text, std::size_t length) : _text(std::in_place, text, length) {}
    Text(std::string text) : _text(std::move(text)) {}
    Text(std::string_view text) : _text(text) {}

    // Like `=`, but reuses its memory.
    void Assign(std::string_view text) { _text = text; }

    explicit operator bool() const { return _text.has_value(); }

    // Returns the text, or an empty one if it is null.
    const std::string& Str() const
    {
        static const std::string none;
        return _text ? *_text : none;
    }

    operator const std::string&() const { return Str(); }
    operator std::string_view() const { return Str(); }

    friend bool operator==(const Text&, const Text&) = default;
    friend bool operator==(const Text& a, std::string_view b) { return a._text && *a._text == b; }
    friend bool operator==(const Text& a, const std::string& b) { return a._text == b; }
    friend bool operator==(const Text& a, const char* b) { return a._text && *a._text == b; }

    // For generated code, which leaves the string out if this returns true. So it is false for "".
    bool empty() const { return !_text; }
    const char* c_str() const { return Str().c_str(); }
    std::size_t length() const { return Str().size(); }
    std::size_t size() const { return Str().size(); }

  private:
    std::optional<std::string> _text;
};
