#pragma once

#include "engine/draw/SpriteRenderer.h"
#include "engine/math/Color.h"

namespace Engine {

// A flat band in the world that always faces the camera.
class LineRenderer : public Renderer {
public:
    static void Describe(TypeBuilder<LineRenderer>& type);

    std::vector<Vector3> Points;
    bool IsLocal = false;  // if true, the points are relative to the object
    float StartWidth = 0.1f;
    float EndWidth = 0.1f;
    Color StartColor;
    Color EndColor;
    bool IsGlowing = false;
};

// Draws a trail behind a moving object.
class TrailRenderer : public LineRenderer {
public:
    static void Describe(TypeBuilder<TrailRenderer>& type);

    float Lifetime = 0.3f;  // the time in seconds after which a point of the trail disappears
    bool IsEmitting = true;
    float MinDistance = 0.1f;  // distance from the second newest point, in world units, at which the trail gets a new point

    void Clear();
    // Returns the time in seconds until the last point disappears.
    float RemainingLife() const;

protected:
    void OnDisable() override { Clear(); }
    void OnLateFrame() override;

private:
    std::vector<float> _born;
};

}  // namespace Engine
