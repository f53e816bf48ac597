#pragma once

#include <array>
#include <memory>
#include <span>

#include "engine/callbacks/FunctionRef.h"
#include "engine/json/Json.h"
#include "engine/objects/Ref.h"
#include "engine/types/ValueKind.h"

namespace Engine {

// The two forms in which a class is described.
enum class DataForm : std::uint8_t {
    Saved,   // the player's data, and whatever else goes by the rules of save files
    Fields,  // designers' data
};

enum class JsonLayout : std::uint8_t { Compact, Indented };

// Replaces how some values are written and read. Nothing that is none reaches a converter, except a reference whose object
// has been destroyed.
class JsonConverter {
public:
    virtual ~JsonConverter() = default;

    // Asked once per kind of variable and class in it, so the answer must stay the same.
    virtual bool CanConvert(const ValueKind& kind, const ClassInfo& type) const = 0;
    // Asked exactly once per value; without a yes the value is treated as if there were no converter.
    virtual bool CanRead() { return true; }
    virtual bool CanWrite() { return true; }

    virtual void Write(JsonWriter& writer, const ValueKind& kind, const void* value) = 0;
    virtual void Read(const JsonReader& reader, const ValueKind& kind, void* value) = 0;
};

// For the values of one C++ type.
template <class T>
class ValueConverter : public JsonConverter {
public:
    virtual void Write(JsonWriter& writer, const T& value) = 0;
    virtual void Read(const JsonReader& reader, T& value) = 0;

    bool CanConvert(const ValueKind& kind, const ClassInfo&) const override { return &kind == &KindOf<T>(); }
    void Write(JsonWriter& writer, const ValueKind&, const void* value) final { Write(writer, *static_cast<const T*>(value)); }
    void Read(const JsonReader& reader, const ValueKind&, void* value) final { Read(reader, *static_cast<T*>(value)); }
};

// A variable that refers to an engine object, whatever its declared class.
class ReferenceKind final : public ValueKind {
public:
    // Functions that depend only on the declared class.
    struct Target {
        Object* (*object)(void* declared);
        Tracked* (*tracked)(void* declared);
        void* (*find)(Tracked* object);  // none in an object of another class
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
    // False, and the reference stays as it is, for an object of another class.
    bool TrySet(void* reference, Tracked* object) const;
    // The same, but a template also stands for its components.
    bool TrySetAsset(void* reference, Object* asset) const;
    // Asks for the object unless the text holds null, and fails where it doesn't fit.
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

// For references to a T or to anything derived from it.
template <class T>
class ReferenceConverter : public JsonConverter {
public:
    // There is no object when it has been destroyed.
    virtual void Write(JsonWriter& writer, T* object) = 0;
    // The class is that of the variable, T or derived from it.
    virtual T* Read(const JsonReader& reader, const ClassInfo& wanted) = 0;

    bool CanConvert(const ValueKind& kind, const ClassInfo& type) const override {
        return dynamic_cast<const ReferenceKind*>(&kind) && type.Is<T>();
    }
    void Write(JsonWriter& writer, const ValueKind& kind, const void* value) final {
        Write(writer, As<T>(static_cast<const ReferenceKind&>(kind).Get(value)));
    }
    void Read(const JsonReader& reader, const ValueKind& kind, void* value) final {
        static_cast<const ReferenceKind&>(kind).Set(reader, value, [&] { return As<Tracked>(Read(reader, kind.Class())); });
    }
};

// Finds converters again without asking each of them for every value.
class ConverterTable {
public:
    explicit ConverterTable(std::span<const std::shared_ptr<JsonConverter>> converters) : _converters(converters) {}

    // The kind's own, else the first that can convert it, or none.
    JsonConverter* Find(const ValueKind& kind, const ClassInfo& type) {
        if (JsonConverter* own = kind.Converter()) return own;
        if (_converters.empty()) return nullptr;
        Entry& entry = _entries[(reinterpret_cast<std::size_t>(&kind) >> 4 ^ reinterpret_cast<std::size_t>(&type) >> 3) % _entries.size()];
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
