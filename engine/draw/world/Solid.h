#pragma once

#include "engine/math/Color.h"
#include "engine/math/Vector.h"

namespace Engine {

class Mesh;

// A part of a shape: a profile that is rotated around a vertical axis in a number of steps, its sides. Boxes, prisms, cones and spheres are all made
// this way. The part extends upwards from its position.
struct SolidPart {
    enum class Form : std::uint8_t { Box, Prism, Cylinder, Cone, Ball, Dome, Ring, Profile };

    Form form = Form::Box;
    int sides = 0;  // the number of sides; 0 uses the default of the form
    Vector3 size{1, 1, 1};
    Vector3 at{0, 0, 0};
    Vector3 turn{0, 0, 0};         // the rotation about each axis, in degrees
    float top = 1;                 // the width at the top, as a fraction of the width at the bottom
    float hole = 0.8f;             // the width of a ring's hole, as a fraction of its width
    float bevel = 0.03f;           // the width of the bevelled edges
    std::vector<Vector2> profile;  // for the form Profile: half the width and the height of each point, from bottom to top
    Color color;
    float glow = 0;       // the strength of the glow, from 0 to 1
    int around = 1;       // the number of copies, evenly distributed around the centre
    bool mirror = false;  // adds a mirrored copy with the opposite x coordinate

    static void Describe(TypeBuilder<SolidPart>& type);
};

// A shape that designers write as a list of parts. Solids with equal lists share one mesh.
class Solid {
public:
    Solid() = default;
    explicit Solid(std::vector<SolidPart> parts);

    bool IsEmpty() const { return !_cachedShape; }
    Mesh* GetMesh() const;  // null if the shape has no parts

    bool operator==(const Solid&) const = default;
    friend void WriteJson(JsonWriter& writer, const Solid& solid);
    friend void ReadJson(const JsonReader& reader, Solid& solid);

private:
    struct CachedShape;
    CachedShape* _cachedShape = nullptr;
};

}  // namespace Engine
