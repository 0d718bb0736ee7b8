#include "toolkit/GameDataTexts.h"
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "KeltoGameDataTypes/runtime/StringDataUtility.h"
#include "toolkit/ui/ThemeService.h"
#include <algorithm>

static const SO_StringData* Texts()
{
    const auto* gameData = ServicesManager::Get<GameDataService>();
    return gameData ? gameData->GetResource<SO_StringData>(false) : nullptr;
}

bool GameDataTexts::IsLoaded() const
{
    return Texts() != nullptr;
}

Task<bool> GameDataTexts::Load()
{
    return The<GameDataService>().LoadFBResource<SO_StringData>();
}

bool GameDataTexts::GetLocalizedString(std::string_view id, std::string& value) const
{
    const SO_StringData* texts = Texts();
    return texts && StringDataUtility::GetTextForPlayer(texts, id, _language, value);
}

bool GameDataTexts::HasOwn() const
{
    const SO_StringData* texts = Texts();
    std::string text;
    return texts && std::ranges::any_of(texts->GetKeys(), [&](std::string_view id) {
               return StringDataUtility::GetLocalizedString(texts, id, _language, text);
           });
}

Task<bool> GameDataTexts::Speak(data::Language language)
{
    auto& localization = The<LocalizationService>();
    using data::Language;
    for (int i = static_cast<int>(Language::English); i < static_cast<int>(Language::NumLanguages); i++)
        localization.SetLanguageInterface(std::make_shared<GameDataTexts>(static_cast<Language>(i)));
    const bool isLoaded = co_await localization.SetLanguage(language);
    The<ThemeService>().GetLocalizedStringFunc = [](const std::string& key) { return Translate(key); };
    co_return isLoaded;
}
