#pragma once

#include <string>
#include <typeinfo>

namespace Engine {

// The name of a type as its author wrote it, with namespaces. For what a log or a stored file shows, ask the type's
// description first: it may carry a longer name.
std::string ReadableName(const std::type_info& type);

// The same without namespaces, and without spaces between template arguments: "Map<Key,List<Value>>".
std::string ShortName(const std::type_info& type);

}  // namespace Engine
