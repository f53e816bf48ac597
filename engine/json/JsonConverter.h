#pragma once

#include <array>
#include <memory>
#include <span>

#include "engine/callbacks/FunctionRef.h"
#include "engine/json/Json.h"
#include "engine/objects/Ref.h"
#include "engine/types/ValueKind.h"

namespace Engine {

// The two formats in which a class can be written. Each has its own list of fields and their names.
enum class DataForm : std::uint8_t {
    Saved,   // for saves, and other data that the program itself writes
    Fields,  // for designers' data
};

enum class JsonLayout : std::uint8_t { Compact, Indented };

// Defines how some values are written and read. Write isn't called for null values, except for references to destroyed objects. Read is also called
// for null.
class JsonConverter {
public:
    virtual ~JsonConverter() = default;

    // Returns true if the converter can write and read values of this kind and class. The result is cached, so it must always be the same.
    virtual bool CanConvert(const ValueKind& kind, const ClassInfo& type) const = 0;
    // Returns false if the next value should be read without the converter. Called exactly once for each value. CanWrite does the same for writing.
    virtual bool CanRead() { return true; }
    virtual bool CanWrite() { return true; }

    virtual void Write(JsonWriter& writer, const ValueKind& kind, const void* value) = 0;
    virtual void Read(const JsonReader& reader, const ValueKind& kind, void* value) = 0;
};

// A converter for one C++ type.
template <class T>
class ValueConverter : public JsonConverter {
public:
    virtual void Write(JsonWriter& writer, const T& value) = 0;
    virtual void Read(const JsonReader& reader, T& value) = 0;

    bool CanConvert(const ValueKind& kind, const ClassInfo&) const override { return &kind == &KindOf<T>(); }
    void Write(JsonWriter& writer, const ValueKind&, const void* value) final { Write(writer, *static_cast<const T*>(value)); }
    void Read(const JsonReader& reader, const ValueKind&, void* value) final { Read(reader, *static_cast<T*>(value)); }
};

// The kind of all variables that refer to engine objects.
class ReferenceKind final : public ValueKind {
public:
    // Functions that depend on the declared class of the variable.
    struct Target {
        Object* (*object)(void* declared);
        Tracked* (*tracked)(void* declared);
        void* (*find)(Tracked* object);  // converts the object to the class of the variable; returns null if the object is of another class
        bool (*accepts)(const ClassInfo& type);

        template <class T>
        static constexpr Target Of() {
            return {
                [](void* declared) -> Object* { return As<Object>(static_cast<T*>(declared)); },
                [](void* declared) -> Tracked* { return As<Tracked>(static_cast<T*>(declared)); },
                [](Tracked* object) -> void* { return As<T>(object); },
                [](const ClassInfo& type) { return type.Is<T>(); },
            };
        }
    };
    ReferenceKind(const ClassInfo& type, const Target& target) : ValueKind(type), _target(target) {}

    Tracked* Get(const void* reference) const;
    bool Accepts(const ClassInfo& type) const { return _target.accepts(type); }
    // Sets the reference. Returns false and doesn't change the reference if the object is of another class.
    bool TrySet(void* reference, Tracked* object) const;
    // Sets the reference to an asset. If the asset is a template, the reference can be set to one of its components. Returns false and doesn't change
    // the reference if the asset has the wrong class.
    bool TrySetAsset(void* reference, Object* asset) const;
    // Sets the reference to null if the text contains null. Otherwise calls find, and reports an error if the object is of another class.
    void Set(const JsonReader& reader, void* reference, FunctionRef<Tracked*()> find) const;

    void Write(JsonWriter& writer, const void* reference) const override;
    void Read(const JsonReader& reader, void* reference) const override;
    void Copy(const void* from, void* to, CopyContext& context) const override;
    bool Equals(const void* a, const void* b) const override;
    bool IsNone(const void* reference) const override;
    void Clear(void* reference) const override;
    const ClassInfo& ClassIn(const void* reference) const override;

private:
    Target _target;
};

// A converter for references to T and derived classes.
template <class T>
class ReferenceConverter : public JsonConverter {
public:
    // object is null if it was destroyed.
    virtual void Write(JsonWriter& writer, T* object) = 0;
    // wantedClass is the class of the variable, which is T or derived from it.
    virtual T* Read(const JsonReader& reader, const ClassInfo& wantedClass) = 0;

    bool CanConvert(const ValueKind& kind, const ClassInfo& type) const override { return dynamic_cast<const ReferenceKind*>(&kind) && type.Is<T>(); }
    void Write(JsonWriter& writer, const ValueKind& kind, const void* value) final {
        Write(writer, As<T>(static_cast<const ReferenceKind&>(kind).Get(value)));
    }
    void Read(const JsonReader& reader, const ValueKind& kind, void* value) final {
        static_cast<const ReferenceKind&>(kind).Set(reader, value, [&] { return As<Tracked>(Read(reader, kind.Class())); });
    }
};

// Caches which converter handles which values.
class ConverterTable {
public:
    explicit ConverterTable(std::span<const std::shared_ptr<JsonConverter>> converters) : _converters(converters) {}

    // Returns the kind's own converter, or the first that can convert the value, or null.
    JsonConverter* Find(const ValueKind& kind, const ClassInfo& type) {
        if (JsonConverter* converter = kind.Converter()) return converter;
        if (_converters.empty()) return nullptr;
        // Kinds and types lie close together in memory. The multiplication spreads them over the table, so that they don't replace each other.
        std::uint64_t mixed = (reinterpret_cast<std::uintptr_t>(&kind) * 31 + reinterpret_cast<std::uintptr_t>(&type)) * 0x9E3779B97F4A7C15;
        Entry& entry = _entries[mixed >> 57];
        static_assert(std::tuple_size_v<decltype(_entries)> == 128);
        if (entry.kind != &kind || entry.type != &type) entry = {&kind, &type, Search(kind, type)};
        return entry.converter;
    }

private:
    struct Entry {
        const ValueKind* kind = nullptr;
        const ClassInfo* type = nullptr;
        JsonConverter* converter = nullptr;
    };
    JsonConverter* Search(const ValueKind& kind, const ClassInfo& type) const;

    std::span<const std::shared_ptr<JsonConverter>> _converters;
    std::array<Entry, 128> _entries;
};

}  // namespace Engine
