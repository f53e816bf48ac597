#include "engine/draw/Png.h"

#include <libdeflate.h>

#include <array>
#include <cstdlib>
#include <memory>
#include <stdexcept>

namespace Engine {

namespace {

constexpr std::string_view Signature = "\x89PNG\r\n\x1a\n";
constexpr std::uint32_t LargestSide = 8192;

enum ColorType { Gray = 0, Rgb = 2, Palette = 3, GrayAlpha = 4, Rgba = 6 };

struct FreePacker {
    void operator()(libdeflate_compressor* packer) const { libdeflate_free_compressor(packer); }
};
struct FreeUnpacker {
    void operator()(libdeflate_decompressor* unpacker) const { libdeflate_free_decompressor(unpacker); }
};

void Require(bool holds, const char* problem) {
    if (!holds) throw std::runtime_error(std::string("The PNG picture can't be read: ") + problem);
}

std::uint32_t ReadNumber(std::string_view data) {
    std::uint32_t number = 0;
    for (int i = 0; i < 4; ++i) number = number << 8 | static_cast<std::uint8_t>(data[i]);
    return number;
}

void AppendNumber(std::string& data, std::uint32_t number) {
    for (int shift = 24; shift >= 0; shift -= 8) data += static_cast<char>(number >> shift);
}

void AppendChunk(std::string& data, std::string_view kind, std::string_view content) {
    AppendNumber(data, static_cast<std::uint32_t>(content.size()));
    std::size_t start = data.size();
    data.append(kind).append(content);
    AppendNumber(data, libdeflate_crc32(0, data.data() + start, data.size() - start));
}

struct Source {
    std::uint32_t width = 0, height = 0;
    int colorType = 0;
    std::string_view palette, transparency;
    std::string packed;

    std::size_t Channels() const {
        switch (colorType) {
            case Gray: case Palette: return 1;
            case GrayAlpha: return 2;
            case Rgb: return 3;
            case Rgba: return 4;
            default: return 0;
        }
    }
};

Source ReadChunks(std::string_view data) {
    Require(data.starts_with(Signature), "it is none");
    data.remove_prefix(Signature.size());
    Source source;
    while (data.size() >= 12) {
        std::size_t size = ReadNumber(data);
        Require(size <= data.size() - 12, "it is cut off");
        std::string_view kind = data.substr(4, 4), content = data.substr(8, size);
        if (kind == "IHDR") {
            Require(size == 13 && content[8] == 8 && content[12] == 0, "it is interlaced or hasn't 8 bits a colour");
            source.width = ReadNumber(content);
            source.height = ReadNumber(content.substr(4));
            source.colorType = content[9];
        } else if (kind == "PLTE") {
            source.palette = content;
        } else if (kind == "tRNS") {
            source.transparency = content;
        } else if (kind == "IDAT") {
            source.packed += content;
        } else if (kind == "IEND") {
            break;
        }
        data.remove_prefix(size + 12);
    }
    Require(source.Channels() > 0, "its kind is unknown");
    Require(source.width - 1 < LargestSide && source.height - 1 < LargestSide, "it is empty or too large");
    return source;
}

int Predict(int kind, int left, int above, int aboveLeft) {
    switch (kind) {
        case 0: return 0;
        case 1: return left;
        case 2: return above;
        case 3: return (left + above) / 2;
        case 4: {
            int guess = left + above - aboveLeft;
            int toLeft = std::abs(guess - left), toAbove = std::abs(guess - above), toCorner = std::abs(guess - aboveLeft);
            return toLeft <= toAbove && toLeft <= toCorner ? left : toAbove <= toCorner ? above : aboveLeft;
        }
        default: Require(false, "a row is damaged"); return 0;
    }
}

Pixel ReadPixel(const Source& source, const std::uint8_t* at) {
    auto pixel = [](int r, int g, int b, int a) {
        auto part = [a](int value) { return static_cast<Pixel>((value * a + 127) / 255); };
        return static_cast<Pixel>(a) << 24 | part(r) << 16 | part(g) << 8 | part(b);
    };
    switch (source.colorType) {
        case Gray: return pixel(at[0], at[0], at[0], 255);
        case GrayAlpha: return pixel(at[0], at[0], at[0], at[1]);
        case Rgb: return pixel(at[0], at[1], at[2], 255);
        case Rgba: return pixel(at[0], at[1], at[2], at[3]);
        default: break;
    }
    std::size_t index = at[0];
    Require(index * 3 + 2 < source.palette.size(), "a colour is missing");
    const auto* color = reinterpret_cast<const std::uint8_t*>(source.palette.data()) + index * 3;
    return pixel(color[0], color[1], color[2], index < source.transparency.size() ? static_cast<std::uint8_t>(source.transparency[index]) : 255);
}

}  // namespace

Surface ReadPng(std::string_view data) {
    Source source = ReadChunks(data);
    std::size_t channels = source.Channels(), stride = channels * source.width + 1;
    std::vector<std::uint8_t> rows(stride * source.height);
    std::unique_ptr<libdeflate_decompressor, FreeUnpacker> unpacker(libdeflate_alloc_decompressor());
    auto result = libdeflate_zlib_decompress(unpacker.get(), source.packed.data(), source.packed.size(), rows.data(), rows.size(), nullptr);
    Require(result == LIBDEFLATE_SUCCESS, "its data is damaged");

    Surface surface(static_cast<int>(source.width), static_cast<int>(source.height));
    std::vector<std::uint8_t> nothing(stride);
    for (std::uint32_t y = 0; y < source.height; ++y) {
        std::uint8_t* row = rows.data() + y * stride;
        const std::uint8_t* above = y ? row - stride : nothing.data();
        for (std::size_t i = 1; i < stride; ++i) {
            bool first = i <= channels;
            row[i] += Predict(row[0], first ? 0 : row[i - channels], above[i], first ? 0 : above[i - channels]);
        }
        Pixel* target = surface.Row(static_cast<int>(y));
        for (std::uint32_t x = 0; x < source.width; ++x) target[x] = ReadPixel(source, row + 1 + x * channels);
    }
    return surface;
}

std::string WritePng(const Surface& surface) {
    std::string rows;
    rows.reserve((std::size_t(surface.Width()) * 4 + 1) * surface.Height());
    for (int y = 0; y < surface.Height(); ++y) {
        rows += '\0';
        for (int x = 0; x < surface.Width(); ++x) {
            Color color = ToColor(surface.Row(y)[x]);
            for (float part : {color.r, color.g, color.b, color.a}) rows += static_cast<char>(static_cast<int>(part * 255 + 0.5f));
        }
    }
    std::unique_ptr<libdeflate_compressor, FreePacker> packer(libdeflate_alloc_compressor(6));
    std::string packed(libdeflate_zlib_compress_bound(packer.get(), rows.size()), '\0');
    packed.resize(libdeflate_zlib_compress(packer.get(), rows.data(), rows.size(), packed.data(), packed.size()));

    std::string header;
    AppendNumber(header, static_cast<std::uint32_t>(surface.Width()));
    AppendNumber(header, static_cast<std::uint32_t>(surface.Height()));
    header.append("\x08\x06\0\0\0", 5);
    std::string data(Signature);
    AppendChunk(data, "IHDR", header);
    AppendChunk(data, "IDAT", packed);
    AppendChunk(data, "IEND", "");
    return data;
}

}  // namespace Engine
