#pragma once

#include <cstdint>
#include <iosfwd>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Orvo::Core {

enum class CompressionLevel { Optimal, Fastest, NoCompression };

// Packs save files and the like as raw DEFLATE streams, without header or checksum. Data that is no such stream is an
// error.
class CompressionExtensions {
public:
    using Bytes = std::vector<std::uint8_t>;

    static Bytes Compress(std::span<const std::uint8_t> bytes, CompressionLevel level = CompressionLevel::Fastest);
    static Bytes Decompress(std::span<const std::uint8_t> bytes);

    static Bytes CompressToByteArray(std::string_view text);
    static std::string DecompressFromByteArray(std::span<const std::uint8_t> bytes);
    // For places that hold only text.
    static std::string CompressToBase64(std::string_view text);
    static std::string DecompressFromBase64(std::string_view base64);

    // As other programs know it, with header and checksum.
    static std::string CompressToGzip(std::string_view text);

    // The whole input, wherever it stands.
    static void CompressTo(std::istream& input, std::ostream& output, CompressionLevel level);
    // The input from where it stands.
    static void DecompressTo(std::istream& input, std::ostream& output);
};

}  // namespace Orvo::Core
