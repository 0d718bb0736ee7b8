#pragma once
// Texts by key, in the player's language. Who has texts of a language registers as its source:
//
//     localization->SetLanguageInterface(std::make_shared<GameDataTexts>(data::Language::French));
//     if (!co_await localization->SetLanguage(data::Language::French)) …
//     SetTitle(Translate(hero->Name));
//     SetCount(Translate("heroes_of", 3, 12));
//
// A key without a text is shown itself; it is never logged.
//
// When the player chooses another language, themed texts with a key change by themselves. Who puts texts together
// listens to LanguageChanged.
#include "KeltoGameDataTypes/Enums.h"
#include "ZorvikCore/Event.h"
#include "ZorvikCore/Flow.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Services.h"
#include <map>
#include <memory>

// The texts of another language can be had now.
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

    // In place of one for the same language.
    void SetLanguageInterface(std::shared_ptr<LocalizationInterface> source);

    // English where the language has no source. False when nothing could be loaded.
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

// By the registered service; the key itself where there is no text.
std::string Translate(const std::string& key);

// With values in its places: `Translate("heroes_of", 3, 12)`.
template <class... V>
    requires(sizeof...(V) > 0)
std::string Translate(const std::string& key, const V&... values)
{
    return Format(Translate(key), values...);
}

// Where there is no text, other words.
std::string TranslateOr(std::string_view key, std::string_view otherwise);
