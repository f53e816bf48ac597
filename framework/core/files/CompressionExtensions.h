#pragma once

#include <cstdint>
#include <iosfwd>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Orvo::Core {

enum class CompressionLevel { Optimal, Fastest, NoCompression };

// Compresses data, such as saves, as raw DEFLATE streams without header and checksum. Decompressing data with another format usually throws, but
// without a checksum not all damage is detected. Empty data remains empty.
class CompressionExtensions {
public:
    using Bytes = std::vector<std::uint8_t>;

    static Bytes Compress(std::span<const std::uint8_t> bytes, CompressionLevel level = CompressionLevel::Fastest);
    static Bytes Decompress(std::span<const std::uint8_t> bytes);

    static Bytes CompressToByteArray(std::string_view text);
    static std::string DecompressFromByteArray(std::span<const std::uint8_t> bytes);
    // Write and read the compressed data as Base64, for formats that can only contain text.
    static std::string CompressToBase64(std::string_view text);
    static std::string DecompressFromBase64(std::string_view base64);

    // Compresses text in the gzip format, which other programs can read.
    static std::string CompressToGzip(std::string_view text);

    // Compresses the whole input, regardless of its current position.
    static void CompressTo(std::istream& input, std::ostream& output, CompressionLevel level);
    // Decompresses the input from its current position.
    static void DecompressTo(std::istream& input, std::ostream& output);
};

}  // namespace Orvo::Core
