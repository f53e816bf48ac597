#pragma once

#include "engine/json/JsonSerializer.h"

namespace Orvo::Utils {

class JsonUtils {
public:
    // The same JSON with line breaks and indents, or without any. A text that isn't JSON stays as it is, with an error in the log.
    static std::string PrettifyJsonString(std::string_view json) { return Rewrite(json, Engine::JsonLayout::Indented); }
    static std::string SimplifyJsonString(std::string_view json) { return Rewrite(json, Engine::JsonLayout::Compact); }

    // The class that a "$type" means; none, and an error in the log, when it means no class.
    static const Engine::Type* ResolveJsonTypeName(std::string_view value, const Engine::TypeNameBinder& binder);

    // A new object of the same class, with the same values in all that designers can set.
    template <class T>
    static std::unique_ptr<T> JsonCopy(const T& original) {
        const Engine::Type& type = Engine::Type::Get(typeid(original));
        std::unique_ptr<T> copy = type.New<T>();
        if (!copy) throw std::logic_error(type.FullName() + " can't be made");
        Engine::CopyContext context;
        type.Copy(dynamic_cast<const void*>(&original), dynamic_cast<void*>(copy.get()), context);
        return copy;
    }

private:
    static std::string Rewrite(std::string_view json, Engine::JsonLayout layout);
};

}  // namespace Orvo::Utils
