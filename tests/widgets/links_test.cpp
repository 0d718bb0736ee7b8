#include "engine/ui/Label.h"
#include "engine/ui/Rectangles.h"
#include "net/PlayerLaunch.h"
#include "net/above/ILogin.h"
#include "sample/servers/HttpServer.h"
#include "tests/toolkit/ToolkitTest.h"
#include "toolkit/ui/ZorvikButton.h"
#include "widgets/ErrorableCheckboxConfirmWidget.h"
#include "widgets/HyperlinkText.h"
#include "widgets/URLHelper.h"

namespace
{
class Links : public ToolkitTest
{
};
} // namespace

TEST_F(Links, InATextAreFoundByAFingerNearby)
{
    auto* text = Open(R"({ "size": [600, 300], "components": [
        { "type": "Label", "size": 40, "text": "See the <link=https://a.example/odds>odds of each hero in this book, and what it costs</link> or <link=b>ask</link>" },
        { "type": "HyperlinkText" } ] })");
    Frame();
    const auto& label = *text->Get<engine::Label>();
    const auto& letters = label.Layout().Letters();
    const auto at = [&](std::size_t letter, Vec2 beside = {}) {
        const auto& l = letters[letter];
        const Vec2 middle{(l.left + l.right) / 2 + beside.x, (l.bottom + l.top) / 2 + beside.y};
        return HyperlinkText::FindNearestLink(label, engine::LocalToScreen(*text, middle).value(), 24);
    };
    const auto& links = label.Layout().Links();
    ASSERT_EQ(links.size(), 2u);
    EXPECT_EQ(at(links[0].first), 0);
    EXPECT_EQ(at(links[0].first + links[0].length - 1), 0); // on another line
    EXPECT_EQ(at(links[1].first), 1);
    EXPECT_EQ(at(0), -1);
    EXPECT_EQ(at(links[1].first + 2, {30, 0}), 1);
    EXPECT_EQ(at(links[1].first + 2, {90, 0}), -1);
    text->Get<engine::Label>()->SetText("<link=c>שלום לכם</link>"); // begins on the right
    EXPECT_EQ(label.Layout().Links().size(), 1u);
    EXPECT_EQ(at(0), 0);
}

TEST_F(Links, TheWordsBesideABoxTickItToo)
{
    auto* root =
        Open(R"({ "size": [600, 100], "components": [ { "type": "TouchArea" }, { "type": "Toggle" } ], "children": [
        { "name": "Text", "anchors": "fill", "components": [
            { "type": "Label", "size": 40, "alignment": "Left", "text": "I accept all of <link=terms>the terms</link>" }, { "type": "HyperlinkText" } ] } ] })");
    Frames(3);
    const auto* text = root->FindChild("Text");
    const auto& label = *text->Get<engine::Label>();
    const auto& toggle = *root->Get<engine::Toggle>();
    for (const std::size_t letter : {std::size_t{0}, label.Layout().Links().at(0).first + 2}) // the link ticks nothing
    {
        const auto& l = label.Layout().Letters()[letter];
        Tap(engine::LocalToScreen(*text, {(l.left + l.right) / 2, (l.bottom + l.top) / 2}).value());
        Frames(3);
        EXPECT_TRUE(toggle.On());
    }
}

TEST_F(Links, AButtonWorksOnceAllBoxesAreTicked)
{
    auto* root = Open(R"({ "size": [600, 600], "components": [
        { "type": "ErrorableCheckboxConfirmWidget", "toggles": ["@A", "@B"], "undeadButton": "@Confirm", "errorPanel": "@Error" } ], "children": [
        { "name": "A", "anchors": "top-left", "size": [100, 100], "components": [ { "type": "TouchArea" }, { "type": "Toggle" } ] },
        { "name": "B", "anchors": "top-right", "size": [100, 100], "components": [ { "type": "TouchArea" }, { "type": "Toggle" } ] },
        { "name": "Error", "size": [10, 10] },
        { "name": "Confirm", "anchors": "bottom", "size": [200, 100], "components": [ { "type": "ZorvikUndeadButton", "NormalButton": "@Confirm/On", "DisableButton": "@Confirm/Off" } ], "children": [
            { "name": "On", "anchors": "fill", "components": [ { "type": "TouchArea" }, { "type": "ZorvikButton" } ] },
            { "name": "Off", "anchors": "fill", "components": [ { "type": "TouchArea" }, { "type": "ZorvikButton" } ] } ] } ] })");
    const auto tap = [&](const char* name) {
        const auto* object = root->FindChild(name);
        Tap(engine::LocalToScreen(*object, object->LocalRect().Center()).value());
        Frames(5);
    };
    Frames(3);
    const auto confirmed = root->Get<ErrorableCheckboxConfirmWidget>()->Init();
    tap("A");
    tap("Confirm");
    EXPECT_TRUE(root->FindChild("Error")->Active());
    EXPECT_TRUE(confirmed.IsRunning());
    tap("B");
    EXPECT_FALSE(root->FindChild("Error")->Active());
    tap("Confirm");
    EXPECT_TRUE(confirmed.IsDone());
}

namespace
{
struct Login : Service, net::ILogin
{
    Login() { ServicesManager::Share<net::ILogin>(this); }
    bool TryGetToken(std::string& token) const override { return !(token = "token").empty(); }
    Answer LastLoginResponse() const override { return nullptr; }
    Task<Answer> TryLogin() override { return DoneTask(Answer()); }
    void LockInPendingKeys() override {}
    void ResignedIn(std::string) override {}
    void SignOut() override {}
    Task<net::VerificationAttemptResult> VerificationRequired() override
    {
        return DoneTask(net::VerificationAttemptResult::Failure);
    }
    void ForgetSignIn() override {}
    std::string GameServerUrl() const override { return {}; }
};
} // namespace

TEST_F(Links, TheMarketplaceGetsAOneTimePassword)
{
    std::atomic<int> passwords = 0;
    std::string market;
    HttpServer platform([&](const HttpRequest& request) {
        if (request.url.starts_with("/player/v2/config"))
            return HttpResponse{200, {}, R"({"clientVars": {"marketplace_android_default_url": ")" + market + "\"}}"};
        passwords++;
        return HttpResponse{200, {}, R"({"success": true, "otp": "a b&c"})"};
    });
    WebRequestSender::MakeHttpClient("Test-Client");
    const auto login = Make<Login>();
    net::PlayerLaunch::SetAddress(platform.Url(""));
    RunFlow(net::PlayerLaunch::SendConfigRequest());
    EXPECT_FALSE(URLHelper::Has(URLType::NftMarketplaceDefault));
    market = "https://market.example/offers?otp={0}";
    EXPECT_EQ(RunFlow(net::PlayerLaunch::SendConfigRequest()), 200);
    EXPECT_EQ(URLHelper::GetBase(URLType::NftMarketplaceForVarno, true), market); // Varno have no market of their own

    const auto address = RunFlow(URLHelper::AddressWithOTP(URLType::NftMarketplaceDefault, "/offers", "/offers/7"));
    EXPECT_EQ(address, "https://market.example/offers/7?otp=a%20b%26c");
    market = "http://market.example/{0}"; // anybody on the way could read it
    RunFlow(net::PlayerLaunch::SendConfigRequest());
    EXPECT_EQ(RunFlow(URLHelper::AddressWithOTP(URLType::NftMarketplaceDefault, "", "")), "");
    EXPECT_EQ(passwords, 1);
    net::PlayerLaunch::SetAddress("");
    WebRequestSender::DisposeHttpClient();
}
