#pragma once
// Work that is done once more if somebody asks for it while it runs.
//
//     Task<> BountyService::RefreshBountyBoard() { return _refresh.Ask<&BountyService::AskForBounties>(*this); }
//
// The refresher is a member of the object whose work it is. Ask's task ends when nobody has asked for more.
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

    // The work calls this before it looks: whoever has asked until now needs no other round.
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
