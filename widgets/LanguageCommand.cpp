#include "KeltoGameDataTypes/runtime/StringDataUtility.h"
#include "ZorvikCore/DebugCommand.h"
#include "ZorvikCore/Words.h"
#include "services/IsSomebodyPlaying.h"
#include "toolkit/GameDataTexts.h"
#include "toolkit/screens/ScreenDirector.h"
#include "widgets/Navigation.h"

static Task<DebugResult> SetLanguage(std::string code)
{
    const auto words = Split(code, " ");
    const auto language = StringDataUtility::GetLanguageForLanguageCode(words.size() == 1 ? words[0] : "");
    if (language == data::Language::None)
        co_return DebugResult{false, "Invalid input. Must be a two letter code, one of [en, fr, es, de, it, pt]"};
    if (!co_await GameDataTexts::Speak(language)) co_return DebugResult{false, "Failed to set localization language"};
    LocalizationService::SetPlayerLanguageChoice(language);
    The<ScreenDirector>().ClearCache();
    if (IsSomebodyPlaying()) GoHome(nullptr, true).Forget(); // the developer's menu closes too
    if (GameDataTexts(language).HasOwn()) co_return DebugResult();
    co_return DebugResult{true, "Nobody has written texts in this language yet: they are English."};
}

static const DebugCommand command{
    "Set Localization Language",
    "Sets the localization language. Must be a two letter code (ISO 639-1), one of [en, fr, es, de, it, pt]",
    &SetLanguage};
