#include "engine/draw/world/WorldText.h"

#include "engine/types/Type.h"

namespace Engine {

void WorldText::Describe(TypeBuilder<WorldText>& type) {
    type.Base<Renderer>();
    type.Field("text", &WorldText::Text);
    type.Field("height", &WorldText::Height);
    type.Field("fill", &WorldText::Fill);
    type.Field("outline", &WorldText::Outline);
}
static const Described<WorldText> described;

}  // namespace Engine
