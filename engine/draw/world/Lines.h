#pragma once

#include "engine/draw/SpriteRenderer.h"
#include "engine/math/Color.h"

namespace Engine {

// A band in the world that always turns its flat side to the camera.
class LineRenderer : public Renderer {
public:
    static void Describe(TypeBuilder<LineRenderer>& type);

    std::vector<Vector3> Points;
    bool IsLocal = false;  // the points are those of its object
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

    float Lifetime = 0.3f;  // of each point
    bool IsEmitting = true;
    float MinDistance = 0.1f;  // between two points

    void Clear();
    // Until the last point that is there has gone.
    float RemainingLife() const;

protected:
    void OnDisable() override { Clear(); }
    void OnLateFrame() override;

private:
    std::vector<float> _born;
};

}  // namespace Engine
