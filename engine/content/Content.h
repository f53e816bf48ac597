#pragma once

#include <filesystem>

#include "engine/json/Json.h"

namespace Engine {

// The folder of designers' data. A file in it goes by its id: the path below the folder, without extension, such as
// "data/enemies/slime".
class Content {
public:
    // content/ beside the working directory, unless told otherwise. A change forgets what was loaded from the old one.
    static void SetRoot(std::filesystem::path folder);
    static const std::filesystem::path& Root();

    // The file of an id, whatever its extension; an empty path when there is none.
    static std::filesystem::path Find(std::string_view id);
    static Json Read(std::string_view id);

    // settings.json: names of the product and company, the first scene, and whatever else a feature looks up there.
    static const Json& Settings();
    static std::string FirstScene();
};

}  // namespace Engine
