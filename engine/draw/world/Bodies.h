#pragma once

#include "engine/draw/View.h"
#include "engine/draw/world/Sparks.h"

namespace Engine {

class Debris;
class Mesh;
class MeshRenderer;
class Texture;
class Transform;

// Where one body stands and how it looks, as the shader reads it.
struct BodyInstance {
    Vector4 rows[3];               // to the world
    std::uint32_t tint = ~0u;      // with the opacity
    std::uint32_t shine = 0;       // light of its own, and how brightly a hit makes it flash
    std::uint8_t values[4] = {0, 0, 16, 16};  // by the kind of its shader; a plain texture is repeated so many sixteenths
    std::uint16_t moves[2] = {};   // two half floats: speed and phase of its pictures, or how far its texture has moved
};
static_assert(sizeof(BodyInstance) == 64);

// All meshes that are shown. Those of one mesh and texture stand together, so that the chip draws them at once; what has not
// moved since the last frame is only copied.
class Bodies {
public:
    enum class Look : std::uint8_t { Solid, Bubble, Sheet };

    static void Join(MeshRenderer& renderer);
    static void Part(MeshRenderer& renderer);
    static void Join(const Debris& debris);
    static void Part(const Debris& debris);

    // So many of one mesh that are drawn with one call.
    struct Batch {
        const Mesh* mesh;
        const Texture* texture;
        Look look;
        bool castsShadow;
        bool receivesShadow;
        std::size_t first = 0, count = 0;
    };
    // The bodies of one view in drawing order: solid ones by mesh, then transparent ones from far to near.
    struct Seen {
        std::vector<BodyInstance> instances;  // the first so many; the others only keep the room
        std::size_t count = 0;
        std::vector<Batch> solid;
        std::vector<Batch> clear;
        std::vector<Spark> halos;
    };
    // The shadows of those that stand just outside may reach in.
    static void Collect(const View& view, const Vector3& sunDirection, Seen& seen);
};

}  // namespace Engine
