#pragma once

#include "engine/callbacks/FunctionRef.h"
#include "engine/types/Type.h"

namespace Engine {

class JsonSerializer;
class Type;

// The state of reading one document, shared by all its values.
struct JsonReading {
    explicit JsonReading(const JsonSerializer& serializer);

    const JsonSerializer& serializer;
    ConverterTable converters;
    std::exception_ptr passedOn;  // the error that nobody took
};

// One value of the document that is being read, and its path.
class JsonReader {
public:
    JsonReader(JsonReading& reading, const Json& value) : _reading(reading), _value(value) {}
    JsonReader Member(std::string_view key, const Json& value) const { return {*this, value, key, NoIndex}; }
    JsonReader Element(std::size_t index, const Json& value) const { return {*this, value, {}, index}; }

    const Json& Value() const { return _value; }
    std::string Path() const;  // "items[2].count"

    // Reads into a value as it stands, by the rules of the serializer.
    template <class T>
    void Read(T& into) const {
        AnyValue any = AnyValue::Of(into);
        Read(any.kind, any.address);
    }
    template <class T>
    T Read() const {
        T value{};
        Read(value);
        return value;
    }
    void Read(const ValueKind& kind, void* value, JsonConverter* own = nullptr) const;
    void ReadKey(const ValueKind& kind, void* value) const;

    std::int64_t Integer() const;
    std::uint64_t Unsigned() const;
    double Number() const;
    bool Bool() const;
    std::string Text() const;

    // The type that "$type" names, if there is one.
    const Type* NamedType() const;

    [[noreturn]] void Fail(std::string_view message) const;
    // Offers an error to the serializer's hook. False when the hook took it, and this value is to be left out.
    bool Guard(FunctionRef<void()> read) const;

    const JsonSerializer& Serializer() const { return _reading.serializer; }
    DataForm Form() const;
    bool IsKey() const { return _isKey; }

private:
    JsonReader(const JsonReader& parent, const Json& value, std::string_view key, std::size_t index)
        : _reading(parent._reading), _value(value), _parent(&parent), _key(key), _index(index) {}
    [[noreturn]] void FailToken(std::string_view expected) const;
    static constexpr std::size_t NoIndex = -1;

    JsonReading& _reading;
    const Json& _value;
    const JsonReader* _parent = nullptr;
    std::string_view _key;
    std::size_t _index = NoIndex;
    bool _isKey = false;
};

}  // namespace Engine
