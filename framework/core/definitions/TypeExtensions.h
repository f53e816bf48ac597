#pragma once

#include <string>
#include <typeinfo>

namespace Orvo::Core {

// Returns readable type names for logs, such as "Map<Key,List<Value>>".
class TypeExtensions {
public:
    static std::string GetFriendlyName(const std::type_info& type);
    // Returns the name of the object's actual class, or "null".
    template <class T>
    static std::string GetTypeName(const T* object) {
        return object ? GetFriendlyName(typeid(*object)) : "null";
    }
};

}  // namespace Orvo::Core
