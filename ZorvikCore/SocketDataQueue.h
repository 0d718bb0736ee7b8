#pragma once
// Passes byte messages from one thread to another, in order.
//
//     queue.CopyMessageToQueue(bytes, "HeartbeatId: 7");          // any thread
//
//     SocketMessage message{.dataArray = ByteArray(1024)};        // the other thread
//     while (queue.TryCopyNextMessageFromQueue(message)) Handle(message);
//
// Both sides reuse their arrays.
#include "ZorvikCore/Text.h"
#include <cstdint>
#include <deque>
#include <mutex>
#include <span>
#include <vector>

using ByteArray = std::vector<std::uint8_t>;

struct SocketMessage
{
    Text id;             // the sender's label, for the log
    ByteArray dataArray; // the message, then spare bytes
    std::size_t size = 0;

    std::span<const std::uint8_t> Bytes() const { return {dataArray.data(), size}; }
    std::size_t ExtraSpace() const { return dataArray.size() - size; }

    // Moves the message to the end of the array, behind ExtraSpace() zeros.
    void ShiftDataToBack();
};

class SocketDataQueue
{
  public:
    // An empty message is ignored.
    void CopyMessageToQueue(std::span<const std::uint8_t> message, Text msgId = {});

    // Returns false if the queue is empty. A message that is longer than the array gets a new one of exactly its size.
    bool TryCopyNextMessageFromQueue(SocketMessage& msg);

  private:
    ByteArray TakeByteArray(std::size_t minSize);

    std::mutex _lock;
    std::deque<SocketMessage> _queue;
    std::vector<ByteArray> _availableByteArrays;
};
