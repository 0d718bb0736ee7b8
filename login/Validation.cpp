// Checks e-mail addresses and passwords. Doesn't use regular expressions, because pasted text may be long.
#include "ZorvikCore/Utf8.h"
#include "ZorvikCore/Words.h"
#include "login/LoginService.h"
#include "toolkit/LocalizationService.h"
#include <algorithm>

namespace login
{
namespace
{
bool IsLetterOrDigit(char c)
{
    return (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9');
}

bool IsAtomLetter(char c)
{
    return IsLetterOrDigit(c) || std::string_view("!#$%&'*+/=?^_`{|}~-").find(c) != std::string_view::npos;
}

// Consumes one character of a quoted text, or a backslash and the character behind it.
bool TakeQuoted(std::string_view& text)
{
    const auto isText = [](unsigned char c) { return c > 0 && c < 0x80 && c != '\n' && c != '\r'; };
    const bool isEscaped = text.starts_with('\\');
    if (isEscaped) text.remove_prefix(1);
    if (text.empty() || !isText(static_cast<unsigned char>(text[0]))) return false;
    const char c = text[0];
    if (!isEscaped && (c == ' ' || c == '\t')) return false;
    text.remove_prefix(1);
    return true;
}

bool TakeLocalPart(std::string_view& text)
{
    if (text.starts_with('"'))
    {
        for (text.remove_prefix(1); !text.starts_with('"');)
            if (!TakeQuoted(text)) return false;
        text.remove_prefix(1);
        return true;
    }
    const std::string_view local = text.substr(0, text.find('@'));
    text.remove_prefix(local.size());
    char before = '.'; // a dot can't be first or last, nor follow another
    for (const char c : local)
    {
        if (c == '.' ? before == '.' : !IsAtomLetter(c)) return false;
        before = c;
    }
    return before != '.';
}

bool IsLabel(std::string_view label)
{
    return !label.empty() && IsLetterOrDigit(label.front()) && IsLetterOrDigit(label.back()) &&
           std::ranges::all_of(label, [](char c) { return IsLetterOrDigit(c) || c == '-'; });
}

bool IsOctet(std::string_view text)
{
    return !text.empty() && text.size() <= 3 &&
           std::ranges::all_of(text, [](char c) { return c >= '0' && c <= '9'; }) && std::stoi(std::string(text)) < 256;
}

// Returns whether this is an address such as "[192.168.0.1]". A tag and a text may replace the last number.
bool IsAddressLiteral(std::string_view text)
{
    if (!text.starts_with('[') || !text.ends_with(']')) return false;
    text = text.substr(1, text.size() - 2);
    for (int i = 0; i < 3; i++)
    {
        const auto dot = text.find('.');
        if (dot == std::string_view::npos || !IsOctet(text.substr(0, dot))) return false;
        text.remove_prefix(dot + 1);
    }
    if (IsOctet(text)) return true;
    const std::string_view tag = text.substr(0, text.find(':'));
    if (tag.empty() || tag.size() + 1 >= text.size() || !IsLetterOrDigit(tag.back()) ||
        !std::ranges::all_of(tag, [](char c) { return IsLetterOrDigit(c) || c == '-'; }))
        return false;
    for (text.remove_prefix(tag.size() + 1); !text.empty();)
        if (!TakeQuoted(text)) return false;
    return true;
}

bool IsDomain(std::string_view text)
{
    const auto labels = Split(text, ".", EmptyParts::Keep);
    return labels.size() > 1 && std::ranges::all_of(labels, &IsLabel);
}
} // namespace

std::string LoginService::SanitizeEmail(std::string_view email)
{
    return ToLower(Trim(email));
}

bool LoginService::IsEmailOk(std::string_view email)
{
    if (!TakeLocalPart(email) || !email.starts_with('@')) return false;
    email.remove_prefix(1);
    return IsDomain(email) || IsAddressLiteral(email);
}

bool LoginService::IsPasswordOk(std::string_view password, std::string& failureReason)
{
    const std::size_t length = Utf16Length(password);
    failureReason = length < 8    ? Translate("label_password_error_length_too_short")
                    : length > 24 ? Translate("label_password_error_length_too_long")
                                  : "";
    return failureReason.empty();
}
} // namespace login
