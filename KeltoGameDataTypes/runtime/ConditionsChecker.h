#pragma once
// Conditions as game data writes them: "has_hero hero_ember_mage, min_account_level 5". All entries must hold; "|"
// separates them as well as ",".
//
//     auto& checker = The<ConditionsChecker>();
//     if (checker.HasMetAllConditions(offer.Conditions, true)) ...          // true: without conditions it is met
//
// What an entry means is said by the validator of its name, which its service registers:
//
//     checker.AddValidator("has_hero", [](const std::vector<std::string>& arguments, const Any&) {
//         ValidationResult result;
//         if (ConditionsChecker::CheckArgCount("has_hero", 1, arguments, result.hadError)) result.success = ...;
//         return result;
//     });
//
// Texts are lower-cased whole, so the ids in them are lower case.
#include "ZorvikCore/Any.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Text.h"
#include <functional>

struct ValidationResult
{
    bool hadError = false; // the entry can't be judged as it is written
    bool success = false;
};

using ConditionValidatorDelegate =
    std::function<ValidationResult(const std::vector<std::string>& arguments, const Any& context)>;

class ConditionsChecker : public Service
{
  public:
    // Adds a validator, in place of an earlier one of this name.
    void AddValidator(std::string name, ConditionValidatorDelegate validator);

    // `hadError` tells that an entry has no validator; after a list, whether this was so in the last text looked at.
    bool HasMetAllConditions(std::string_view conditionsString, bool blankConditionResult, const Any& context = {},
                             bool* hadError = nullptr) const;
    // Blank texts count as met.
    bool HasMetAllConditions(const std::vector<Text>& conditions, const Any& context = {},
                             bool* hadError = nullptr) const;
    bool HasMetACondition(const std::vector<Text>& conditions, bool firstBlankConditionResult,
                          bool restBlankConditionResult, const Any& context = {}, bool* hadError = nullptr) const;

    // Whether a row is there for the player now, as its ConditionsShow and ConditionsHide say.
    template <class Row>
    bool IsShown(const Row& row) const
    {
        const Text &show = row.ConditionsShow, &hide = row.ConditionsHide;
        return HasMetAllConditions(show, true) && !HasMetAllConditions(hide, false);
    }

    // Whether the text is well written, met or not.
    bool IsConditionValid(std::string_view conditionsString, const Any& context = {}) const;

    // For validators: logs a wrong count, and sets the error.
    static bool CheckArgCount(std::string_view validationName, std::size_t argsExpected,
                              const std::vector<std::string>& args, bool& hadAnError);

  private:
    // Whether the entries pass, up to the first that doesn't.
    bool Evaluate(std::string_view conditions, const Any& context, bool (*passes)(ValidationResult), bool& hadError,
                  ReportingMethod method) const;

    std::unordered_map<std::string, ConditionValidatorDelegate> _validators;
};

struct Conditions
{
    // Conditions that ask nothing about the player: "is_weekday sat sun".
    static void AddValidators(ConditionsChecker& checker);
};
