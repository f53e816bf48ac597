/*
 * Registers the two fields of a rectangle with its type description.
 */
#include "engine/Rect.h"

#include "engine/Type.h"

namespace Engine {

void Rect::Describe(TypeBuilder<Rect>& type) {
    type.Both("min", &Rect::min);
    type.Both("size", &Rect::size);
}

}  // namespace Engine
