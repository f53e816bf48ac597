#pragma once

#include "engine/math/Color.h"
#include "engine/math/Vector.h"

namespace Engine {

class Mesh;

// One part of a shape: a profile that is rotated around a number of sides. Boxes, prisms, cones and spheres are all made this way. It extends
// upwards from its position.
struct SolidPart {
    enum class Form : std::uint8_t { Box, Prism, Cylinder, Cone, Ball, Dome, Ring, Profile };

    Form form = Form::Box;
    int sides = 0;               // as the form has them, if none
    Vector3 size{1, 1, 1};
    Vector3 at{0, 0, 0};
    Vector3 turn{0, 0, 0};       // degrees
    float top = 1;               // how wide it is there, as a part of its foot
    float hole = 0.8f;           // of a ring, as a part of its width
    float bevel = 0.03f;         // of its edges
    std::vector<Vector2> profile;  // half the width and height of each point, from below
    Color color;
    float glow = 0;              // how much it shines by itself
    int around = 1;              // so many of it, evenly around the middle
    bool mirror = false;         // one more on the other side

    static void Describe(TypeBuilder<SolidPart>& type);
};

// A shape that designers write as a list of parts. Equal texts are one shape, and have one mesh.
class Solid {
public:
    Solid() = default;
    explicit Solid(std::vector<SolidPart> parts);

    bool IsEmpty() const { return !_known; }
    Mesh* GetMesh() const;  // none when it is empty

    bool operator==(const Solid&) const = default;
    friend void WriteJson(JsonWriter& writer, const Solid& solid);
    friend void ReadJson(const JsonReader& reader, Solid& solid);

private:
    struct Known;
    Known* _known = nullptr;
};

}  // namespace Engine
