#pragma once
// Until the game has a login of its own: a player whom the local game server knows, with the heroes and the gear that he
// has there. He is there as soon as the program is linked with this, since it is a step of the start.
#include "ZorvikCore/Services.h"
#include "net/above/ICollectibles.h"
#include "net/above/ILogin.h"
#include <map>

namespace net
{
class ServerCommunicator;
}

class SampleLogin : public Service, public net::ILogin, public net::ICollectibles
{
  public:
    SampleLogin();

    bool TryGetToken(std::string& token) const override;
    Answer LastLoginResponse() const override { return _answer; }
    Task<Answer> TryLogin() override;
    void LockInPendingKeys() override {}
    void ResignedIn(std::string) override {}
    void SignOut() override {}
    Task<net::VerificationAttemptResult> VerificationRequired() override;
    void ForgetSignIn() override {}
    std::string GameServerUrl() const override;

    bool IsFetchingNfts() const override { return _isFetching; }
    Task<> AwaitUpdateNftDetails(std::vector<Text>) override { return FetchCollectibles(); }

    // Tells what is new, has changed or has gone.
    Task<> FetchCollectibles();

  private:
    void OnNewSession(net::ServerCommunicator&);

    std::map<std::string, std::string> _heroes, _gear; // as they were last described
    bool _isFetching = false;
    Answer _answer;
};
