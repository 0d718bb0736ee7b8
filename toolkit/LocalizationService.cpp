#include "toolkit/LocalizationService.h"
#include "KeltoGameDataTypes/runtime/StringDataUtility.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Reflect.h"
#include "ZorvikCore/Words.h"
#include "engine/device/Device.h"
#include "engine/device/Preferences.h"
#include "engine/scene/Engine.h"

static NumberMarks MarksOf(data::Language language)
{
    using data::Language;
    return language == Language::English  ? NumberMarks::PointAndComma
           : language == Language::French ? NumberMarks::CommaAndSpace
                                          : NumberMarks::CommaAndPoint;
}

static constexpr const char* choiceKey = "kPlayerLanguageChoice";

void LocalizationService::SetLanguageInterface(std::shared_ptr<LocalizationInterface> source)
{
    if (source) _sources[source->GetLanguage()] = std::move(source);
}

Task<bool> LocalizationService::SetLanguage(data::Language language)
{
    _language = language;
    if (!_sources.contains(language))
    {
        Logger::Error("Failed to get language, localization does not exists", Owner::Tag10,
                      {{"language", ToText(language)}});
        _language = data::Language::English;
        if (!_sources.contains(_language)) co_return false;
    }
    const auto source = _sources.at(_language);
    const bool isLoaded = source->IsLoaded() || co_await source->Load();
    if (!isLoaded) co_return false;
    SetNumberMarks(MarksOf(_language));
    LanguageChanged::Fire();
    co_return true;
}

LocalizationService::~LocalizationService()
{
    SetNumberMarks(NumberMarks::PointAndComma);
}

bool LocalizationService::GetLocalizedString(std::string_view key, std::string& text) const
{
    text = _isTestMode ? "???" : "";
    if (_isTestMode) return true;
    const auto source = _sources.find(_language);
    return !Trim(key).empty() && source != _sources.end() && source->second->GetLocalizedString(key, text);
}

std::string Translate(const std::string& key)
{
    return TranslateOr(key, key);
}

std::string TranslateOr(std::string_view key, std::string_view otherwise)
{
    std::string text;
    const auto* texts = ServicesManager::Get<LocalizationService>();
    return texts && texts->GetLocalizedString(key, text) ? text : std::string(otherwise);
}

bool LocalizationService::GetFormattedString(std::string_view key, std::string& text,
                                             std::initializer_list<FormatArgument> arguments) const
{
    if (!GetLocalizedString(key, text)) return false;
    if (!_isTestMode) text = FormatAll(text, arguments);
    return true;
}

data::Language LocalizationService::GetSystemLanguage()
{
    auto* engine = engine::Engine::Current();
    const std::string wanted = engine ? ToLower(engine->Part<engine::Device>().facts.language) : "";
    const auto language = StringDataUtility::GetLanguageForLanguageCode(wanted.substr(0, 2));
    return language == data::Language::None ? data::Language::English : language;
}

int LocalizationService::GetPlayerLanguageChoice()
{
    auto* engine = engine::Engine::Current();
    return engine ? engine->Part<engine::Preferences>().Integer(choiceKey).value_or(-1) : -1;
}

void LocalizationService::SetPlayerLanguageChoice(data::Language language)
{
    auto* engine = engine::Engine::Current();
    if (!engine) return;
    auto& preferences = engine->Part<engine::Preferences>();
    preferences.Set(choiceKey, static_cast<int>(language));
    preferences.Save();
}
