#pragma once

#include "engine/objects/DataSheet.h"
#include "engine/objects/StageObject.h"

namespace Engine {

// Copies an object with everything under it: all described fields of its components, where references to something
// inside the original become references to its copy, and those to anything else stay. The copy is called like the
// original with "(Clone)" after it. No hook runs before it stands complete in its place: under the parent, or at the
// root of the active scene.
StageObject& Instantiate(const StageObject& original, StageObject* parent = nullptr);
StageObject& Instantiate(const StageObject& original, const Vector3& position, const Quaternion& rotation, StageObject* parent = nullptr);
DataSheet& Instantiate(const DataSheet& original);

// The same for the whole object of a component; the answer is the copy's own component.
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

// A complete copy that sleeps, in no scene and under its original's name.
std::unique_ptr<StageObject> Copy(const StageObject& original);

}  // namespace Engine
