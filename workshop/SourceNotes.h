#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace App {

// The comments on classes and their variables in the sources. Names are those of C++, such as "Orvo::Timer::TimerPreset".
class SourceNotes {
public:
    struct Class {
        std::string comment;
        std::vector<std::string> bases;                // as written, without namespaces
        std::map<std::string, std::string> variables;  // their comments, by names without an underscore
        // For fields that aren't named after their variable: the name of the variable, by that of the field.
        std::map<std::string, std::string> fields;
        std::vector<std::string> values;               // of an enumeration
    };

    // Reads the sources of the whole project, without its tests.
    static SourceNotes OfProject(const std::filesystem::path& root = ".");
    void Read(std::string_view source);

    const Class* Find(std::string name) const;
    // Returns the full name of a base of a class in this namespace. Prefers a class of the same namespace to others with the same name.
    std::string FullNameOfBase(const std::string& space, const std::string& base) const;

private:
    static std::size_t StartOfClass(std::string_view code);  // where its name begins, or 0
    void AddClass(const std::string& name, const std::string& comment, std::string_view text);
    void AddFields(std::string_view code, const std::string& space, const std::string& self);

    std::map<std::string, Class, std::less<>> _classes;
    std::map<std::string, std::string> _fullNames;  // by the names without namespaces
};

}  // namespace App
