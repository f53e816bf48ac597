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
namespace CompressionExtensions {

using Bytes = std::vector<std::uint8_t>;

Bytes Compress(std::span<const std::uint8_t> bytes, CompressionLevel level = CompressionLevel::Fastest);
Bytes Decompress(std::span<const std::uint8_t> bytes);

Bytes CompressToByteArray(std::string_view text);
std::string DecompressFromByteArray(std::span<const std::uint8_t> bytes);
// Write and read the compressed data as Base64, for formats that can only contain text.
std::string CompressToBase64(std::string_view text);
std::string DecompressFromBase64(std::string_view base64);

// Compresses text in the gzip format, which other programs can read.
std::string CompressToGzip(std::string_view text);

// Compresses the whole input, regardless of its current position.
void CompressTo(std::istream& input, std::ostream& output, CompressionLevel level);
// Decompresses the input from its current position.
void DecompressTo(std::istream& input, std::ostream& output);

}  // namespace CompressionExtensions

}  // namespace Orvo::Core
