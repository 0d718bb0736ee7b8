#pragma once
// Runs a piece of work, and once more if it is requested while it is running.
//
//     Task<> BountyService::RefreshBountyBoard() { return _refresh.Ask<&BountyService::AskForBounties>(*this); }
//
// The refresher is a member of the object that does the work. The task of `Ask` ends when no request is left.
#include "ZorvikCore/Flow.h"
#include "ZorvikCore/MainLoop.h"
#include <utility>

class Refresher
{
  public:
    template <auto Work, class T>
    Task<> Ask(T& owner)
    {
        _isAsked = true;
        if (!_work.IsRunning()) _work = Run<Work>(owner, this);
        return _work;
    }

    // The work calls this just before it reads its data. So this run also serves all requests that came before.
    void Join() { _isAsked = false; }

  private:
    template <auto Work, class T>
    static Task<> Run(T& owner, Refresher* self)
    {
        while (std::exchange(self->_isAsked, false)) co_await (owner.*Work)();
    }

    Task<> _work = DoneTask();
    bool _isAsked = false;
};
