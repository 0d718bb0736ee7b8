#pragma once
// Texts by key, in the player's language. Each language has a source of its texts:
//
//     localization->SetLanguageInterface(std::make_shared<GameDataTexts>(data::Language::French));
//     if (!co_await localization->SetLanguage(data::Language::French)) …
//     SetTitle(Translate(hero->Name));
//     SetCount(Translate("heroes_of", 3, 12));
//
// A key without a text is shown as it is, and never logged.
//
// When the player chooses another language, themed texts with a key change by themselves. Code that puts texts together
// listens to LanguageChanged.
#include "KeltoGameDataTypes/Enums.h"
#include "ZorvikCore/Event.h"
#include "ZorvikCore/Flow.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Services.h"
#include <map>
#include <memory>

// The texts of another language are loaded.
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

    // Adds a source, in place of an earlier one for the same language.
    void SetLanguageInterface(std::shared_ptr<LocalizationInterface> source);

    // Loads the texts of a language, or English where it has no source. False when nothing could be loaded.
    Task<bool> SetLanguage(data::Language language);
    data::Language GetCurrentLanguage() const { return _language; }

    bool GetLocalizedString(std::string_view key, std::string& text) const;
    bool GetFormattedString(std::string_view key, std::string& text,
                            std::initializer_list<FormatArgument> arguments) const;

    static data::Language GetSystemLanguage(); // the device's; English where the game doesn't speak it
    static int GetPlayerLanguageChoice();      // -1 when there is none
    static void SetPlayerLanguageChoice(data::Language language);

    void SetTestMode(bool isOn) { _isTestMode = isOn; } // every text is "???"

  private:
    data::Language _language = data::Language::None;
    bool _isTestMode = false;
    std::map<data::Language, std::shared_ptr<LocalizationInterface>> _sources;
};

// The text of a key, by the registered service; the key itself where there is no text.
std::string Translate(const std::string& key);

// The text with values in its places: `Translate("heroes_of", 3, 12)`.
template <class... V>
    requires(sizeof...(V) > 0)
std::string Translate(const std::string& key, const V&... values)
{
    return Format(Translate(key), values...);
}

// The text of a key, or else the given words.
std::string TranslateOr(std::string_view key, std::string_view otherwise);

// The text with values in its places, or else the given words: `TranslateOr("season_ends", season, season)`.
template <class... V>
    requires(sizeof...(V) > 0)
std::string TranslateOr(std::string_view key, std::string_view otherwise, const V&... values)
{
    std::string text;
    const auto* texts = ServicesManager::Get<LocalizationService>();
    const bool isThere = texts && texts->GetFormattedString(key, text, {FormatArgument(values)...});
    return isThere ? text : std::string(otherwise);
}
