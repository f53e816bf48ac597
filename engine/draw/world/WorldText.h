#pragma once

#include "engine/draw/SpriteRenderer.h"
#include "engine/math/Color.h"

namespace Engine {

// A few words in the world, on a plane of their own. Their middle stands where the object stands. Many that look alike are
// copies of one.
class WorldText : public Renderer {
public:
    static void Describe(TypeBuilder<WorldText>& type);

    std::string Text;
    float Height = 0.5f;  // of a line
    Color Fill;
    Color Outline{0, 0, 0, 0};

    struct Copy {
        std::string text;
        Vector3 position;  // in the world
        float size = 1;
    };
    std::vector<Copy> Copies;  // beside its own text, turned as the object is
};

}  // namespace Engine
