#pragma once

#include "engine/objects/DataSheet.h"
#include "engine/objects/StageObject.h"

namespace Engine {

// Copies an object with all its descendants. The components of the copy get the values of all fields that their Describe functions register for
// designers. References to something inside the original become references to its copy; other references are kept. "(Clone)" is added to the name.
// The copy is placed under parent, or at the root of the active scene. Hooks only run after the copy is complete.
StageObject& Instantiate(const StageObject& original, StageObject* parent = nullptr);
StageObject& Instantiate(const StageObject& original, const Vector3& position, const Quaternion& rotation, StageObject* parent = nullptr);
DataSheet& Instantiate(const DataSheet& original);

// Copies the object of a component. Returns the copied component.
Component& InstantiateObjectOf(const Component& original, StageObject* parent);
Component& InstantiateObjectOf(const Component& original, const Vector3& position, const Quaternion& rotation, StageObject* parent);

template <class T>
    requires std::is_base_of_v<Component, T>
T& Instantiate(const T& original, StageObject* parent = nullptr) {
    return *As<T>(&InstantiateObjectOf(original, parent));
}
template <class T>
    requires std::is_base_of_v<Component, T>
T& Instantiate(const T& original, const Vector3& position, const Quaternion& rotation, StageObject* parent = nullptr) {
    return *As<T>(&InstantiateObjectOf(original, position, rotation, parent));
}
template <class T>
    requires std::is_base_of_v<DataSheet, T>
T& Instantiate(const T& original) {
    return *As<T>(&Instantiate(static_cast<const DataSheet&>(original)));
}

// Returns a complete copy with the same name that isn't in any scene, so none of its hooks run.
std::unique_ptr<StageObject> Copy(const StageObject& original);

}  // namespace Engine
