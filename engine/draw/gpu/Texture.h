#pragma once

#include "engine/draw/Surface.h"
#include "engine/draw/gpu/Device.h"

namespace Engine::Gpu {

enum class Format : std::uint8_t {
    Color,     // four bytes, multiplied by the opacity
    Coverage,  // one byte, read as red
    Light,     // four half floats, for colours brighter than white
    Depth,     // compared when it is read as a sampler2DShadow
    Data,      // four whole numbers of 32 bits, for a usampler2D
};

// A picture in the chip's memory. (0, 0) is its lower left corner, whether it was drawn there or came from a file.
class Texture : public Resource {
public:
    void Write(const Surface& surface);  // with all its smaller sizes
    void Make(int width, int height, Format format = Format::Color);  // to be drawn on or written in parts
    // Rows of the format's own pixels, the lowest first.
    void WritePart(int x, int y, int width, int height, const void* pixels);

    // Where a sampler finds it. Beyond its edges it repeats, or its last pixels go on.
    void Bind(int unit, bool repeats = false) const;

    int Width() const { return _width; }
    int Height() const { return _height; }

private:
    void MakeName();

    int _width = 0;
    int _height = 0;
    Format _format = Format::Color;
    mutable bool _repeats = false;
};

}  // namespace Engine::Gpu
