#pragma once
// Until the game has a login of its own: a player whom the local game server knows, with his ten heroes. He is there as
// soon as the program is linked with this, since it is a step of the start.
#include "ZorvikCore/Services.h"
#include "net/above/ICollectibles.h"
#include "net/above/ILogin.h"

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

    bool IsFetchingNfts() const override { return false; }
    Task<> AwaitUpdateNftDetails(std::vector<Text>) override { return DoneTask(); }

  private:
    Answer _answer;
};
