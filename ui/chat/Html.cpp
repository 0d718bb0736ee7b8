#include "ui/chat/Html.h"
#include "ZorvikCore/Words.h"
#include <charconv>
#include <map>

namespace chat
{
// The entity names of consecutive code points, starting at the given one; "-" is a code point without a name.
static constexpr std::pair<char32_t, std::string_view> names[] = {
    {34, "quot - - - amp apos"},
    {60, "lt - gt"},
    {160, "nbsp iexcl cent pound curren yen brvbar sect uml copy ordf laquo not shy reg macr deg plusmn sup2 "
          "sup3 acute micro para middot cedil sup1 ordm raquo frac14 frac12 frac34 iquest Agrave Aacute Acirc "
          "Atilde Auml Aring AElig Ccedil Egrave Eacute Ecirc Euml Igrave Iacute Icirc Iuml ETH Ntilde Ograve "
          "Oacute Ocirc Otilde Ouml times Oslash Ugrave Uacute Ucirc Uuml Yacute THORN szlig agrave aacute "
          "acirc atilde auml aring aelig ccedil egrave eacute ecirc euml igrave iacute icirc iuml eth ntilde "
          "ograve oacute ocirc otilde ouml divide oslash ugrave uacute ucirc uuml yacute thorn yuml"},
    {338, "OElig oelig"},
    {352, "Scaron scaron"},
    {376, "Yuml"},
    {402, "fnof"},
    {710, "circ"},
    {732, "tilde"},
    {913, "Alpha Beta Gamma Delta Epsilon Zeta Eta Theta Iota Kappa Lambda Mu Nu Xi Omicron Pi Rho - Sigma Tau "
          "Upsilon Phi Chi Psi Omega"},
    {945, "alpha beta gamma delta epsilon zeta eta theta iota kappa lambda mu nu xi omicron pi rho sigmaf sigma "
          "tau upsilon phi chi psi omega"},
    {977, "thetasym upsih - - - piv"},
    {8194, "ensp emsp"},
    {8201, "thinsp - - zwnj zwj lrm rlm - - - ndash mdash - - - lsquo rsquo sbquo - ldquo rdquo bdquo - dagger "
           "Dagger bull - - - hellip"},
    {8240, "permil - prime Prime"},
    {8249, "lsaquo rsaquo - - - oline"},
    {8260, "frasl"},
    {8364, "euro"},
    {8465, "image"},
    {8472, "weierp - - - real"},
    {8482, "trade"},
    {8501, "alefsym"},
    {8592, "larr uarr rarr darr harr"},
    {8629, "crarr"},
    {8656, "lArr uArr rArr dArr hArr"},
    {8704, "forall - part exist - empty - nabla isin notin - ni - - - prod - sum minus - - - - lowast - - radic "
           "- - prop infin - ang"},
    {8743, "and or cap cup int"},
    {8756, "there4"},
    {8764, "sim"},
    {8773, "cong - - asymp"},
    {8800, "ne equiv - - le ge"},
    {8834, "sub sup nsub - sube supe"},
    {8853, "oplus - otimes"},
    {8869, "perp"},
    {8901, "sdot"},
    {8968, "lceil rceil lfloor rfloor"},
    {9001, "lang rang"},
    {9674, "loz"},
    {9824, "spades - - clubs - hearts diams"},
};

static std::map<std::string, char32_t> ReadNames()
{
    std::map<std::string, char32_t> codes;
    for (auto [code, run] : names)
        for (const std::string& name : Split(run, " ")) codes[name] = code++;
    codes.erase("-");
    return codes;
}

std::string HtmlEncode(std::string_view text)
{
    std::string encoded;
    for (const char letter : text) switch (letter)
        {
        case '&': encoded += "&amp;"; break;
        case '<': encoded += "&lt;"; break;
        case '>': encoded += "&gt;"; break;
        case '"': encoded += "&quot;"; break;
        case '\'': encoded += "&#39;"; break;
        default: encoded += letter;
        }
    return encoded;
}

// Reads a numeric entity, such as "#8364" or "#x20ac". Returns 0 for anything else.
static char32_t ReadNumber(std::string_view name)
{
    if (!name.starts_with('#')) return 0;
    const bool isHex = name.size() > 1 && (name[1] == 'x' || name[1] == 'X');
    name.remove_prefix(isHex ? 2 : 1);
    std::uint32_t code = 0;
    const auto [end, error] = std::from_chars(name.data(), name.data() + name.size(), code, isHex ? 16 : 10);
    const bool isLetter = code > 0 && code <= 0x10ffff && (code < 0xd800 || code > 0xdfff);
    return error == std::errc() && end == name.data() + name.size() && isLetter ? code : 0;
}

static void AppendCodePoint(std::string& text, char32_t code)
{
    const auto add = [&](char32_t bits) { text += static_cast<char>(bits); };
    const auto rest = [&](int shift) { add(0x80 | (code >> shift & 0x3f)); };
    if (code < 0x80) return add(code);
    if (code < 0x800)
        add(0xc0 | code >> 6);
    else if (code < 0x10000)
        add(0xe0 | code >> 12), rest(6);
    else
        add(0xf0 | code >> 18), rest(12), rest(6);
    rest(0);
}

std::string HtmlDecode(std::string_view text)
{
    static const std::map<std::string, char32_t> codes = ReadNames();
    std::string decoded;
    while (!text.empty())
    {
        const std::size_t end = text.front() == '&' ? text.substr(0, 12).find(';') : std::string_view::npos;
        const std::string name(end == std::string_view::npos ? "" : text.substr(1, end - 1));
        const auto known = codes.find(name);
        const char32_t code = known == codes.end() ? ReadNumber(name) : known->second;
        if (code)
            AppendCodePoint(decoded, code);
        else
            decoded += text.front();
        text.remove_prefix(code ? end + 1 : 1);
    }
    return decoded;
}
} // namespace chat
