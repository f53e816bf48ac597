#pragma once

#include <nlohmann/json.hpp>

#include "engine/tests/ContentFolder.h"

namespace App {

// The game's own content, to which a test adds what a designer might.
class ContentCopy {
public:
    ContentCopy() {
        const std::filesystem::path all = std::filesystem::absolute("content"), copy = Engine::Content::Root();
        std::filesystem::create_directories(copy);
        for (const auto& entry : std::filesystem::recursive_directory_iterator(all)) {
            const std::filesystem::path to = copy / entry.path().lexically_relative(all);
            entry.is_directory() ? void(std::filesystem::create_directories(to)) : std::filesystem::create_symlink(entry.path(), to);
        }
        Engine::Content::SetRoot(copy);  // now it has settings
    }
    static Engine::Json Read(const std::string& id) { return Engine::Content::Read(id); }
    void Write(const std::string& id, const std::string& text) const {
        const std::string file = id + ".json";
        std::filesystem::remove(Engine::Content::Root() / file);  // or it would be written where the link leads
        _folder.Write(file, text);
    }

private:
    Engine::ContentFolder _folder;
};

}  // namespace App
