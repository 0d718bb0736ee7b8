#include "KeltoGameDataTypes/runtime/ConditionsChecker.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/TimeService.h"
#include "ZorvikCore/Words.h"
#include <algorithm>

void ConditionsChecker::AddValidator(std::string name, ConditionValidatorDelegate validator)
{
    _validators[std::move(name)] = std::move(validator);
}

bool ConditionsChecker::Evaluate(std::string_view conditions, const Any& context, bool (*passes)(ValidationResult),
                                 bool& hadError, ReportingMethod method) const
{
    hadError = false;
    for (const std::string& entry : Split(ToLower(conditions), ",|"))
    {
        std::vector<std::string> words = Split(entry, " ");
        if (words.empty()) continue;
        const std::string name = words.front();
        words.erase(words.begin());
        const auto validator = _validators.find(name);
        if (validator == _validators.end())
        {
            hadError = true;
            Logger::Error("Trying to validate condition that doesn't exist", Owner::Default,
                          {{"condition", name}, {"full condition", entry}}, method);
            return false;
        }
        if (!passes(validator->second(words, context))) return false;
    }
    return true;
}

bool ConditionsChecker::HasMetAllConditions(std::string_view conditionsString, bool blankConditionResult,
                                            const Any& context, bool* hadError) const
{
    bool error = false;
    const bool isMet =
        conditionsString.empty()
            ? blankConditionResult
            : Evaluate(
                  conditionsString, context, [](ValidationResult result) { return result.success && !result.hadError; },
                  error, ReportingMethod::LocalAndRemote);
    if (hadError) *hadError = error;
    return isMet;
}

bool ConditionsChecker::HasMetAllConditions(const std::vector<Text>& conditions, const Any& context,
                                            bool* hadError) const
{
    return std::all_of(conditions.begin(), conditions.end(),
                       [&](const Text& text) { return HasMetAllConditions(text, true, context, hadError); });
}

bool ConditionsChecker::HasMetACondition(const std::vector<Text>& conditions, bool firstBlankConditionResult,
                                         bool restBlankConditionResult, const Any& context, bool* hadError) const
{
    for (std::size_t i = 0; i < conditions.size(); i++)
        if (HasMetAllConditions(conditions[i], i == 0 ? firstBlankConditionResult : restBlankConditionResult, context,
                                hadError))
            return true;
    return false;
}

bool ConditionsChecker::IsConditionValid(std::string_view conditionsString, const Any& context) const
{
    bool hadError = false;
    return Evaluate(
        conditionsString, context, [](ValidationResult result) { return !result.hadError; }, hadError,
        ReportingMethod::LocalOnly);
}

bool ConditionsChecker::CheckArgCount(std::string_view validationName, std::size_t argsExpected,
                                      const std::vector<std::string>& args, bool& hadAnError)
{
    if (args.size() == argsExpected) return true;
    Logger::Error("Validating condition argument count mismatch", Owner::Default,
                  {{"condition", std::string(validationName)},
                   {"argsGiven", std::to_string(args.size())},
                   {"argsExpected", std::to_string(argsExpected)}});
    hadAnError = true;
    return false;
}

static ValidationResult IsWeekday(const std::vector<std::string>& arguments, const Any&)
{
    if (arguments.empty()) return {.hadError = true};
    if (!ServicesManager::Has<TimeService>()) return {};
    const std::string today = ToLower(Format("{0:dddd}", TimeService::UTCNow()));
    const auto isToday = [&](const std::string& day) { return today.starts_with(day); };
    return {.success = std::any_of(arguments.begin(), arguments.end(), isToday)};
}

void Conditions::AddValidators(ConditionsChecker& checker)
{
    checker.AddValidator("is_weekday", IsWeekday);
}
