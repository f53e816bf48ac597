#pragma once

#include <limits>

#include "engine/objects/ClassInfo.h"
#include "engine/types/TypeFwd.h"

namespace Engine {

class JsonConverter;
class Object;

// Decides what the references in a copy point to.
class CopyContext {
public:
    virtual ~CopyContext() = default;
    virtual Object* Remap(Object* original) { return original; }
};

// The range of valid numbers.
struct NumberRange {
    double lowest = std::numeric_limits<double>::lowest();
    double highest = std::numeric_limits<double>::max();
};

// How values of one C++ type are written, read, copied and compared. There is one per type, however many variables have
// it, so that a described variable costs next to nothing to compile.
class ValueKind {
public:
    const ClassInfo& Class() const { return _class; }
    // The size of what may be copied byte by byte, else 0.
    std::uint32_t PlainSize() const { return _plainSize; }

    virtual void Write(JsonWriter& writer, const void* value) const = 0;
    // Reads into the value as it stands: what the text doesn't name stays.
    virtual void Read(const JsonReader& reader, void* value) const = 0;
    virtual void Copy(const void* from, void* to, CopyContext& context) const = 0;
    virtual bool Equals(const void* a, const void* b) const = 0;

    virtual bool IsNone(const void* value) const { return false; }
    // Empties what may hold any number of things, or none.
    virtual void Clear(void* value) const {}
    // Brings the value, or the numbers that it holds, into the range. True when one lay outside; what is no number becomes the lowest.
    virtual bool Limit(void* value, const NumberRange& range) const { return false; }
    // Returns the converter that replaces Write and Read, or null.
    virtual JsonConverter* Converter() const { return nullptr; }
    // The class of what the value holds or points to.
    virtual const ClassInfo& ClassIn(const void* value) const { return _class; }

    ValueKind(const ValueKind&) = delete;
    virtual ~ValueKind() = default;

protected:
    explicit ValueKind(const ClassInfo& type, std::uint32_t plainSize = 0) : _class(type), _plainSize(plainSize) {}

private:
    const ClassInfo& _class;
    std::uint32_t _plainSize;
};

template <class T>
const ValueKind& KindOf();

// Any value together with its kind. An object of a described class counts as what it really is.
struct AnyValue {
    const ValueKind& kind;
    void* address;

    template <class T>
    static AnyValue Of(const T& value);
};

}  // namespace Engine
