#pragma once
// Work that begins with the next frame, and is done once more if somebody asks for it while it runs.
//
//     Task<> BountyService::RefreshBountyBoard() { return _refresh.Ask<&BountyService::AskForBounties>(*this); }
//
// It is a member of the object whose work it is. The task ends when nobody has asked for more.
#include "ZorvikCore/Flow.h"
#include "ZorvikCore/MainLoop.h"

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

  private:
    template <auto Work, class T>
    static Task<> Run(T& owner, Refresher* self)
    {
        while (self->_isAsked)
        {
            co_await NextFrame(); // one reply changes several things that ask, and not all have heard of it yet
            self->_isAsked = false;
            co_await (owner.*Work)();
        }
    }

    Task<> _work = DoneTask();
    bool _isAsked = false;
};
