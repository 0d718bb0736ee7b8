#include "login/DravoniPlay.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Json.h"
#include "ZorvikCore/StandardParser.h"
#include "ZorvikCore/WebRequestSender.h"
#include "engine/device/Application.h"
#include "engine/device/CredentialStore.h"
#include "engine/device/Device.h"
#include "login/Languages.h"
#include "net/PlayerLaunch.h"
#include "shell/Settings.h"
#include "toolkit/StartupManager.h"
#include "widgets/URLHelper.h"
#include <algorithm>

using engine::Engine;

namespace login
{
namespace
{
struct TokenRequestDto
{
    RECORD(TokenRequestDto)
    std::int64_t ClientId = 0;
    std::string PrivateKey, RedirectUri, Code, GrantType = "authorization_code";
};
REFLECT(TokenRequestDto, void, Field(ClientId), Field(PrivateKey), Field(RedirectUri), Field(Code), Field(GrantType))

struct UserRequestDto
{
    RECORD(UserRequestDto)
    std::string Token, PrivateKey;
    std::int64_t GameId = 0;
};
REFLECT(UserRequestDto, void, Field(Token), Field(PrivateKey), Field(GameId))

struct UserResponseDto
{
    RECORD(UserResponseDto)
    std::int64_t portalUserId = 0;
    std::string login;
};
REFLECT(UserResponseDto, void, Field(portalUserId), Field(login))

// The keys of the values that are stored on the device.
constexpr const char *clientId = "dravoniplaysdk_ClientId", *privateKey = "dravoniplaysdk_PrivateKey",
                     *token = "dravoniplaysdk_Token";

engine::CredentialStore& Stored()
{
    return Engine::Current()->Part<engine::CredentialStore>();
}

std::int64_t ClientId()
{
    std::int64_t id = 0;
    StandardParser::ParseLong(Stored().Get(clientId).value_or(""), id);
    return id;
}

// Returns the partner's address: that of the settings, or of the local servers, which have the partner's pages, too.
std::string Origin()
{
    const std::string& own = Settings::Current().PartnerAddress;
    if (!own.empty()) return KeepsSecrets(own) ? own : "";
    const std::string& platform = net::PlayerLaunch::Address();
    return IsThisMachine(platform) ? platform : "";
}

// Sends a request, and returns the reply's text. Throws an exception if that fails.
template <class T>
Task<std::string> Ask(std::string path, T question)
{
    const auto response = co_await WebRequestSender::SendHttpRequest(
        {"POST", Origin() + path, {{"Content-Type", "application/json"}}, WriteJson(question)});
    if (!response) throw std::runtime_error("there is no client");
    if (!response->IsSuccess()) throw std::runtime_error(HttpStatusName(response->status));
    co_return response->body;
}

bool IsWordLetter(char c)
{
    return std::isalnum(static_cast<unsigned char>(c)) || c == '_';
}
} // namespace

std::string LoginResult::Describe() const
{
    return "LoginResult: Error=" + Error;
}

std::string DravoniPlayUser::Describe() const
{
    return Format("DravoniPlayUser: PortalUserId={0}, Login={1}", PortalUserId, std::string_view(Login));
}

std::string UserResult::Describe() const
{
    const std::string user = User ? User->Describe() : "";
    return Format("UserResult: User={0}, Error={1}", std::string_view(user), std::string_view(Error));
}

DravoniPlayService::DravoniPlayService()
{
    engine::AppLinkOpened::RegisterListener<&DravoniPlayService::OnLink>(this);
}

std::optional<Redirect> DravoniPlayService::TryGetRedirectKeyValue(const std::string& link)
{
    const std::string beginning = std::string(redirectUrl) + "?";
    const auto begin = link.find(beginning);
    if (begin == link.npos) return {};
    const std::string rest = link.substr(begin + beginning.size());
    const auto keyEnd = std::ranges::find_if_not(rest, &IsWordLetter);
    if (keyEnd == rest.begin() || keyEnd == rest.end() || *keyEnd != '=') return {};
    const auto valueEnd = std::find_if_not(keyEnd + 1, rest.end(), [](char c) { return c >= '0' && c <= '9'; });
    if (valueEnd == keyEnd + 1) return {};
    Redirect redirect{{rest.begin(), keyEnd}, {keyEnd + 1, valueEnd}, {}};
    if (const auto state = rest.find("&state="); state != rest.npos)
        redirect.state = rest.substr(state + 7, rest.find_first_of("&#", state + 7) - state - 7);
    return redirect;
}

bool DravoniPlayService::IsAvailable()
{
    return !Origin().empty();
}

void DravoniPlayService::Initialize(std::int64_t gameId, const std::string& key)
{
    Stored().Set(clientId, std::to_string(gameId));
    Stored().Set(privateKey, key);
}

Task<LoginResult> DravoniPlayService::Login(std::string redirect, std::string state)
{
    const std::int64_t id = ClientId();
    if (id == 0 || !IsAvailable()) co_return LoginResult{.Error = "not initialized"};
    const std::string language = NamesOfLanguage(Engine::Current()->Part<engine::Device>().facts.language).partner;
    _state = state;
    _code = std::make_unique<Completion<std::string>>();
    const Task<std::string> answer = _code->Get(); // ends when the player begins again
    // The answer comes as a link. If the game is open twice, it's for this one.
    Engine::Current()->Part<engine::AppLinks>().Listen(Settings::Current().DataFolder);
    const bool isThere =
        co_await URLHelper::Open(Format("{0}/?client_id={1}&redirect_uri={2}{3}&lang={4}&display=browser", Origin(), id,
                                        net::FormEncoded(redirect), state.empty() ? "" : "&state=" + state, language));
    if (!isThere) co_return LoginResult{.Error = "no browser"};
    const std::string code = co_await answer;
    if (code.empty()) co_return LoginResult{.Error = "auth_canceled"};

    LoginResult result{.State = state};
    try
    {
        result.Token = co_await Ask("/api/token", TokenRequestDto{.ClientId = id,
                                                                  .PrivateKey = Stored().Get(privateKey).value_or(""),
                                                                  .RedirectUri = redirect,
                                                                  .Code = code});
    }
    catch (const std::exception& error)
    {
        result.Error = error.what();
    }
    Stored().Set(token, result.Token);
    co_return result;
}

void DravoniPlayService::OnLink(const std::string& link)
{
    if (!_code || _code->IsSet()) return;
    if (link.ends_with("close")) return _code->Set("");
    const auto redirect = TryGetRedirectKeyValue(link);
    if (redirect && redirect->key == "code" && redirect->state == _state) _code->Set(redirect->value);
}

Task<UserResult> DravoniPlayService::Me()
{
    const UserRequestDto question{Stored().Get(token).value_or(""), Stored().Get(privateKey).value_or(""), ClientId()};
    if (question.GameId == 0) co_return UserResult{{}, "not initialized"};
    try
    {
        UserResponseDto reply;
        if (!ReadJson(co_await Ask("/api/me", question), reply)) co_return UserResult{{}, "the reply can't be read"};
        co_return UserResult{DravoniPlayUser{reply.portalUserId, reply.login, question.Token}, {}};
    }
    catch (const std::exception& error)
    {
        co_return UserResult{{}, error.what()};
    }
}

void DravoniPlayService::SignOut()
{
    for (const char* key : {token, clientId, privateKey}) Stored().Delete(key);
}

static Task<TaskResult> MakeService()
{
    ServicesManager::Set<DravoniPlayService>(Make<DravoniPlayService>());
    return DoneTask(TaskResult::Success());
}

static const StartStep step{"DravoniPlayService", &MakeService, {.after = {"login"}}};
} // namespace login
