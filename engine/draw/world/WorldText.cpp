/*
 * Registers the fields of a world text after those of Renderer, but not Copies.
 */
#include "engine/draw/world/WorldText.h"

#include "engine/types/Type.h"

namespace Engine {

void WorldText::Describe(TypeBuilder<WorldText>& type) {
    type.Base<Renderer>();
    type.Fields<&WorldText::Text, &WorldText::Height, &WorldText::Fill, &WorldText::Outline>();
}

}  // namespace Engine
