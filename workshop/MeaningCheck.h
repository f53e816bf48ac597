#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "workshop/Mistakes.h"

namespace App {

// Compares fields with the things that they refer to, according to the descriptions of their classes: names, states, and placeholders in texts.
// Collects the fields of all files that are read while an instance exists, because they can only be compared after everything was loaded.
class MeaningCheck {
public:
    using Report = Engine::FunctionRef<void(const std::string& mistake)>;

    MeaningCheck();
    ~MeaningCheck();
    MeaningCheck(const MeaningCheck&) = delete;
    MeaningCheck& operator=(const MeaningCheck&) = delete;

    void Run(const CheckedContent& content, Report report);

private:
    // A field as it is written in a file.
    struct WrittenField {
        std::string file;   // "templates/skills/card"
        std::string place;  // "templates/skills/card.json, Card/Count, LocalizeStringEvent"
        std::string path;   // "texts[2].title"
        const Engine::TypeMember* field;
        std::set<std::string> texts;
    };
    using Names = std::set<std::string>;

    void Collect(const std::string& location, const Engine::JsonReader& value, const Engine::TypeMember& field);
    void FindUnknownNames(const CheckedContent& content, Report report) const;
    static void FindUnusedNames(const CheckedContent& content, Report report);
    void FindVisiblePlaceholders(const CheckedContent& content, Report report);
    static Names PlaceholdersOf(const WrittenField& field);
    Names PlaceholdersFor(const WrittenField& text, const CheckedContent& content) const;

    std::vector<WrittenField> _names, _texts;
    std::multimap<std::string, WrittenField>
        _placeholderFields;  // the fields whose description lists placeholders, by their own place and by what they refer to
    std::map<std::string, Names> _placeholdersInData;  // the placeholders that data name, by the ID of the file
};

}  // namespace App
