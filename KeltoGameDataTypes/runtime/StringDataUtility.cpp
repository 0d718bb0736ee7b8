#include "KeltoGameDataTypes/runtime/StringDataUtility.h"
#include "KeltoGameDataTypes/schema/strings_generated.h"
#include "ZorvikCore/Words.h"
#include <algorithm>

using data::Language;

static constexpr std::string_view languageCodes[] = {"en", "fr", "es", "de", "it", "pt"};

Language StringDataUtility::GetLanguageForLanguageCode(std::string_view iso6391Code)
{
    const auto* code = std::find(std::begin(languageCodes), std::end(languageCodes), iso6391Code);
    return code == std::end(languageCodes) ? Language::None : static_cast<Language>(code - languageCodes);
}

bool StringDataUtility::GetLocalizedString(const SO_StringData* texts, std::string_view id, Language language,
                                           std::string& text)
{
    text.clear();
    if (!texts || language < Language::English || language >= Language::NumLanguages) return false;
    const auto* rows = texts->GetItem(id);
    if (!rows) return false;
    const std::string_view code = languageCodes[static_cast<int>(language)];
    for (const data::StringDataT& row : *rows)
    {
        if (!row.Text || !ToLower(row.Filename.Str()).ends_with(code)) continue;
        text = row.Text.Str();
        return true;
    }
    return false;
}

bool StringDataUtility::GetTextForPlayer(const SO_StringData* texts, std::string_view id, data::Language language,
                                         std::string& text)
{
    return GetLocalizedString(texts, id, language, text) ||
           GetLocalizedString(texts, id, data::Language::English, text);
}
