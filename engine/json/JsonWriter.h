#pragma once

#include "engine/types/Type.h"

namespace Engine {

// Writes JSON text token by token. Adds commas and line breaks automatically.
class JsonWriter {
public:
    JsonWriter(const JsonSerializer& serializer, JsonLayout layout);

    void Null() { Raw("null"); }
    void Bool(bool value) { Raw(value ? "true" : "false"); }
    void Integer(std::int64_t value);
    void Unsigned(std::uint64_t value);
    // Writes as few digits as are necessary to read the same number again. Integers get a fraction: 3.0.
    void Number(float value);
    void Number(double value);
    void Text(std::string_view value);

    void BeginObject();
    void Key(std::string_view name);
    void EndObject();
    void BeginArray();
    void EndArray();

    // Writes a value of any kind, with the settings of the serializer.
    template <class T>
    void Write(const T& value) {
        AnyValue any = AnyValue::Of(value);
        Write(any.kind, any.address);
    }
    void Write(const ValueKind& kind, const void* value, JsonConverter* preferred = nullptr);
    // Writes an object with all its members. Writes "$type" first if the type differs from the declared class.
    void WriteObject(const Type& type, const void* object, const ClassInfo* declared);
    void WriteTree(const Json& value);
    void WriteKey(const ValueKind& kind, const void* value);

    const JsonSerializer& Serializer() const { return _serializer; }
    DataForm Form() const;
    // Returns true while the key of a map's entry is written, which must be a string.
    bool IsKey() const { return _isKey; }

    const std::string& Written() const { return _text; }
    std::string Take() { return std::move(_text); }

private:
    friend class TypeMember;
    bool TryConvert(const ValueKind& kind, const void* value, JsonConverter* preferred);
    void Raw(std::string_view token);
    void QuotedKey(std::string_view quotedNameAndColon);
    void Separate();
    void BreakLine();
    void Open(char bracket);
    void Close(char bracket);
    void Quote(std::string_view value);
    void Escape(char c);
    template <class T>
    void WriteShortest(T value);

    const JsonSerializer& _serializer;
    ConverterTable _converters;
    std::string _text;
    bool _indented;
    bool _isKey = false;
    bool _afterKey = false;
    bool _isFirst = true;
    int _depth = 0;
};

}  // namespace Engine
