#pragma once

#include <string>
#include <typeinfo>

namespace Orvo::Core {

// What logs and reports call a type: "Map<Key,List<Value>>".
class TypeExtensions {
public:
    static std::string GetFriendlyName(const std::type_info& type);
    // Of what the object really is, "null" for none.
    template <class T>
    static std::string GetTypeName(const T* object) {
        return object ? GetFriendlyName(typeid(*object)) : "null";
    }
};

}  // namespace Orvo::Core
