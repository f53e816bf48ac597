#pragma once

// Declarations for headers whose classes have a Describe function, or functions that read and write them as JSON.
namespace Engine {

template <class T>
class TypeBuilder;
class JsonReader;
class JsonWriter;

}  // namespace Engine
