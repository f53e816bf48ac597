/*
 * Turns values into JSON text and back by giving each call its own JsonWriter or JsonReader and
 * handing it the value's kind and address. Text is first parsed into a JsonDocument, so reading
 * from a text and reading from a tree both end in PopulateTree.
 */
#include "engine/json/JsonSerializer.h"

#include <fmt/format.h>

#include <nlohmann/json.hpp>

namespace Engine {

std::string TypeNameBinder::NameOf(const Type& type) const {
    return type.SaveName().empty() ? fmt::format("{}, {}", type.FullName(), type.Module()) : type.SaveName();
}

const Type& TypeNameBinder::Find(std::string_view name) const {
    if (const Type* type = Type::Find(name)) return *type;
    throw TypeNameError(fmt::format("There is no type '{}'.", name));
}

// Compares the classes of the objects, not the pointers, so a second instance of a listed class is
// refused and the list stays as it was. The converter must not be null.
bool JsonSettings::AddConverter(std::shared_ptr<JsonConverter> converter, bool inFront) {
    const JsonConverter& added = *converter;
    auto isSame = [&](const auto& other) { return typeid(*other.get()) == typeid(added); };
    if (std::any_of(converters.begin(), converters.end(), isSame)) return false;
    converters.insert(inFront ? converters.begin() : converters.end(), std::move(converter));
    return true;
}

JsonSerializer::JsonSerializer(JsonSettings settings) : settings(std::move(settings)) {}

const TypeNameBinder& JsonSerializer::Binder() const {
    static const TypeNameBinder standard;
    return settings.binder ? *settings.binder : standard;
}

std::string JsonSerializer::Write(AnyValue value, JsonLayout layout, const ClassInfo* declared) const {
    JsonWriter writer(*this, layout);
    if (auto* type = dynamic_cast<const Type*>(&value.kind)) {
        writer.WriteObject(*type, value.address, declared);
    } else {
        writer.Write(value.kind, value.address);
    }
    return writer.Take();
}

void JsonSerializer::PopulateTree(const Json& tree, AnyValue target) const {
    JsonReading reading(*this);
    JsonReader reader(reading, tree);
    if (dynamic_cast<const Type*>(&target.kind)) {
        target.kind.Read(reader, target.address);
    } else {
        reader.Read(target.kind, target.address);
    }
}

void JsonSerializer::Populate(std::string_view text, AnyValue target) const {
    JsonDocument document(text);
    // A text can fail after a part of it was parsed. That part is still read before the error is
    // thrown. Only a null root together with an error means that nothing was parsed, while the
    // plain text "null" is read as a value.
    bool hasBegun = !document.Root().is_null() || document.Error().empty();
    if (hasBegun) PopulateTree(document.Root(), target);
    if (!document.Error().empty()) throw JsonError(document.Error());
}

}  // namespace Engine
