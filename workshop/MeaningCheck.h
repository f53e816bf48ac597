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
    struct Written {
        std::string file;   // "templates/skills/card"
        std::string place;  // "templates/skills/card.json, Card/Count, LocalizeStringEvent"
        std::string path;   // "texts[2].title"
        const Engine::TypeMember* field;
        std::set<std::string> texts;
    };
    using Names = std::set<std::string>;

    void Collect(const std::string& location, const Engine::JsonReader& value, const Engine::TypeMember& field);
    void FindUnknownNames(const CheckedContent& content, Report report) const;
    static void FindIdleNames(const CheckedContent& content, Report report);
    void FindVisiblePlaceholders(const CheckedContent& content, Report report);
    static Names FilledBy(const Written& field);
    Names PlaceholdersFor(const Written& text, const CheckedContent& content) const;

    std::vector<Written> _names, _texts;
    std::multimap<std::string, Written> _filled;  // the fields whose description lists placeholders, by their own place and by what they refer to
    std::map<std::string, Names> _named;          // the placeholders that data name, by the ID of the file
};

}  // namespace App
