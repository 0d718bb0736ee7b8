#pragma once
// A flag that is set as long as the mark lives: "this is under way", however the flow ends.
//
//     if (_isClaiming) co_return nullptr;
//     const Mark claiming(_isClaiming);
//
// Others may wait for its end:
//
//     while (_isShowing) co_await _change.Next();
//     const Mark showing(_isShowing, _change);
#include "ZorvikCore/Change.h"

class Mark
{
  public:
    explicit Mark(bool& flag) : _flag(flag) { _flag = true; }
    Mark(bool& flag, const Change& change) : _flag(flag), _change(&change) { _flag = true; }
    Mark(const Mark&) = delete;

    ~Mark()
    {
        _flag = false;
        if (_change) _change->Tell();
    }

  private:
    bool& _flag;
    const Change* _change = nullptr;
};
