#pragma once
// Sets a flag, such as "a claim is running", for as long as the mark lives. So it is reset however the flow ends.
//
//     if (_isClaiming) co_return nullptr;
//     const Mark claiming(_isClaiming);
//
// With a `Change`, other flows can wait until the flag is reset:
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
