#pragma once

#include <limits>

#include "engine/Fwd.h"
#include "engine/objects/ClassInfo.h"

namespace Engine {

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

// Defines how values of one C++ type are written, read, copied and compared. All variables of the type share one object, which keeps the compile time
// of descriptions low.
class ValueKind {
public:
    const ClassInfo& Class() const { return _class; }
    // Returns the size in bytes if values can be copied byte by byte, otherwise 0.
    std::uint32_t PlainSize() const { return _plainSize; }

    virtual void Write(JsonWriter& writer, const void* value) const = 0;
    // Reads into an existing value. Members that are missing in the text are kept.
    virtual void Read(const JsonReader& reader, void* value) const = 0;
    virtual void Copy(const void* from, void* to, CopyContext& context) const = 0;
    virtual bool Equals(const void* a, const void* b) const = 0;

    virtual bool IsNone(const void* value) const { return false; }
    // Returns true if designers have set nothing: null, an empty text, or an empty list.
    virtual bool IsUnset(const void* value) const { return IsNone(value); }
    // Clears a list, map, optional or pointer.
    virtual void Clear(void* value) const {}
    // Limits the value, or the numbers in it, to the range. Returns true if a number was outside. NaN becomes the lowest number.
    virtual bool Limit(void* value, const NumberRange& range) const { return false; }
    // Returns the converter that replaces Write and Read, or null.
    virtual JsonConverter* Converter() const { return nullptr; }
    // Returns the class of the object that the value holds or refers to.
    virtual const ClassInfo& ClassIn(const void* value) const { return _class; }
    // Returns the kinds of the values inside, such as that of a list's elements.
    virtual std::vector<const ValueKind*> Parts() const { return {}; }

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

// A value of any type, with its kind. If the value is an object of a class with a Describe function, the kind is that of its actual class.
struct AnyValue {
    const ValueKind& kind;
    void* address;

    template <class T>
    static AnyValue Of(const T& value);
};

}  // namespace Engine
