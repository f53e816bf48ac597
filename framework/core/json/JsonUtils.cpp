/*
 * Reformats JSON text by parsing and rewriting it, and looks up classes by their JSON names.
 * Failures are logged, and the caller gets a fallback value instead of an exception.
 */
#include "framework/core/json/JsonUtils.h"

#include <nlohmann/json.hpp>

#include "framework/core/text/Debug.h"

namespace Orvo::Utils {

std::string JsonUtils::Rewrite(std::string_view json, Engine::JsonLayout layout) {
    Engine::JsonDocument document(json);
    if (document.Error().empty()) return Engine::JsonSerializer().Write(document.Root(), layout);
    Debug::LogException(Engine::JsonError(document.Error()));
    return std::string(json);
}

const Engine::Type* JsonUtils::ResolveJsonTypeName(std::string_view value, const Engine::TypeNameBinder& binder) {
    try {
        // Find reports an unknown name by throwing, so the reference it returns can be passed on
        // as a pointer that isn't null.
        return &binder.Find(value);
    } catch (const std::exception& error) {
        Debug::LogException(error);
        return nullptr;
    }
}

}  // namespace Orvo::Utils
