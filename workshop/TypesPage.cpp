#include "workshop/TypesPage.h"

#include <fmt/format.h>

#include <algorithm>
#include <map>
#include <nlohmann/json.hpp>
#include <set>
#include <sstream>

#include "engine/Log.h"
#include "engine/content/Content.h"
#include "engine/content/Files.h"
#include "engine/json/JsonSerializer.h"
#include "engine/objects/Component.h"
#include "engine/objects/DataSheet.h"
#include "engine/objects/Names.h"
#include "engine/types/Type.h"
#include "game/level/fight/attributes/IAttributeApplier.h"
#include "workshop/SourceNotes.h"

namespace App {
class FieldList;
}

namespace Engine {

// A specialization of TypeBuilder, because only TypeBuilder can access the private data of types.
template <>
class TypeBuilder<App::FieldList> {
public:
    static Json Fields(const Type& type, const App::SourceNotes& notes);

private:
    static void AddFields(Json& fields, const Type& type, const void* object, const App::SourceNotes& notes);
    static Json Usual(const TypeMember& field, const void* object);
    static std::string CommentOn(const TypeMember& field, const std::string& className, const App::SourceNotes& notes);
};

// Passes a new object to `use`, which reads the default values of its fields. Passes null if the class is abstract.
static void WithSample(const Type& type, FunctionRef<void(const void*)> use) {
    if (std::unique_ptr<Object> object = type.New<Object>()) return use(dynamic_cast<const void*>(object.get()));
    use(type.NewShared().get());
}

// Converts the name of a C++ type to words for designers.
static std::string InWords(std::string name) {
    auto inside = [&](std::size_t start) {  // returns the template argument, without the deleter of a std::unique_ptr
        return name.substr(start, std::min(name.find(",default_delete<"), name.rfind('>')) - start);
    };
    for (std::string_view list : {"vector<", "list<", "deque<", "set<", "unordered_set<"}) {
        if (name.starts_with(list)) return "list of " + InWords(inside(list.size()));
    }
    for (std::string_view holder : {"optional<", "Ref<", "unique_ptr<", "shared_ptr<", "AssetReference<"}) {
        if (name.starts_with(holder)) return InWords(inside(holder.size()));
    }
    if (name.starts_with("EngineEvent<")) return "list of EventAction";
    if (name.starts_with("vec<")) return fmt::format("{} numbers", name[4]);
    if (name.starts_with("basic_json")) return "anything";
    static const std::map<std::string, std::string> words = {
        {"bool", "true or false"},
        {"string", "text"},
        {"float", "number"},
        {"double", "number"},
        {"int", "whole number"},
        {"long", "whole number"},
        {"unsigned int", "whole number"},
        {"qua<float,(qualifier)0>", "turn in degrees"},
        {"EngineLocalizedString", "text for players, such as Shop/Title"},
        {"DateTime", "date, such as 2026-12-31T20:00:00Z"},
        {"UDateTime", "date, such as 2026-12-31T20:00:00Z"},
        {"UTimeSpan", "time, such as 1.12:30:00 for a day, 12 hours and 30 minutes"},
        {"Color", "color, such as amber or #f6b73c"},
        {"Param", "asset, object in this file, or an object with its $type"},
    };
    auto word = words.find(name);
    return word == words.end() ? name : word->second;
}

// Returns the values of an enumeration, also for lists such as "std::vector<Orvo::Timer::State, …>".
static std::vector<std::string> ValuesOf(const std::string& name, const App::SourceNotes& notes) {
    std::string inner = name.substr(name.rfind('<', name.find(',')) + 1);
    inner = inner.substr(0, inner.find_first_of(",>"));
    const App::SourceNotes::Class* found = notes.Find(inner);
    return found ? found->values : std::vector<std::string>();
}

// Returns the comment above each stat, by the names of its modifier and of the fields that set it.
static std::map<std::string, std::string> ReadStats() {
    constexpr std::string_view Comment = "// ", Stat = "STAT(";
    std::map<std::string, std::string> stats;
    std::istringstream lines(ReadFile("game/level/fight/attributes/StatTable.h").value_or(""));
    for (std::string line, above; std::getline(lines, line); above = line) {
        if (!line.starts_with(Stat) || !above.starts_with(Comment)) continue;
        std::istringstream names(line.substr(Stat.size()));
        std::string modifier, kind, owner, variable;
        for (std::string* name : {&modifier, &kind, &owner, &variable}) std::getline(names >> std::ws, *name, ',');
        if (variable.empty()) continue;
        variable.front() = static_cast<char>(std::tolower(variable.front()));
        stats[modifier] = stats[variable] = above.substr(Comment.size());
    }
    return stats;
}
static const std::map<std::string, std::string>& Stats() {
    static const std::map<std::string, std::string> stats = ReadStats();
    return stats;
}

Json TypeBuilder<App::FieldList>::Usual(const TypeMember& field, const void* object) {
    static const JsonSerializer serializer({.form = DataForm::Fields, .skipNone = true});
    try {
        return JsonDocument(serializer.Write({*field._kind, field.In(object)}, JsonLayout::Compact)).Root();
    } catch (const std::exception&) {
        return nullptr;  // for example a reference, which has no name before it is set
    }
}

Json TypeBuilder<App::FieldList>::Fields(const Type& type, const App::SourceNotes& notes) {
    Json fields = Json::array();
    if (!type._fields.empty()) WithSample(type, [&](const void* object) { AddFields(fields, type, object, notes); });
    return fields;
}

// Returns the comment on the variable of a field. The variable may have another name, such as a former name of the field, and may belong to a base
// class without a Describe function.
std::string TypeBuilder<App::FieldList>::CommentOn(const TypeMember& field, const std::string& className, const App::SourceNotes& notes) {
    std::vector<std::string> names = field._formerNames;
    names.insert(names.begin(), field._name);
    std::string space = className.substr(0, className.find('<'));
    space.resize(space.rfind(':') + 1);
    std::vector<std::string> classes{className};
    for (size_t i = 0; i < classes.size(); i++) {
        const App::SourceNotes::Class* about = notes.Find(classes[i]);
        if (!about) continue;
        if (auto variable = about->fields.find(field._name); variable != about->fields.end()) names.push_back(variable->second);
        for (const std::string& name : names) {
            if (about->variables.contains(name)) return about->variables.at(name);
        }
        for (const std::string& name : about->bases) {
            std::string base = notes.FullNameOfBase(space, name);
            if (std::ranges::find(classes, base) == classes.end()) classes.push_back(base);
        }
    }
    return "";
}

void TypeBuilder<App::FieldList>::AddFields(Json& fields, const Type& type, const void* object, const App::SourceNotes& notes) {
    for (const TypeMember& field : type._fields) {
        const std::type_info& kind = field._kind->Class().Info();
        Json& entry = fields.emplace_back(Json{{"name", field._name}, {"kind", InWords(ShortName(kind))}});
        if (std::vector<std::string> values = ValuesOf(ReadableName(kind), notes); !values.empty()) entry["values"] = values;
        if (field._range && field._range->lowest > NumberRange().lowest) entry["lowest"] = field._range->lowest;
        if (field._range && field._range->highest < NumberRange().highest) entry["highest"] = field._range->highest;
        if (Json defaultValue = object ? Usual(field, object) : Json(); !defaultValue.is_null()) entry["usual"] = defaultValue;
        for (const Type* owner = &type; owner; owner = owner->Base()) {
            std::string comment = CommentOn(field, ReadableName(owner->Class().Info()), notes);
            if (comment.empty()) continue;
            entry["comment"] = comment;
            break;
        }
        if (!entry.contains("comment") && type.Class().Is<Entities::Level::IAttributeApplier>()) {
            if (auto stat = Stats().find(field._name); stat != Stats().end()) entry["comment"] = stat->second;
        }
    }
}

}  // namespace Engine

namespace App {

using namespace Engine;

namespace {

// The names that content uses for a type, and the files that use it, as examples.
struct Uses {
    std::set<std::string> names;
    std::set<std::string> files;
};
using UsesOfTypes = std::map<const Type*, Uses>;

void FindUses(const Json& data, const std::string& file, UsesOfTypes& uses) {
    constexpr std::size_t Enough = 3;
    auto countUse = [&](const Json& name) {
        const Type* type = Type::Find(name.get_ref<const std::string&>());
        if (!type) return;
        uses[type].names.insert(name);
        if (uses[type].files.size() < Enough) uses[type].files.insert(file);
    };
    if (data.is_object() && data.contains("$type")) countUse(data["$type"]);
    for (const auto& [name, value] : data.items()) {
        if (name == "components" && value.is_array()) {
            for (const Json& component : value) {
                if (component.is_string()) countUse(component);
            }
        }
        if (value.is_structured()) FindUses(value, file, uses);
    }
}

UsesOfTypes AllUses() {
    UsesOfTypes uses;
    for (const std::string& id : Content::IdsIn("")) Guarded(id, [&] { FindUses(Content::Read(id), id, uses); });
    return uses;
}

// Returns the comment on a type. "FloatSimpleModifierTemplate<DamageModifier>" has the comment of the stat damage.
std::string CommentOn(const Type& type, const SourceNotes::Class* about) {
    std::string name = type.ShortName();
    if (std::size_t inner = name.rfind('<') + 1; inner > 0) name = name.substr(inner, name.find('>', inner) - inner);
    auto stat = Stats().find(name.substr(name.rfind('.') + 1));
    if (stat != Stats().end()) return stat->second;
    return about ? about->comment : "";
}

const char* UseOf(const Type& type) { return type.Is<Component>() ? "component" : type.Is<DataSheet>() ? "data sheet" : "part"; }

}  // namespace

std::filesystem::path TypesPage::Write() {
    constexpr std::string_view Place = "/*types*/";
    std::optional<std::string> page = ReadFile("workshop/TypesPage.html");
    if (!page) throw std::runtime_error("The list of types is made from the project's sources, so it needs their folder");

    SourceNotes notes = SourceNotes::OfProject();
    auto uses = AllUses();
    Json types = Json::array();
    for (const Type* type : Type::All()) {
        Json fields = TypeBuilder<FieldList>::Fields(*type, notes);
        const SourceNotes::Class* about = notes.Find(ReadableName(type->Class().Info()));
        const Uses& used = uses[type];
        bool isOnlySaved = fields.empty() && !type->Is<Object>() && !type->Base() && (!about || about->bases.empty()) && used.files.empty();
        if (isOnlySaved) continue;
        Json& entry = types.emplace_back(Json{{"name", type->ShortName()}, {"full", type->FullName()}, {"use", UseOf(*type)}, {"fields", fields}});
        for (const TypeAction& action : type->Actions()) {
            entry["actions"].push_back(
                {{"name", action.Name()}, {"value", action.Value() ? InWords(ShortName(action.Value()->Class().Info())) : ""}});
        }
        entry["isMade"] = type->CanMake();
        entry["comment"] = CommentOn(*type, about);
        entry["bases"] = about ? about->bases : std::vector<std::string>();
        if (!used.files.empty()) entry["uses"] = used.files;
        entry["also"] = Json::array();
        for (const std::string& name : used.names) {
            if (name != type->ShortName() && name != type->FullName()) entry["also"].push_back(name);
        }
    }
    std::string data = types.dump(-1, ' ', false, Json::error_handler_t::replace);
    for (std::size_t at = 0; (at = data.find("</", at)) != std::string::npos; at += 3) data.replace(at, 2, "<\\/");
    page->replace(page->find(Place), Place.size(), data);
    std::filesystem::path file = std::filesystem::absolute("build/types.html");
    WriteFile(file, *page);
    return file;
}

}  // namespace App
