#include "framework/saving/SaveSerializer.h"

#include <charconv>
#include <nlohmann/json.hpp>

#include "framework/core/game/Reboot.h"
#include "framework/core/text/Debug.h"
#include "framework/saving/GlobalData.h"

namespace Orvo::Saving {

static std::unique_ptr<Engine::JsonSerializer> global;
static const Core::ClearOnReboot forget(global);
static Engine::Ref<Data::GlobalData> definitions;  // whose converters it has; they go with them
static std::vector<std::shared_ptr<Engine::JsonConverter>> addedConverters;
static const Core::ClearOnReboot forgetAliases(SaveSerializer::TypeAliases);

class AliasBinder : public Engine::TypeNameBinder {
public:
    const Engine::Type& Find(std::string_view name) const override {
        auto alias = SaveSerializer::TypeAliases.find(name);
        return TypeNameBinder::Find(alias == SaveSerializer::TypeAliases.end() ? name : alias->second);
    }
};

static bool OnProblem(const Engine::JsonProblem& problem) {
    if (dynamic_cast<const Engine::UnknownMemberError*>(&problem.error)) {
        Debug::LogWarning(fmt::format("[AJsonDocDataStorage] {}", problem.error.what()));
        return true;
    }
    if (!problem.inList || !dynamic_cast<const Engine::TypeNameError*>(&problem.error)) return false;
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
    settings.failOnUnknownMembers = WarnAboutMissingMember;
    settings.onError = OnProblem;
    settings.binder = std::make_shared<AliasBinder>();
    for (IConverterProvider* provider : Data::GlobalData::GetAll<IConverterProvider>()) settings.AddConverter(provider->GetConverter(), true);
    for (const auto& converter : addedConverters) settings.AddConverter(converter, true);
    return settings;
}

static void Note(UnknownParts& unknown, const std::string& path) {
    constexpr std::size_t most = 100'000;  // so that nothing takes long to write
    if (unknown.Paths.size() < most) unknown.Paths.push_back(path);
}

Engine::JsonSerializer SaveSerializer::Tolerant(const Engine::JsonSerializer& serializer, std::function<void(const Engine::JsonProblem&)> report,
                                                UnknownParts* unknown) {
    Engine::JsonSerializer tolerant = serializer;
    bool isTold = serializer.settings.failOnUnknownMembers;
    tolerant.settings.failOnUnknownMembers = isTold || unknown;
    tolerant.settings.onError = [=, handled = serializer.settings.onError, report = std::move(report)](const Engine::JsonProblem& problem) {
        bool isMember = dynamic_cast<const Engine::UnknownMemberError*>(&problem.error);
        bool isOfUnknownClass = dynamic_cast<const Engine::TypeNameError*>(&problem.error);
        if (unknown && (isMember || isOfUnknownClass)) Note(*unknown, problem.path);
        if (isMember && !isTold) return true;
        bool isHandled = handled && handled(problem), isLost = !isMember && !(unknown && isOfUnknownClass && problem.inList);
        if (!isHandled || isLost) report(problem);
        return true;
    };
    return tolerant;
}

static std::string_view TakeKey(std::string_view& path) {
    bool isQuoted = path.starts_with("['");
    std::size_t start = isQuoted ? 2 : path.starts_with('.') ? 1 : 0;
    std::size_t end = std::min(isQuoted ? path.find("']", start) : path.find_first_of(".[", start), path.size());
    std::string_view key = path.substr(start, end - start);
    path.remove_prefix(std::min(end + (isQuoted ? 2 : 0), path.size()));
    return key;
}

// Elements of a list have no names by which to find them in the other one.
static void TakeOver(Engine::Json& into, const Engine::Json& from, std::string_view path) {
    std::string key(TakeKey(path));
    if (!into.is_object() || !from.is_object() || !from.contains(key)) return;
    if (path.empty() || !into.contains(key)) into[key] = from[key];
    else TakeOver(into[key], from[key], path);
}

static std::string ToText(const Engine::Json& tree) { return tree.dump(-1, ' ', false, Engine::Json::error_handler_t::replace); }

using IsName = bool (*)(const std::string& member, const Engine::Json& value);

static bool IsId(const std::string& member, const Engine::Json& value) {
    auto isOneOf = [&](auto... ends) { return (member.ends_with(ends) || ...); };
    return (value.is_string() || value.is_number_integer()) && isOneOf("$type", "id", "Id", "ID", "def", "Def");
}
static bool IsIdOrText(const std::string& member, const Engine::Json& value) { return value.is_string() || IsId(member, value); }

static bool HasName(const Engine::Json& thing) {
    return thing.is_object() && std::ranges::any_of(thing.items(), [](const auto& member) { return IsIdOrText(member.key(), member.value()); });
}

// Another thing may have taken its place. What one is called doesn't change.
static bool IsSameThing(const Engine::Json& one, const Engine::Json& other, IsName isName, bool needsName) {
    if (!one.is_object() || !other.is_object()) return one.type() == other.type() && !needsName;
    if (other.contains("$type") && !one.contains("$type")) return false;
    for (const auto& [member, value] : one.items()) {
        auto there = isName(member, value) ? other.find(member) : other.end();
        if (there == other.end()) continue;
        if (*there != value) return false;
        needsName = false;
    }
    return !needsName;
}

// Finds the things of a list again by all that they are called, however long it is.
class ThingsByName {
public:
    explicit ThingsByName(Engine::Json& list) {
        for (Engine::Json& thing : list) {
            if (!thing.is_object()) continue;
            for (const auto& [member, value] : thing.items()) {
                if (IsIdOrText(member, value)) _things[member][ToText(value)].push_back(&thing);
            }
        }
    }
    Engine::Json* Find(const Engine::Json& thing) const {
        if (!HasName(thing)) return nullptr;
        const std::vector<Engine::Json*>* fewest = nullptr;
        for (const auto& [member, value] : thing.items()) {
            auto named = IsIdOrText(member, value) ? _things.find(member) : _things.end();
            if (named == _things.end()) continue;
            auto alike = named->second.find(ToText(value));
            if (alike == named->second.end()) return nullptr;
            if (!fewest || alike->second.size() < fewest->size()) fewest = &alike->second;
        }
        if (!fewest) return nullptr;
        auto found = std::ranges::find_if(*fewest, [&](const Engine::Json* other) { return IsSameThing(thing, *other, &IsIdOrText, true); });
        return found == fewest->end() ? nullptr : *found;
    }

private:
    std::map<std::string, std::map<std::string, std::vector<Engine::Json*>>> _things;  // by a member's name and text
};

// They come as they were read, so that those into the same thing stand side by side.
using PathGroup = std::span<std::string_view>;

static std::string_view FirstStep(std::string_view path) {
    if (path.starts_with("['")) return path.substr(0, std::min(path.find("']"), path.size() - 2) + 2);
    if (path.starts_with('[')) return path.substr(0, std::min(path.find(']'), path.size() - 1) + 1);
    return path.substr(0, path.find_first_of(".[", path.starts_with('.') ? 1 : 0));
}

// Those that go on from the same step, from there.
static PathGroup TakeGroup(PathGroup& paths, std::string_view& step) {
    step = FirstStep(paths.front());
    auto end = std::ranges::find_if(paths, [&](std::string_view path) { return FirstStep(path) != step; });
    PathGroup group = paths.first(end - paths.begin());
    paths = paths.subspan(group.size());
    for (std::string_view& path : group) path.remove_prefix(step.size());
    return group;
}

static void PutBackParts(Engine::Json& into, const Engine::Json& from, PathGroup paths);

// Where they stood, so that the others keep their places, too.
static void PutBackThings(Engine::Json& list, const Engine::Json& from, const std::vector<std::size_t>& places) {
    if (places.empty()) return;
    Engine::Json::array_t known = std::move(list.get_ref<Engine::Json::array_t&>()), all;
    auto next = known.begin();
    for (std::size_t place : places) {
        while (all.size() < place && next != known.end()) all.push_back(std::move(*next++));
        all.push_back(from[place]);
    }
    std::move(next, known.end(), std::back_inserter(all));
    list = std::move(all);
}

static void PutBackIntoList(Engine::Json& into, const Engine::Json& from, PathGroup paths) {
    std::vector<std::size_t> whole;
    std::vector<std::pair<std::size_t, PathGroup>> inside;
    while (!paths.empty()) {
        std::string_view step;
        PathGroup group = TakeGroup(paths, step);
        std::size_t index = from.size();
        std::from_chars(step.data() + std::min<std::size_t>(1, step.size()), step.data() + step.size(), index);
        if (index >= from.size()) continue;
        if (group.front().empty()) whole.push_back(index);
        else inside.emplace_back(index, group);
    }
    PutBackThings(into, from, whole);

    bool hasMoved = from.size() != into.size();
    std::optional<ThingsByName> byName;
    for (const auto& [index, group] : inside) {
        const Engine::Json& thing = from[index];
        bool isInPlace = index < into.size() && IsSameThing(thing, into[index], &IsIdOrText, hasMoved || HasName(thing));
        if (!isInPlace && !byName) byName.emplace(into);
        Engine::Json* again = isInPlace ? &into[index] : byName->Find(thing);
        if (again) PutBackParts(*again, thing, group);
    }
}

static void PutBackParts(Engine::Json& into, const Engine::Json& from, PathGroup paths) {
    if (into.is_array() && from.is_array()) return PutBackIntoList(into, from, paths);
    if (!into.is_object() || !from.is_object()) return;
    while (!paths.empty()) {
        std::string_view step;
        PathGroup group = TakeGroup(paths, step);
        std::string key(TakeKey(step));
        auto before = from.find(key);
        if (before == from.end()) continue;
        auto now = into.find(key);
        if (group.front().empty()) {
            if (now == into.end()) into[key] = *before;
        } else if (now != into.end() && IsSameThing(*before, *now, &IsId, false)) {
            PutBackParts(*now, *before, group);
        }
    }
}

std::string UnknownParts::PutBack(std::string written) const {
    if (Paths.empty()) return written;
    Engine::Json whole = Engine::JsonDocument(written).Root();
    Engine::JsonDocument before(Text);
    std::vector<std::string_view> paths(Paths.begin(), Paths.end());
    PutBackParts(whole, before.Root(), paths);
    return ToText(whole);
}

SaveRead SaveSerializer::ReadForeign(const Engine::JsonSerializer& serializer, std::string_view text, const std::string& who, const std::string& own,
                                     UnknownParts& unknown, Reader read) {
    std::vector<std::string> unread;
    UnknownParts found;
    auto report = [&](const Engine::JsonProblem& problem) {
        Debug::LogError(fmt::format("{}What is here stays in place of: {}", who, problem.error.what()));
        unread.push_back(problem.path);
    };
    read(text, Tolerant(serializer, report, &found));
    if (!found.Paths.empty()) found.Text = text;
    unknown = std::move(found);
    if (unread.empty()) return SaveRead::Whole;
    Engine::Json mended = Engine::JsonDocument(text).Root();
    Engine::JsonDocument here(own);
    for (const std::string& path : unread) TakeOver(mended, here.Root(), path);
    read(ToText(mended), Tolerant(serializer, [](const Engine::JsonProblem&) {}));
    return SaveRead::Partly;
}

Engine::JsonSerializer& SaveSerializer::Global() {
    if (!global || !definitions) {
        global = std::make_unique<Engine::JsonSerializer>(CreateSettings());
        definitions = Data::GlobalData::Instance();
    }
    global->settings.failOnUnknownMembers = WarnAboutMissingMember;  // designers may choose it after the first save was read
    return *global;
}

void SaveSerializer::AddConverter(std::shared_ptr<Engine::JsonConverter> converter) {
    if (global) global->settings.AddConverter(converter, true);
    addedConverters.push_back(std::move(converter));
}

void SaveSerializer::RemoveConverter(const std::shared_ptr<Engine::JsonConverter>& converter) {
    if (global) std::erase(global->settings.converters, converter);
    std::erase(addedConverters, converter);
}

}  // namespace Orvo::Saving
