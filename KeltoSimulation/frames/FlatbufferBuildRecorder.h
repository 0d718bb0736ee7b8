#pragma once
// Measures the size of update frame batches, and of each kind of record in them.
#include "SimUpdateDataTypes/Frames.h"
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace sim
{
class FlatbufferBuildRecorder
{
  public:
    // The kinds of records by tag, the largest first.
    struct Report
    {
        std::vector<std::pair<std::string, float>> tagAvgSizes;
        std::vector<std::pair<std::string, int>> tagAvgFrequency; // records per batch, rounded down
        std::vector<std::pair<std::string, float>> tagAvgImpact;  // bytes per batch
        float avgTotalUpdateSize = 0;
    };

    // Adds the frame that was written last, and the size of its batch.
    void AddUpdate(const frames::SimUpdateFrameT& frame, std::size_t bytes);

    Report ProduceReport() const;
    void LogReport() const;

  private:
    struct Tag
    {
        std::string_view name;
        std::size_t count = 0;
        std::size_t bytes = 0;
    };

    template <class Record>
    void Measure(std::string_view tag, const frames::SimUpdateFrameT& frame,
                 frames::Items<Record> frames::SimUpdateFrameT::* list);
    void Count(std::string_view tag, std::size_t count, std::size_t bytes);

    std::vector<Tag> _tags; // in order of first appearance
    std::size_t _updateCount = 0;
    std::size_t _bytes = 0;
    frames::SimUpdateFrameT _sample;
    frames::FrameWriter _writer;
};
} // namespace sim
