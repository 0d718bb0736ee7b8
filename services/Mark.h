#pragma once
// A flag that is set as long as the mark lives: "this is under way", however the flow ends.
//
//     if (_isClaiming) co_return nullptr;
//     const Mark claiming(_isClaiming);
class Mark
{
  public:
    explicit Mark(bool& flag) : _flag(flag) { _flag = true; }
    Mark(const Mark&) = delete;
    ~Mark() { _flag = false; }

  private:
    bool& _flag;
};
