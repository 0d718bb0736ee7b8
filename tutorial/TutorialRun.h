#pragma once
// One run of a sequence. Parts get what they need from it, and hand it the effects that outlast them:
//
//     static Task<> Play(TutorialRun& run, SetAbilityEnabled part)
//     {
//         Enable(part.heroId, part.enabled);
//         run.Keep("ability", part.enabled ? nullptr : MakeEffect([part] { Enable(part.heroId, true); }));
//         co_return;
//     }
//
// The flows of parts end with the run. What a run has blocked, darkened, shown or disabled is undone when its sequence
// ends, however it ends. Its restrictions in a battle are undone when it is ended by force: at the latest when the
// battle ends or restarts.
#include "tutorial/Sequence.h"
#include "tutorial/TutorialOverlay.h"
#include <functional>
#include <map>

namespace tutorial
{
// A handle that undoes something when the last copy of it is gone.
using Effect = std::shared_ptr<void>;

template <class F>
Effect MakeEffect(F undo)
{
    struct Undoing
    {
        F undo;
        ~Undoing() { undo(); }
    };
    return std::make_shared<Undoing>(std::move(undo));
}

Effect ShownUntilThen(Ref<engine::SceneObject> object); // destroys the object when the effect ends

// A part whose picture, text or mark stays while later parts play.
struct DisposableStepPart : StepPart
{
    RECORD(DisposableStepPart)
    int disposeAfterNStepParts = 0; // ends when this many parts have started after it; 0: with the sequence
    bool autoDisposeAfterStepEnds = false;
};

// A part that is currently playing.
struct RunningPart
{
    std::string internalId; // "tutorial_first_battle.2.1"; parts within it append ".0", ".1" and so on
    StepPartTypes type{};
    StepPart common;
    int within = 0; // the number of parts played within it
};

class TutorialRun : public Object
{
  public:
    struct Options
    {
        std::string name; // the tutorial's address
        std::string checkpoint;
        bool isHint = false;
        bool writesRecord = false;
        ForceEndTutorialStyles style{};
        Ref<TutorialRun> outer; // started this one, and waits for its end
    };

    explicit TutorialRun(Options options);
    ~TutorialRun() override;

    const Options& GetOptions() const { return _options; }
    const std::string& Name() const { return _options.name; }
    bool IsHint() const { return _options.isHint; }
    void SetStyle(ForceEndTutorialStyles style) { _options.style = style; }
    void SetTutorial(std::string name, bool writesRecord);
    void Lock(); // blocks other tutorials
    bool IsBlocking() const { return _overlay && _overlay->IsBlocking(); }
    bool TakesAllTouches() const; // also if it has hidden the battle's interface, or the outer run takes all touches

    Task<> Play(std::shared_ptr<const Sequence> sequence); // from the checkpoint, if the run has one
    void EndSequence();
    Task<> Ended() const { return _ended.Get(); }

    const std::vector<std::shared_ptr<RunningPart>>& RunningParts() const { return _running; }

    // --- for parts
    TutorialOverlay* Overlay();                                        // null without a canvas, or once the run is over
    void Keep(const std::string& what, Effect effect);                 // replaces the effect kept by that name
    static constexpr const char* battleInterface = "battle interface"; // name of the effect that keeps it hidden
    void Show(Effect effect, const DisposableStepPart& part);
    void UndoIfForced(const std::string& what, void (*undo)());
    void KeepBeyondEnd(Owned<Object> object); // until the run is ended by force, or the object dropped
    void Drop(const Object* object);
    bool Lasts() const { return !_beyond.empty() || !_restrictions.empty(); }
    void EndByForce(); // only for the service

    // Plays a part that belongs to the running one. An absent part counts as done.
    template <class T>
    Task<> PlayWithin(T part)
    {
        return PlayPart({&PartKinds::Of(TypeOf<T>()), 0, std::make_shared<const T>(std::move(part))}, IdWithin());
    }

    template <class T>
    Task<> PlayWithin(std::optional<T> part)
    {
        return part ? PlayWithin(std::move(*part)) : DoneTask();
    }

    // Call this in each frame in which a tagged element that the player needs is missing. After ten seconds in which
    // the player can't do anything, or three outside a battle, the tutorial is ended by force.
    void Miss(const std::string& element);
    void ForgetMissing() { _missingSeconds = 0; }
    Task<> AwaitMissing(Task<> coming, std::string what); // the same while waiting for anything else

  private:
    std::string IdWithin();
    Task<> PlayPart(Sequence::Part part, std::string internalId);
    void CountPartBegun();
    void TutorialLocker() {}

    struct Shown
    {
        Effect effect;
        int partsLeft;
        bool endsWithStep;
    };

    Options _options;
    Completion<> _ended;
    std::vector<std::shared_ptr<RunningPart>> _running;
    std::map<std::string, Effect> _kept;
    std::vector<Shown> _shown;
    std::map<std::string, void (*)()> _restrictions;
    std::vector<Owned<Object>> _beyond;
    Ref<TutorialOverlay> _overlay;
    double _missingSeconds = 0;
};
} // namespace tutorial
