#include "login/Languages.h"
#include <algorithm>
#include <iterator>

namespace login
{
// For languages that the partner doesn't offer, its code is that of English.
static constexpr LanguageNames languages[] = {{"af", "Afrikaans", "AF"},
                                              {"ar", "Arabic", "AR"},
                                              {"eu", "Basque", "EU"},
                                              {"be", "Belarusian", "BY"},
                                              {"bg", "Bulgarian", "BG"},
                                              {"ca", "Catalan", "CA"},
                                              {"zh", "Chinese", "ZH"},
                                              {"cs", "Czech", "CS"},
                                              {"da", "Danish", "DA"},
                                              {"nl", "Dutch", "NL"},
                                              {"en", "English", "EN"},
                                              {"et", "Estonian", "ET"},
                                              {"fo", "Faroese", "FO"},
                                              {"fi", "Finnish", "FI"},
                                              {"fr", "French", "FR"},
                                              {"de", "German", "DE"},
                                              {"el", "Greek", "EL"},
                                              {"he", "Hebrew", "IW"},
                                              {"hu", "Hungarian", "EN"},
                                              {"is", "Icelandic", "IS"},
                                              {"id", "Indonesian", "IN"},
                                              {"it", "Italian", "IT"},
                                              {"ja", "Japanese", "JA"},
                                              {"ko", "Korean", "KO"},
                                              {"lv", "Latvian", "LV"},
                                              {"lt", "Lithuanian", "LT"},
                                              {"no", "Norwegian", "NO"},
                                              {"pl", "Polish", "PL"},
                                              {"pt", "Portuguese", "PT"},
                                              {"ro", "Romanian", "RO"},
                                              {"ru", "Russian", "RU"},
                                              {"sh", "SerboCroatian", "SH"},
                                              {"sk", "Slovak", "SK"},
                                              {"sl", "Slovenian", "SL"},
                                              {"es", "Spanish", "ES"},
                                              {"sv", "Swedish", "SV"},
                                              {"th", "Thai", "TH"},
                                              {"tr", "Turkish", "TR"},
                                              {"uk", "Ukrainian", "UK"},
                                              {"vi", "Vietnamese", "VI"},
                                              {"zh-Hans", "ChineseSimplified", "EN"},
                                              {"zh-Hant", "ChineseTraditional", "EN"},
                                              {"", "Unknown", "EN"}};

const LanguageNames& NamesOfLanguage(std::string_view code)
{
    const auto* found = std::ranges::find(languages, code, &LanguageNames::code);
    return found == std::end(languages) ? *std::prev(found) : *found;
}
} // namespace login
