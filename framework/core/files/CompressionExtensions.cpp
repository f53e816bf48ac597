/*
 * Packs and unpacks whole buffers in memory with libdeflate. The public functions are thin layers
 * over the templates Deflate and Inflate and differ in result type, format and Base64 wrapping.
 * The output of CompressToGzip can't be read back here, because Inflate expects raw DEFLATE
 * without a gzip header.
 */
#include "framework/core/files/CompressionExtensions.h"

#include <libdeflate.h>
#include <openssl/evp.h>

#include <iterator>
#include <ostream>

namespace Orvo::Core {

namespace {

// Indexed by CompressionLevel, so the order must match the enum: Optimal is 6, Fastest 1,
// NoCompression 0.
constexpr int DeflateLevels[] = {6, 1, 0};

// Compresses bytes. Data is the type of the result: std::string or a vector of bytes.
template <class Data>
Data Deflate(std::span<const std::uint8_t> bytes, CompressionLevel level,
             decltype(&libdeflate_deflate_compress) compress = &libdeflate_deflate_compress) {
    std::unique_ptr<libdeflate_compressor, decltype(&libdeflate_free_compressor)> compressor(
        libdeflate_alloc_compressor(DeflateLevels[static_cast<int>(level)]), &libdeflate_free_compressor);
    // The gzip bound is also enough for raw DEFLATE, which lacks the gzip header and trailer.
    Data packed(libdeflate_gzip_compress_bound(compressor.get(), bytes.size()), 0);
    packed.resize(compress(compressor.get(), bytes.data(), bytes.size(), packed.data(), packed.size()));
    return packed;
}

// Raw DEFLATE doesn't store the unpacked size, so the buffer starts at four times the input and
// doubles until the result fits: 100 bytes try 400, 800, 1600. Each try starts again from the
// beginning.
template <class Data>
Data Inflate(std::span<const std::uint8_t> bytes) {
    if (bytes.empty()) return {};
    std::unique_ptr<libdeflate_decompressor, decltype(&libdeflate_free_decompressor)> decompressor(libdeflate_alloc_decompressor(),
                                                                                                   &libdeflate_free_decompressor);
    Data data(bytes.size() * 4, 0);
    for (;;) {
        std::size_t read, written;
        libdeflate_result result =
            libdeflate_deflate_decompress_ex(decompressor.get(), bytes.data(), bytes.size(), data.data(), data.size(), &read, &written);
        if (result == LIBDEFLATE_BAD_DATA) throw std::runtime_error("The compressed data is damaged");
        if (result == LIBDEFLATE_SUCCESS) {
            data.resize(written);
            return data;
        }
        data.resize(data.size() * 2);
    }
}

std::span<const std::uint8_t> BytesOf(std::string_view text) { return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()}; }

std::string ReadAll(std::istream& input) { return {std::istreambuf_iterator<char>(input), {}}; }

}  // namespace

auto CompressionExtensions::Compress(std::span<const std::uint8_t> bytes, CompressionLevel level) -> Bytes { return Deflate<Bytes>(bytes, level); }

auto CompressionExtensions::Decompress(std::span<const std::uint8_t> bytes) -> Bytes { return Inflate<Bytes>(bytes); }

auto CompressionExtensions::CompressToByteArray(std::string_view text) -> Bytes { return Compress(BytesOf(text)); }

std::string CompressionExtensions::DecompressFromByteArray(std::span<const std::uint8_t> bytes) { return Inflate<std::string>(bytes); }

std::string CompressionExtensions::CompressToBase64(std::string_view text) {
    Bytes packed = CompressToByteArray(text);
    // Each started group of 3 bytes takes 4 characters: 5 bytes need (5 + 2) / 3 * 4 = 8.
    // EVP_EncodeBlock also writes a zero at the end, which lands on the string's own terminator.
    std::string base64((packed.size() + 2) / 3 * 4, '\0');
    EVP_EncodeBlock(reinterpret_cast<std::uint8_t*>(base64.data()), packed.data(), static_cast<int>(packed.size()));
    return base64;
}

std::string CompressionExtensions::DecompressFromBase64(std::string_view base64) {
    std::size_t padding = base64.size() - std::min(base64.size(), base64.find_last_not_of('=') + 1);
    Bytes packed(base64.size() / 4 * 3);
    // EVP_DecodeBlock counts padding as zero bytes: "QUI=" yields 3, of which 3 - 1 = 2 are real.
    // Invalid characters give -1, which fails the size check.
    int size = EVP_DecodeBlock(packed.data(), BytesOf(base64).data(), static_cast<int>(base64.size()));
    if (size != std::ssize(packed) || padding > 2 || base64.find('=') < base64.size() - padding) {
        throw std::runtime_error("The text isn't valid Base64");
    }
    return DecompressFromByteArray(std::span(packed).first(packed.size() - padding));
}

std::string CompressionExtensions::CompressToGzip(std::string_view text) {
    return Deflate<std::string>(BytesOf(text), CompressionLevel::Fastest, &libdeflate_gzip_compress);
}

void CompressionExtensions::CompressTo(std::istream& input, std::ostream& output, CompressionLevel level) {
    // seekg fails while the fail bit is set, for example after a read past the end.
    input.clear();
    input.seekg(0);
    output << Deflate<std::string>(BytesOf(ReadAll(input)), level);
}

void CompressionExtensions::DecompressTo(std::istream& input, std::ostream& output) { output << Inflate<std::string>(BytesOf(ReadAll(input))); }

}  // namespace Orvo::Core
