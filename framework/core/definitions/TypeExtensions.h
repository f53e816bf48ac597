#pragma once

#include <string>
#include <typeinfo>

namespace Orvo::Core {

// Returns readable type names for logs, such as "Map<Key,List<Value>>".
namespace TypeExtensions {

std::string GetFriendlyName(const std::type_info& type);
// Returns the name of the object's actual class, or "null".
template <class T>
std::string GetTypeName(const T* object) {
    return object ? GetFriendlyName(typeid(*object)) : "null";
}

}  // namespace TypeExtensions

}  // namespace Orvo::Core
