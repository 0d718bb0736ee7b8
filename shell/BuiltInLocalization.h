#pragma once
// The texts that ship with the program, for messages shown before the game data is loaded.
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "toolkit/LocalizationService.h"

class BuiltInLocalizationInterface : public LocalizationInterface
{
  public:
    // The texts of all languages, loaded once.
    struct Texts
    {
        std::shared_ptr<const SO_StringData> rows; // null until they are loaded
    };

    BuiltInLocalizationInterface(data::Language language, std::shared_ptr<Texts> texts)
        : _language(language), _texts(std::move(texts))
    {
    }

    data::Language GetLanguage() const override { return _language; }
    bool IsLoaded() const override { return _texts->rows != nullptr; }
    Task<bool> Load() override;
    bool GetLocalizedString(std::string_view id, std::string& value) const override;

    // Switches the game to these texts, in the given language.
    static Task<bool> Speak(data::Language language);

  private:
    const data::Language _language;
    const std::shared_ptr<Texts> _texts;
};
