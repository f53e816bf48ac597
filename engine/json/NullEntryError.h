#pragma once

#include "engine/json/Json.h"

namespace Engine {

// Thrown if an entry of a list is null. Readers leave out the entry.
class NullEntryError : public JsonError {
public:
    explicit NullEntryError(std::string path) : JsonError("This entry is null. Remove it, or fill it in.", std::move(path)) {}
};

}  // namespace Engine
