#pragma once

#include <filesystem>

#include "engine/draw/Sprite.h"
#include "engine/draw/gpu/Texture.h"

namespace Engine {

// A picture in memory, from a file or drawn by the game. It is also the sprite that shows all of it.
class Texture : public Sprite {
public:
    static void Describe(TypeBuilder<Texture>&) {}
    Texture() { ShowItself(*this); }
    static Texture& Create(Surface surface, std::string name = "");
    static Texture& Create(int width, int height, std::string name = "") { return Create(Surface(width, height), std::move(name)); }

    static std::unique_ptr<DataSheet> Load(const std::filesystem::path& file);

    virtual int Width() const { return _file.empty() ? GetSurface().Width() : _size.x; }
    virtual int Height() const { return _file.empty() ? GetSurface().Height() : _size.y; }
    Vector2 Size() const override { return {Width(), Height()}; }

    virtual const Surface& GetSurface() const;
    // To draw on it before the next frame is shown.
    Surface& EditSurface();
    // The same in the memory of the graphics chip, brought there when it is new, changed or lost.
    virtual const Gpu::Texture& OnChip() const;

private:
    std::filesystem::path _file;  // from which it is unpacked whenever the chip needs it, unless it was edited
    glm::ivec2 _size{};           // in that file
    mutable Surface _surface;
    mutable Gpu::Texture _onChip;
    mutable bool _isChanged = false;
};

}  // namespace Engine
