#pragma once
// The developer menu: a list of all DebugCommands, with a filter. A tap on the game's version opens it.
#include "toolkit/screens/ScreenController.h"
#include "toolkit/ui/lists/ScrollViewContentController.h"
#include "widgets/Navigation.h"

class DebugCommand;
class ZorvikText;

namespace engine
{
class InputField;
}

namespace debug
{
class DebugMenu : public ScreenDialogController, public IScrollViewContentControllerDataSource
{
    REFLECTED(DebugMenu)
  public:
    static Task<> Show(Instruction instruction = nullptr); // does nothing if commands aren't allowed

    Task<> OnPreloadScreen(Any userData) override;

    int NumberOfCellsInTable() const override { return static_cast<int>(_currentOptions.size()); }
    void ConfigureCellForIndex(ScrollViewContentCell& cell, int index) override;

  private:
    void OnFilterChanged(const std::string& text);
    void ApplyFilter();

    std::vector<const DebugCommand*> _currentOptions;
    Ref<engine::InputField> _inputField;
    Ref<ScrollViewContentController> _scrollView;
};

class DebugOptionCell : public ScrollViewContentCell
{
    REFLECTED(DebugOptionCell)
  public:
    void Show(const DebugCommand& command);

  private:
    void Run();
    void Help();
    void Remember(const std::string& text);

    const DebugCommand* _command = nullptr;
    Ref<ZorvikText> _title;
    Ref<engine::InputField> _input;
};
} // namespace debug
