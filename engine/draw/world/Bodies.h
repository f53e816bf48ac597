#pragma once

#include "engine/draw/View.h"
#include "engine/draw/world/Sparks.h"

namespace Engine {

class Mesh;
class MeshRenderer;
class Texture;
class Transform;

// The transformation and look of one body, in the memory layout of the shader.
struct BodyInstance {
    Vector4 rows[3];                          // the first three rows of the matrix from the space of the mesh to world space
    std::uint32_t tint = ~0u;                 // the colour and the opacity
    std::uint32_t shine = 0;                  // the glow, and the brightness of the flash after a hit
    std::uint8_t values[4] = {0, 0, 16, 16};  // their meaning depends on the shader; for a plain texture, how often it is repeated, in sixteenths
    // Two 16-bit floats: for an animated body, the speed and the phase of the animation; otherwise the offset of the texture.
    std::uint16_t moves[2] = {};
};
static_assert(sizeof(BodyInstance) == 64);

// All visible meshes. Bodies with the same mesh and texture are stored together, so that one call can draw them. The data of bodies that haven't
// moved are copied from the last frame.
class Bodies {
public:
    enum class Look : std::uint8_t { Solid, Bubble, Sheet };

    static void Add(MeshRenderer& renderer);
    static void Remove(MeshRenderer& renderer);

    struct Light {
        bool castsShadow = false;
        bool receivesShadow = true;
        bool isEven = false;  // the surroundings light all sides of the body equally
        bool operator==(const Light&) const = default;
    };
    // Bodies with the same mesh that are drawn with one call.
    struct Batch {
        const Mesh* mesh;
        const Texture* texture;
        Look look;
        Light light;
        std::size_t first = 0, count = 0;
    };
    // The bodies of one view in drawing order: solid ones by mesh, then transparent ones from far to near.
    struct Seen {
        std::vector<BodyInstance> instances;  // only the first `count` are valid; the rest is reserved memory
        std::size_t count = 0;
        std::vector<Batch> solid;
        std::vector<Batch> clear;
        std::vector<Spark> halos;
    };
    // Collects the bodies that a view shows, and those outside it whose shadows may be visible.
    static void Collect(const View& view, const Vector3& sunDirection, Seen& seen);
};

}  // namespace Engine
