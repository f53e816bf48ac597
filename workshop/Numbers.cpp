#include "workshop/Numbers.h"

#include <fmt/format.h>

#include <algorithm>
#include <nlohmann/json.hpp>
#include <optional>
#include <unordered_map>

#include "engine/types/Type.h"
#include "framework/core/time/TimeSpan.h"
#include "workshop/Checks.h"

namespace App {

using namespace Engine;

namespace {

constexpr const char* Confirmed = "$confirmed";

// Returns the number, or the seconds of a duration such as "1.00:30:00".
std::optional<double> ValueOf(const Json& data) {
    if (data.is_number()) return data.get<double>();
    if (!data.is_string()) return std::nullopt;
    const auto& text = data.get_ref<const std::string&>();
    if (text.find(':') == text.npos || text.find_first_not_of("-0123456789:.") != text.npos) return std::nullopt;
    const auto span = Orvo::ParseTimeSpan(text);
    return span ? std::optional(Orvo::TotalOf<std::chrono::seconds>(*span)) : std::nullopt;
}

bool Contains(const Json& data, const Json& value) {
    return data == value || (data.is_structured() && std::ranges::any_of(data, [&](const Json& part) { return Contains(part, value); }));
}

template <std::size_t Count>
bool IsIn(const std::string_view (&names)[Count], std::string_view name) {
    return std::ranges::find(names, name) != std::end(names);
}

}  // namespace

class NumberReader {
public:
    NumberReader(Numbers& numbers, const std::string& file, ReportMistakeIn report) : _numbers(numbers), _file(file), _report(report) {
        const bool isStage = file.starts_with("templates/") || file.starts_with("scenes/");
        _firstType = isStage ? Stage : "";
        _folder = file.substr(0, file.find('/', file.find('/') + 1));
    }

    void ReadFile(const Json& data) { Read(Place{nullptr, data}); }

private:
    // Objects of scenes and templates have no "$type".
    static constexpr const char* Stage = "object";

    // A value and the place where it is written: a member of an object, or an entry of a list.
    struct Place {
        const Place* parent;
        const Json& data;
        std::string_view name = {};
        int index = 0;
    };

    const std::string* Intern(std::string text) { return &*_numbers._texts.insert(std::move(text)).first; }

    void Read(const Place& place) {
        if (const auto value = ValueOf(place.data)) return Add(place, *value);
        if (place.data.is_array()) {
            int index = 0;
            for (const Json& entry : place.data) Read({&place, entry, {}, index++});
        }
        if (!place.data.is_object()) return;
        for (const auto& [name, value] : place.data.get_ref<const Json::object_t&>()) {
            if (name == Confirmed) CheckConfirmed(place);
            else if ((HasSize(name) || (name == "layers" && value.is_array())) && !IsMovement(place.data, name)) Read({&place, value, name});
        }
    }

    // Positions, angles, meshes, sets of layers and the order of things have no usual size.
    static bool HasSize(std::string_view member) {
        constexpr std::string_view Others[] = {"position",       "anchorMin", "anchorMax", "pivot",     "rotation", "frozenRotation", "at",
                                               "turn",           "vertices",  "triangles", "normals",   "uvs",      "layerMask",      "eventMask",
                                               "raycastPadding", "priority",  "depth",     "sortIndex", "layer",    "layers",         "sortingOrder"};
        return !member.starts_with('$') && !IsIn(Others, member);
    }

    // Returns true for the positions and angles of an animation, and for the start and end of a tween. They have no usual size either.
    static bool IsMovement(const Json& data, std::string_view member) {
        const std::string property = TextOf(Member(data, "property"));
        if (member == "keys") return property.starts_with("position") || property.starts_with("rotation");
        return (member == "from" || member == "to") && TextOf(Member(data, "$type")).ends_with("TweenAction");
    }

    void Add(const Place& place, double value) {
        Number number{.file = &_file, .value = value, .text = &place.data};
        std::vector<const Place*> outerPlaces;  // the innermost first
        for (const Place* outer = &place; outer; outer = outer->parent) outerPlaces.push_back(outer);
        std::string type = _firstType, field;
        for (auto outer = outerPlaces.rbegin(); outer != outerPlaces.rend(); ++outer) {
            const Place& part = **outer;
            if (part.parent) AddName(part, place, number, field);
            if (!part.data.is_object()) continue;
            auto named = part.data.find("$type");
            if (named != part.data.end() && named->is_string()) type = named->get<std::string>();
            const bool isChild = type == Stage && (field == ".children[]" || field == ".objects[]");
            if (named != part.data.end() || isChild) field.clear();
        }
        number.field = Intern(FieldOf(type.empty() || type == Stage ? nullptr : Type::Find(type), type, field));
        constexpr double Line = 6;  // In windows, smaller sizes are lines and margins, or mark a place.
        if (value <= Line && number.field->starts_with("RectTransform.size[")) return;
        AddTraits(outerPlaces, number);
        // Objects with the same name have a similar scale, such as the "Figure" of each enemy.
        if (type == Stage && place.parent) number.traits.push_back(Intern(fmt::format("of \"{}\"", TextOf(Member(place.parent->data, "name")))));
        number.traits.push_back(Intern(fmt::format("of {}", type)));
        number.traits.push_back(Intern(fmt::format("of {} in {}", type, _folder)));
        number.isConfirmed =
            std::ranges::any_of(outerPlaces, [&](const Place* outer) { return Contains(Member(outer->data, Confirmed), place.data); });
        _numbers._all.push_back(std::move(number));
    }

    static void AddName(const Place& part, const Place& value, Number& number, std::string& field) {
        constexpr std::size_t Vector = 3;  // each entry of [x, y, z] or [from, to] has its own meaning
        if (part.name.data()) {
            number.path = Below(number.path, part.name);
            field.append(".").append(part.name);
            return;
        }
        const std::string index = std::to_string(part.index);
        number.entries.push_back({number.path.size() + 1, index.size()});
        number.path += fmt::format("[{}]", index);
        field += &part == &value && part.parent->data.size() <= Vector ? fmt::format("[{}]", index) : "[]";
    }

    // Adds the texts beside a number, because they often define its meaning, such as "currency" beside "amount". If there are none, adds the texts
    // around the object.
    void AddTraits(const std::vector<const Place*>& outerPlaces, Number& number) {
        const Json none;
        bool isBeside = true;
        for (const Place* outer : outerPlaces) {
            // The size of an image or a text depends on its sprite or font, which is in another component.
            for (const Json& component : outer->name == "components" ? outer->data : none) {
                for (const char* look : {"sprite", "fontSize"}) {
                    const Json value = Member(component, look);
                    if (!value.is_null()) number.traits.push_back(Intern(fmt::format("with \"{}\": {}", look, value.dump())));
                }
            }
            if (!outer->data.is_object()) continue;
            const std::vector<const std::string*>& traits = TraitsOf(outer->data);
            number.traits.insert(number.traits.end(), traits.begin(), traits.end());
            if (!std::exchange(isBeside, false) && !traits.empty()) break;
        }
    }

    const std::vector<const std::string*>& TraitsOf(const Json& object) {
        constexpr std::string_view Names[] = {"id", "ID", "uniqueID", "name", "template", "title"};
        auto [entry, isNew] = _traits.try_emplace(&object);
        if (!isNew) return entry->second;
        for (const auto& [name, value] : object.get_ref<const Json::object_t&>()) {
            // The highest possible goal of a quest depends on what it counts.
            if (name == "counts") entry->second.push_back(Intern(fmt::format("with \"counts\": {}", Member(value, "$type").dump())));
            if (!value.is_string() || name.starts_with('$') || IsIn(Names, name) || ValueOf(value)) continue;
            const auto& text = value.get_ref<const std::string&>();
            if (!text.empty() && !text.starts_with('#')) entry->second.push_back(Intern(fmt::format("with \"{}\": \"{}\"", name, text)));
        }
        return entry->second;
    }

    // Returns a name that is the same for all derived classes, and for former names of the field.
    static std::string FieldOf(const Type* type, const std::string& typeName, const std::string& field) {
        const std::size_t end = std::min(field.find_first_of(".[", 1), field.size());
        const std::string name = field.substr(std::min<std::size_t>(1, end), end - 1);
        const TypeMember* member = type ? type->FindMember(DataForm::Fields, name) : nullptr;
        if (!member) return typeName + field;
        while (type->Base() && type->Base()->FindMember(DataForm::Fields, name)) type = type->Base();
        return fmt::format("{}.{}{}", type->ShortName(), member->Name(), field.substr(end));
    }

    void CheckConfirmed(const Place& place) {
        const Json& confirmed = place.data[Confirmed];
        std::string path;
        for (const Place* outer = &place; outer->parent; outer = outer->parent)
            path = (outer->name.data() ? fmt::format(".{}", outer->name) : fmt::format("[{}]", outer->index)) + path;
        for (const Json& value : confirmed.is_array() ? confirmed : Json::array({confirmed})) {
            auto has = [&](const auto& member) { return member.first != Confirmed && Contains(member.second, value); };
            if (std::ranges::none_of(place.data.get_ref<const Json::object_t&>(), has))
                _report(_file, fmt::format("No field beside it has the value {}. Remove it.", value.dump()),
                        Below(path.substr(!path.empty()), Confirmed));
        }
    }

    Numbers& _numbers;
    const std::string& _file;
    ReportMistakeIn _report;
    std::string _firstType;
    std::string _folder;  // the first two levels, such as data/skins
    std::unordered_map<const Json*, std::vector<const std::string*>> _traits;
};

Numbers::Numbers(const CheckedContent& content, ReportMistakeIn report) {
    constexpr std::string_view Compared[] = {"data", "templates", "scenes", "parts", "animations", "sprites"};
    for (const auto& [id, data] : content.files) {
        const bool isExample = id.find("/showroom/") != id.npos || id == "scenes/Showroom";
        if (IsIn(Compared, std::string_view(id).substr(0, id.find('/'))) && !isExample) NumberReader(*this, id, report).ReadFile(data);
    }
}

void FindUnusualNumbers(const CheckedContent& content, ReportMistakeIn report) {
    const Numbers numbers(content, report);
    FindUnusualSizes(numbers.All(), report);
    FindWrongSteps(numbers.All(), report);
}

}  // namespace App
