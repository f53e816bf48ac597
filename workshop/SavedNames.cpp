/*
 * Lists everything that saves can contain and compares such lists, so that renamed or changed
 * members are noticed. InGame derives the list from the described types and the designers' data,
 * while InFile reads the one written earlier. FindLost tells what a list has and the game can't
 * read any more, FindNew what an older list lacks. AddNewToFile merges the game's list into the
 * file without altering or removing entries, so the file remembers former versions. Classes,
 * enumerations and designers' IDs share one map from a name to its members.
 */
#include "workshop/SavedNames.h"

#include <fmt/format.h>

#include <set>
#include <sstream>

#include "engine/content/Content.h"
#include "engine/content/Files.h"
#include "engine/json/JsonConverter.h"
#include "engine/objects/Names.h"
#include "engine/types/Type.h"
#include "workshop/Mistakes.h"

namespace App {

using namespace Engine;

const char* const SavedNames::File = "workshop/SavedNames.txt";

namespace {

// Parse skips these lines because of the #. AddNewToFile writes them anew each time, so other
// remarks in the file don't survive.
constexpr std::string_view Heading =
    "# The names that saves can contain, of all versions of the game: classes with their members, enumerations with the numbers of their\n"
    "# values, and the IDs of saved values in designers' data.\n"
    "# After a change, ./test app --gtest_filter=SavedNames* says what to do. ./play --saved-names adds new names.\n";
constexpr std::string_view EnumPrefix = "enum ";
// The designers' IDs are kept under this name as if it were a class: its members are the IDs, and
// their form is the name of the field.
const std::string Data = "content/data";

// Returns the form of a value in saves. The names of classes are left out, because only "$type" contains them.
std::string FormInSaves(const ValueKind& kind) {
    const std::type_info& type = kind.Class().Info();
    auto part = [&](std::size_t index) { return FormInSaves(*kind.Parts().at(index)); };
    // Ends here for a class without looking at its members, so classes that contain each other
    // don't lead to endless recursion.
    if (dynamic_cast<const Type*>(&kind)) return "object";
    if (dynamic_cast<const Kinds::Enum*>(&kind)) return "enumeration";
    if (dynamic_cast<const ReferenceKind*>(&kind)) return "reference";
    if (dynamic_cast<const Kinds::SequenceBase*>(&kind)) return "list of " + part(0);
    if (dynamic_cast<const Kinds::MapBase*>(&kind)) return fmt::format("map of {} to {}", part(0), part(1));
    if (dynamic_cast<const Kinds::PairBase*>(&kind)) return fmt::format("pair of {} and {}", part(0), part(1));
    // Comes after the lists, because a kind with a single part takes the form of that part. An
    // optional int and a plain int are both a "whole number", so changing one into the other isn't
    // reported.
    if (kind.Parts().size() == 1) return part(0);  // an optional or a pointer
    if (type == typeid(bool)) return "true or false";
    if (type == typeid(std::string)) return "text";
    if (type == typeid(float) || type == typeid(double)) return "number";
    static const std::set<std::string_view> integers = {"signed char", "unsigned char", "short", "unsigned short",
                                                        "int",         "unsigned int",  "long",  "unsigned long"};
    std::string name = ShortName(type);
    // Arguments of templates are cut off: "Box<int>" becomes "Box". All integers share one form,
    // whatever their size.
    return integers.contains(name) ? "whole number" : name.substr(0, name.find('<'));
}

std::string NameInSaves(const Type& type) { return type.SaveName().empty() ? type.FullName() : type.SaveName(); }
std::string NameOfEnum(const Kinds::Enum& kind) { return std::string(EnumPrefix) + ReadableName(kind.Class().Info()); }

// All kinds of values that data of one form can contain, beginning with some classes.
class Contents {
public:
    explicit Contents(DataForm form) : _form(form) {}
    void Add(const ValueKind& kind) {
        // The kind is entered before its parts are visited, which ends cycles between classes.
        if (!_kinds.insert(&kind).second) return;
        for (const ValueKind* part : kind.Parts()) Add(*part);
        if (auto* type = dynamic_cast<const Type*>(&kind)) {
            for (const TypeMember& member : type->Members(_form)) Add(member.Kind());
        } else if (auto* owner = dynamic_cast<const Kinds::OwnedBase*>(&kind)) {
            // An owning pointer can hold any class that it accepts, so all of them that can be
            // made are added, along with their members.
            for (const Type* type : Type::All()) {
                if (type->CanMake() && owner->Accepts(*type)) Add(*type);
            }
        }
    }
    bool Contain(const ValueKind& kind) const { return _kinds.contains(&kind); }
    template <class Kind>
    void ForEach(auto&& visit) const {
        for (const ValueKind* kind : _kinds) {
            if (auto* found = dynamic_cast<const Kind*>(kind)) visit(*found);
        }
    }

private:
    DataForm _form;
    std::set<const ValueKind*> _kinds;
};

// Returns everything that saves can contain. Any class may be the root of a save, except those of designers' data.
Contents AllSaved() {
    Contents designed(DataForm::Fields), saved(DataForm::Saved);
    for (const Type* type : Type::All()) {
        if (type->Is<Object>()) designed.Add(*type);
    }
    // The first loop must be complete, because a class can be reached from several others. A class
    // of designers' data still gets into saved if a saved member leads to it.
    for (const Type* type : Type::All()) {
        if (!designed.Contain(*type) && !type->Members(DataForm::Saved).empty()) saved.Add(*type);
    }
    return saved;
}

// The classes and enumerations in saves, by their names.
struct Found {
    std::map<std::string, const Type*> classes;
    std::map<std::string, const EnumNames*> enums;

    Found() {
        Contents saved = AllSaved();
        saved.ForEach<Type>([this](const Type& type) {
            if (type.CanMake()) classes[NameInSaves(type)] = &type;  // the members of an abstract class belong to those derived from it
        });
        saved.ForEach<Kinds::Enum>([this](const Kinds::Enum& kind) { enums[NameOfEnum(kind)] = &kind.Names(); });
    }
};

// Returns the IDs that designers' data define for saved values and their files, each with the name of its field.
std::map<std::string, std::string> IDsInData() {
    std::map<std::string, std::string> ids;
    for (const std::string& id : Content::IdsIn("data")) {
        ForEachPart(Content::Read(id), "", [&](const Json& part, const std::string&) {
            for (const char* field : {"saveID", "uniqueSaveID", "uniqueFilePath"}) {
                // Keyed by ID, so an ID in several places is kept once, with the field that was
                // read last.
                if (part.contains(field)) ids[TextOf(part[field])] = field;
            }
        });
    }
    return ids;
}

// Returns the reason why a saved member can't be read any more, and the remedy. Returns an empty string if it can be read.
std::string WhyLost(const std::string& owner, const Type& type, const std::string& member, const std::string& kind) {
    const TypeMember* savedMember = type.FindMember(DataForm::Saved, member);
    if (!savedMember) {
        return fmt::format("{} has no member {}. If you renamed its variable, add .FormerName(\"{}\") to its line in Describe.", owner, member,
                           member);
    }
    std::string now = FormInSaves(savedMember->Kind());
    // The forms are compared as text: int to long stays "whole number", but int to float turns
    // into "number" and is reported.
    if (now == kind) return "";
    return fmt::format(
        "{}.{} is a {} in the saves of players, but a {} in the code. Give the new member another name, and read the old one with type.Read.", owner,
        member, kind, now);
}

std::string WhyLost(const std::string& owner, const EnumNames& values, const std::string& value, const std::string& number) {
    std::int64_t now = 0;
    if (!values.TryParse(value, now)) {
        return fmt::format("{} has no value {}. If you renamed it, call EnumNames::Add(\"{}\", {}).", owner, value, value, number);
    }
    if (std::to_string(now) == number) return "";
    return fmt::format("{} {} is {} in the saves of players, but {} in the code. Give it its former number.", owner, value, number, now);
}

}  // namespace

SavedNames SavedNames::InGame() {
    SavedNames names;
    Found inGame;
    for (const auto& [name, type] : inGame.classes) {
        // Creates the entry even for a class without saved members, so that its name is in the
        // list.
        Members& members = names._classes[name];
        for (const TypeMember& member : type->Members(DataForm::Saved)) members[member.Name()] = FormInSaves(member.Kind());
    }
    for (const auto& [name, values] : inGame.enums) {
        for (const EnumNames::Entry& value : values->Entries()) names._classes[name][std::string(value.name)] = std::to_string(value.value);
    }
    names._classes[Data] = IDsInData();
    return names;
}

// Without a file the text is empty and no names result, so all names of the game count as new.
SavedNames SavedNames::InFile() { return Parse(ReadFile(File).value_or("")); }

SavedNames SavedNames::Parse(const std::string& text) {
    SavedNames names;
    std::istringstream lines(text);
    Members* members = nullptr;
    for (std::string line; std::getline(lines, line);) {
        if (line.empty() || line.starts_with('#')) continue;
        if (!line.starts_with(' ')) {
            members = &names._classes[line];
            continue;
        }
        // Searches from the end, so an ID may itself contain ": ". In "  health: number" the colon
        // is at 8, which gives "health" from 2 with length 6 and "number" from 10.
        std::size_t colon = line.rfind(": ");
        if (!members || colon == std::string::npos) throw std::runtime_error(fmt::format("{} can't be read here: {}", File, line));
        members->emplace(line.substr(2, colon - 2), line.substr(colon + 2));
    }
    return names;
}

std::vector<std::string> SavedNames::FindLost() const {
    std::vector<std::string> mistakes;
    Found inGame;
    const Members data = IDsInData();
    // The type of the second argument chooses between the two WhyLost, for classes and for
    // enumerations.
    auto check = [&](const auto& owner, const auto& type, const Members& members) {
        for (const auto& [member, kind] : members) {
            if (std::string reason = WhyLost(owner, type, member, kind); !reason.empty()) mistakes.push_back(reason);
        }
    };
    for (const auto& [name, members] : _classes) {
        if (name == Data) {
            for (const auto& [id, field] : members) {
                if (data.contains(id)) continue;
                mistakes.push_back(
                    fmt::format("No data have the {} {}. If you changed it, restore it: players lose what they saved under it.", field, id));
            }
        } else if (auto values = inGame.enums.find(name); values != inGame.enums.end()) {
            check(name, *values->second, members);
        } else if (name.starts_with(EnumPrefix)) {
            mistakes.push_back(fmt::format("{} isn't saved any more. If you renamed it, also rename it in {}.", name, File));
        } else {
            auto describedClass = inGame.classes.find(name);
            // A class that isn't among the saved ones may still exist, for example as an abstract
            // one. Then its members are checked one by one instead of reporting the class as
            // missing.
            const Type* type = describedClass == inGame.classes.end() ? Type::Find(name) : describedClass->second;
            if (type) check(name, *type, members);
            else
                mistakes.push_back(fmt::format("No class is called {}. If you renamed it, add type.FormerName(\"{}\") to its Describe.", name, name));
        }
    }
    return mistakes;
}

std::vector<std::string> SavedNames::FindNew(const SavedNames& older) const {
    std::vector<std::string> added;
    for (const auto& [name, members] : _classes) {
        auto found = older._classes.find(name);
        if (found == older._classes.end()) added.push_back(name);
        for (const auto& [member, kind] : members) {
            // A new class is listed with its name and with each member, such as "Hero" and
            // "Hero.health". A member whose form alone has changed isn't new.
            if (found == older._classes.end() || !found->second.contains(member)) added.push_back(name + "." + member);
        }
    }
    return added;
}

std::vector<std::string> SavedNames::AddNewToFile() {
    SavedNames knownNames = InFile(), game = InGame();
    std::vector<std::string> added = game.FindNew(knownNames);
    // insert leaves existing members as they are. If a form has changed, the file keeps the old
    // one, and FindLost goes on reporting it until the code fits again.
    for (const auto& [name, members] : game._classes) knownNames._classes[name].insert(members.begin(), members.end());
    std::string text(Heading);
    for (const auto& [name, members] : knownNames._classes) {
        text += fmt::format("\n{}\n", name);
        for (const auto& [member, kind] : members) text += fmt::format("  {}: {}\n", member, kind);
    }
    WriteFile(File, text);
    return added;
}

}  // namespace App
