#pragma once
// Runs the operations of the ScreenDirector one at a time. When this object dies, running and queued ones end.
#include "toolkit/screens/ScreenDirector.h"

class ScreenNavigation : public Object
{
  public:
    enum class PushMode
    {
        Push,
        ReplaceCurrent,
        ReplaceAll
    };

    enum class Divider
    {
        Show,
        Leave
    };

    explicit ScreenNavigation(ScreenDirector& director) : _director(director) {}

    Task<> PushScreen(std::string address, Any userData, PushMode mode);
    // `shown`, if given, is set to the dialog as soon as that is made.
    Task<> PushDialog(std::string address, Any userData, Divider divider, bool isReplacement,
                      std::shared_ptr<Ref<ScreenController>> shown = nullptr);
    Task<> PopScreen();
    Task<> PopAllScreens();
    Task<> PopDialog(Ref<ScreenDialogController> dialog, bool playOutAnimation, bool isReplacement);
    Task<> PopDialog(std::string address, bool playOutAnimation, bool isReplacement);
    Task<> PopAllDialogs(bool playOutAnimations);

    // Logs a load or a step of a screen that takes long, since nothing else can be shown meanwhile.
    void ReportSlowStep();

  private:
    class Turn;
    class Newcomer;
    class RunningStep;
    struct Stopwatch;

    Task<Ref<ScreenController>> Load(std::string address, ScreenKind kind);
    Task<> MakeRoom(PushMode mode);
    Task<> RemoveScreen(bool showNext);
    Task<> RemoveDialog(Ref<ScreenDialogController> dialog, bool playOutAnimation, bool isReplacement);
    Task<> RemoveDialogs(bool playOutAnimations);
    void FocusTop();
    void Discard(ScreenController& screen);
    void Put(ScreenController& screen, std::size_t siblingIndex, float z);

    template <auto M, class... A>
    Task<> Step(Ref<ScreenController> screen, const char* name, A... arguments);

    ScreenDirector& _director;
    std::vector<int> _line; // numbers of the running operation and the queued ones
    int _lastTurn = 0;

    struct
    {
        const char* name = nullptr;
        std::string screen;
        double since = 0;
    } _step;
};
