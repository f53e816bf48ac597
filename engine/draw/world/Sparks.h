#pragma once

#include "engine/draw/View.h"
#include "engine/draw/gpu/Buffer.h"
#include "engine/objects/Ref.h"

namespace Engine {

class LineRenderer;
class ParticleSystem;
class Renderer;
class Texture;
class WorldText;

// A soft dot that faces the camera, in the memory layout of the shader.
struct Spark {
    Vector3 place;
    float size;
    Vector3 along;  // stretches the dot by this vector on both sides, unless it is 0
    float angle;    // the rotation in degrees, if the dot isn't stretched
    std::uint32_t color;
    std::uint32_t shine;  // the lowest byte is the share of light that is added to the background; 128 in the next byte removes the white centre
};

// A segment of a line, from one point to another. fromSide and toSide lead from the middle of the line to its edge, so their length is half its
// width.
struct Band {
    Vector3 from, fromSide;
    Vector3 to, toSide;
    std::uint32_t fromColor, toColor;
    std::uint32_t shine;
};

// Collects the effects in the air that a view shows: particles, lines and trails.
namespace Sparks {

// Add is called when a renderer is created, and Remove when it is destroyed. In each frame, only active renderers are drawn.
void Add(Renderer& renderer);
void Remove(Renderer& renderer);
const std::vector<WorldText*>& Texts();

struct Batch {
    const Texture* texture;
    std::size_t first, count;
};
struct Seen {
    std::vector<Spark> sparks;  // only the first `count` are valid; the rest is reserved memory
    std::size_t count = 0;
    std::vector<Batch> batches;
    std::vector<Band> bands;
    bool IsEmpty() const { return count == 0 && bands.empty(); }

    Spark* Reserve(std::size_t newSparks);  // returns memory for `newSparks` sparks after the existing ones
};
void Collect(const View& view, Seen& seen);

}  // namespace Sparks

}  // namespace Engine
