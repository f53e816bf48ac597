#pragma once

#include "engine/json/JsonReader.h"
#include "engine/json/JsonWriter.h"

namespace Engine {

class UnknownMembers;

// Which text stands for a class in "$type", and the other way round.
class TypeNameBinder {
public:
    virtual ~TypeNameBinder() = default;
    // The short name for save files, else "Full.Name, Module".
    virtual std::string NameOf(const Type& type) const;
    // Throws when the name is none's. Whoever reads checks that the type fits before anything of it is made.
    virtual const Type& Find(std::string_view name) const;
};

// An error while reading, where it came up.
struct JsonProblem {
    const std::exception& error;
    std::string path;
    bool inList;  // what can't be read is an element of a list
};

struct JsonSettings {
    enum class TypeNames : std::uint8_t { Auto, All, None };  // Auto: where the class isn't the declared one

    DataForm form = DataForm::Saved;
    TypeNames typeNames = TypeNames::Auto;
    JsonLayout layout = JsonLayout::Compact;
    bool failOnUnknownMembers = false;
    bool skipNone = false;      // writes no member that is none
    bool replaceLists = false;  // lists and maps that are read start empty
    std::shared_ptr<const TypeNameBinder> binder;
    std::shared_ptr<UnknownMembers> unknownMembers;  // keeps them, if it isn't null

    // The first that fits is used.
    std::vector<std::shared_ptr<JsonConverter>> converters;
    // Does nothing when there is one of the same class already.
    bool AddConverter(std::shared_ptr<JsonConverter> converter, bool inFront = false);

    // True when it has dealt with the error: that one member or element is left out, and the rest is read.
    std::function<bool(const JsonProblem&)> onError;
};

// Turns described objects, and values of all other kinds, into JSON text and back.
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
    // Names the class of an object that is more than the declared one.
    template <class Declared>
    std::string WriteAs(const Declared& value, JsonLayout layout = JsonLayout::Compact) const {
        return Write(AnyValue::Of(value), layout, &ClassInfoOf<Declared>);
    }

    // The same as a tree, for those who go on working with it.
    template <class T>
    Json WriteTree(const T& value) const {
        return JsonDocument(Write(value, JsonLayout::Compact)).Root();
    }

    // A new value. For one whose class the text may name, ask for a std::unique_ptr<Base>.
    template <class T>
    T Read(std::string_view text) const {
        T value{};
        Populate(text, value);
        return value;
    }
    // Members that the text doesn't name keep their values. After an error in the text, what stood before it is read.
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
