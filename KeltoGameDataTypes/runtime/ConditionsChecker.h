#pragma once
// Checks the conditions in game data: "has_hero hero_ember_mage, min_account_level 5". All entries must hold; they are
// separated by "," or "|".
//
//     auto& checker = The<ConditionsChecker>();
//     if (checker.HasMetAllConditions(offer.Conditions, true)) ...          // true: met if there are no conditions
//
// Each entry is checked by the validator with its name, which a service registers:
//
//     checker.AddValidator("has_hero", [](const std::vector<std::string>& arguments, const Any&) {
//         ValidationResult result;
//         if (ConditionsChecker::CheckArgCount("has_hero", 1, arguments, result.hadError)) result.success = ...;
//         return result;
//     });
//
// Conditions are converted to lower case as a whole, including the ids in them.
#include "ZorvikCore/Any.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Text.h"
#include <functional>

struct ValidationResult
{
    bool hadError = false; // the entry is written incorrectly, so it can't be checked
    bool success = false;
};

using ConditionValidatorDelegate =
    std::function<ValidationResult(const std::vector<std::string>& arguments, const Any& context)>;

class ConditionsChecker : public Service
{
  public:
    // Adds a validator, or replaces the one with this name.
    void AddValidator(std::string name, ConditionValidatorDelegate validator);

    // `hadError` is set if an entry has no validator. For a list, it only reports on the last text that was checked.
    bool HasMetAllConditions(std::string_view conditionsString, bool blankConditionResult, const Any& context = {},
                             bool* hadError = nullptr) const;
    // Blank texts count as met.
    bool HasMetAllConditions(const std::vector<Text>& conditions, const Any& context = {},
                             bool* hadError = nullptr) const;
    bool HasMetACondition(const std::vector<Text>& conditions, bool firstBlankConditionResult,
                          bool restBlankConditionResult, const Any& context = {}, bool* hadError = nullptr) const;

    // Returns whether the player may see a row now, by its ConditionsShow and ConditionsHide.
    template <class Row>
    bool IsShown(const Row& row) const
    {
        const Text &show = row.ConditionsShow, &hide = row.ConditionsHide;
        return HasMetAllConditions(show, true) && !HasMetAllConditions(hide, false);
    }

    // Returns whether the text is well-formed, no matter whether its conditions are met.
    bool IsConditionValid(std::string_view conditionsString, const Any& context = {}) const;

    // For validators: if the number of arguments is wrong, logs that and sets the error.
    static bool CheckArgCount(std::string_view validationName, std::size_t argsExpected,
                              const std::vector<std::string>& args, bool& hadAnError);

  private:
    // Returns whether all entries pass. Stops at the first that doesn't.
    bool Evaluate(std::string_view conditions, const Any& context, bool (*passes)(ValidationResult), bool& hadError,
                  ReportingMethod method) const;

    std::unordered_map<std::string, ConditionValidatorDelegate> _validators;
};

struct Conditions
{
    // Adds the validators of conditions that don't depend on the player, such as "is_weekday sat sun".
    static void AddValidators(ConditionsChecker& checker);
};
