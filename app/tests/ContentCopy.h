#pragma once

#include <nlohmann/json.hpp>

#include "engine/tests/ContentFolder.h"

namespace App {

// A copy of the game's content, to which a test can add files as a designer would.
class ContentCopy {
public:
    ContentCopy() {
        const std::filesystem::path all = std::filesystem::absolute("content"), copy = Engine::Content::Root();
        std::filesystem::create_directories(copy);
        for (const auto& entry : std::filesystem::recursive_directory_iterator(all)) {
            const std::filesystem::path to = copy / entry.path().lexically_relative(all);
            entry.is_directory() ? void(std::filesystem::create_directories(to)) : std::filesystem::create_symlink(entry.path(), to);
        }
        Engine::Content::Open(copy);  // sets the root again, so that the new settings.json is read
    }
    static Engine::Json Read(const std::string& id) { return Engine::Content::Read(id); }
    void Write(const std::string& id, const std::string& text) const {
        const std::string file = id + ".json";
        std::filesystem::remove(Engine::Content::Root() / file);  // removes the link first, because writing to it would change the original file
        _folder.Write(file, text);
    }

private:
    Engine::ContentFolder _folder;
};

}  // namespace App
