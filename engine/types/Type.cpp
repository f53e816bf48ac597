/*
 * Keeps the descriptions of classes, and uses them to find, make, read, write, copy and compare
 * objects without knowing their C++ type. A new Type just waits in the registry; the first lookup
 * afterwards runs its Describe function, merges the members of its base classes and enters it in
 * the tables. From then on, an object is an address, and each member, hook, action or check adds
 * its offset to it. The address must therefore be that of the complete object, which is why
 * pointers to objects go through dynamic_cast to void.
 */
#include "engine/types/Type.h"

#include <fmt/format.h>

#include <mutex>
#include <shared_mutex>

#include <nlohmann/json.hpp>

#include "engine/Log.h"
#include "engine/json/JsonSerializer.h"
#include "engine/json/UnknownMembers.h"
#include "engine/objects/Names.h"
#include "engine/types/DidYouMean.h"

namespace Engine {

namespace {

using ByName = std::map<std::string, const Type*, std::less<>>;

// The descriptions of all types that data can contain. Most are added when the program starts. A class that is only used as the type of a variable is
// added when it is first needed.
struct Registry {
    // Recursive, because a Describe function may construct or look up other types in the same
    // thread.
    std::recursive_mutex descriptionMutex;
    std::vector<Type*> waiting;
    // Lets lookups skip the mutex when there is nothing to describe.
    std::atomic<bool> anyWaiting = false;
    bool isDescribing = false;

    std::shared_mutex tableMutex;  // protects the tables, which any thread may read
    std::unordered_map<const std::type_info*, const Type*> byInfo;
    // Holds several entries for one name, so that a clash isn't lost but can be reported when the
    // name is looked up.
    std::multimap<std::string, const Type*, std::less<>> byFullName;
    ByName bySaveName;
    ByName byFormerName;
    ByName byShortName;  // the types by their short names; null if several classes have the same short name
};

Registry& Types() {
    // Created at first use, because types register themselves in an unknown order at the start. It
    // isn't destroyed, so lookups still work while other static objects are destroyed.
    static auto& registry = *new Registry;
    return registry;
}

// Returns "Full.Name" for "Full.Name, Module". Commas between the arguments of a template don't count.
std::string_view WithoutModule(std::string_view name) {
    int depth = 0;
    for (std::size_t i = 0; i < name.size(); ++i) {
        depth += (name[i] == '<' || name[i] == '[') - (name[i] == '>' || name[i] == ']');
        if (name[i] == ',' && depth == 0) return name.substr(0, i);
    }
    return name;
}

// Throws if the name belongs to two classes. A null entry, which marks an ambiguous short name, is
// returned as if nothing had been found.
const Type* FindIn(const auto& table, std::string_view name) {
    auto [found, end] = table.equal_range(name);
    if (found == end) return nullptr;
    if (std::next(found) != end) throw std::logic_error(fmt::format("Two classes are described as {}", name));
    return found->second;
}

// Returns the length of the name if it has no template arguments, so callers can cut there without
// a test.
std::size_t StartOfArguments(std::string_view name) { return std::min(name.find('<'), name.size()); }

std::string DottedName(const std::type_info& type) {
    std::string name = ReadableName(type);
    // Removes each group of template arguments, including nested ones: "A::B<C<int>>::D" becomes
    // "A::B::D", and then "A.B.D".
    for (std::size_t start; (start = StartOfArguments(name)) < name.size();) {
        std::size_t end = start + 1;
        for (int depth = 1; depth > 0 && end < name.size(); ++end) depth += (name[end] == '<') - (name[end] == '>');
        name.erase(start, end - start);
    }
    for (std::size_t separator; (separator = name.find("::")) != std::string::npos;) name.replace(separator, 2, ".");
    return name;
}

}  // namespace

// Doesn't call the Describe function yet, so the order in which types are constructed doesn't
// matter.
Type::Type(const ClassInfo& type, const Maker& maker, Describe describe) : ValueKind(type), _maker(maker), _describe(describe) {
    _fullName = WithArguments(DottedName(type.Info()));
    std::scoped_lock lock(Types().descriptionMutex);
    Types().waiting.push_back(this);
    Types().anyWaiting = true;
}

// The caller owns the result. For components, the cast turns the pointer to the base class into
// the address of the complete object.
void* Type::Make() const { return _maker.component ? dynamic_cast<void*>(_maker.component().release()) : _maker.any(); }

// Returns null if the class has no general maker. WriteMembers then has no defaults to compare
// with and leaves none out.
std::shared_ptr<void> Type::NewShared() const { return _maker.any ? std::shared_ptr<void>(_maker.any(), _maker.destroy) : nullptr; }

void Type::SetName(std::string_view fullName) { _fullName = WithArguments(fullName); }
void Type::SetSaveName(std::string_view name) { _saveName = WithArguments(name); }
void Type::AddFormerName(std::string_view name) { _formerNames.emplace_back(name); }
void Type::AddHook(const Hook& hook) { _hooks.push_back(hook); }

// Reports a mistake to designers, with the name of their file.
static void ReportToDesigners(const JsonReader& reader, std::string_view message) {
    // Without a handler for errors, the mistake goes to the log, with the path in the text.
    const auto& report = reader.Serializer().settings.onError;
    if (!report) return Log::Warning(fmt::format("{} Path '{}'.", message, reader.Path()));
    JsonError error(message, reader.Path());
    report({error, reader.Path(), false});
}

static std::string MessageOfNeeded(const Type& type, const ValueKind& field, const std::string& message) {
    if (!message.empty()) return message;
    const Type* wantedType = Type::Find(field.Class().Info());
    return fmt::format("{} doesn't work without this field.{}", type.ShortName(),
                       wantedType ? fmt::format(" Set a {}.", wantedType->ShortName()) : "");
}

// Looks at the values of a finished object, whereas ReportMistakes looks at what is written in the
// data.
void Type::FindUnsetFields(const void* object, ReportField report) const {
    for (const TypeMember& field : _fields) {
        if (field._needed && field._kind->IsUnset(field.In(object))) report(field._name, MessageOfNeeded(*this, *field._kind, *field._needed));
    }
}

void Type::ForEachMeaning(const void* object, FunctionRef<void(const TypeMember&, const void*)> visit) const {
    for (const TypeMember& field : _fields) {
        if (field._meaning) visit(field, field.In(object));
    }
}

void Type::ReportMistakes(const JsonReader& reader, const void* object) const {
    // Saves aren't written by designers, so there is nobody to tell.
    if (reader.Form() == DataForm::Saved) return;
    // The fields of components may be set by another file that uses this one as a template, so they are checked later: see CheckNeededFields.
    if (!_maker.component && reader.Value().is_object()) {
        static const Json none;
        for (const TypeMember& field : _fields) {
            // A needed field counts as written if some key leads to it, also a former name, and
            // its value isn't null, "" or []. Numbers such as 0 and the value false count as
            // written.
            bool isWritten = !field._needed || std::ranges::any_of(reader.Value().items(), [&](const auto& entry) {
                const Json& value = entry.value();
                bool isEmpty = value.is_null() || value == "" || value == Json::array();
                return !isEmpty && FindMember(DataForm::Fields, entry.key()) == &field;
            });
            if (!isWritten) ReportToDesigners(reader.Member(field._name, none), MessageOfNeeded(*this, *field._kind, *field._needed));
        }
    }
    for (const MistakeCheck& check : _checks) {
        // A check inherited from a base class gets the address of that base part.
        std::string mistake = check.find(static_cast<const std::byte*>(object) + check.offset);
        if (!mistake.empty()) ReportToDesigners(reader, mistake);
    }
}

// Adds the arguments of the class to a name without any. Otherwise List<int> and List<float>, both
// named "Game.List", would clash. A name that has arguments already stays as it is.
std::string Type::WithArguments(std::string_view name) const {
    if (StartOfArguments(name) < name.size()) return std::string(name);
    std::string shortName = Engine::ShortName(Class().Info());
    return std::string(name) + shortName.substr(StartOfArguments(shortName));
}

// Works in three passes, each of which needs the one before: describe the waiting types, inherit
// from their bases, then enter them in the tables.
void Type::DescribeNewTypes() {
    Registry& types = Types();
    if (!types.anyWaiting) return;
    std::scoped_lock lock(types.descriptionMutex);
    // Other threads wait at the mutex, so only a nested call gets here while the flag is set. It
    // returns at once, and its lookup doesn't find the types that are still being described; the
    // loop of the outer call takes up newly added ones.
    if (std::exchange(types.isDescribing, true)) return;  // true if a Describe function called this
    std::vector<Type*> described;
    while (!types.waiting.empty()) {
        Type* type = types.waiting.back();
        // Removed before the call, because the Describe function may add types to the same vector.
        types.waiting.pop_back();
        type->_describe(*type);
        described.push_back(type);
        // Limits of designers' data also hold for the same variables in saves.
        for (TypeMember& saved : type->_saved) {
            for (const TypeMember& field : type->_fields) {
                // Compares offsets before Inherit changes them, while both lists still count from
                // the start of this class. A range that the saved member has itself is kept.
                bool isSameVariable = !saved._accessor && saved._kind == field._kind && saved._offset == field._offset;
                if (isSameVariable && !saved._range) saved._range = field._range;
            }
        }
    }
    // Starts after all are described, because a base may come later in the list than the class
    // derived from it.
    for (Type* type : described) type->Inherit();

    // Locked this late because Describe functions may do lookups, which take the same mutex for
    // reading.
    std::unique_lock tableLock(types.tableMutex);
    for (Type* type : described) type->Register();
    // Cleared after the tables are filled. If it were cleared earlier, another thread could skip
    // the wait above and miss the new types.
    types.anyWaiting = false;
    types.isDescribing = false;
}

void Type::Register() {
    Registry& types = Types();
    types.byInfo[&Class().Info()] = this;
    types.byFullName.emplace(_fullName, this);
    if (!_saveName.empty()) types.bySaveName[_saveName] = this;
    // Find removes the module from the name it is given, so the keys must not have one either.
    for (const std::string& name : _formerNames) types.byFormerName[std::string(WithoutModule(name))] = this;
    auto [entry, isNew] = types.byShortName.emplace(ShortName(), this);
    // The entry stays and holds null, so a third class with this short name doesn't become the
    // answer.
    if (!isNew) entry->second = nullptr;
}

void Type::Inherit() {
    // Members are merged once. A second time would duplicate them and add the base offset again.
    if (!_base || std::exchange(_hasInherited, true)) return;
    auto& base = const_cast<Type&>(*_base);
    // The base must be complete first: for C derived from B derived from A, B takes the members of
    // A before C copies those of B.
    base.Inherit();
    // The inherited list is passed by value, so the offsets in the base stay unchanged. A member
    // at 8 in a base that lies at 16 gets the offset 24.
    auto inheritMembers = [&](auto& members, auto inherited, auto offset) {
        for (auto& member : inherited) member.*offset += _baseOffset;
        // Inserted at the front, so members of the base are written first and its hooks run first.
        members.insert(members.begin(), std::make_move_iterator(inherited.begin()), std::make_move_iterator(inherited.end()));
    };
    inheritMembers(_fields, base._fields, &TypeMember::_offset);
    inheritMembers(_saved, base._saved, &TypeMember::_offset);
    inheritMembers(_hooks, base._hooks, &Hook::offset);
    inheritMembers(_actions, base._actions, &TypeAction::_offset);
    inheritMembers(_checks, base._checks, &MistakeCheck::offset);
}

const Type* Type::Find(const std::type_info& type) {
    DescribeNewTypes();
    std::shared_lock lock(Types().tableMutex);
    auto found = Types().byInfo.find(&type);
    return found == Types().byInfo.end() ? nullptr : found->second;
}

const Type& Type::Get(const std::type_info& type) {
    if (const Type* found = Find(type)) return *found;
    throw std::logic_error(fmt::format("{} has no description", ReadableName(type)));
}

// Current names take precedence: a class that now has a name wins over one that had it formerly,
// and a short name is the last resort. Returns null if the name is unknown, or is a short name
// that several classes share.
const Type* Type::Find(std::string_view name) {
    DescribeNewTypes();
    name = WithoutModule(name);
    const Registry& types = Types();
    std::shared_lock lock(Types().tableMutex);
    const Type* found = FindIn(types.bySaveName, name);
    if (!found) found = FindIn(types.byFullName, name);
    if (!found) found = FindIn(types.byFormerName, name);
    return found ? found : FindIn(types.byShortName, name);
}

// Sorted by full name, as the table is.
std::vector<const Type*> Type::All() {
    DescribeNewTypes();
    std::shared_lock lock(Types().tableMutex);
    std::vector<const Type*> types;
    for (const auto& [name, type] : Types().byFullName) types.push_back(type);
    return types;
}

std::string Type::NameOf(const std::type_info& type) {
    const Type* described = Find(type);
    return described ? described->ShortName() : Engine::ShortName(type);
}

std::string Type::ShortName() const {
    std::size_t arguments = StartOfArguments(_fullName);
    // Searches backwards from the arguments, so dots inside them don't count:
    // "Game.Box<Game.Ball>" gives "Box<Game.Ball>". Without a dot, npos + 1 is 0 and the whole
    // name remains.
    return _fullName.substr(_fullName.rfind('.', arguments) + 1);
}

std::string Type::Module() const { return _fullName.substr(0, _fullName.find('.')); }

// A class also counts as derived from itself.
bool Type::DerivesFrom(const Type& other) const {
    for (const Type* type = this; type; type = type->_base) {
        if (type == &other) return true;
    }
    return false;
}

// Takes what follows the last colon, without a closing bracket: "&Game::Lamp::_color]" gives
// "_color".
std::string Type::NameOfFunction(std::string_view function) {
    std::string name(function.substr(function.rfind(':') + 1));
    if (name.ends_with(']')) name.pop_back();
    return name;
}

// Turns "_Color" into "color". The name must have a character other than underscores, or there
// would be no first letter to change.
std::string Type::NameOfVariable(std::string_view function) {
    std::string name = NameOfFunction(function);
    name.erase(0, name.find_first_not_of('_'));
    name.front() = static_cast<char>(std::tolower(name.front()));
    return name;
}

std::string Type::Capitalized(std::string name) {
    name.front() = static_cast<char>(std::toupper(name.front()));
    return name;
}

// Cuts the names of the variables out of the compiler's spelling of a function. The names and the
// variables have the same order, so they are paired one by one.
void Type::Add(DataForm form, std::string_view function, std::initializer_list<Variable> variables, bool isCapitalized) {
    constexpr std::string_view start = "variables = <";
    std::string_view names = function.substr(function.rfind(start) + start.size());
    for (const Variable& variable : variables) {
        std::size_t end = 0;
        // A name ends at a comma or at the closing bracket of the list, but not inside template
        // arguments: in "&Pair<int, int>::first, " the first comma is skipped.
        for (int depth = 0; depth > 0 || (names[end] != ',' && names[end] != '>'); ++end) depth += (names[end] == '<') - (names[end] == '>');
        std::string name = NameOfVariable(names.substr(0, end));
        Add(form, isCapitalized ? Capitalized(name) : name, *variable.kind, variable.offset);
        // Also drops the separator. The space that may follow does no harm, because NameOfVariable
        // keeps just what is after the last colon.
        names.remove_prefix(end + 1);
    }
}

// The reference is valid until the next member is added to the same list, which may move the
// others. Set its options right away.
TypeMember& Type::Add(DataForm form, std::string_view name, const ValueKind& kind, std::ptrdiff_t offset) {
    std::vector<TypeMember>& members = form == DataForm::Saved ? _saved : _fields;
    TypeMember& member = members.emplace_back();
    member._name = name;
    // Quoted and escaped once here, so that writing an object doesn't have to do it again.
    member._quotedName = Json(name).dump() + ":";
    member._kind = &kind;
    member._offset = offset;
    return member;
}

void Type::Run(Moment moment, const void* object) const {
    for (const Hook& hook : _hooks) {
        // A hook of a base class expects the address of the base part. The const is removed
        // because hooks take a changeable object, even before writing.
        if (hook.moment == moment) hook.run(static_cast<std::byte*>(const_cast<void*>(object)) + hook.offset, hook.function);
    }
}

void Type::Write(JsonWriter& writer, const void* object) const { WriteMembers(writer, object, false); }

void Type::WriteMembers(JsonWriter& writer, const void* object, bool withName) const {
    const JsonSerializer& serializer = writer.Serializer();
    using TypeNames = JsonSettings::TypeNames;
    TypeNames names = serializer.settings.typeNames;
    bool isSaved = writer.Form() == DataForm::Saved;

    // Runs first, so that the object can update its members before they are compared or written.
    Run(isSaved ? Moment::BeforeWrite : Moment::BeforeStore, object);
    // A class with a single member without a name is written as the bare value, without braces,
    // type name or unknown members.
    if (const TypeMember* onlyMember = OnlyMember(writer.Form()))
        return writer.Write(*onlyMember->_kind, onlyMember->In(object), onlyMember->_converter.get());
    // Nested objects are written completely, because the object that contains them may initialize them with other values.
    bool skipsDefaults = serializer.settings.skipDefaults && writer.Written().empty();
    writer.BeginObject();
    if (names == TypeNames::All || (withName && names == TypeNames::Auto)) {
        writer.Key("$type");
        writer.Text(serializer.Binder().NameOf(*this));
    }
    // A fresh object to compare with: members that equal its values are left out.
    std::shared_ptr<void> defaults = skipsDefaults ? NewShared() : nullptr;
    for (const TypeMember& member : Members(writer.Form())) member.Write(writer, object, defaults.get());
    // Gives back members that ReadUnknown kept, so data from another version of the game aren't
    // lost.
    if (const auto& unknown = serializer.settings.unknownMembers) unknown->Write(writer, Class(), object);
    writer.EndObject();
    if (isSaved) Run(Moment::AfterWrite, object);
}

const TypeMember* Type::OnlyMember(DataForm form) const {
    const std::vector<TypeMember>& members = Members(form);
    // Needs exactly one member with an empty name; with a second member, the class is an ordinary
    // object.
    return members.size() == 1 && members.front()._name.empty() ? &members.front() : nullptr;
}

// Ignores a leading underscore and the case of the first letter, because older data of designers differ in these.
static bool IsSameField(std::string_view a, std::string_view b) {
    for (std::string_view* name : {&a, &b}) {
        if (name->starts_with('_')) name->remove_prefix(1);
    }
    return !a.empty() && !b.empty() && std::tolower(a.front()) == std::tolower(b.front()) && a.substr(1) == b.substr(1);
}

// Finds a member. The search starts after the member that was found last, because data usually have the same order as the description.
const TypeMember* Type::FindMember(DataForm form, std::string_view name, std::size_t& next) const {
    const std::vector<TypeMember>& members = Members(form);
    // Tries each member once, starting at next and wrapping around at the end. With the members a,
    // b, c and next at 2, a search for a compares c and then a, and leaves next at 1.
    for (std::size_t i = 0; i < members.size(); ++i, ++next) {
        if (next >= members.size()) next = 0;
        if (members[next]._name == name) return &members[next++];
    }
    auto isFormer = [&](const TypeMember& member) {
        // Saves need the exact former name, while designers' data may differ in the underscore and
        // the first letter. This runs after the exact search, so a precise match wins over a loose
        // one.
        auto hasName = [&](std::string_view former) { return form == DataForm::Fields ? IsSameField(former, name) : former == name; };
        return (form == DataForm::Fields && hasName(member._name)) || std::any_of(member._formerNames.begin(), member._formerNames.end(), hasName);
    };
    auto former = std::find_if(members.begin(), members.end(), isFormer);
    return former == members.end() ? nullptr : &*former;
}

const TypeMember* Type::FindMember(DataForm form, std::string_view name) const {
    std::size_t next = 0;
    return FindMember(form, name, next);
}

void Type::ReadUnknown(const JsonReader& reader, void* object, const std::string& name) const {
    const JsonSettings& settings = reader.Serializer().settings;
    // Kept even if an error follows, so that writing the object doesn't drop the value.
    if (settings.unknownMembers) settings.unknownMembers->Keep(Class(), object, name, reader.Value());
    if (!settings.failOnUnknownMembers) return;
    std::vector<std::string> names;
    for (const TypeMember& other : Members(reader.Form())) names.push_back(other._name);
    std::string message = fmt::format("Could not find member '{}' on object of type '{}'.{}", name, ShortName(), DidYouMean(name, names, "It has"));
    // Thrown inside Guard, so that it is handled like other errors in a member and the rest of the
    // object can still be read.
    reader.Guard([&] { throw UnknownMemberError(message, reader.Path()); });
}

void Type::Read(const JsonReader& reader, void* object) const {
    if (const TypeMember* onlyMember = OnlyMember(reader.Form())) {
        const Json& json = reader.Value();
        // Older data may hold an object with the former name where now the bare value is expected.
        // Then the value is taken from inside that object.
        auto former =
            std::ranges::find_if(onlyMember->_formerNames, [&](const std::string& name) { return json.is_object() && json.contains(name); });
        if (former == onlyMember->_formerNames.end()) onlyMember->Read(reader, object, false);
        else onlyMember->Read(reader.Member(*former, json[*former]), object, true);
        Run(Moment::AfterLoad, object);
        return ReportMistakes(reader, object);
    }
    const Json& json = reader.Value();
    // Null leaves the object as it is, without running hooks or checks.
    if (json.is_null()) return;
    // Reached if the form being read has ordinary members but the data hold a bare value. The
    // description for designers' data may still accept it as its only member.
    if (const TypeMember* onlyMember = json.is_object() ? nullptr : OnlyMember(DataForm::Fields)) return onlyMember->Read(reader, object, false);
    if (!json.is_object()) reader.Fail(fmt::format("Expected a {}, found {}.", ShortName(), TokenName(json)));
    bool isSaved = reader.Form() == DataForm::Saved;

    if (isSaved) Run(Moment::BeforeRead, object);
    // Otherwise unknown members from an earlier read of this object would be written again along
    // with the new ones.
    if (const auto& unknown = reader.Serializer().settings.unknownMembers) unknown->Forget(Class(), object);
    std::size_t next = 0;
    for (const auto& [name, value] : json.get_ref<const Json::object_t&>()) {
        // Names such as "$type" are instructions to the serializer, not members.
        if (name.starts_with('$')) continue;
        JsonReader entry = reader.Member(name, value);
        const TypeMember* member = FindMember(reader.Form(), name, next);
        if (!member) {
            ReadUnknown(entry, object, name);
            continue;
        }
        bool isFormerName = member->_name != name;
        // If the data contain both the former and the current name of a member, the value under the current name is used. This happens if an older
        // version of the game has written the save: it uses the former name, and keeps the member with the current name, which it doesn't know.
        if (isSaved && isFormerName && json.contains(member->_name)) continue;
        // An error in one member doesn't keep the following ones from being read.
        entry.Guard([&] { member->Read(entry, object, isFormerName); });
    }
    // Comes after all members, so the hook sees the complete object, and the checks see what the
    // hook has made of it.
    Run(isSaved ? Moment::AfterRead : Moment::AfterLoad, object);
    ReportMistakes(reader, object);
}

void Type::PlanCopy() const {
    for (const TypeMember& member : _fields) {
        std::uint32_t size = member._kind->PlainSize();
        auto* plain = dynamic_cast<const Type*>(member._kind);
        // A nested class without hooks is resolved into its own steps, so its plain variables can
        // merge with their neighbours. One with hooks is copied as a whole, because Copy has to
        // run them.
        if (plain && plain->_hooks.empty()) {
            for (CopyStep step : plain->CopySteps()) AddCopyStep({step.kind, step.offset + member._offset, step.size});
        } else {
            // A step without a kind means raw bytes of the given size.
            AddCopyStep({size > 0 ? nullptr : member._kind, member._offset, size});
        }
    }
}

// Adjacent plain variables are copied in one step.
void Type::AddCopyStep(const CopyStep& step) const {
    CopyStep* last = _copySteps.empty() ? nullptr : &_copySteps.back();
    // Two steps of 4 bytes at 0 and 4 become one of 8 bytes at 0. A gap between variables, such as
    // padding, starts a new step.
    if (last && !last->kind && !step.kind && last->offset + last->size == step.offset) {
        last->size += step.size;
    } else {
        _copySteps.push_back(step);
    }
}

const std::vector<Type::CopyStep>& Type::CopySteps() const {
    // Several threads may copy at once, but the plan is made a single time. It must not be made
    // before Inherit has run, because fields added later wouldn't be copied.
    std::call_once(_planned, [this] { PlanCopy(); });
    return _copySteps;
}

void Type::Copy(const void* from, void* to, CopyContext& context) const {
    // Copying runs the same hooks as storing an object in designers' form and loading it again.
    Run(Moment::BeforeStore, from);
    for (const CopyStep& step : CopySteps()) {
        const void* source = static_cast<const std::byte*>(from) + step.offset;
        void* target = static_cast<std::byte*>(to) + step.offset;
        if (step.kind) {
            step.kind->Copy(source, target, context);
        } else {
            std::memcpy(target, source, step.size);
        }
    }
    Run(Moment::AfterLoad, to);
}

void Type::CopyFields(const Object& from, Object& to, CopyContext& context) const {
    // Both objects must be of this class, because the offsets are applied to each of them
    // unchecked.
    Copy(dynamic_cast<const void*>(&from), dynamic_cast<void*>(&to), context);
}

bool Type::Equals(const void* a, const void* b) const {
    auto isEqual = [&](const TypeMember& member) { return member.Equals(a, b); };
    // Compares both forms, so a variable that is described just for saves also makes a difference.
    return std::all_of(_fields.begin(), _fields.end(), isEqual) && std::all_of(_saved.begin(), _saved.end(), isEqual);
}

bool Type::Limit(void* object, const NumberRange& range) const {
    bool someLayOutside = false;
    // Uses |= and not ||, which would stop at the first field outside the range and leave the
    // others unlimited.
    for (const TypeMember& field : _fields) someLayOutside |= field._kind->Limit(field.In(object), range);
    return someLayOutside;
}

void TypeAction::Run(Object& object, const void* value) const { _run(static_cast<std::byte*>(dynamic_cast<void*>(&object)) + _offset, value); }

TypeMember& TypeMember::FormerName(std::string_view name) {
    _formerNames.emplace_back(name);
    return *this;
}

TypeMember& TypeMember::SkipNone() {
    _skipNone = true;
    return *this;
}

TypeMember& TypeMember::Replace() {
    _replace = true;
    return *this;
}

TypeMember& TypeMember::Convert(std::shared_ptr<JsonConverter> converter) {
    _converter = std::move(converter);
    return *this;
}

TypeMember& TypeMember::Between(double lowest, double highest) {
    _range = {lowest, highest};
    return *this;
}

// An empty message also makes the field needed; MessageOfNeeded then builds a general one.
TypeMember& TypeMember::Needed(std::string_view message) {
    _needed = message;
    return *this;
}

static FieldMeaning& MeaningIn(std::shared_ptr<FieldMeaning>& meaning) {
    // Created at the first use, as most calls for a field set a single part of it. Derived classes
    // copy the member and share this object.
    if (!meaning) meaning = std::make_shared<FieldMeaning>();
    return *meaning;
}

TypeMember& TypeMember::Names(std::string_view kind) {
    MeaningIn(_meaning).nameKind = kind;
    return *this;
}

TypeMember& TypeMember::NamesPartOf(std::string_view field) {
    MeaningIn(_meaning).owner = field;
    return *this;
}

TypeMember& TypeMember::Shows(std::vector<std::string> states) {
    MeaningIn(_meaning).shown = std::move(states);
    return *this;
}

TypeMember& TypeMember::Placeholders(std::vector<std::string> names) {
    MeaningIn(_meaning).placeholders = std::move(names);
    return *this;
}

const FieldMeaning& TypeMember::Meaning() const {
    static const FieldMeaning none;
    return _meaning ? *_meaning : none;
}

void TypeMember::Write(JsonWriter& writer, const void* object, const void* defaults) const {
    // Members for reading only are skipped, such as those that exist for older data, and so are
    // values equal to the defaults.
    if (_use == Use::Read || (defaults && Equals(object, defaults))) return;
    auto write = [&](const void* value) {
        // SkipNone on the member works regardless of the settings, and tests for unset values.
        // Other members are left out only if the settings ask for it and the value is none.
        bool skip = _skipNone ? _kind->IsUnset(value) : writer.Serializer().settings.skipNone && _kind->IsNone(value);
        if (skip) return;
        writer.QuotedKey(_quotedName);
        writer.Write(*_kind, value, _converter.get());
    };
    // An accessor hands its value to a callback, so the value needs to exist only during the call.
    _accessor ? _accessor->Get(In(object), write) : write(In(object));
}

static void ReportLimit(const JsonReader& reader, const NumberRange& range) {
    if (reader.Form() == DataForm::Saved || !reader.Serializer().settings.onError) {
        return Log::Warning(fmt::format("{} holds a number that it may not have; the nearest one counts.", reader.Path()));
    }
    // A top that isn't below the default one means no upper limit, so the text says "at least 0"
    // instead of naming a huge number.
    bool hasTop = range.highest < NumberRange().highest;
    std::string allowed = hasTop ? fmt::format("from {} to {}", range.lowest, range.highest) : fmt::format("at least {}", range.lowest);
    ReportToDesigners(reader, fmt::format("{} should be {}. The nearest valid number is used.", reader.Value().dump(), allowed));
}

void TypeMember::Read(const JsonReader& reader, void* object, bool isFormerName) const {
    // A null under a former name must not erase the value that the member has.
    if (_use == Use::Written || (isFormerName && reader.Value().is_null())) return;
    auto read = [&](void* value) {
        // Otherwise the new content would be read into what the value already holds.
        if (_replace) _kind->Clear(value);
        reader.Read(*_kind, value, _converter.get());
        // Limit has already corrected the value when this reports it, so loading goes on with a
        // valid number.
        if (_range && _kind->Limit(value, *_range)) ReportLimit(reader, *_range);
        if (const auto& visit = reader.Serializer().settings.onField) visit(reader, *this);
    };
    // Change lets the accessor take over the value after the callback has filled it.
    _accessor ? _accessor->Change(In(object), read) : read(In(object));
}

bool TypeMember::Equals(const void* a, const void* b) const {
    if (!_accessor) return _kind->Equals(In(a), In(b));
    bool equal = true;
    // Nested, so that both values exist at the same time while they are compared.
    _accessor->Get(In(a), [&](const void* value) { _accessor->Get(In(b), [&](const void* other) { equal = _kind->Equals(value, other); }); });
    return equal;
}

}  // namespace Engine
