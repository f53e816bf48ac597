#pragma once

#include "engine/draw/Surface.h"
#include "engine/draw/gpu/Device.h"

namespace Engine::Gpu {

enum class Format : std::uint8_t {
    Color,     // four bytes with premultiplied alpha
    Coverage,  // one byte, which a shader reads as the red value
    Light,     // four 16-bit floats, for colours brighter than white
    Depth,     // a depth, which a shader compares with its own by a sampler2DShadow
    Data,      // four 32-bit integers, for usampler2D
};

// An image in the order in which the GPU expects it: the lowest row first, and red before blue. Can be created on any thread.
struct Upload {
    Upload() = default;
    explicit Upload(const Surface& surface);

    int width = 0;
    int height = 0;
    std::unique_ptr<Pixel[]> pixels;
};

// A texture in the GPU's memory. (0, 0) is its lower left corner.
class Texture : public Resource {
public:
    // Write an image, and create its mipmaps.
    void Write(const Surface& surface) { Write(Upload(surface)); }
    void Write(const Upload& image);
    void Make(int width, int height, Format format = Format::Color);  // allocates memory, to be drawn to or written in parts
    // Copies the pixels of the current render target, which must have this size. Also creates mipmaps.
    void CopyTarget(int width, int height);
    // Writes pixels in the texture's format. The first row is the lowest one.
    void WritePart(int x, int y, int width, int height, const void* pixels);

    // Binds the texture to a unit. If repeats is true, the texture is repeated beyond its edges. Otherwise the pixels at its edges continue outwards.
    void Bind(int unit, bool repeats = false) const;

    int Width() const { return _width; }
    int Height() const { return _height; }

private:
    void MakeName();
    void MakeMipmaps();

    int _width = 0;
    int _height = 0;
    Format _format = Format::Color;
    mutable bool _repeats = false;
};

}  // namespace Engine::Gpu
