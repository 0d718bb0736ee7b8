#pragma once
// A table with one row for each handle of a kind, indexed by the handle's id.
//
//     HandleTable<TimeStreamHandle, float> times;
//     times[stream] += dt;                             // adds the row at its first use
//     if (const float* time = times.Find(stream)) ...
//
// Ids are small numbers that wrap after 65,535, so the table stays small too. A reference to a row is valid until
// another row is added.
#include <cstdint>
#include <vector>

namespace sim
{
template <class Handle, class Row>
class HandleTable
{
  public:
    // Null for an unset handle, or if the table has no row for this id or a higher one.
    Row* Find(Handle handle)
    {
        const std::uint32_t id = handle.IsValid() ? handle.GetId() : 0;
        return id - 1 < _rows.size() ? &_rows[id - 1] : nullptr;
    }

    const Row* Find(Handle handle) const { return const_cast<HandleTable*>(this)->Find(handle); }

    Row& operator[](Handle handle)
    {
        if (handle.GetId() > _rows.size()) _rows.resize(handle.GetId());
        return _rows.at(handle.GetId() - 1);
    }

    void Clear() { _rows.clear(); }

  private:
    std::vector<Row> _rows; // by id, starting at 1
};
} // namespace sim
