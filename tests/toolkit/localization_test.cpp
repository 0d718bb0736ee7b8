#include "tests/support/Support.h"
#include "toolkit/LocalizationService.h"

using data::Language;

namespace
{
struct Texts : LocalizationInterface
{
    Language language;
    std::map<std::string, std::string, std::less<>> texts;
    bool isLoaded = false;

    Texts(Language l, std::string play) : language(l), texts{{"play", std::move(play)}} {}

    Language GetLanguage() const override { return language; }
    bool IsLoaded() const override { return isLoaded; }
    Task<bool> Load() override
    {
        isLoaded = true;
        return DoneTask(true);
    }
    bool GetLocalizedString(std::string_view id, std::string& value) const override
    {
        const auto found = texts.find(id);
        if (found == texts.end()) return false;
        value = found->second;
        return true;
    }
};
} // namespace

TEST(Localization, FallsBackToEnglishOnce)
{
    const auto service = Make<LocalizationService>();
    std::string text = "before";
    EXPECT_FALSE(service->SetLanguage(Language::French).Get());
    EXPECT_FALSE(service->GetLocalizedString("play", text));
    EXPECT_EQ(text, "");

    service->SetLanguageInterface(std::make_shared<Texts>(Language::English, "Play {0:N0}"));
    EXPECT_TRUE(service->SetLanguage(Language::German).Get());
    EXPECT_EQ(service->GetCurrentLanguage(), Language::English);
    EXPECT_TRUE(service->GetFormattedString("play", text, {1250}));
    EXPECT_EQ(text, "Play 1,250");

    service->SetLanguageInterface(std::make_shared<Texts>(Language::French, "Jouer"));
    EXPECT_TRUE(service->SetLanguage(Language::French).Get());
    EXPECT_TRUE(service->GetLocalizedString("play", text));
    EXPECT_EQ(text, "Jouer");
    EXPECT_FALSE(service->GetLocalizedString(" ", text));
    service->SetTestMode(true);
    EXPECT_TRUE(service->GetLocalizedString("", text));
    EXPECT_EQ(text, "???");
}
