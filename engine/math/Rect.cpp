#include "engine/math/Rect.h"

#include "engine/types/Type.h"

namespace Engine {

void Rect::Describe(TypeBuilder<Rect>& type) {
    type.Both("min", &Rect::min);
    type.Both("size", &Rect::size);
}

}  // namespace Engine
