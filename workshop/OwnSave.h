#pragma once

#include <fmt/format.h>
#include <unistd.h>

#include <filesystem>

#include "engine/content/Paths.h"

namespace App {

// Uses a temporary save instead of the player's own, and deletes it at the end.
class OwnSave {
public:
    explicit OwnSave(bool isWanted) {
        if (!isWanted) return;
        _folder = std::filesystem::temp_directory_path() / fmt::format("hexwatch-{}", getpid());
        Engine::Paths::SetPersistentData(_folder);
    }
    ~OwnSave() {
        std::error_code ignored;
        if (!_folder.empty()) std::filesystem::remove_all(_folder, ignored);
    }
    OwnSave(const OwnSave&) = delete;

private:
    std::filesystem::path _folder;
};

}  // namespace App
