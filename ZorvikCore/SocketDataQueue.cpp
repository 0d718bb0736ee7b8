#include "ZorvikCore/SocketDataQueue.h"
#include <algorithm>

void SocketMessage::ShiftDataToBack()
{
    const auto begin = dataArray.begin();
    std::copy_backward(begin, begin + static_cast<std::ptrdiff_t>(size), dataArray.end());
    std::fill_n(begin, ExtraSpace(), 0);
}

void SocketDataQueue::CopyMessageToQueue(std::span<const std::uint8_t> message, Text msgId)
{
    if (message.empty()) return;
    std::lock_guard guard(_lock);
    ByteArray array = TakeByteArray(message.size());
    std::ranges::copy(message, array.begin());
    _queue.push_back({std::move(msgId), std::move(array), message.size()});
}

bool SocketDataQueue::TryCopyNextMessageFromQueue(SocketMessage& msg)
{
    std::lock_guard guard(_lock);
    msg.id = {};
    msg.size = 0;
    if (_queue.empty()) return false;

    SocketMessage& next = _queue.front();
    if (msg.dataArray.size() < next.size) msg.dataArray = ByteArray(next.size);
    std::ranges::copy(next.Bytes(), msg.dataArray.begin());
    msg.id = std::move(next.id);
    msg.size = next.size;
    _availableByteArrays.push_back(std::move(next.dataArray));
    _queue.pop_front();
    return true;
}

ByteArray SocketDataQueue::TakeByteArray(std::size_t minSize)
{
    const auto fits = [minSize](const ByteArray& array) { return array.size() >= minSize; };
    const auto found = std::find_if(_availableByteArrays.rbegin(), _availableByteArrays.rend(), fits);
    if (found == _availableByteArrays.rend()) return ByteArray(minSize);
    ByteArray array = std::move(*found);
    _availableByteArrays.erase(std::next(found).base());
    return array;
}
