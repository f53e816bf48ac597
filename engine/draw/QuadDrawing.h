#pragma once

#include "engine/draw/Quad.h"

namespace Engine {

namespace Gpu {
class Program;
}
struct Painting;
class Texture;

// A rounded rectangle outside of which nothing is seen: rows that lead from the plane of the quads to pixels from its middle, and
// its size in pixels.
struct QuadClip {
    Vector4 across;  // of x, of y, and what is added
    Vector4 up;
    Vector4 size;    // half the width and height, the radius of its corners, and how far inside its top and bottom it begins to fade out

    static QuadClip Of(const Quad& quad, const Matrix4& toClipSpace, const Vector2& targetSize);
};

// The features that a shader needs to draw some quads. A GPU only runs the branches that a pixel needs, so one shader is enough. A software
// renderer runs all branches for each pixel, so simple quads have shaders of their own there.
enum class QuadNeeds { Shapes, Pictures, Everything };  // letters are among the shapes
QuadNeeds NeedsOf(const Painting& painting);

struct QuadRange {
    std::size_t first = 0;
    std::size_t count = 0;
    const Texture* texture = nullptr;
    bool repeats = false;
    std::span<const QuadClip> clips;      // no more than MostClips
    const Gpu::Texture* mask = nullptr;   // where it isn't solid they aren't either
    Vector4 maskWindow{0, 0, 1, 1};       // its lower left corner on the target and its size, as parts of that
    bool masksAll = true;                 // else only those that say so
    const Texture* map = nullptr;         // by which some of them are painted in
    QuadNeeds needs = QuadNeeds::Everything;
    static constexpr std::size_t MostClips = 4;
};

// Draws quads on the target that has begun, with the draw state as it is.
class QuadDrawing {
public:
    // From the plane or world of the quads to the target's.
    QuadDrawing(QuadStore& quads, const Matrix4& toClipSpace, const Vector2& targetSize);
    void Draw(const QuadRange& range);
    // All of what was painted, hidden as the range says.
    void Draw(const Painting& painting, QuadRange range = {});

private:
    void Begin(Gpu::Program& program) const;

    Matrix4 _toClipSpace;
    Vector2 _targetSize;
    int _begun = 0;  // programs that know all this
};

}  // namespace Engine
