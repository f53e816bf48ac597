#pragma once

#include "engine/draw/QuadStore.h"

namespace Engine {

namespace Gpu {
class Program;
}
struct Painting;
class Texture;

// A rounded rectangle outside which nothing is drawn. `across` and `up` convert a position on the plane of the quads to pixels from the centre of the
// rectangle.
struct QuadClip {
    Vector4 across;  // the numbers by which x and y are multiplied, and the number that is added
    Vector4 up;
    // Half the width and height, the radius of the corners, and the distance from the top and bottom at which the fade-out begins. If the distance is
    // negative, only the top fades out.
    Vector4 size;

    static QuadClip Of(const Quad& quad, const Matrix4& toClipSpace, const Vector2& targetSize);
};

// The features that a shader needs to draw some quads. A GPU only runs the branches that a pixel needs, so one shader is enough. A software
// renderer runs all branches for each pixel, so simple quads have shaders of their own there.
enum class QuadNeeds { Shapes, Pictures, Everything };  // letters need only Shapes
QuadNeeds NeedsOf(const Painting& painting);

struct QuadRange {
    std::size_t first = 0;
    std::size_t count = 0;
    const Texture* texture = nullptr;
    bool repeats = false;
    std::span<const QuadClip> clips;     // at most MostClips
    const Gpu::Texture* mask = nullptr;  // quads are only visible where the mask is opaque
    Vector4 maskWindow{0, 0, 1, 1};      // the lower left corner and the size, as fractions of the target
    bool masksAll = true;                // if false, only quads with InsideMask are masked
    const Texture* map = nullptr;        // the texture that controls how quads are painted in
    QuadNeeds needs = QuadNeeds::Everything;
    static constexpr std::size_t MostClips = 4;
};

// Draws quads to the current target, with the current draw state.
class QuadDrawing {
public:
    // toClipSpace transforms the plane or world of the quads to the clip space of the target.
    QuadDrawing(QuadStore& quads, const Matrix4& toClipSpace, const Vector2& targetSize);
    void Draw(const QuadRange& range);
    // Draws a whole painting with the clips and the mask of the range.
    void Draw(const Painting& painting, QuadRange range = {});

private:
    void SetUniforms(Gpu::Program& program) const;

    Matrix4 _toClipSpace;
    Vector2 _targetSize;
    int _preparedPrograms = 0;  // the programs whose uniforms are set, one bit for each
};

}  // namespace Engine
