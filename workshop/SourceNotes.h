#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace App {

// What the sources say of classes and their variables beside the code. Names are those of C++, such as "Orvo::Timer::TimerPreset".
class SourceNotes {
public:
    struct Class {
        std::string comment;
        std::vector<std::string> bases;                // as written, without namespaces
        std::map<std::string, std::string> variables;  // their comments, by names without an underscore
        std::vector<std::string> values;               // of an enumeration
    };

    // The rooms of the project, without their tests.
    static SourceNotes OfProject(const std::filesystem::path& root = ".");
    void Read(std::string_view source);

    const Class* Find(std::string name) const;

private:
    static std::size_t StartOfClass(std::string_view code);  // where its name begins, or 0
    void AddClass(const std::string& name, const std::string& comment, std::string_view text);

    std::map<std::string, Class, std::less<>> _classes;
};

}  // namespace App
