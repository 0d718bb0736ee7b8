// The partner's pages: the player's consent, the player's identity, and the market.
#include "ZorvikCore/Words.h"
#include "sample/game_server/SampleWorld.h"
#include <nlohmann/json.hpp>

using nlohmann::json;

namespace
{
constexpr const char* code = "143001"; // identifies the partner's only player

std::string Decoded(std::string_view text)
{
    std::string plain;
    for (std::size_t i = 0; i < text.size(); i++)
        if (text[i] == '%' && i + 2 < text.size())
        {
            plain += static_cast<char>(std::strtol(std::string(text.substr(i + 1, 2)).c_str(), nullptr, 16));
            i += 2;
        }
        else
            plain += text[i] == '+' ? ' ' : text[i];
    return plain;
}

ById<std::string> ParametersOf(const std::string& url)
{
    ById<std::string> parameters;
    for (const std::string& part : Split(url.substr(std::min(url.find('?'), url.size() - 1) + 1), "&"))
        if (const auto equals = part.find('='); equals != part.npos)
            parameters[part.substr(0, equals)] = Decoded(part.substr(equals + 1));
    return parameters;
}

HttpResponse Page(const std::string& text)
{
    return {200,
            {{"Content-Type", "text/html; charset=utf-8"}},
            "<!doctype html><meta name=viewport content='width=device-width'><title>Dravoni Play</title>"
            "<body style='font:20px sans-serif;text-align:center;margin:20vh 2em;background:#1d2145;color:#fff'>" +
                text};
}

// Whether a text is safe to put into a page: only letters, digits and a few marks.
bool IsPlain(const std::string& text)
{
    return text.find_first_not_of("0123456789abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ-_.:/") == text.npos;
}

HttpResponse AskPlayer(SampleWorld& world, const HttpRequest& request)
{
    auto parameters = ParametersOf(request.url);
    const std::string &back = parameters["redirect_uri"], &state = parameters["state"];
    if (!back.starts_with("quendarilforgesdl://") || !IsPlain(back) || !IsPlain(state)) return {400};
    const std::string answer = parameters["answer"];
    if (answer.empty())
    {
        const std::string again = "/?redirect_uri=" + back + "&state=" + state + "&answer=";
        const auto link = [&](const char* choice, const char* text) {
            return "<p><a style='color:#ffd45e' href='" + again + choice + "'>" + text + "</a>";
        };
        return Page("<h1>Dravoni Play</h1><p>Shall Kelto know that you are Robin?" + link("yes", "Yes, play as Robin") +
                    link("no", "No"));
    }
    const std::string link =
        back + (answer == "yes" ? std::string("?code=") + code + (state.empty() ? "" : "&state=" + state) : "close");
    if (world.OpenLink(link)) return Page("<p>You can go back to the game.");
    return Page("<p>Open this in the game:<p><code>kelto --link '" + link + "'</code>");
}

HttpResponse GiveToken(SampleWorld&, const HttpRequest& request)
{
    if (BodyOf(request).value("Code", "") != code) return {403};
    return {200, {}, "partner-token-of-robin"};
}

HttpResponse DescribePlayer(SampleWorld&, const HttpRequest& request)
{
    if (BodyOf(request).value("Token", "") != "partner-token-of-robin") return {403};
    return JsonReply({{"portalUserId", 1001}, {"login", "robin"}});
}

HttpResponse ShowMarket(SampleWorld&, const HttpRequest&)
{
    return Page("<h1>Market</h1><p>Nobody sells anything today.");
}

const SampleAddress addresses[] = {
    {"/?", &AskPlayer}, {"/market", &ShowMarket}, {"/api/token", &GiveToken}, {"/api/me", &DescribePlayer}};
} // namespace
