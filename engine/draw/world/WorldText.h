#pragma once

#include "engine/draw/SpriteRenderer.h"
#include "engine/math/Color.h"

namespace Engine {

// A short text in the world. Its centre is at the position of the object. For many texts with the same look, use Copies.
class WorldText : public Renderer {
public:
    static void Describe(TypeBuilder<WorldText>& type);

    std::string Text;
    float Height = 0.5f;  // the height of a line of text, in world units
    Color Fill;
    Color Outline{0, 0, 0, 0};

    struct Copy {
        std::string text;
        Vector3 position;  // the centre of the text, in world space
        float size = 1;
    };
    std::vector<Copy> Copies;  // additional texts with the rotation of the object
};

}  // namespace Engine
