#include "base/Gzip.h"

#include <zlib.h>

#include <algorithm>
#include <limits>
#include <new>
#include <stdexcept>

namespace game {

static constexpr int kGzip = 15 + 16;  // the largest window, in GZIP's frame

// zlib counts in 32 bits: it gets as much of the bytes as it can count.
static void Feed(z_stream& stream, std::string_view& bytes) {
    if (stream.avail_in > 0) return;
    const size_t size = std::min<size_t>(bytes.size(), std::numeric_limits<uInt>::max());
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
    stream.avail_in = static_cast<uInt>(size);
    bytes.remove_prefix(size);
}

std::string Gzip(std::string_view bytes) {
    z_stream stream{};
    if (deflateInit2(&stream, Z_BEST_COMPRESSION, Z_DEFLATED, kGzip, 8, Z_DEFAULT_STRATEGY) != Z_OK)
        throw std::bad_alloc();
    std::string packed;
    char piece[1 << 14];
    int result = Z_OK;
    while (result != Z_STREAM_END) {
        Feed(stream, bytes);
        stream.next_out = reinterpret_cast<Bytef*>(piece);
        stream.avail_out = sizeof piece;
        result = deflate(&stream, bytes.empty() ? Z_FINISH : Z_NO_FLUSH);
        packed.append(piece, sizeof piece - stream.avail_out);
    }
    deflateEnd(&stream);
    return packed;
}

std::optional<std::string> Gunzip(std::string_view bytes, size_t limit) {
    z_stream stream{};
    if (inflateInit2(&stream, kGzip) != Z_OK) throw std::bad_alloc();
    std::string plain;
    char piece[1 << 14];
    int result = Z_OK;
    while (result == Z_OK && plain.size() <= limit) {
        Feed(stream, bytes);
        stream.next_out = reinterpret_cast<Bytef*>(piece);
        stream.avail_out = sizeof piece;
        result = inflate(&stream, Z_NO_FLUSH);  // Z_BUF_ERROR when the bytes end too early
        plain.append(piece, sizeof piece - stream.avail_out);
    }
    inflateEnd(&stream);
    if (result != Z_STREAM_END || plain.size() > limit) return std::nullopt;
    return plain;
}

}  // namespace game
