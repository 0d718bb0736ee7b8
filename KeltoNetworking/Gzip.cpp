#include "KeltoNetworking/Gzip.h"
#include "KeltoNetworking/Messages.h"
#include <cstring>
#include <stdexcept>
#include <zlib.h>

static constexpr int gzipFormat = 15 + 16; // the largest window, 15, and 16 for gzip's header

std::vector<std::uint8_t> Gzip(std::span<const std::uint8_t> bytes)
{
    z_stream stream{};
    if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, gzipFormat, 8, Z_DEFAULT_STRATEGY) != Z_OK)
        throw std::runtime_error("zlib doesn't work");
    std::vector<std::uint8_t> packed(deflateBound(&stream, bytes.size()));
    stream.next_in = const_cast<std::uint8_t*>(bytes.data());
    stream.avail_in = static_cast<unsigned>(bytes.size());
    stream.next_out = packed.data();
    stream.avail_out = static_cast<unsigned>(packed.size());
    deflate(&stream, Z_FINISH);
    packed.resize(stream.total_out);
    deflateEnd(&stream);
    return packed;
}

std::optional<std::vector<std::uint8_t>> Gunzip(std::span<const std::uint8_t> bytes)
{
    constexpr std::size_t shortest = 18; // bytes, for header and trailer
    if (bytes.size() < shortest || bytes.size() > maxMessageSize || bytes[0] != 0x1f || bytes[1] != 0x8b) return {};
    std::uint32_t size = 0; // the unpacked size is the last number of the trailer
    std::memcpy(&size, &bytes.back() - 3, sizeof size);
    if (size > maxMessageSize) return {};

    std::vector<std::uint8_t> unpacked(size);
    z_stream stream{};
    stream.next_in = const_cast<std::uint8_t*>(bytes.data());
    stream.avail_in = static_cast<unsigned>(bytes.size());
    stream.next_out = unpacked.data();
    stream.avail_out = size;
    if (inflateInit2(&stream, gzipFormat) != Z_OK) return {};
    const int result = inflate(&stream, Z_FINISH);
    inflateEnd(&stream);
    if (result != Z_STREAM_END) return {};
    return unpacked;
}
