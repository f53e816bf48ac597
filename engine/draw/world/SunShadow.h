#pragma once

#include "engine/draw/View.h"
#include "engine/draw/gpu/Target.h"
#include "engine/draw/world/Sunlight.h"

namespace Engine {

// The shadow map: the distance of the nearest surfaces from the sun. Everything that is farther away is in the shadow.
class SunShadow {
public:
    int Size() const { return _size; }
    int UsedSize() const { return _usedSize; }  // the width of the used part of the texture, in pixels; smaller views only use a corner

    // Places the map so that it covers the ground that the view shows.
    void Aim(const View& view, const Sunlight& sun);
    // Draws everything that follows into the shadow map.
    void Begin();

    const Matrix4& ToClip() const { return _toClip; }
    float UnitsPerPixel() const { return _unitsPerPixel; }
    const Gpu::Texture& Picture() const { return _target.DepthPicture(); }

private:
    Gpu::Target _target{{.color = std::nullopt, .depth = true, .depthTexture = true}};
    Matrix4 _toClip{1};
    int _size = 1, _usedSize = 1;
    float _unitsPerPixel = 0;
};

}  // namespace Engine
