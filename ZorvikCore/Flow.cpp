#include "ZorvikCore/Flow.h"
#include "ZorvikCore/EngineLogBridge.h"
#include "ZorvikCore/MainLoop.h"
#include <stdexcept>

static FlowCore* running = nullptr;

void WaitNode::WakeAll()
{
    if (Empty()) return;
    WaitNode now; // takes the whole list over
    now.LinkBefore(*this);
    Unlink();
    while (!now.Empty())
    {
        WaitNode* first = now.next;
        first->Unlink();
        first->wake(*first);
    }
}

void FlowCore::Begin(Object* object)
{
    if (!MainLoop::IsMainThread()) throw std::logic_error("Flows begin on the main thread only");
    nextRunning = running;
    if (nextRunning) nextRunning->prevRunning = this;
    running = this;
    JoinOwner(object);
}

void FlowCore::JoinOwner(Object* object)
{
    owner = object;
    if (!owner) return;
    prevOwned = nullptr;
    nextOwned = owner->_flows;
    if (nextOwned) nextOwned->prevOwned = this;
    owner->_flows = this;
}

void FlowCore::LeaveOwner()
{
    if (!owner) return;
    (prevOwned ? prevOwned->nextOwned : owner->_flows) = nextOwned;
    if (nextOwned) nextOwned->prevOwned = prevOwned;
    owner = nullptr;
}

void FlowCore::MoveTo(Object& object)
{
    if (!frame || state != FlowState::Running) return;
    if (owner && !firstOwner)
    {
        firstOwner = owner;
        ++firstOwner->_movedFlows;
    }
    LeaveOwner();
    JoinOwner(&object);
    if (!object.Alive() && waitsAt && !goesOn) EndWait();
}

void FlowCore::End()
{
    if (!frame || state != FlowState::Running) return;
    ended = true;
    if (waitsAt) EndWait();
}

void FlowCore::Finish(FlowState result)
{
    ++refs; // a waiter may drop the last reference
    state = result;
    if (frame)
    {
        (prevRunning ? prevRunning->nextRunning : running) = nextRunning;
        if (nextRunning) nextRunning->prevRunning = prevRunning;
        LeaveOwner();
        if (firstOwner) --firstOwner->_movedFlows;
    }
    waiters.WakeAll();
    Release();
}

void FlowCore::Release()
{
    if (--refs > 0) return;
    if (error && !errorSeen) EngineLogBridge::OnException(error, "a task");
    if (frame)
        frame.destroy();
    else
        delete this;
}

void FlowCore::EndWait()
{
    WaitNode* place = waitsAt;
    place->Unlink();
    place->wake(*place);
}

void FlowCore::EndFlowsOf(Object& dead)
{
    // Ending a flow can end others, so the search starts over.
    for (auto* flow = dead._flows; flow;)
        if (flow->waitsAt && !flow->goesOn)
        {
            flow->EndWait();
            flow = dead._flows;
        }
        else
            flow = flow->nextOwned;
}

void FlowCore::EndAll()
{
    for (auto* flow = running; flow; flow = flow->nextRunning) flow->ended = true;
    for (auto* flow = running; flow;)
        if (flow->waitsAt)
        {
            flow->ended = true; // a guard of another ended flow may just have started it
            flow->EndWait();
            flow = running;
        }
        else
            flow = flow->nextRunning;
}

std::size_t FlowCore::RunningCount()
{
    std::size_t count = 0;
    for (auto* flow = running; flow; flow = flow->nextRunning) count++;
    return count;
}

Task<> DoneTask()
{
    Completion<> done;
    done.Set();
    return done.Get();
}

namespace
{
// The result of WhenAny. It has a node in each task's list of waiters; the first to be woken sets the result.
struct FirstOfMany : FlowResult<std::size_t>
{
    struct Place : WaitNode
    {
        FirstOfMany* whole = nullptr;
        FlowCore* task = nullptr;
    };

    std::vector<Place> places;

    explicit FirstOfMany(const std::vector<FlowCore*>& tasks) : places(tasks.size())
    {
        for (std::size_t i = 0; i < tasks.size(); i++)
        {
            places[i].whole = this;
            places[i].task = tasks[i];
            ++tasks[i]->refs;
            places[i].wake = [](WaitNode& node) {
                auto& place = static_cast<Place&>(node);
                place.whole->Choose(static_cast<std::size_t>(&place - place.whole->places.data()));
            };
            places[i].LinkBefore(tasks[i]->waiters);
        }
    }

    ~FirstOfMany() override { LetGo(); }

    void LetGo()
    {
        for (auto& place : places)
        {
            place.Unlink();
            if (place.task) std::exchange(place.task, nullptr)->Release();
        }
    }

    void Choose(std::size_t first)
    {
        ++refs;
        value = first;
        LetGo();
        Finish(FlowState::Done);
        Release();
    }
};
} // namespace

Task<std::size_t> WhenAnyOf(std::vector<FlowCore*> tasks)
{
    for (std::size_t i = 0; i < tasks.size(); i++)
        if (tasks[i]->state != FlowState::Running) return DoneTask(i);
    auto* first = new FirstOfMany(tasks);
    Task<std::size_t> task(first);
    first->Release(); // from here on only its waiters keep it
    return task;
}
