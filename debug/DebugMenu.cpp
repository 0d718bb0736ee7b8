#include "debug/DebugMenu.h"
#include "ZorvikCore/DebugCommand.h"
#include "ZorvikCore/Sort.h"
#include "ZorvikCore/Words.h"
#include "engine/device/Preferences.h"
#include "engine/scene/Engine.h"
#include "engine/ui/InputField.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/Shown.h"
#include "toolkit/ui/ZorvikText.h"
#include "widgets/GenericDialog.h"
#include <map>

using engine::Preferences;

namespace debug
{
REFLECT(DebugMenu, ScreenDialogController, Field(_inputField), Field(_scrollView))
REFLECT(DebugOptionCell, ScrollViewContentCell, Field(_title), Method(Help), Method(Run), Field(_input))

constexpr const char* FILTER_TEXT_VALUE_KEY = "debug_menu_filter_text_value";

static std::map<const DebugCommand*, std::string> typed; // each command's input, kept while the menu is closed

static Task<> Open(Instruction instruction)
{
    return DebugMenu::Show(std::move(instruction));
}

static bool IsAllowed()
{
    return !DebugCommand::All().empty();
}

static const Route route{
    "ui-screen-debug_menu", &Open, {.reachedFrom = Route::Buttons, .isShown = &IsAllowed, .isForAnybody = true}};

static void ShowMessage(std::string title, std::string text)
{
    const bool isList = text.find("<link=") != text.npos;
    GenericDialog::InitData data{.title = std::move(title),
                                 .body = std::move(text),
                                 .showsConfirmButton = true,
                                 .cancelOnDividerClick = true,
                                 .prelocalized = true,
                                 .componentOptions = DialogLinks::Clipboardable};
    isList ? GenericDialog::ShowScrollable(std::move(data)) : GenericDialog::Show(std::move(data));
}

// Runs a command and shows its result, even if the menu has been closed by then.
static Task<> RunAndTell(const DebugCommand* command, std::string input)
{
    if (const auto result = co_await command->Run(std::move(input)))
        ShowMessage(result->success ? "Success" : "Failed", result->text);
}

// --- the menu

Task<> DebugMenu::Show(Instruction)
{
    return IsAllowed() ? The<ScreenDirector>().PushDialogWithAddress("ui-screen-debug_menu") : DoneTask();
}

Task<> DebugMenu::OnPreloadScreen(Any)
{
    const auto& stored = engine::Engine::Current()->Part<Preferences>();
    _inputField->SetTextSilently(stored.Text(FILTER_TEXT_VALUE_KEY).value_or(""));
    _inputField->changed.Add<&DebugMenu::OnFilterChanged>(this);
    ApplyFilter();
    return DoneTask();
}

void DebugMenu::OnFilterChanged(const std::string& text)
{
    auto& stored = engine::Engine::Current()->Part<Preferences>();
    stored.Set(FILTER_TEXT_VALUE_KEY, text);
    stored.Save();
    ApplyFilter();
}

void DebugMenu::ApplyFilter()
{
    _currentOptions.clear();
    const std::string wanted = ToLower(_inputField->Text());
    for (const DebugCommand* command : DebugCommand::All())
        if (ToLower(command->label).find(wanted) != std::string::npos) _currentOptions.push_back(command);
    StableSort(_currentOptions,
               [](const DebugCommand* a, const DebugCommand* b) { return ToLower(a->label) < ToLower(b->label); });
    _scrollView->RecreateAllCells();
}

void DebugMenu::ConfigureCellForIndex(ScrollViewContentCell& cell, int index)
{
    static_cast<DebugOptionCell&>(cell).Show(*_currentOptions.at(static_cast<std::size_t>(index)));
}

// --- a row

void DebugOptionCell::Show(const DebugCommand& command)
{
    _command = &command;
    _title->SetText(command.label);
    SetShown(_input, command.takesInput);
    _input->SetTextSilently(typed[_command]);
    _input->changed.Add<&DebugOptionCell::Remember>(this);
}

void DebugOptionCell::Remember(const std::string& text)
{
    typed[_command] = text;
}

void DebugOptionCell::Run()
{
    RunAndTell(_command, _input->Text()).Forget();
}

void DebugOptionCell::Help()
{
    ShowMessage(_command->label + " Help", _command->help());
}
} // namespace debug
