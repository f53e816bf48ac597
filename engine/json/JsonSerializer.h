#pragma once

#include "engine/json/JsonReader.h"
#include "engine/json/JsonWriter.h"

namespace Engine {

class UnknownMembers;

// Converts between classes and their names in "$type".
class TypeNameBinder {
public:
    virtual ~TypeNameBinder() = default;
    // Returns the short name for save files if the class has one, otherwise "Full.Name, Module".
    virtual std::string NameOf(const Type& type) const;
    // Returns the class that a "$type" names. Throws if the name is unknown. The caller checks that the class fits before an object of it is created.
    virtual const Type& Find(std::string_view name) const;
};

// An error that occurred while reading, and its path.
struct JsonProblem {
    const std::exception& error;
    std::string path;
    bool inList;  // true if the value is an element of a list
};

struct JsonSettings {
    enum class TypeNames : std::uint8_t { Auto, All, None };  // Auto: only if the class differs from the declared one

    DataForm form = DataForm::Saved;
    TypeNames typeNames = TypeNames::Auto;
    JsonLayout layout = JsonLayout::Compact;
    bool failOnUnknownMembers = false;
    bool skipNone = false;           // if true, members that are null aren't written
    bool skipDefaults = false;       // if true, members of the outermost object that are equal to those of a new one aren't written
    bool replaceLists = false;       // if true, existing lists and maps are cleared before their entries are read; otherwise entries are added
    bool refuseNullEntries = false;  // if true, null in a list is an error, as it always is in designers' data
    std::shared_ptr<const TypeNameBinder> binder;
    std::shared_ptr<UnknownMembers> unknownMembers;  // if not null, stores members that the class doesn't have

    // Converters that replace the usual format of some values. The first converter that accepts a value is used.
    std::vector<std::shared_ptr<JsonConverter>> converters;
    // Adds a converter at the end or the beginning of the list. Returns false if the list already contains a converter of the same class.
    bool AddConverter(std::shared_ptr<JsonConverter> converter, bool inFront = false);

    // Called if a member or an element can't be read. If it returns true, only this value is skipped, and the rest is read. Otherwise the error is
    // thrown.
    std::function<bool(const JsonProblem&)> onError;
    // Called after each member of an object was read.
    std::function<void(const JsonReader&, const TypeMember&)> onField;
};

// Converts values to JSON text and back. An object is written with the fields that its class registers in a Describe function.
class JsonSerializer {
public:
    explicit JsonSerializer(JsonSettings settings = {});

    JsonSettings settings;
    const TypeNameBinder& Binder() const;

    template <class T>
    std::string Write(const T& value) const {
        return Write(AnyValue::Of(value), settings.layout);
    }
    template <class T>
    std::string Write(const T& value, JsonLayout layout) const {
        return Write(AnyValue::Of(value), layout);
    }
    // Converts a value to JSON text. Writes "$type" if the class of the object isn't Declared, but derived from it.
    template <class Declared>
    std::string WriteAs(const Declared& value, JsonLayout layout = JsonLayout::Compact) const {
        return Write(AnyValue::Of(value), layout, &ClassInfoOf<Declared>);
    }

    // Converts a value to a JSON tree, for code that changes or inspects the data.
    template <class T>
    Json WriteTree(const T& value) const {
        return JsonDocument(Write(value, JsonLayout::Compact)).Root();
    }

    // Creates a value from JSON text. To read an object whose class is named in the text, use a std::unique_ptr<Base> as T.
    template <class T>
    T Read(std::string_view text) const {
        T value{};
        Populate(text, value);
        return value;
    }
    // Reads JSON text into an existing value. Members that are missing in the text are not changed. If the text contains an error, the values before
    // it have already been read.
    template <class T>
    void Populate(std::string_view text, T& target) const {
        Populate(text, AnyValue::Of(target));
    }

    template <class T>
    T ReadTree(const Json& tree) const {
        T value{};
        PopulateTree(tree, value);
        return value;
    }
    template <class T>
    void PopulateTree(const Json& tree, T& target) const {
        PopulateTree(tree, AnyValue::Of(target));
    }

    std::string Write(AnyValue value, JsonLayout layout, const ClassInfo* declared = nullptr) const;
    void Populate(std::string_view text, AnyValue target) const;
    void PopulateTree(const Json& tree, AnyValue target) const;
};

}  // namespace Engine
