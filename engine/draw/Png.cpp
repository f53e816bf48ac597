/*
 * Converts between PNG data in memory and a Surface through libspng. Reading sets the limits and
 * the data, takes the size from the header, decodes straight into the surface's memory and then
 * converts the pixels in place to premultiplied alpha. Writing collects the colour parts as bytes
 * first and encodes them into a buffer of the library. Each public function has a context of its
 * own, which is freed on return and also when Require turns an error code into an exception.
 */
#include "engine/draw/Png.h"

#include <spng.h>

#include <cstdlib>
#include <memory>
#include <stdexcept>

namespace Engine {

namespace {

using Context = std::unique_ptr<spng_ctx, decltype([](spng_ctx* context) { spng_ctx_free(context); })>;

void Require(int result) {
    if (result) throw std::runtime_error(std::string("The PNG picture can't be dealt with: ") + spng_strerror(result));
}

// The result has alpha in the top byte, then red, green and blue. Adding 127 rounds to the nearest
// number: 200 with alpha 128 becomes (25600 + 127) / 255 = 100.
Pixel FromParts(const std::uint8_t* parts) {
    int alpha = parts[3];
    auto part = [&](int i) { return static_cast<Pixel>((parts[i] * alpha + 127) / 255); };
    return static_cast<Pixel>(alpha) << 24 | part(0) << 16 | part(1) << 8 | part(2);
}

glm::ivec2 Begin(const Context& context, std::string_view data, std::uint32_t largestSide) {
    // The limits are set before the header is read, so that a picture that is too large fails
    // before ReadPng makes a surface for it.
    Require(spng_set_image_limits(context.get(), largestSide, largestSide));
    Require(spng_set_png_buffer(context.get(), data.data(), data.size()));
    spng_ihdr header{};
    Require(spng_get_ihdr(context.get(), &header));
    return {header.width, header.height};
}

}  // namespace

Surface ReadPng(std::string_view data, std::uint32_t largestSide) {
    Context context(spng_ctx_new(0));
    glm::ivec2 size = Begin(context, data, largestSide);
    Surface surface(size.x, size.y);
    std::vector<Pixel>& pixels = surface.Pixels();
    Require(spng_decode_image(context.get(), pixels.data(), pixels.size() * sizeof(Pixel), SPNG_FMT_RGBA8, SPNG_DECODE_TRNS));
    // FromParts reads all four bytes of the pixel before the assignment overwrites them.
    for (Pixel& pixel : pixels) pixel = FromParts(reinterpret_cast<const std::uint8_t*>(&pixel));
    return surface;
}

glm::ivec2 SizeOfPng(std::string_view data) {
    Context context(spng_ctx_new(0));
    return Begin(context, data, LargestPngSide);
}

std::string WritePng(const Surface& surface) {
    std::vector<std::uint8_t> parts;
    parts.reserve(std::size_t(surface.Width()) * surface.Height() * 4);
    for (int y = 0; y < surface.Height(); ++y) {
        for (int x = 0; x < surface.Width(); ++x) {
            Color color = ToColor(surface.Row(y)[x]);
            for (float part : {color.r, color.g, color.b, color.a}) parts.push_back(static_cast<std::uint8_t>(part * 255 + 0.5f));
        }
    }
    Context context(spng_ctx_new(SPNG_CTX_ENCODER));
    Require(spng_set_option(context.get(), SPNG_ENCODE_TO_BUFFER, 1));
    spng_ihdr header{.width = static_cast<std::uint32_t>(surface.Width()),
                     .height = static_cast<std::uint32_t>(surface.Height()),
                     .bit_depth = 8,
                     .color_type = SPNG_COLOR_TYPE_TRUECOLOR_ALPHA};
    Require(spng_set_ihdr(context.get(), &header));
    Require(spng_encode_image(context.get(), parts.data(), parts.size(), SPNG_FMT_PNG, SPNG_ENCODE_FINALIZE));
    std::size_t size = 0;
    int result = 0;
    // The library gives this buffer away, so it's freed here. It has its owner before the check,
    // because Require may throw.
    std::unique_ptr<void, decltype(&std::free)> data(spng_get_png_buffer(context.get(), &size, &result), &std::free);
    Require(result);
    return {static_cast<const char*>(data.get()), size};
}

}  // namespace Engine
