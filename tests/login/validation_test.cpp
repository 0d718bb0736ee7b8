#include "login/DravoniPlay.h"
#include "login/Languages.h"
#include "login/LoginService.h"
#include "tests/support/Support.h"

using login::DravoniPlayService, login::LoginService;

TEST(Validation, AcceptsValidEmailAddresses)
{
    for (const char* good : {"a@b.c", "ann.lee+kelto@mail.example.com", "\"odd@one\\ \"@x.org", "x@[192.168.0.1]",
                             "x@[10.0.0.tag:text]", "o'neil@a-b.co"})
        EXPECT_TRUE(LoginService::IsEmailOk(good)) << good;
    for (const char* bad : {"", "@b.c", "a@b", "a@b.c d", "Ann@b.c", ".a@b.c", "a.@b.c", "a..b@c.d", "a@-b.c", "a@b-.c",
                            "a@b..c", "x@[300.0.0.1]", "x@[1.2.3]", "x@[", "a@b@c.d", "\"a@b.c"})
        EXPECT_FALSE(LoginService::IsEmailOk(bad)) << bad;
    EXPECT_FALSE(LoginService::IsEmailOk(std::string(1'000'000, 'a')));
    EXPECT_FALSE(LoginService::IsEmailOk(std::string(1'000'000, '.') + "@b.c"));
    EXPECT_TRUE(LoginService::IsEmailOk(LoginService::SanitizeEmail("  Ann@Example.COM\t")));
}

TEST(Validation, PasswordsHaveEightTo24Letters)
{
    std::string reason;
    EXPECT_FALSE(LoginService::IsPasswordOk("1234567", reason));
    EXPECT_EQ(reason, "label_password_error_length_too_short");
    EXPECT_TRUE(LoginService::IsPasswordOk("12345678", reason));
    EXPECT_EQ(reason, "");
    EXPECT_TRUE(LoginService::IsPasswordOk(std::string(24, 'x'), reason));
    EXPECT_FALSE(LoginService::IsPasswordOk(std::string(25, 'x'), reason));
    EXPECT_EQ(reason, "label_password_error_length_too_long");
}

TEST(Partner, UnderstandsTheLinkThatLeadsBack)
{
    const auto read = [](const std::string& link) -> std::string {
        const auto redirect = DravoniPlayService::TryGetRedirectKeyValue(link);
        return redirect ? redirect->key + " " + redirect->value + " " + redirect->state : "none";
    };
    const std::string game = DravoniPlayService::redirectUrl;
    EXPECT_EQ(read(game + "?code=123456&state=a-b"), "code 123456 a-b");
    EXPECT_EQ(read(game + "?code=123abc"), "code 123 ");
    EXPECT_EQ(read(game + "?code=abc"), "none");
    EXPECT_EQ(read(game + "close"), "none");
    EXPECT_EQ(read("https://example.com/?code=1"), "none");
    EXPECT_STREQ(login::NamesOfLanguage("he").partner, "IW");
    EXPECT_STREQ(login::NamesOfLanguage("hu").partner, "EN");
    EXPECT_STREQ(login::NamesOfLanguage("tlh").name, "Unknown");
}
