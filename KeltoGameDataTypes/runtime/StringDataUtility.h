#pragma once
// The game's translated texts: what the localization finds in game data.
//
//     std::string text;
//     if (StringDataUtility::GetLocalizedString(gameData->GetResource<SO_StringData>(), id, language, text)) ...
#include "KeltoGameDataTypes/Enums.h"
#include "KeltoGameDataTypes/Families.h"

struct StringDataUtility
{
    // "fr" is French; None for anything else than the six codes.
    static data::Language GetLanguageForLanguageCode(std::string_view iso6391Code);

    // False, and an empty text, when there is none in this language.
    static bool GetLocalizedString(const SO_StringData* texts, std::string_view id, data::Language language,
                                   std::string& text);

    // The text in this language, or else in English.
    static bool GetTextForPlayer(const SO_StringData* texts, std::string_view id, data::Language language,
                                 std::string& text);
};
