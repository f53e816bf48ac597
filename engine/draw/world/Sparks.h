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

// A soft dot that turns to the camera, as the shader reads it.
struct Spark {
    Vector3 place;
    float size;
    Vector3 along;        // drawn out to so far on both sides, where there is any
    float angle;          // else turned by so many degrees
    std::uint32_t color;
    std::uint32_t shine;  // the lowest byte: how much of it is light that is added; above it 128 for one without a white heart
};

// A piece of a line between two places, with half its width to one side at each.
struct Band {
    Vector3 from, fromSide;
    Vector3 to, toSide;
    std::uint32_t fromColor, toColor;
    std::uint32_t shine;
};

// Draws all effects in the air: particles, lines, trails, and the glow around bodies.
class Sparks {
public:
    // For as long as they exist; whether they are active is looked up in every frame.
    static void Add(Renderer& renderer);
    static void Remove(Renderer& renderer);
    static const std::vector<WorldText*>& Texts();

    struct Batch {
        const Texture* texture;
        std::size_t first, count;
    };
    struct Seen {
        std::vector<Spark> sparks;  // the first so many; the others only keep the room
        std::size_t count = 0;
        std::vector<Batch> batches;
        std::vector<Band> bands;
        bool IsEmpty() const { return count == 0 && bands.empty(); }

        Spark* Room(std::size_t more);  // for so many more, behind those that are there
    };
    static void Collect(const View& view, Seen& seen);
};

}  // namespace Engine
