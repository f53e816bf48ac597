/*
 * Implements how values behind a void pointer are written to JSON, read from it, copied and
 * compared. Numbers, texts, JSON trees and vectors end in the WriteJson and ReadJson overloads,
 * which SimpleOf wraps as a kind. Lists, optionals, maps, pairs and owned objects don't handle
 * their contents themselves: they find or make the inner value through ForEach, Add, Set, Get or
 * Replace and pass its address to the kind of that value, so nested types work by recursion.
 * Reading changes an existing value, and the reader's form, designers' data or a save, decides
 * whether old entries stay and which errors get hints.
 */
#include "engine/types/ValueKinds.h"

#include <fmt/ranges.h>

#include <bit>
#include <nlohmann/json.hpp>

#include "engine/json/JsonSerializer.h"
#include "engine/json/NullEntryError.h"
#include "engine/math/Angles.h"
#include "engine/types/DidYouMean.h"

namespace Engine::Kinds {

namespace {

template <class T>
    requires std::is_arithmetic_v<T>
void WriteJson(JsonWriter& writer, T value) {
    // bool has to be tested first: it is an arithmetic and unsigned type, so it would otherwise
    // end in the last branch and be written as a number.
    if constexpr (std::is_same_v<T, bool>) {
        writer.Bool(value);
    } else if constexpr (std::is_floating_point_v<T>) {
        writer.Number(value);
    } else if constexpr (std::is_signed_v<T>) {
        writer.Integer(value);
    } else {
        writer.Unsigned(value);
    }
}

template <class T>
    requires std::is_arithmetic_v<T>
void ReadJson(const JsonReader& reader, T& value) {
    if constexpr (std::is_same_v<T, bool>) {
        value = reader.Bool();
    } else if constexpr (std::is_floating_point_v<T>) {
        value = static_cast<T>(reader.Number());
    } else {
        // Integers are read with 64 bits and narrowed only after the check. For an unsigned char,
        // 300 is refused instead of becoming 44. The assignment below counts on Fail to throw.
        auto number = [&] {
            if constexpr (std::is_signed_v<T>) {
                return reader.Integer();
            } else {
                return reader.Unsigned();
            }
        }();
        if (!std::in_range<T>(number)) reader.Fail(fmt::format("{} is too large or too small.", number));
        value = static_cast<T>(number);
    }
}

void WriteJson(JsonWriter& writer, const std::string& value) { writer.Text(value); }
void ReadJson(const JsonReader& reader, std::string& value) { value = reader.Text(); }

void WriteJson(JsonWriter& writer, const Json& value) { writer.WriteTree(value); }
void ReadJson(const JsonReader& reader, Json& value) { value = reader.Value(); }

// Component i of a vector is stored under Axes[i], so the order must match the vector's index
// operator, and a vector can have at most four components.
constexpr std::string_view Axes[] = {"x", "y", "z", "w"};

// Texts and JSON trees can be indexed too, so they are excluded by name and keep their own
// overloads.
template <class T>
concept Vector = requires(T& vector) { vector[0]; } && !std::is_same_v<T, std::string> && !std::is_same_v<T, Json>;

template <Vector T>
void WriteJson(JsonWriter& writer, const T& vector) {
    writer.BeginObject();
    for (int i = 0; i < vector.length(); ++i) {
        writer.Key(Axes[i]);
        WriteJson(writer, vector[i]);
    }
    writer.EndObject();
}

// Reads {"x": 1, "y": 2}, where axes may be missing, or [1, 2]. In designers' data, a rotation can also be written as three angles in degrees.
template <Vector T>
void ReadJson(const JsonReader& reader, T& vector) {
    const Json& json = reader.Value();
    if constexpr (std::is_same_v<T, Quaternion>) {
        // Must come before the length check below, which would refuse three numbers for a
        // quaternion because it has four components.
        if (json.is_array() && json.size() == 3) return void(vector = FromEuler(reader.Read<Vector3>()));
    }
    // A list must have exactly as many numbers as the vector. For three components, [1, 2] is
    // refused, while {"y": 5} turns (1, 2, 3) into (1, 5, 3).
    bool isList = json.is_array() && static_cast<int>(json.size()) == vector.length();
    if (!isList && !json.is_object()) reader.Fail(fmt::format("Expected {} numbers.", vector.length()));
    for (int i = 0; i < vector.length(); ++i) {
        if (isList) {
            ReadJson(reader.Element(i, json[i]), vector[i]);
        } else if (auto axis = json.find(Axes[i]); axis != json.end()) {
            ReadJson(reader.Member(Axes[i], *axis), vector[i]);
        }
    }
}

template <class T>
class SimpleOf final : public ValueKind {
public:
    // Text and JSON trees own memory and aren't trivially copyable, so they get size 0 and have to
    // be copied with Copy. A float gets 4.
    SimpleOf() : ValueKind(ClassInfoOf<T>, std::is_trivially_copyable_v<T> ? sizeof(T) : 0) {}
    void Write(JsonWriter& writer, const void* value) const override { WriteJson(writer, At<T>(value)); }
    void Read(const JsonReader& reader, void* value) const override { ReadJson(reader, At<T>(value)); }
    // The context isn't needed, because none of these values refers to an object.
    void Copy(const void* from, void* to, CopyContext&) const override { At<T>(to) = At<T>(from); }
    // Compares floating-point numbers exactly, so NaN differs from itself.
    bool Equals(const void* a, const void* b) const override { return At<T>(a) == At<T>(b); }
    // Only an empty text counts as unset. 0 and false are values that a designer may have chosen.
    bool IsUnset(const void* value) const override {
        if constexpr (std::is_same_v<T, std::string>) return At<T>(value).empty();
        return false;
    }
    // Changes single numbers only; bool, text, JSON trees and vectors stay as they are and return
    // false. With the range 0 to 100, 120 becomes 100 and the result is true.
    bool Limit(void* value, const NumberRange& range) const override {
        if constexpr (std::is_arithmetic_v<T> && !std::is_same_v<T, bool>) {
            // A bound that T can't hold is replaced by T's own limit, since converting it would be
            // undefined. For an unsigned char, the range -5 to 1000 becomes 0 to 255.
            constexpr auto minValue = static_cast<double>(std::numeric_limits<T>::lowest());
            constexpr auto maxValue = static_cast<double>(std::numeric_limits<T>::max());
            // Converted before they are compared, because 0.01 as a float is less than 0.01 as a double.
            const T lowest = range.lowest > minValue ? static_cast<T>(range.lowest) : std::numeric_limits<T>::lowest();
            // The comparison must stay strict: the largest 64-bit integer rounds up to 2^63 as a
            // double, which no longer fits into the type.
            const T highest = range.highest < maxValue ? static_cast<T>(range.highest) : std::numeric_limits<T>::max();
            T& number = At<T>(value);
            // Written as a negation so that NaN, for which every comparison is false, counts as
            // below and becomes the lowest number.
            bool isBelow = !(number >= lowest), isAbove = number > highest;
            if (isBelow) number = lowest;
            if (isAbove) number = highest;
            return isBelow || isAbove;
        }
        return false;
    }
};

}  // namespace

template <Simple T>
const ValueKind& SimpleKind() {
    // Made on the first call and shared from then on, so there is one object for each T.
    static const SimpleOf<T> kind;
    return kind;
}

// The template's body is visible only here, so other source files can link only to the types in
// this list. A new simple type needs a line here and overloads of WriteJson and ReadJson that
// accept it. long and long long are both listed because they are distinct types even where their
// sizes match.
template const ValueKind& SimpleKind<bool>();
template const ValueKind& SimpleKind<signed char>();
template const ValueKind& SimpleKind<unsigned char>();
template const ValueKind& SimpleKind<short>();
template const ValueKind& SimpleKind<unsigned short>();
template const ValueKind& SimpleKind<int>();
template const ValueKind& SimpleKind<unsigned>();
template const ValueKind& SimpleKind<long>();
template const ValueKind& SimpleKind<unsigned long>();
template const ValueKind& SimpleKind<long long>();
template const ValueKind& SimpleKind<unsigned long long>();
template const ValueKind& SimpleKind<float>();
template const ValueKind& SimpleKind<double>();
template const ValueKind& SimpleKind<std::string>();
template const ValueKind& SimpleKind<Json>();
template const ValueKind& SimpleKind<glm::vec2>();
template const ValueKind& SimpleKind<glm::vec3>();
template const ValueKind& SimpleKind<glm::vec4>();
template const ValueKind& SimpleKind<glm::ivec2>();
template const ValueKind& SimpleKind<glm::ivec3>();
template const ValueKind& SimpleKind<glm::quat>();

namespace {

// Widens an enumeration's value of 1 to 8 bytes to 64 bits. The copy fills the low bytes, which
// relies on a little-endian platform. Unsigned values above the signed maximum come back negative,
// and Write casts them back.
std::int64_t GetNumber(const void* value, std::size_t size, bool isSigned) {
    std::uint64_t bits = 0;
    std::memcpy(&bits, value, size);
    int unused = 64 - 8 * static_cast<int>(size);
    if (!isSigned) return static_cast<std::int64_t>(bits);
    // Moves the sign bit to the top and back, which fills the upper bits with it. A one-byte -1 is
    // 0xFF: shifted left by 56 and right by 56, it is -1 again instead of 255.
    return static_cast<std::int64_t>(bits << unused) >> unused;
}

// Returns true if the number has a name or is a combination of flags. If an enumeration has a value 3, its values aren't flags.
bool IsValueOf(const EnumNames& names, std::int64_t number) {
    std::uint64_t flags = 0;
    bool hasValueThree = false;
    for (const EnumNames::Entry& entry : names.Entries()) {
        if (entry.value == number) return true;
        hasValueThree |= entry.value == 3;
        if (std::has_single_bit(static_cast<std::uint64_t>(entry.value))) flags |= static_cast<std::uint64_t>(entry.value);
    }
    // Flags need a single-bit value of at least 4, so a plain 0, 1, 2 isn't taken for flags. With
    // 1, 2 and 4, flags is 7: 5 is accepted, 8 has a bit outside and is refused, and 0 is accepted
    // even without a name.
    return !hasValueThree && flags > 3 && (static_cast<std::uint64_t>(number) & ~flags) == 0;
}

}  // namespace

// Enumerations are written as names in designers' data and as keys, and as numbers in saves.
void Enum::Write(JsonWriter& writer, const void* value) const {
    std::int64_t number = GetNumber(value, PlainSize(), _isSigned);
    bool named = writer.IsKey() || writer.Form() == DataForm::Fields;
    if (named) {
        writer.Text(_names.TextOf(number));
    } else if (_isSigned) {
        writer.Integer(number);
    } else {
        writer.Unsigned(static_cast<std::uint64_t>(number));
    }
}

// Accepts names and numbers in both forms, whatever Write would have chosen. A parsed name goes
// through IsValueOf as well, so both ways obey the same rule.
void Enum::Read(const JsonReader& reader, void* value) const {
    std::int64_t number = 0;
    bool isText = reader.Value().is_string();
    if (!isText) number = reader.Integer();
    if ((isText && !_names.TryParse(reader.Text(), number)) || !IsValueOf(_names, number)) {
        std::vector<std::string> validNames;
        for (const EnumNames::Entry& entry : _names.Entries()) validNames.emplace_back(entry.name);
        std::string written = isText ? reader.Text() : std::to_string(number);
        std::string remedy = isText ? DidYouMean(written, validNames, "There are") : "";
        reader.Fail(fmt::format("'{}' is no {}.{}", written, Type::NameOf(Class().Info()), remedy));
    }
    // Drops the upper bytes. Nothing is lost, because the number is now a named value or consists
    // of bits of named values.
    std::memcpy(value, &number, PlainSize());
}

void Enum::Copy(const void* from, void* to, CopyContext&) const { std::memcpy(to, from, PlainSize()); }
bool Enum::Equals(const void* a, const void* b) const { return std::memcmp(a, b, PlainSize()) == 0; }

// Passes every element to the writer with the one kind that all elements share.
void SequenceBase::Write(JsonWriter& writer, const void* sequence) const {
    writer.BeginArray();
    ForEach(sequence, [&](const void* item) { writer.Write(_item, item); });
    writer.EndArray();
}

// Returns true if a list is cleared before it is read. In designers' data, lists replace the defaults; in saves, they are appended to them.
static bool StartsEmpty(const JsonReader& reader) { return reader.Form() == DataForm::Fields || reader.Serializer().settings.replaceLists; }

// Null empties the list even where entries would be appended. If the list holds 1 and 2 and the
// text is [3], the result is [3] after clearing and [1, 2, 3] without it.
void SequenceBase::Read(const JsonReader& reader, void* sequence) const {
    const Json& json = reader.Value();
    if (json.is_null() || StartsEmpty(reader)) Clear(sequence);
    if (json.is_null()) return;
    if (!json.is_array()) reader.Fail(fmt::format("Expected a list, found {}.", TokenName(json)));
    bool refuseNull = reader.Form() == DataForm::Fields || reader.Serializer().settings.refuseNullEntries;
    for (std::size_t i = 0; i < json.size(); ++i) {
        JsonReader element = reader.Element(i, json[i]);
        if (refuseNull && json[i].is_null()) {
            // Thrown inside Guard so that a null entry is handled like an error from reading an
            // element. If Guard returns, the entry is left out and the loop goes on.
            element.Guard([&] { throw NullEntryError(element.Path()); });
            continue;
        }
        // Each element has its own Guard, so whether the rest is read after an error is decided
        // there. The index in the reader is that of the text, which differs from the position in
        // the list once entries were appended or skipped.
        element.Guard([&] { Add(sequence, [&](void* item) { element.Read(_item, item); }); });
    }
}

// ForEach is the way to look inside without knowing the container, so one visited item is enough
// to prove that it isn't empty.
bool SequenceBase::IsUnset(const void* sequence) const {
    bool isEmpty = true;
    ForEach(sequence, [&](const void*) { isEmpty = false; });
    return isEmpty;
}

// Both arguments must be different lists, because the target is cleared before the source is
// walked.
void SequenceBase::Copy(const void* from, void* to, CopyContext& context) const {
    Clear(to);
    ForEach(from, [&](const void* item) { Add(to, [&](void* copy) { _item.Copy(item, copy, context); }); });
}

// ForEach can't walk two lists in step, so the addresses of b's items are collected first; they
// must stay valid after that walk. For {1, 2} and {1, 2, 3}, all visited pairs match, but the
// count of 2 differs from 3, so the result is false.
bool SequenceBase::Equals(const void* a, const void* b) const {
    std::vector<const void*> itemsOfB;
    ForEach(b, [&](const void* item) { itemsOfB.push_back(item); });
    std::size_t count = 0;
    bool equal = true;
    ForEach(a, [&](const void* item) {
        equal = equal && count < itemsOfB.size() && _item.Equals(item, itemsOfB[count]);
        ++count;
    });
    return equal && count == itemsOfB.size();
}

void OptionalBase::Write(JsonWriter& writer, const void* optional) const { writer.Write(_item, Get(optional)); }

// An existing value is read in place and keeps the members that the text leaves out.
void OptionalBase::Read(const JsonReader& reader, void* optional) const {
    if (reader.Value().is_null()) return Clear(optional);
    bool wasNull = IsNone(optional);
    try {
        reader.Read(_item, GetOrMake(optional));
    } catch (...) {
        // Removes the value that GetOrMake made for this read, so that a failed read doesn't turn
        // null into a half-filled value. A value that existed before stays, with whatever was read
        // up to the error.
        if (wasNull) Clear(optional);
        throw;
    }
}

void OptionalBase::Copy(const void* from, void* to, CopyContext& context) const {
    if (IsNone(from)) return Clear(to);
    // Reuses the target's value if it has one, and otherwise makes one to copy into.
    _item.Copy(Get(from), GetOrMake(to), context);
}

bool OptionalBase::Equals(const void* a, const void* b) const {
    if (IsNone(a) || IsNone(b)) return IsNone(a) && IsNone(b);
    return _item.Equals(Get(a), Get(b));
}

void MapBase::Write(JsonWriter& writer, const void* map) const {
    writer.BeginObject();
    ForEach(map, [&](const void* key, const void* value) {
        writer.WriteKey(_key, key);
        writer.Write(_value, value);
    });
    writer.EndObject();
}

// Follows the same rules for null and for clearing as SequenceBase::Read.
void MapBase::Read(const JsonReader& reader, void* map) const {
    const Json& json = reader.Value();
    if (json.is_null() || StartsEmpty(reader)) Clear(map);
    if (json.is_null()) return;
    if (!json.is_object()) reader.Fail(fmt::format("Expected an object, found {}.", TokenName(json)));
    for (const auto& [name, member] : json.get_ref<const Json::object_t&>()) {
        JsonReader entry = reader.Member(name, member);
        // Runs inside Set, which provides the storage for key and value. The key is read from the
        // member's name, the value from its content.
        auto fill = [&](void* key, void* value) {
            entry.ReadKey(_key, key);
            entry.Read(_value, value);
        };
        // "$type" names a type and is no entry, so a map can't have a key with this text.
        if (name != "$type") entry.Guard([&] { Set(map, fill); });
    }
}

// Clears the target first, so its old entries don't survive, and source and target must be
// different maps.
void MapBase::Copy(const void* from, void* to, CopyContext& context) const {
    Clear(to);
    ForEach(from, [&](const void* key, const void* value) {
        Set(to, [&](void* keyCopy, void* valueCopy) {
            _key.Copy(key, keyCopy, context);
            _value.Copy(value, valueCopy, context);
        });
    });
}

// Looks keys up instead of comparing in order, so the order of entries doesn't matter. Equal
// counts are needed because only a's keys are checked: extra keys in b would go unnoticed. After
// the first difference, Find is no longer called and the result stays false.
bool MapBase::Equals(const void* a, const void* b) const {
    bool equal = Count(a) == Count(b);
    ForEach(a, [&](const void* key, const void* value) {
        const void* other = equal ? Find(b, key) : nullptr;
        equal = other && _value.Equals(value, other);
    });
    return equal;
}

// The pair's address is also that of its first value, so the first value must lie at the start of
// the pair. Second finds the other one. Read, Copy and Equals rely on this too.
void PairBase::Write(JsonWriter& writer, const void* pair) const {
    writer.BeginObject();
    writer.Key("Key");
    writer.Write(_first, pair);
    writer.Key("Value");
    writer.Write(_second, Second(pair));
    writer.EndObject();
}

// A missing "Key" or "Value" keeps what the pair holds. Unlike a list or map, a pair can't be
// cleared, so null is refused like any other text that isn't an object.
void PairBase::Read(const JsonReader& reader, void* pair) const {
    const Json& json = reader.Value();
    if (!json.is_object()) reader.Fail(fmt::format("Expected an object, found {}.", TokenName(json)));
    if (auto key = json.find("Key"); key != json.end()) reader.Member("Key", *key).Read(_first, pair);
    if (auto value = json.find("Value"); value != json.end()) reader.Member("Value", *value).Read(_second, Second(pair));
}

void PairBase::Copy(const void* from, void* to, CopyContext& context) const {
    _first.Copy(from, to, context);
    _second.Copy(Second(from), Second(to), context);
}

bool PairBase::Equals(const void* a, const void* b) const { return _first.Equals(a, b) && _second.Equals(Second(a), Second(b)); }

// The cast isn't checked, so the declared kind must really be a Type, the kind of a described
// class.
OwnedBase::OwnedBase(const ClassInfo& type, const ValueKind& declared) : ValueKind(type), _declared(static_cast<const Type&>(declared)) {}

std::vector<const ValueKind*> OwnedBase::Parts() const { return {&_declared}; }

// Returns the type of the object actually held, which may derive from the declared one, or null if
// there is none. The declared type is returned directly, without a lookup.
const Type* OwnedBase::TypeIn(const void* owner) const {
    Content content = Get(owner);
    if (!content.address) return nullptr;
    return *content.type == _declared.Class().Info() ? &_declared : &Type::Get(*content.type);
}

// The owner must hold an object, because TypeIn returns null for an empty one.
void OwnedBase::Write(JsonWriter& writer, const void* owner) const { writer.WriteObject(*TypeIn(owner), Get(owner).address, &_declared.Class()); }

// Returns a hint with the names of all types that fit, unless there are more than 30.
static std::string ListFittingTypes(const JsonReader& reader, FunctionRef<bool(const Type&)> accepts) {
    constexpr std::size_t Most = 30;
    std::vector<std::string> names;
    for (const Type* type : Type::All()) {
        // Abstract types are left out, since Read couldn't make an object of them.
        if (type->CanMake() && accepts(*type)) names.push_back(type->ShortName());
    }
    return names.empty() || names.size() > Most ? "" : fmt::format(" Here fits {}.", fmt::join(names, ", "));
}

static const Type* NamedType(const JsonReader& reader, FunctionRef<bool(const Type&)> accepts) {
    try {
        return reader.NamedType();
    } catch (const TypeNameError& error) {
        // Saves keep the original error; the hint is meant for designers.
        if (reader.Form() == DataForm::Saved) throw;
        std::string_view message = error.what();
        // Cuts the path off the end so that the hint directly follows the sentence, and passes the
        // path to the new error again. If the message has no path, rfind returns npos and substr
        // keeps all of it.
        throw TypeNameError(fmt::format("{}{}", message.substr(0, message.rfind(" Path '")), ListFittingTypes(reader, accepts)), reader.Path());
    }
}

// The type comes from the text, else from the current object, else from the declaration. It must
// be accepted before anything is changed, so a wrong type leaves the owner as it was.
void OwnedBase::Read(const JsonReader& reader, void* owner) const {
    if (reader.Value().is_null()) return Clear(owner);
    auto accepts = [this](const Type& type) { return Accepts(type); };
    const Type* named = NamedType(reader, accepts);
    const Type* currentType = TypeIn(owner);
    const Type& newType = named ? *named : currentType ? *currentType : _declared;
    if (!Accepts(newType)) {
        throw TypeNameError(fmt::format("{} is no {}.{}", newType.FullName(), _declared.FullName(), ListFittingTypes(reader, accepts)),
                            reader.Path());
    }
    // Keeps an object that is more derived than the text asks for, along with its members that the
    // text leaves out. If the owner holds a Circle and the text names its base Shape, the Circle
    // is read in place. This comes before the check for abstract types, because nothing has to be
    // made here.
    if (currentType && currentType->DerivesFrom(newType)) return reader.Read(*currentType, const_cast<void*>(Get(owner).address));
    if (!newType.CanMake()) reader.Fail(fmt::format("{} is abstract: \"$type\" must name a class derived from it.", newType.FullName()));
    Replace(owner, newType, [&](void* object) { reader.Read(newType, object); });
}

// Copies with the type of the actual object, so members of derived classes aren't lost. The target
// gets a new object even if it already holds one of the same type.
void OwnedBase::Copy(const void* from, void* to, CopyContext& context) const {
    if (IsNone(from)) return Clear(to);
    const Type& type = *TypeIn(from);
    Replace(to, type, [&](void* copy) { type.Copy(Get(from).address, copy, context); });
}

bool OwnedBase::Equals(const void* a, const void* b) const {
    // Also covers the case that one owner is empty, since its type is null. After this line both
    // are empty or both hold the same type, so checking a alone is enough below.
    if (TypeIn(a) != TypeIn(b)) return false;
    return IsNone(a) || TypeIn(a)->Equals(Get(a).address, Get(b).address);
}

}  // namespace Engine::Kinds
