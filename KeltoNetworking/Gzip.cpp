#include "KeltoNetworking/Gzip.h"
#include "KeltoNetworking/Messages.h"
#include <algorithm>
#include <stdexcept>
#include <zlib.h>

static constexpr int gzipFormat = 15 + 16; // the largest window, and gzip's header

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
    z_stream stream{};
    stream.next_in = const_cast<std::uint8_t*>(bytes.data());
    stream.avail_in = static_cast<unsigned>(std::min(bytes.size(), maxMessageSize));
    if (inflateInit2(&stream, gzipFormat) != Z_OK) return {};

    std::vector<std::uint8_t> unpacked;
    int result = Z_OK;
    while (result == Z_OK && unpacked.size() < maxMessageSize)
    {
        unpacked.resize(std::min(maxMessageSize, std::max(4 * bytes.size(), 2 * unpacked.size())));
        stream.next_out = unpacked.data() + stream.total_out;
        stream.avail_out = static_cast<unsigned>(unpacked.size() - stream.total_out);
        result = inflate(&stream, Z_NO_FLUSH);
    }
    unpacked.resize(stream.total_out);
    inflateEnd(&stream);
    if (result != Z_STREAM_END) return {};
    return unpacked;
}
