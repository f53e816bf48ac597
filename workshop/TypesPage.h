#pragma once

#include <filesystem>

namespace App {

// All classes that designers' data can name, with their fields, on one page to search in. It is made anew whenever somebody asks: the
// classes tell their fields, the headers what they are for, and the content who uses them.
class TypesPage {
public:
    // Where the page is then.
    static std::filesystem::path Write();
};

}  // namespace App
