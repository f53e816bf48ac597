#pragma once

#include "engine/DataSheet.h"
#include "engine/Vector.h"
#include "engine/draw/Surface.h"

namespace Engine {

// A picture in memory, from a file or drawn by the game.
class Texture : public DataSheet {
public:
    static Texture& Create(Surface surface, std::string name = "");
    static Texture& Create(int width, int height, std::string name = "") { return Create(Surface(width, height), std::move(name)); }

    int Width() const { return GetSurface().Width(); }
    int Height() const { return GetSurface().Height(); }
    Vector2 Size() const { return {Width(), Height()}; }

    const Surface& GetSurface() const;
    // To draw on it.
    Surface& EditSurface();
    // Halved as often as suits a picture that is shown this many times smaller.
    const Surface& Reduced(float times) const;

private:
    std::string _file;
    mutable std::vector<Surface> _levels;  // each half as large as the one before
};

}  // namespace Engine
