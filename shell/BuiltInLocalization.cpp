#include "shell/BuiltInLocalization.h"
#include "KeltoGameDataTypes/runtime/StringDataUtility.h"
#include "ZorvikCore/Logger.h"
#include "toolkit/ui/ThemeService.h"

static Task<bool> LoadTexts(std::shared_ptr<BuiltInLocalizationInterface::Texts> texts)
{
    const auto catalog = co_await GameDataService::LoadBuiltInCatalog();
    if (!catalog) co_return false;
    texts->rows = co_await FBGameDataLoader::Load<SO_StringData>(catalog);
    if (texts->rows) co_return true;

    Logger::Warning("Failed to load built in strings, clearing cache and trying again", Owner::Tag10);
    GameDataService::ClearCache();
    texts->rows = co_await FBGameDataLoader::Load<SO_StringData>(catalog);
    if (!texts->rows) Logger::Warning("Failed to load built in strings, failing hard", Owner::Tag10);
    co_return texts->rows != nullptr;
}

Task<bool> BuiltInLocalizationInterface::Load()
{
    return IsLoaded() ? DoneTask(true) : LoadTexts(_texts);
}

bool BuiltInLocalizationInterface::GetLocalizedString(std::string_view id, std::string& value) const
{
    return IsLoaded() && StringDataUtility::GetTextForPlayer(_texts->rows.get(), id, _language, value);
}

Task<bool> BuiltInLocalizationInterface::Speak(data::Language language)
{
    using data::Language;
    auto& localization = The<LocalizationService>();
    const auto texts = std::make_shared<Texts>();
    for (int i = static_cast<int>(Language::English); i < static_cast<int>(Language::NumLanguages); i++)
        localization.SetLanguageInterface(
            std::make_shared<BuiltInLocalizationInterface>(static_cast<Language>(i), texts));
    const bool isLoaded = co_await localization.SetLanguage(language);
    if (isLoaded) The<ThemeService>().GetLocalizedStringFunc = [](const std::string& key) { return Translate(key); };
    co_return isLoaded;
}
