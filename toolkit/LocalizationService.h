#pragma once
// Texts by key, in the player's language. Each language has a source of its texts:
//
//     localization->SetLanguageInterface(std::make_shared<GameDataTexts>(data::Language::French));
//     if (!co_await localization->SetLanguage(data::Language::French)) …
//     SetTitle(Translate(hero->Name));
//     SetCount(Translate("heroes_of", 3, 12));
//
// If a key has no text, the key itself is shown. That is only logged for keys in templates.
//
// When the player chooses another language, themed texts with a key update by themselves. Code that composes texts
// listens to LanguageChanged.
#include "KeltoGameDataTypes/Enums.h"
#include "ZorvikCore/Event.h"
#include "ZorvikCore/Flow.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Services.h"
#include <map>
#include <memory>

// Fired when the texts of another language have been loaded.
struct LanguageChanged : Event<LanguageChanged>
{
};

class LocalizationInterface
{
  public:
    virtual ~LocalizationInterface() = default;
    virtual data::Language GetLanguage() const = 0;
    virtual bool IsLoaded() const = 0;
    virtual Task<bool> Load() = 0;
    virtual bool GetLocalizedString(std::string_view id, std::string& value) const = 0;
};

class LocalizationService : public Service
{
  public:
    ~LocalizationService() override;

    // Adds a source of texts, which replaces an earlier one for the same language.
    void SetLanguageInterface(std::shared_ptr<LocalizationInterface> source);

    // Loads the texts of a language, or English if it has no source. Returns false if nothing could be loaded.
    Task<bool> SetLanguage(data::Language language);
    data::Language GetCurrentLanguage() const { return _language; }

    bool GetLocalizedString(std::string_view key, std::string& text) const;
    bool GetFormattedString(std::string_view key, std::string& text,
                            std::initializer_list<FormatArgument> arguments) const;

    static data::Language GetSystemLanguage(); // the device's; English if the game doesn't support it
    static int GetPlayerLanguageChoice();      // -1 when there is none
    static void SetPlayerLanguageChoice(data::Language language);

    void SetTestMode(bool isOn) { _isTestMode = isOn; } // every text is "???"

  private:
    data::Language _language = data::Language::None;
    bool _isTestMode = false;
    std::map<data::Language, std::shared_ptr<LocalizationInterface>> _sources;
};

// Returns the text of a key in the current language, or the key itself if it has no text.
std::string Translate(const std::string& key);

// Returns the text with its placeholders filled in: `Translate("heroes_of", 3, 12)`.
template <class... V>
    requires(sizeof...(V) > 0)
std::string Translate(const std::string& key, const V&... values)
{
    return Format(Translate(key), values...);
}

// Returns the text of a key, or `otherwise` if it has none.
std::string TranslateOr(std::string_view key, std::string_view otherwise);

// Returns the text with its placeholders filled in, or the fallback: `TranslateOr("season_ends", season, season)`.
template <class... V>
    requires(sizeof...(V) > 0)
std::string TranslateOr(std::string_view key, std::string_view otherwise, const V&... values)
{
    std::string text;
    const auto* texts = ServicesManager::Get<LocalizationService>();
    const bool isThere = texts && texts->GetFormattedString(key, text, {FormatArgument(values)...});
    return isThere ? text : std::string(otherwise);
}
