#pragma once

#include <string>
#include <typeinfo>

namespace Engine {

// Returns the name of a type as written in the source, with namespaces. If the type may have a Describe function, use Type::FullName instead, because
// a class can define another name for its data.
std::string ReadableName(const std::type_info& type);

// Returns the name without namespaces and spaces: "Map<Key,List<Value>>".
std::string ShortName(const std::type_info& type);

}  // namespace Engine
