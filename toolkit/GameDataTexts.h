#pragma once
// The texts of the game data, as the localization's source of one language.
#include "toolkit/LocalizationService.h"

class GameDataTexts : public LocalizationInterface
{
  public:
    explicit GameDataTexts(data::Language language) : _language(language) {}

    data::Language GetLanguage() const override { return _language; }
    bool IsLoaded() const override;
    Task<bool> Load() override;
    bool GetLocalizedString(std::string_view id, std::string& value) const override;

    bool HasOwn() const; // whether there are texts in this language: the others are English

    // Sets the language of the localization and of themed texts, from game data. Keys without a text show themselves.
    static Task<bool> Speak(data::Language language);

  private:
    data::Language _language;
};
