#pragma once
// An action for buttons, with a test of whether it can run now. View models hold them as properties:
//
//     // Task<> OnRankUp(), bool CanRankUp() const
//     RankUpCommand = Command::To<&SkillTab::OnRankUp, &SkillTab::CanRankUp>(this);
//     RankUpCommand->NotifyCanExecuteChanged(); // the bound buttons run the test again
//
// Both functions may take one argument. Running a command doesn't run its test. Once the object is dead, the test fails
// and running does nothing.
#include "engine/ui/Signal.h"

namespace engine
{
class Command
{
  public:
    using Action = Delegate<Task<>(const Any&)>;
    using Test = Delegate<bool(const Any&)>;

    explicit Command(Action action, Test test = {}) : _action(std::move(action)), _test(std::move(test)) {}

    template <auto Run, auto CanRun = nullptr, class T>
    static std::shared_ptr<Command> To(T* object)
    {
        Action action(object, [object](const Any& argument) {
            Task<> running = DoneTask();
            WithArgument<Run, T>(argument, [&](auto&&... value) { running = (object->*Run)(value...); });
            return running;
        });
        if constexpr (std::is_null_pointer_v<decltype(CanRun)>)
            return std::make_shared<Command>(std::move(action));
        else
            return std::make_shared<Command>(
                std::move(action), Test(object, [object](const Any& argument) {
                    bool can = false;
                    WithArgument<CanRun, T>(argument, [&](auto&&... value) { can = (object->*CanRun)(value...); });
                    return can;
                }));
    }

    bool CanExecute(const Any& argument = {}) const { return _test == Test() || _test(argument); }
    Task<> ExecuteAsync(const Any& argument = {}) const { return _action(argument); }

    Signal<> canExecuteChanged;
    void NotifyCanExecuteChanged() const { canExecuteChanged.Fire(); }

  private:
    Action _action;
    Test _test;
};
} // namespace engine
