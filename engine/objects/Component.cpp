/*
 * Lets a component share its object's name, and passes changes of its enabled state on to the
 * object and the world.
 */
#include "engine/objects/Component.h"

#include "engine/objects/World.h"

namespace Engine {

const std::string& Component::Name() const { return _object ? _object->Name() : Object::Name(); }
void Component::SetName(std::string name) { _object ? _object->SetName(std::move(name)) : Object::SetName(std::move(name)); }

void Component::SetEnabled(bool enabled) {
    if (_enabled == enabled) return;
    _enabled = enabled;
    // Without an object, only the flag changes.
    if (!_object) return;
    _object->TreeChanged();
    World::Refresh(*this);
}

bool Component::IsActiveAndEnabled() const { return _enabled && _object && _object->IsActiveInHierarchy(); }

}  // namespace Engine
