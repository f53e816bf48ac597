#pragma once

#include "engine/types/Type.h"

namespace Orvo::Core {

// Searches all classes that have a Describe function, and compares their objects.
namespace ReflectionHelper {

using Types = std::vector<const Engine::Type*>;

// Returns all classes that can be created and derive from T or implement it, including T.
template <class T>
Types GetAssignableSubtypes() {
    Types types = Engine::Type::Subtypes<T>();
    std::erase_if(types, [](const Engine::Type* type) { return !type->CanMake(); });
    return types;
}
// Returns all classes that can be created and derive from T or implement it, except T itself.
template <class T>
Types GetDerivedTypes() {
    Types types = GetAssignableSubtypes<T>();
    std::erase(types, Engine::Type::Find(typeid(T)));
    return types;
}
// Creates one object of each class that derives from T.
template <class T>
std::vector<std::unique_ptr<T>> GetDerivedClassesOfType() {
    std::vector<std::unique_ptr<T>> objects;
    for (const Engine::Type* type : GetDerivedTypes<T>()) objects.push_back(type->New<T>());
    return objects;
}

// Returns whether both objects have the same class, and equal values in all fields that the class lists in Describe.
template <class T>
bool AreEqual(const T& a, const T& b) {
    if (typeid(a) != typeid(b)) return false;
    return Engine::Type::Get(typeid(a)).Equals(dynamic_cast<const void*>(&a), dynamic_cast<const void*>(&b));
}

// Returns the most derived class that all types share, or null.
const Engine::Type* GetCommonBaseType(const Types& types);
// Returns the type in the list that derives from all others in the list, or null if the list contains no such type.
const Engine::Type* GetMostSpecificType(const Types& types);

}  // namespace ReflectionHelper

}  // namespace Orvo::Core
