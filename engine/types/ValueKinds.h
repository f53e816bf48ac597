#pragma once

#include <glm/glm.hpp>
#include <glm/gtc/quaternion.hpp>

#include "engine/callbacks/FunctionRef.h"
#include "engine/json/JsonConverter.h"
#include "engine/types/EnumNames.h"

// The kinds of values that can be written to saves and read from data. This header only contains thin templates, to keep compile times low.
namespace Engine {

class Type;

// Finds out which class defines T::Describe: T itself, or a base from which T inherits it.
template <class T>
T* DescribedBy(void (*describe)(TypeBuilder<T>&));

// A class that has a "static void Describe(TypeBuilder<T>&)".
template <class T>
concept DescribesItself = std::is_class_v<T> && requires(TypeBuilder<T>& type) { T::Describe(type); };

// A class that has a Describe function of its own, or inherits one.
template <class T>
concept Describable = DescribesItself<T> || (std::is_class_v<T> && requires { DescribedBy(&T::Describe); });

// A value with its own JSON format, defined by these two functions beside its class.
template <class T>
concept WritesItself = std::is_class_v<T> && requires(JsonWriter& writer, const JsonReader& reader, const T& written, T& read) {
    WriteJson(writer, written);
    ReadJson(reader, read);
};

// A value that refers to objects of its file, so that a copy must refer to the copied objects. The function is defined beside its class.
template <class T>
concept CopiesItself = requires(const T& from, T& to, CopyContext& context) { CopyValue(from, to, context); };

namespace Kinds {

// Types whose ValueKind is compiled in one source file instead of in each file that uses it.
template <class T>
concept Simple = std::is_arithmetic_v<T> || std::is_same_v<T, std::string> || std::is_same_v<T, Json> || std::is_same_v<T, glm::vec2> ||
                 std::is_same_v<T, glm::vec3> || std::is_same_v<T, glm::vec4> || std::is_same_v<T, glm::ivec2> || std::is_same_v<T, glm::ivec3> ||
                 std::is_same_v<T, glm::quat>;
template <Simple T>
const ValueKind& SimpleKind();

template <class T, template <class...> class Template>
inline constexpr bool IsOf = false;
template <template <class...> class Template, class... Args>
inline constexpr bool IsOf<Template<Args...>, Template> = true;

template <class T>
struct Target;
template <class T>
struct Target<Ref<T>> {
    using Type = T;
};

template <class T>
concept Owned = IsOf<T, std::unique_ptr> || IsOf<T, std::shared_ptr>;
template <class T>
concept Map = requires {
    typename T::key_type;
    typename T::mapped_type;
};
template <class T>
concept Sequence = requires(T& sequence, typename T::value_type item) {
    sequence.insert(sequence.end(), std::move(item));
    sequence.clear();
};

// Returns true if values of this type can be copied and compared with the copy constructor and operator== of C++. This isn't possible for references,
// for owned objects, and for classes with a Describe function, of which only the registered variables are copied.
template <class T>
constexpr bool IsPlain() {
    if constexpr (Simple<T> || std::is_enum_v<T>) {
        return true;
    } else if constexpr (Describable<T> || Owned<T> || IsOf<T, Ref>) {
        return false;
    } else if constexpr (WritesItself<T>) {
        return !CopiesItself<T>;
    } else if constexpr (Map<T>) {
        return IsPlain<typename T::key_type>() && IsPlain<typename T::mapped_type>();
    } else if constexpr (IsOf<T, std::pair>) {
        return IsPlain<typename T::first_type>() && IsPlain<typename T::second_type>();
    } else {
        return IsPlain<typename T::value_type>();
    }
}

template <class T>
const T& At(const void* value) {
    return *static_cast<const T*>(value);
}
template <class T>
T& At(void* value) {
    return *static_cast<T*>(value);
}

class Enum final : public ValueKind {
public:
    Enum(const ClassInfo& type, std::uint32_t size, bool isSigned, const EnumNames& names)
        : ValueKind(type, size), _isSigned(isSigned), _names(names) {}
    void Write(JsonWriter& writer, const void* value) const override;
    void Read(const JsonReader& reader, void* value) const override;
    void Copy(const void* from, void* to, CopyContext&) const override;
    bool Equals(const void* a, const void* b) const override;
    const EnumNames& Names() const { return _names; }

private:
    bool _isSigned;
    const EnumNames& _names;
};

template <class T>
class Custom final : public ValueKind {
public:
    Custom() : ValueKind(ClassInfoOf<T>, std::is_trivially_copyable_v<T> ? sizeof(T) : 0) {}
    void Write(JsonWriter& writer, const void* value) const override { WriteJson(writer, At<T>(value)); }
    void Read(const JsonReader& reader, void* value) const override { ReadJson(reader, At<T>(value)); }
    void Copy(const void* from, void* to, CopyContext& context) const override {
        if constexpr (CopiesItself<T>) CopyValue(At<T>(from), At<T>(to), context);
        else At<T>(to) = At<T>(from);
    }
    bool Equals(const void* a, const void* b) const override { return At<T>(a) == At<T>(b); }
    bool IsUnset(const void* value) const override {
        if constexpr (std::is_default_constructible_v<T>) return At<T>(value) == T();
        return false;
    }
};

// A list or set, written as a JSON array.
class SequenceBase : public ValueKind {
public:
    void Write(JsonWriter& writer, const void* sequence) const override;
    void Read(const JsonReader& reader, void* sequence) const override;
    void Copy(const void* from, void* to, CopyContext& context) const override;
    bool Equals(const void* a, const void* b) const override;
    std::vector<const ValueKind*> Parts() const override { return {&_item}; }
    bool IsUnset(const void* sequence) const override;

protected:
    SequenceBase(const ClassInfo& type, const ValueKind& item) : ValueKind(type), _item(item) {}
    virtual void ForEach(const void* sequence, FunctionRef<void(const void* item)> visit) const = 0;
    // Creates an item, fills it and adds it, unless fill throws.
    virtual void Add(void* sequence, FunctionRef<void(void* item)> fill) const = 0;

    const ValueKind& _item;
};

template <class T>
class List final : public SequenceBase {
    using Item = typename T::value_type;

public:
    List() : SequenceBase(ClassInfoOf<T>, KindOf<Item>()) {}
    void Clear(void* sequence) const override { At<T>(sequence).clear(); }
    bool Limit(void* sequence, const NumberRange& range) const override {
        bool someLayOutside = false;
        if constexpr (std::is_same_v<decltype(*At<T>(sequence).begin()), Item&>) {
            for (Item& item : At<T>(sequence)) someLayOutside |= _item.Limit(&item, range);
        }
        return someLayOutside;
    }
    void Copy(const void* from, void* to, CopyContext& context) const override {
        if constexpr (IsPlain<T>()) {
            At<T>(to) = At<T>(from);
        } else {
            SequenceBase::Copy(from, to, context);
        }
    }

protected:
    void ForEach(const void* sequence, FunctionRef<void(const void*)> visit) const override {
        for (const Item& item : At<T>(sequence)) visit(&item);
    }
    void Add(void* sequence, FunctionRef<void(void*)> fill) const override {
        Item item{};
        fill(&item);
        if constexpr (requires { At<T>(sequence).emplace_back(std::move(item)); }) {  // compiles twice as fast as insert
            At<T>(sequence).emplace_back(std::move(item));
        } else {
            At<T>(sequence).insert(At<T>(sequence).end(), std::move(item));
        }
    }
};

// An optional value. In JSON, it is written like the value itself, or as null.
class OptionalBase : public ValueKind {
public:
    void Write(JsonWriter& writer, const void* optional) const override;
    void Read(const JsonReader& reader, void* optional) const override;
    void Copy(const void* from, void* to, CopyContext& context) const override;
    bool Equals(const void* a, const void* b) const override;
    bool IsNone(const void* optional) const override { return !Get(optional); }
    std::vector<const ValueKind*> Parts() const override { return {&_item}; }

protected:
    OptionalBase(const ClassInfo& type, const ValueKind& item) : ValueKind(type), _item(item) {}
    virtual const void* Get(const void* optional) const = 0;
    virtual void* GetOrMake(void* optional) const = 0;

    const ValueKind& _item;
};

template <class T>
class Optional final : public OptionalBase {
public:
    Optional() : OptionalBase(ClassInfoOf<std::optional<T>>, KindOf<T>()) {}
    void Clear(void* optional) const override { At<std::optional<T>>(optional).reset(); }
    bool Limit(void* optional, const NumberRange& range) const override { return !IsNone(optional) && _item.Limit(GetOrMake(optional), range); }

protected:
    const void* Get(const void* optional) const override {
        const auto& value = At<std::optional<T>>(optional);
        return value ? &*value : nullptr;
    }
    void* GetOrMake(void* optional) const override {
        auto& value = At<std::optional<T>>(optional);
        return value ? &*value : &value.emplace();
    }
};

// A map. In JSON, it is written as an object with one member for each entry.
class MapBase : public ValueKind {
public:
    void Write(JsonWriter& writer, const void* map) const override;
    void Read(const JsonReader& reader, void* map) const override;
    void Copy(const void* from, void* to, CopyContext& context) const override;
    bool Equals(const void* a, const void* b) const override;
    std::vector<const ValueKind*> Parts() const override { return {&_key, &_value}; }
    bool IsUnset(const void* map) const override { return Count(map) == 0; }

protected:
    MapBase(const ClassInfo& type, const ValueKind& key, const ValueKind& value) : ValueKind(type), _key(key), _value(value) {}
    virtual void ForEach(const void* map, FunctionRef<void(const void* key, const void* value)> visit) const = 0;
    virtual const void* Find(const void* map, const void* key) const = 0;
    virtual std::size_t Count(const void* map) const = 0;
    // Creates a key and a value, fills them and inserts them. An existing value of the key is replaced.
    virtual void Set(void* map, FunctionRef<void(void* key, void* value)> fill) const = 0;

    const ValueKind& _key;
    const ValueKind& _value;
};

template <class T>
class MapOf final : public MapBase {
    using Key = typename T::key_type;
    using Value = typename T::mapped_type;

public:
    MapOf() : MapBase(ClassInfoOf<T>, KindOf<Key>(), KindOf<Value>()) {}
    void Clear(void* map) const override { At<T>(map).clear(); }
    bool Limit(void* map, const NumberRange& range) const override {
        bool someLayOutside = false;
        for (auto&& [key, value] : At<T>(map)) someLayOutside |= _value.Limit(const_cast<Value*>(&value), range);
        return someLayOutside;
    }

protected:
    void ForEach(const void* map, FunctionRef<void(const void*, const void*)> visit) const override {
        for (const auto& [key, value] : At<T>(map)) visit(&key, &value);
    }
    const void* Find(const void* map, const void* key) const override {
        auto found = At<T>(map).find(At<Key>(key));
        return found == At<T>(map).end() ? nullptr : &found->second;
    }
    std::size_t Count(const void* map) const override { return At<T>(map).size(); }
    void Set(void* map, FunctionRef<void(void*, void*)> fill) const override {
        Key key{};
        Value value{};
        fill(&key, &value);
        At<T>(map).insert_or_assign(std::move(key), std::move(value));
    }
};

// A pair. In JSON, it is written as {"Key": …, "Value": …}.
class PairBase : public ValueKind {
public:
    void Write(JsonWriter& writer, const void* pair) const override;
    void Read(const JsonReader& reader, void* pair) const override;
    void Copy(const void* from, void* to, CopyContext& context) const override;
    bool Equals(const void* a, const void* b) const override;
    std::vector<const ValueKind*> Parts() const override { return {&_first, &_second}; }

protected:
    PairBase(const ClassInfo& type, const ValueKind& first, const ValueKind& second, std::ptrdiff_t secondOffset)
        : ValueKind(type), _first(first), _second(second), _secondOffset(secondOffset) {}
    const void* Second(const void* pair) const { return static_cast<const std::byte*>(pair) + _secondOffset; }
    void* Second(void* pair) const { return static_cast<std::byte*>(pair) + _secondOffset; }

    const ValueKind& _first;
    const ValueKind& _second;
    std::ptrdiff_t _secondOffset;
};

template <class A, class B>
class Pair final : public PairBase {
public:
    Pair() : PairBase(ClassInfoOf<std::pair<A, B>>, KindOf<A>(), KindOf<B>(), std::bit_cast<std::ptrdiff_t>(&std::pair<A, B>::second)) {}
};

// A pointer that owns its object or is null. The class of the object has a Describe function.
class OwnedBase : public ValueKind {
public:
    void Write(JsonWriter& writer, const void* owner) const override;
    void Read(const JsonReader& reader, void* owner) const override;
    void Copy(const void* from, void* to, CopyContext& context) const override;
    bool Equals(const void* a, const void* b) const override;
    bool IsNone(const void* owner) const override { return !Get(owner).address; }
    std::vector<const ValueKind*> Parts() const override;
    virtual bool Accepts(const Type& type) const = 0;  // returns true if the pointer can own objects of this type

protected:
    struct Content {
        const std::type_info* type;
        const void* address;
    };
    OwnedBase(const ClassInfo& type, const ValueKind& declared);
    virtual Content Get(const void* owner) const = 0;
    // Creates an object, fills it and replaces the old one.
    virtual void Replace(void* owner, const Type& type, FunctionRef<void(void* object)> fill) const = 0;
    const Type* TypeIn(const void* owner) const;

    const Type& _declared;
};

template <class Pointer>
class OwnedIn;

}  // namespace Kinds

template <class T>
const ValueKind& TypeKind();

template <class T>
const ValueKind& KindOf() {
    if constexpr (Kinds::Simple<T>) {
        return Kinds::SimpleKind<T>();
    } else if constexpr (std::is_enum_v<T>) {
        static const Kinds::Enum kind(ClassInfoOf<T>, sizeof(T), std::is_signed_v<std::underlying_type_t<T>>, EnumNames::Of<T>());
        return kind;
    } else if constexpr (Describable<T>) {
        return TypeKind<T>();
    } else if constexpr (WritesItself<T>) {
        static const Kinds::Custom<T> kind;
        return kind;
    } else if constexpr (Kinds::Owned<T>) {
        static const Kinds::OwnedIn<T> kind;
        return kind;
    } else if constexpr (Kinds::IsOf<T, Ref>) {
        using Target = std::remove_const_t<typename Kinds::Target<T>::Type>;
        static const ReferenceKind kind(ClassInfoOf<Target>, ReferenceKind::Target::Of<Target>());
        return kind;
    } else if constexpr (Kinds::IsOf<T, std::optional>) {
        static const Kinds::Optional<typename T::value_type> kind;
        return kind;
    } else if constexpr (Kinds::IsOf<T, std::pair>) {
        static const Kinds::Pair<typename T::first_type, typename T::second_type> kind;
        return kind;
    } else if constexpr (Kinds::Map<T>) {
        static const Kinds::MapOf<T> kind;
        return kind;
    } else if constexpr (Kinds::Sequence<T>) {
        static const Kinds::List<T> kind;
        return kind;
    } else {
        static_assert(Kinds::Simple<T>, "Give this class a static Describe, or functions WriteJson and ReadJson beside it");
    }
}

}  // namespace Engine
