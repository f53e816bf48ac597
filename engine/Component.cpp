/*
 * Connects a component to its object: it counts as active only while its own switch and the
 * object's hierarchy both allow it.
 */
#include "engine/Component.h"

#include "engine/World.h"

namespace Engine {

Transform& Component::GetTransform() const { return _object->GetTransform(); }

void Component::SetEnabled(bool enabled) {
    if (_enabled == enabled) return;
    _enabled = enabled;
    // Without an object there is nothing to refresh yet, so only the flag is kept.
    if (_object) World::Refresh(*this);
}

bool Component::IsActiveAndEnabled() const { return _enabled && _object && _object->IsActiveInHierarchy(); }

}  // namespace Engine
