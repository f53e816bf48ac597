/*
 * Describes a rectangle by its two stored fields, corner and size.
 */
#include "engine/math/Rect.h"

#include "engine/types/Type.h"

namespace Engine {

void Rect::Describe(TypeBuilder<Rect>& type) { type.Both<&Rect::min, &Rect::size>(); }

}  // namespace Engine
