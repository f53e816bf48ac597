#pragma once

#include <string>
#include <typeinfo>

namespace Engine {

// Returns the name of a type as written in the source, with namespaces. For names in logs and files, use the description of the type first, because
// it can define a longer name.
std::string ReadableName(const std::type_info& type);

// Returns the name without namespaces and spaces: "Map<Key,List<Value>>".
std::string ShortName(const std::type_info& type);

}  // namespace Engine
