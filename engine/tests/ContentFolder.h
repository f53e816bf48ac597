/*
 * Points Content at a folder of its own while a test runs, then back at "content" before later
 * tests.
 */
#pragma once

#include <unistd.h>

#include "engine/content/Content.h"
#include "engine/content/Files.h"

namespace Engine {

// Creates a temporary content folder for a test.
class ContentFolder {
public:
    ContentFolder() : _root(std::filesystem::temp_directory_path() / fmt::format("content-{}-{}", getpid(), ++Count)) { Content::Open(_root); }
    ~ContentFolder() {
        std::filesystem::remove_all(_root);
        Content::Open("content");
    }
    void Write(std::string_view file, std::string_view text) const { WriteFile(_root / file, text); }

private:
    // Together with the process number, this keeps apart the folders of parallel test processes
    // and of several objects in one process.
    static inline int Count = 0;
    std::filesystem::path _root;
};

}  // namespace Engine
