/*
 * Builds the JSON serializer that saves share and decides which reading problems are survivable.
 * Global creates it on demand from the converters in the global data and those passed to
 * AddConverter, and OnProblem answers its errors. With and Tolerant derive changed copies and
 * leave the original as it is. ReadForeign combines Tolerant with Mend to read another save and
 * fill its unreadable members from the local one. A soft reboot drops the serializer and the
 * aliases, but not the added converters or the kept unknown members.
 */
#include "framework/saving/SaveSerializer.h"

#include <nlohmann/json.hpp>

#include "engine/content/KnownNames.h"
#include "engine/json/UnknownMembers.h"
#include "framework/core/definitions/AUniqueDefinition.h"
#include "framework/core/game/Reboot.h"
#include "framework/core/text/Debug.h"
#include "framework/saving/GlobalData.h"
#include "framework/saving/UnknownObjects.h"

namespace Orvo::Saving {

// Null until the first call of Global and after a soft reboot, so AddConverter and RemoveConverter
// check it before use.
static std::unique_ptr<Engine::JsonSerializer> global;
static const Core::ClearOnReboot forget(global);
// The global data from which the converters of the serializer were taken. If it was destroyed, the serializer is created again.
static Engine::Ref<Data::GlobalData> definitions;
// constinit, because other sources add converters while the program starts.
static constinit std::vector<std::shared_ptr<Engine::JsonConverter>> addedConverters;
static const Core::ClearOnReboot forgetAliases(SaveSerializer::TypeAliases);

// Returns the members of save objects that this version doesn't know. They are kept during a soft reboot, because the save objects also continue to
// exist.
static const std::shared_ptr<Engine::UnknownMembers>& KeptMembers() {
    // Allocated with new and never destroyed, so that save objects that end late during program
    // exit can still use it.
    static auto& unknown = *new auto(std::make_shared<Engine::UnknownMembers>());
    return unknown;
}

class AliasBinder : public Engine::TypeNameBinder {
public:
    // Follows a single alias. With A mapped to B and B to C, the name A is looked up as B, not C.
    // JsonDocTypeBinderFixer therefore resolves the existing name before it stores an alias. The
    // map is read at each lookup, so aliases added after the serializer was created also count.
    const Engine::Type& Find(std::string_view name) const override {
        auto alias = SaveSerializer::TypeAliases.find(name);
        return TypeNameBinder::Find(alias == SaveSerializer::TypeAliases.end() ? name : alias->second);
    }
};

// Returns true if reading can go on without the value, and false if the problem must count as a
// failure.
static bool OnProblem(const Engine::JsonProblem& problem) {
    if (dynamic_cast<const Engine::UnknownMemberError*>(&problem.error)) {
        Debug::LogWarning(fmt::format("[AJsonDocDataStorage] {}", problem.error.what()));
        return true;
    }
    // Only a list element can be dropped because of its class. The same error in a plain member,
    // or in any place while RefusesPartialObjects is set, makes this return false.
    if (RefusesPartialObjects || !problem.inList || !dynamic_cast<const Engine::TypeNameError*>(&problem.error)) return false;
    bool ignore = SaveSerializer::IgnoreMissingTypeInBinder;
    Debug::LogError(fmt::format("[AJsonDocDataStorage] Unable to bind type{}. Path: {} Msg: {}", ignore ? " - IGNORING" : "", problem.path,
                                problem.error.what()));
    return ignore;
}

Engine::JsonSettings SaveSerializer::CreateSettings() {
    if (!Data::GlobalData::IsRuntimeLoaded()) {
        throw std::logic_error(
            "Global data not loaded!, Could not initialize Translator Converters! Consider using GlobalData.WhenGlobalDataLoadedPromise.");
    }
    Engine::JsonSettings settings;
    // Makes unknown members reach OnProblem, which logs a warning and accepts them. The option
    // therefore adds log entries rather than failed loads.
    settings.failOnUnknownMembers = WarnAboutMissingMember;
    settings.onError = OnProblem;
    settings.binder = std::make_shared<AliasBinder>();
    for (IConverterProvider* provider : Data::GlobalData::GetAll<IConverterProvider>()) settings.AddConverter(provider->GetConverter(), true);
    // Added in the order of the AddConverter calls and with the same flag, so a recreated
    // serializer has them in the same order as one that received them while running.
    for (const auto& converter : addedConverters) settings.AddConverter(converter, true);
    return settings;
}

// Saves references to data sheets as their GUIDs.
class DataSheetConverter : public Engine::ReferenceConverter<Engine::DataSheet> {
public:
    explicit DataSheetConverter(std::shared_ptr<const DataSheetDictionary> dictionary) : _dictionary(std::move(dictionary)) {}

    // A sheet that is destroyed or missing from the dictionary becomes null, so that the rest of
    // the object is still written.
    void Write(Engine::JsonWriter& writer, Engine::DataSheet* sheet) override {
        const std::string* guid = sheet ? _dictionary->FindGuid(*sheet) : nullptr;
        if (guid) return writer.Text(*guid);
        Debug::LogError(fmt::format("[DataSheetConverter] The data sheet '{}' has no GUID and isn't saved", sheet ? sheet->Name() : "destroyed"));
        writer.Null();
    }
    Engine::DataSheet* Read(const Engine::JsonReader& reader, const Engine::ClassInfo&) override {
        std::string guid = reader.Text();
        Engine::DataSheet* sheet = _dictionary->FindSheet(guid);
        if (!sheet) ReportUnknown(guid, reader);
        return sheet;
    }

private:
    // Also reports the error to the serializer, so that the owner of the save keeps a backup of the text.
    static void ReportUnknown(const std::string& guid, const Engine::JsonReader& reader) {
        ++UnknownReferences;
        Engine::JsonError error(fmt::format("[DataSheetConverter] There is no data sheet with the GUID '{}'.", guid), reader.Path());
        Debug::LogError(error.what());
        // The result is ignored, because Read returns null for this reference in any case.
        // OnProblem doesn't log this kind of error, which is why it was logged above.
        if (const auto& report = reader.Serializer().settings.onError) report({error, reader.Path(), false});
    }

    std::shared_ptr<const DataSheetDictionary> _dictionary;
};

Engine::JsonSerializer SaveSerializer::With(std::shared_ptr<const DataSheetDictionary> dictionary, const Engine::JsonSerializer& serializer) {
    Engine::JsonSerializer copy = serializer;
    if (!dictionary) return copy;
    // Two sheet converters with different dictionaries must not coexist, so the old one goes
    // first. With a null dictionary this isn't reached, and the copy keeps the converter it has.
    std::erase_if(copy.settings.converters, [](const auto& converter) { return dynamic_cast<DataSheetConverter*>(converter.get()); });
    // Added at the end, because definitions are saved as their IDs.
    copy.settings.AddConverter(std::make_shared<DataSheetConverter>(std::move(dictionary)));
    return copy;
}

Engine::JsonSerializer SaveSerializer::Tolerant(const Engine::JsonSerializer& serializer, std::function<void(const Engine::JsonProblem&)> report) {
    Engine::JsonSerializer tolerant = serializer;
    // The earlier handler is stored by value, so the copy doesn't depend on the lifetime of
    // `serializer`. It is asked first, which keeps its log messages.
    tolerant.settings.onError = [handled = serializer.settings.onError, report = std::move(report)](const Engine::JsonProblem& problem) {
        bool isKnown = handled && handled(problem);
        // While RefusesPartialObjects is set, only problems that the earlier handler accepts are
        // skipped; others still fail and aren't passed to `report`.
        if (!isKnown && RefusesPartialObjects) return false;
        // Unknown members aren't reported, because they are kept or were removed on purpose. List elements of an unknown class are reported, because
        // the next save would lose them.
        if (!isKnown || !dynamic_cast<const Engine::UnknownMemberError*>(&problem.error)) report(problem);
        return true;
    };
    return tolerant;
}

// Cuts the first key off a path and returns it. ".town.level" gives "town" and leaves ".level";
// "['a.b'].c" gives "a.b" and leaves ".c". At a list index such as "[2].name" the key is empty and
// the path stays unchanged.
static std::string_view TakeKey(std::string_view& path) {
    bool isQuoted = path.starts_with("['");
    std::size_t start = isQuoted ? 2 : path.starts_with('.') ? 1 : 0;
    std::size_t end = std::min(isQuoted ? path.find("']", start) : path.find_first_of(".[", start), path.size());
    std::string_view key = path.substr(start, end - start);
    path.remove_prefix(std::min(end + (isQuoted ? 2 : 0), path.size()));
    return key;
}

// Walks down both documents along the path. For "items[2].name" it reaches the list under "items"
// and stops there, because a list isn't an object. A member that `from` lacks is left as it is.
static void CopyMember(Engine::Json& into, const Engine::Json& from, std::string_view path) {
    std::string key(TakeKey(path));
    if (!into.is_object() || !from.is_object() || !from.contains(key)) return;
    // If `into` lacks a member on the way, the whole member is copied. For "town.level" without a
    // "town", that is all of "town", not just its level.
    if (path.empty() || !into.contains(key)) into[key] = from[key];
    else CopyMember(into[key], from[key], path);
}

std::optional<std::string> SaveSerializer::Mend(std::string_view text, std::string_view other, const std::vector<std::string>& paths) {
    Engine::JsonDocument damaged(text), source(other);
    Engine::Json repaired = damaged.Root();
    for (const std::string& path : paths) CopyMember(repaired, source.Root(), path);
    if (repaired == damaged.Root()) return std::nullopt;
    // Writes compact text. The `replace` handler substitutes invalid UTF-8, where the default
    // handler would throw.
    return repaired.dump(-1, ' ', false, Engine::Json::error_handler_t::replace);
}

SaveRead SaveSerializer::ReadForeign(const Engine::JsonSerializer& serializer, std::string_view text, const std::string& source,
                                     const std::string& localText, Reader read) {
    std::vector<std::string> unread;
    // The first pass applies what is readable and collects the paths of the rest. `read` must
    // tolerate a second call for the same object.
    read(text, Tolerant(serializer, [&](const Engine::JsonProblem& problem) {
             Debug::LogError(
                 fmt::format("{}A part of the external save can't be read, so the current value is kept: {}", source, problem.error.what()));
             unread.push_back(problem.path);
         }));
    if (unread.empty()) return SaveRead::Whole;
    // Uses the original text again if Mend found nothing to replace. Problems were already logged
    // in the first pass, so they are ignored here. The corrected text is a temporary, so `read`
    // must not keep a view of it.
    read(Mend(text, localText, unread).value_or(std::string(text)), Tolerant(serializer, [](const Engine::JsonProblem&) {}));
    return SaveRead::Partly;
}

void SaveSerializer::ForgetUnknownMembers(const Engine::Tracked& object) { KeptMembers()->Forget(object); }
void SaveSerializer::CopyUnknownMembers(const Engine::Tracked& from, const Engine::Tracked& to) { KeptMembers()->Copy(from, to); }
std::string SaveSerializer::UnknownMembersOf(const Engine::Tracked& object) { return KeptMembers()->TextOf(object); }

Engine::JsonSerializer& SaveSerializer::Global() {
    // A new serializer replaces the old one here, so callers shouldn't hold the returned reference
    // across a soft reboot. Settings assigned through that reference, such as a dictionary, are
    // lost as well.
    if (!global || !definitions) {
        global = std::make_unique<Engine::JsonSerializer>(CreateSettings());
        global->settings.unknownMembers = KeptMembers();
        definitions = Data::GlobalData::Instance();
    }
    // Set at each call, since SavingOptions may be created after the first save was read.
    global->settings.failOnUnknownMembers = WarnAboutMissingMember;
    return *global;
}

// The list keeps the converter for later serializers, while an existing one gets it at once.
// Copies that With or Tolerant returned earlier don't receive it.
void SaveSerializer::AddConverter(std::shared_ptr<Engine::JsonConverter> converter) {
    if (global) global->settings.AddConverter(converter, true);
    addedConverters.push_back(std::move(converter));
}

// Compares pointers, so the caller must pass the same converter object that it added, not an equal
// one.
void SaveSerializer::RemoveConverter(const std::shared_ptr<Engine::JsonConverter>& converter) {
    if (global) std::erase(global->settings.converters, converter);
    std::erase(addedConverters, converter);
}

// The members of all saved classes, and the IDs of definitions, because saves use them as keys.
static const Engine::KnownNames savedNames("saved name", [](const Engine::AssetReview::Names& assets) {
    std::vector<std::string> names{"$type"};
    for (const Engine::Type* type : Engine::Type::All()) {
        for (const Engine::TypeMember& member : type->Members(Engine::DataForm::Saved)) names.push_back(member.Name());
    }
    for (const auto& [asset, file] : assets) {
        if (auto* definition = Engine::As<Data::IUniqueDefinition>(asset)) names.push_back(definition->UniqueID());
    }
    return names;
});

}  // namespace Orvo::Saving
