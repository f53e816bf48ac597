#pragma once

#include "engine/callbacks/FunctionRef.h"
#include "engine/types/Type.h"

namespace Engine {

// The state of reading one document, shared by all its values.
struct JsonReading {
    explicit JsonReading(const JsonSerializer& serializer);

    const JsonSerializer& serializer;
    ConverterTable converters;
    std::exception_ptr passedOn;  // an error that was not handled by the serializer's onError
};

// A value of the document that is being read, and its path.
class JsonReader {
public:
    JsonReader(JsonReading& reading, const Json& value) : _reading(reading), _value(value) {}
    JsonReader Member(std::string_view key, const Json& value) const { return {*this, value, key, NoIndex}; }
    JsonReader Element(std::size_t index, const Json& value) const { return {*this, value, {}, index}; }

    const Json& Value() const { return _value; }
    std::string Path() const;  // "items[2].count"

    // Reads into a value of any kind, with the settings of the serializer.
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
    void Read(const ValueKind& kind, void* value, JsonConverter* preferred = nullptr) const;
    void ReadKey(const ValueKind& kind, void* value) const;

    std::int64_t Integer() const;
    std::uint64_t Unsigned() const;
    double Number() const;
    bool Bool() const;
    std::string Text() const;

    // Returns the type that "$type" names, or null if there is no "$type".
    const Type* NamedType() const;

    [[noreturn]] void Fail(std::string_view message) const;
    // Calls read, and passes errors to the serializer's onError. Returns false if onError has handled an error, and the value should be skipped.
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
