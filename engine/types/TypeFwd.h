#pragma once

// What a header needs in order to declare that its class describes itself, or how a value of it looks in JSON.
namespace Engine {

template <class T>
class TypeBuilder;
class JsonReader;
class JsonWriter;

}  // namespace Engine
