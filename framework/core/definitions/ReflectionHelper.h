#pragma once

#include "engine/types/Type.h"

namespace Orvo::Core {

// Questions about the classes that have described themselves.
class ReflectionHelper {
public:
    using Types = std::vector<const Engine::Type*>;

    // Everything that can be made and is a T, class or interface; T itself too.
    template <class T>
    static Types GetAssignableSubtypes() {
        Types types = Engine::Type::Subtypes<T>();
        std::erase_if(types, [](const Engine::Type* type) { return !type->CanMake(); });
        return types;
    }
    // The same without T itself.
    template <class T>
    static Types GetDerivedTypes() {
        Types types = GetAssignableSubtypes<T>();
        std::erase(types, Engine::Type::Find(typeid(T)));
        return types;
    }
    // A new one of each.
    template <class T>
    static std::vector<std::unique_ptr<T>> GetDerivedClassesOfType() {
        std::vector<std::unique_ptr<T>> objects;
        for (const Engine::Type* type : GetDerivedTypes<T>()) objects.push_back(type->New<T>());
        return objects;
    }

    // Both are of the same class, and equal in all that their description names.
    template <class T>
    static bool AreEqual(const T& a, const T& b) {
        if (typeid(a) != typeid(b)) return false;
        return Engine::Type::Get(typeid(a)).Equals(dynamic_cast<const void*>(&a), dynamic_cast<const void*>(&b));
    }

    // The nearest class that all of them are, or none.
    static const Engine::Type* GetCommonBaseType(const Types& types);
    // The one that is all the others as well, or none.
    static const Engine::Type* GetMostSpecificType(const Types& types);
};

}  // namespace Orvo::Core
