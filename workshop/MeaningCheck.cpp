#include "workshop/MeaningCheck.h"

#include <fmt/format.h>

#include <algorithm>
#include <regex>

#include <nlohmann/json.hpp>

#include "engine/content/DataReader.h"
#include "engine/content/KnownNames.h"
#include "engine/json/JsonSerializer.h"
#include "engine/objects/StageObject.h"
#include "engine/types/DidYouMean.h"
#include "engine/types/IHasParts.h"
#include "framework/core/localization/Locale.h"
#include "framework/core/localization/LocalizedString.h"

namespace App {

using namespace Engine;
namespace Locale = Orvo::Localization::Locale;

namespace {

// Returns the original text of a term such as "Shop/Title", or the text itself if it isn't a term.
std::string TextOfTerm(const std::string& term) {
    const std::size_t slash = term.find('/');
    if (slash == term.npos) return term;
    const std::string* text = Locale::FindIn(std::string(Locale::SourceLanguage), term.substr(0, slash), term.substr(slash + 1));
    return text ? *text : term;
}

// Returns the names of the placeholders in a text: "STAGE" for "Night {STAGE}".
std::set<std::string> PlaceholdersIn(const std::string& term) {
    static const std::regex placeholder(R"(\{(\w+)(:[^}]*)?\})");
    const std::string text = TextOfTerm(term);
    return {std::sregex_token_iterator(text.begin(), text.end(), placeholder, 1), {}};
}

// Returns true if a text contains an opening or closing brace that belongs to no placeholder.
bool HasLooseBrace(const std::string& term) {
    static const std::regex whole(R"(\{\{|\}\}|\{[^{}]*\})");
    return std::regex_replace(TextOfTerm(term), whole, "").find_first_of("{}") != std::string::npos;
}

// In a map, the keys are the names.
void CollectNames(const Json& value, std::set<std::string>& names) {
    if (!value.is_object()) return CollectTexts(value, names);
    for (const auto& [name, content] : value.items()) names.insert(name);
}

// Returns a message if the object has no part with this name. Objects without any parts create them later.
std::string FindMissingPart(const std::string& name, const IHasParts& owner) {
    const std::vector<std::string> partNames = owner.PartNames();
    if (name.empty() || partNames.empty() || std::ranges::find(partNames, name) != partNames.end()) return "";
    return fmt::format("'{}' has no '{}'.{}", As<const Component>(&owner)->GetObject().Name(), name, DidYouMean(name, partNames, "It has"));
}

// Compares the states that a class shows with those of a look. Looks without any states get them later.
void CompareStates(const std::vector<std::string>& shownStates, const std::vector<std::string>& existing,
                   FunctionRef<void(std::string_view mistake)> report) {
    if (shownStates.empty() || existing.empty()) return;
    auto isIn = [](const std::vector<std::string>& names, const std::string& name) { return std::ranges::find(names, name) != names.end(); };
    for (const std::string& name : existing) {
        if (!isIn(shownStates, name)) report(fmt::format("The state '{}' is never shown.{}", name, DidYouMean(name, shownStates, "The states are")));
    }
    for (const std::string& name : shownStates) {
        if (!isIn(existing, name)) report(fmt::format("The state '{}' is missing. Add it.", name));
    }
}

// Compares the names in a component with the parts of the objects to which it refers, such as the states of a look.
void FindWrongParts(const Tracked& object, AssetReview& review) {
    const Type* type = Type::Find(typeid(object));
    const auto* component = As<const Component>(&object);
    if (!type || !component) return;
    auto report = [&](std::string_view mistake, const TypeMember& field) {
        if (!mistake.empty())
            review.Report(mistake, fmt::format("{}, {}.{}", component->GetObject().Path().substr(1), type->ShortName(), field.Name()));
    };
    std::map<std::string, const IHasParts*> owners;
    const void* address = dynamic_cast<const void*>(&object);
    type->ForEachMeaning(address, [&](const TypeMember& field, const void* value) {
        const auto* reference = dynamic_cast<const ReferenceKind*>(&field.Kind());
        const auto* owner = reference ? As<const IHasParts>(reference->Get(value)) : nullptr;
        if (!owner) return;
        owners[field.Name()] = owner;
        CompareStates(field.Meaning().shown, owner->PartNames(), [&](std::string_view mistake) { report(mistake, field); });
    });
    type->ForEachMeaning(address, [&](const TypeMember& field, const void* value) {
        auto owner = owners.find(field.Meaning().owner);
        if (owner == owners.end()) return;
        if (&field.Kind() == &KindOf<std::string>()) report(FindMissingPart(*static_cast<const std::string*>(value), *owner->second), field);
        if (&field.Kind() != &KindOf<std::vector<std::string>>()) return;
        for (const std::string& name : *static_cast<const std::vector<std::string>*>(value)) report(FindMissingPart(name, *owner->second), field);
    });
}

}  // namespace

MeaningCheck::MeaningCheck() {
    static const bool isRegistered = (AssetReview::AddRule(&FindWrongParts), true);
    static_cast<void>(isRegistered);
    DataReader::OnField = [this](const std::string& location, const JsonReader& value, const TypeMember& field) { Collect(location, value, field); };
}

MeaningCheck::~MeaningCheck() { DataReader::OnField = nullptr; }

// Returns the file or the object to which a text refers: "templates/ui/card/Count" for "#Card/Count:Text" in templates/ui/card. The name of the root is
// left out, because files with this template use other names.
static std::string TargetOf(const std::string& reference, const std::string& file) {
    if (!reference.starts_with('#')) return reference;
    const std::string path = reference.substr(0, reference.find(':'));
    return file + (path.find('/') == path.npos ? "/" : path.substr(path.find('/')));
}

void MeaningCheck::Collect(const std::string& location, const JsonReader& value, const TypeMember& field) {
    const FieldMeaning& meaning = field.Meaning();
    bool isText = meaning.placeholders || field.Kind().Class().Is<Orvo::Localization::LocalizedString>();
    if (meaning.nameKind.empty() && !isText) return;
    WrittenField written{location.substr(0, location.find(".json")), location, value.Path(), &field, {}};
    isText ? CollectTexts(value.Value(), written.texts) : CollectNames(value.Value(), written.texts);
    written.texts.erase("");
    if (meaning.nameKind == "placeholder") _placeholdersInData[written.file].insert(written.texts.begin(), written.texts.end());
    if (meaning.placeholders) {
        _placeholderFields.emplace(location, written);
        for (const std::string& text : written.texts) _placeholderFields.emplace(TargetOf(text, written.file), written);
    }
    (isText ? _texts : _names).push_back(std::move(written));
}

void MeaningCheck::Run(const CheckedContent& content, Report report) {
    FindUnknownNames(content, report);
    FindUnusedNames(content, report);
    FindVisiblePlaceholders(content, report);
}

void MeaningCheck::FindUnknownNames(const CheckedContent& content, Report report) const {
    std::map<std::string, std::vector<std::string>> namesOfKind;
    std::map<std::string, Names> placeholders;  // the placeholders in the texts of each file
    for (const WrittenField& text : _texts) {
        for (const std::string& term : text.texts) placeholders[text.file].merge(PlaceholdersIn(term));
    }
    for (const WrittenField& written : _names) {
        const std::string& kind = written.field->Meaning().nameKind;
        auto [names, isNew] = namesOfKind.try_emplace(kind == "placeholder" ? written.file : kind);
        if (isNew)
            names->second = kind == "placeholder" ? std::vector(placeholders[written.file].begin(), placeholders[written.file].end())
                                                  : KnownNames::Of(kind, content.names);
        bool hasNoTexts = kind == "placeholder" && names->second.empty();  // another file contains the texts
        for (const std::string& name : written.texts) {
            if (hasNoTexts || std::ranges::find(names->second, name) != names->second.end()) continue;
            std::string mistake = kind == "placeholder" ? fmt::format("No text in this file contains '{{{}}}'.", name)
                                                        : fmt::format("There is no {} '{}'.", kind, name);
            report(fmt::format("{}: {}{} Path '{}'.", written.place, mistake, DidYouMean(name, names->second, "There is"), written.path));
        }
    }
}

// Adds the file to the files of each name in mentions that data contain as a text or as the key of a map.
static void CollectMentions(const Json& data, const std::string& file, std::map<std::string, std::set<std::string>>& mentions) {
    auto addMention = [&](const std::string& text) {
        if (auto name = mentions.find(text); name != mentions.end()) name->second.insert(file);
    };
    if (data.is_string()) addMention(data.get_ref<const std::string&>());
    if (!data.is_structured()) return;
    for (const auto& [key, value] : data.items()) {
        if (data.is_object()) addMention(key);
        CollectMentions(value, file, mentions);
    }
}

// Reports names that only the file with their definition mentions. Other files can also refer to that file.
void MeaningCheck::FindUnusedNames(const CheckedContent& content, Report report) {
    constexpr const char* Kinds[] = {"remote value", "sound", "song", "exchange", "switch"};
    std::map<std::string, std::set<std::string>> mentions;
    for (const char* kind : Kinds) {
        for (const std::string& name : KnownNames::Of(kind, content.names)) mentions[name];
    }
    for (const auto& [id, data] : content.files) CollectMentions(data, id, mentions);
    for (const char* kind : Kinds) {
        const std::vector<std::string> usedByCode = KnownNames::Of(kind, {});
        for (const std::string& name : KnownNames::Of(kind, content.names)) {
            if (std::ranges::find(usedByCode, name) != usedByCode.end()) continue;
            const std::string file = mentions[name].size() == 1 ? *mentions[name].begin() : "";
            bool isReferred = Member(content.File(file), "uniqueID") == name && content.named.contains(file);
            if (!file.empty() && !isReferred) report(fmt::format("{}.json: Nothing uses the {} '{}'.", file, kind, name));
        }
    }
}

MeaningCheck::Names MeaningCheck::PlaceholdersOf(const WrittenField& field) {
    const std::vector<std::string>& names = *field.field->Meaning().placeholders;
    return {names.begin(), names.end()};
}

// Returns all ends of the path to a component's object, without the name of the root: "/List/Count" and "/Count" for
// "templates/ui/card.json, Card/List/Count, Text". Shorter ends match if the object belongs to a template that is only a part.
static std::set<std::string> PathEndsOf(const std::string& location) {
    const std::size_t start = location.find(", "), end = location.rfind(", ");
    if (start == location.npos) return {};
    const std::string path = location.substr(start, end - start);
    if (path.find('/') == path.npos) return {"/"};
    std::set<std::string> ends;
    for (std::size_t slash = path.find('/'); slash != path.npos; slash = path.find('/', slash + 1)) ends.insert(path.substr(slash));
    return ends;
}

// Returns the names of all placeholders that the game replaces in a text. A class describes them in the field of the text, in a field around it, or in
// a field that refers to the file or the object of the text. Data can name others, in the same file or in one to which it refers.
MeaningCheck::Names MeaningCheck::PlaceholdersFor(const WrittenField& text, const CheckedContent& content) const {
    Names validNames;
    auto add = [&](const Names& more) { validNames.insert(more.begin(), more.end()); };
    auto addFrom = [&](const std::string& location, FunctionRef<Names(const WrittenField& field)> find) {
        auto [field, end] = _placeholderFields.equal_range(location);
        for (; field != end; ++field) add(find(field->second));
    };
    addFrom(text.place, [&](const WrittenField& outer) { return text.path.starts_with(outer.path) ? PlaceholdersOf(outer) : Names(); });
    // A field without placeholders of its own passes on those of the component to which it belongs.
    addFrom(text.file,
            [&](const WrittenField& owner) { return PlaceholdersOf(owner).empty() ? PlaceholdersFor(owner, content) : PlaceholdersOf(owner); });
    Names files{text.file};
    CollectTexts(content.File(text.file), files);
    for (const std::string& file : files) {
        if (auto named = _placeholdersInData.find(file); named != _placeholdersInData.end()) add(named->second);
        for (const std::string& end : PathEndsOf(text.place)) addFrom(file + end, &PlaceholdersOf);
    }
    return validNames;
}

void MeaningCheck::FindVisiblePlaceholders(const CheckedContent& content, Report report) {
    for (const WrittenField& written : _texts) {
        for (const std::string& term : written.texts) {
            if (HasLooseBrace(term))
                report(fmt::format("{}: A brace in '{}' has no partner. Write placeholders as {{0}}. Path '{}'.", written.place, TextOfTerm(term),
                                   written.path));
            const Names placeholders = PlaceholdersIn(term);
            if (placeholders.empty()) continue;
            const Names replaced = PlaceholdersFor(written, content);
            for (const std::string& name : placeholders) {
                if (replaced.contains(name)) continue;
                report(fmt::format("{}: Players would read '{{{}}}' in '{}', because nothing replaces it.{} Path '{}'.", written.place, name,
                                   TextOfTerm(term), DidYouMean(name, {replaced.begin(), replaced.end()}, "There is"), written.path));
            }
        }
    }
}

}  // namespace App
