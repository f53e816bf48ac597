#pragma once

#include "engine/draw/Sprite.h"
#include "engine/draw/gpu/Texture.h"
#include "engine/tasks/Background.h"

namespace Engine {

// A picture in memory, from a file or drawn by the game. It is also the sprite that shows all of it.
class Texture : public Sprite {
public:
    static void Describe(TypeBuilder<Texture>&) {}
    Texture() { ShowItself(*this); }
    static Texture& Create(Surface surface, std::string name = "");
    static Texture& Create(int width, int height, std::string name = "") { return Create(Surface(width, height), std::move(name)); }

    static std::unique_ptr<DataSheet> Load(const std::filesystem::path& file);

    virtual int Width() const { return _unpacking ? _size.x : GetSurface().Width(); }
    virtual int Height() const { return _unpacking ? _size.y : GetSurface().Height(); }
    Vector2 Size() const override { return {Width(), Height()}; }

    virtual const Surface& GetSurface() const;
    // To draw on it before the next frame is shown.
    Surface& EditSurface();
    // The same in the memory of the graphics chip, brought there when it is new, changed or lost.
    virtual const Gpu::Texture& OnChip() const;

private:
    mutable Surface _surface;
    mutable Background<Surface> _unpacking;  // of one from a file, until somebody looks at it
    glm::ivec2 _size{};                      // meanwhile
    mutable Gpu::Texture _onChip;
    mutable bool _isChanged = false;
};

}  // namespace Engine
