#pragma once
// Looks up translated texts in the game data, for the localization.
//
//     std::string text;
//     if (StringDataUtility::GetLocalizedString(gameData->GetResource<SO_StringData>(), id, language, text)) ...
#include "KeltoGameDataTypes/Enums.h"
#include "KeltoGameDataTypes/Families.h"

struct StringDataUtility
{
    // Returns the language for a code, such as French for "fr"; None for anything but the six codes.
    static data::Language GetLanguageForLanguageCode(std::string_view iso6391Code);

    // Returns false and an empty text if there is no text in this language.
    static bool GetLocalizedString(const SO_StringData* texts, std::string_view id, data::Language language,
                                   std::string& text);

    // Finds the text in this language, or otherwise in English.
    static bool GetTextForPlayer(const SO_StringData* texts, std::string_view id, data::Language language,
                                 std::string& text);
};
