#pragma once

#include "engine/json/JsonSerializer.h"

namespace Orvo::Utils {

class JsonUtils {
public:
    // Return the same JSON with or without line breaks and indentation. If the text isn't valid JSON, an error is logged and it is returned
    // unchanged.
    static std::string PrettifyJsonString(std::string_view json) { return Rewrite(json, Engine::JsonLayout::Indented); }
    static std::string SimplifyJsonString(std::string_view json) { return Rewrite(json, Engine::JsonLayout::Compact); }

    // Returns the class for the value of a "$type". If there is none, logs an error and returns null.
    static const Engine::Type* ResolveJsonTypeName(std::string_view value, const Engine::TypeNameBinder& binder);

    // Returns a copy of an object: creates an object of the same class and copies all fields that the class lists in Describe.
    template <class T>
    static std::unique_ptr<T> JsonCopy(const T& original) {
        const Engine::Type& type = Engine::Type::Get(typeid(original));
        std::unique_ptr<T> copy = type.New<T>();
        if (!copy) throw std::logic_error(type.FullName() + " can't be created");
        Engine::CopyContext context;
        type.Copy(dynamic_cast<const void*>(&original), dynamic_cast<void*>(copy.get()), context);
        return copy;
    }

private:
    static std::string Rewrite(std::string_view json, Engine::JsonLayout layout);
};

}  // namespace Orvo::Utils
