#pragma once

#include <cstdint>
#include <vector>

#include "engine/math/Color.h"

namespace Engine {

// A colour with premultiplied alpha, as 0xAARRGGBB.
using Pixel = std::uint32_t;

Pixel ToPixel(const Color& color);
Color ToColor(Pixel pixel);

// An image in main memory. The first row is the top one.
class Surface {
public:
    Surface() = default;
    Surface(int width, int height) : _width(width), _height(height), _pixels(std::size_t(width) * height) {}

    int Width() const { return _width; }
    int Height() const { return _height; }
    bool IsEmpty() const { return _pixels.empty(); }
    Pixel* Row(int y) { return _pixels.data() + std::size_t(y) * _width; }
    const Pixel* Row(int y) const { return _pixels.data() + std::size_t(y) * _width; }
    std::vector<Pixel>& Pixels() { return _pixels; }
    const std::vector<Pixel>& Pixels() const { return _pixels; }

private:
    int _width = 0;
    int _height = 0;
    std::vector<Pixel> _pixels;
};

}  // namespace Engine
