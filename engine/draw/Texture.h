#pragma once

#include <span>

#include "engine/DataSheet.h"
#include "engine/Vector.h"

namespace Engine {

// A picture in memory: four bytes a pixel (red, green, blue, opacity), rows from the top.
class Texture : public DataSheet {
public:
    static Texture& Create(int width, int height, std::string name = "");

    int Width() const { return _width; }
    int Height() const { return _height; }
    Vector2 Size() const { return {_width, _height}; }
    std::span<std::uint8_t> Pixels() { return _pixels; }
    std::span<const std::uint8_t> Pixels() const { return _pixels; }

private:
    int _width = 0;
    int _height = 0;
    std::vector<std::uint8_t> _pixels;
};

}  // namespace Engine
