#include "services/Condition.h"
#include "KeltoGameDataTypes/runtime/ConditionsChecker.h"
#include "ZorvikCore/DebugCommand.h"
#include "ZorvikCore/Format.h"
#include "toolkit/StartupManager.h"

namespace
{
struct Entry
{
    std::string name;
    int argumentCount;
    Condition::Holds holds;

    ValidationResult operator()(const Condition::Arguments& arguments, const Any&) const
    {
        ValidationResult result;
        if (argumentCount != Condition::anyCount &&
            !ConditionsChecker::CheckArgCount(name, static_cast<std::size_t>(argumentCount), arguments,
                                              result.hadError))
            return result;
        const auto answer = holds(arguments);
        return {.hadError = !answer, .success = answer.value_or(false)};
    }
};

std::vector<Entry>& Entries()
{
    static std::vector<Entry> entries;
    return entries;
}
} // namespace

Condition::Condition(std::string name, int argumentCount, Holds holds)
{
    Entries().push_back({std::move(name), argumentCount, holds});
}

static Task<TaskResult> MakeConditionsChecker()
{
    auto* checker = ServicesManager::Set<ConditionsChecker>(Make<ConditionsChecker>());
    Conditions::AddValidators(*checker);
    for (const Entry& entry : Entries()) checker->AddValidator(entry.name, entry);
    return DoneTask(TaskResult::Success());
}

static const StartStep step{"ConditionsChecker", &MakeConditionsChecker, {.after = {"boot"}}};

static Task<DebugResult> CheckCondition(std::string condition)
{
    const auto& checker = The<ConditionsChecker>();
    if (!checker.IsConditionValid(condition))
        return DoneTask(DebugResult{false, "'" + condition + "' is not a valid condition check"});
    const bool isMet = checker.HasMetAllConditions(condition, false);
    return DoneTask(DebugResult{isMet, Format("'{0}' -> {1}", condition, isMet)});
}

static const DebugCommand check{"Condition Check", "Calls ConditionsChecker Service to check input condition",
                                &CheckCondition};
