#pragma once
// Supplies the LocalizationService with the game data's texts in one language.
#include "toolkit/LocalizationService.h"

class GameDataTexts : public LocalizationInterface
{
  public:
    explicit GameDataTexts(data::Language language) : _language(language) {}

    data::Language GetLanguage() const override { return _language; }
    bool IsLoaded() const override;
    Task<bool> Load() override;
    bool GetLocalizedString(std::string_view id, std::string& value) const override;

    bool HasOwn() const; // whether any text is written in this language; if not, players see English

    // Switches all texts, including themed ones, to a language of the game data. Missing texts show their key.
    static Task<bool> Speak(data::Language language);

  private:
    data::Language _language;
};
