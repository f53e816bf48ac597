#pragma once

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
        std::vector<std::string> bases;                // the names of the base classes as they are written in the source, without namespaces
        std::map<std::string, std::string> variables;  // the comment on each variable; the keys are the names of the variables without an underscore
        // The fields whose name in data differs from that of their variable. The keys are the names of the fields, the values those of the variables.
        std::map<std::string, std::string> fields;
        std::vector<std::string> values;  // for an enumeration: the names of its values
    };

    // Reads the sources of the project, except for the folders app and workshop, tests and benchmarks.
    static SourceNotes OfProject();
    void Read(std::string_view source);

    const Class* Find(const std::string& name) const;
    // Returns the full name of a base of a class in this namespace. Prefers a class of the same namespace to others with the same name.
    std::string FullNameOfBase(const std::string& space, const std::string& base) const;

private:
    static std::size_t StartOfClass(std::string_view code);  // returns the position at which the name of the class begins, or 0
    void AddClass(const std::string& name, const std::string& comment, std::string_view text);
    void AddFields(std::string_view code, const std::string& space, const std::string& self);

    std::map<std::string, Class, std::less<>> _classes;
    std::map<std::string, std::string> _fullNames;  // the full name of each class; the keys are the names without namespaces
};

}  // namespace App
