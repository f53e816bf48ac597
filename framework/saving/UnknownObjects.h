#pragma once

#include "engine/types/Type.h"
#include "framework/saving/SaveSerializer.h"

namespace Orvo::Saving {

// Returns the class that "$type" names, or `declared` if there is no "$type". If the class is unknown, logs a warning and returns null. Doesn't search
// for similar names, because a save can contain thousands of unknown objects.
const Engine::Type* FindClass(const Engine::JsonReader& reader, const Engine::Type& declared);
std::string TextOf(const Engine::JsonReader& reader);

// Takes the place of an object that this version of the game doesn't know, and keeps its JSON.
template <class Base>
class Unknown : public Base {
public:
    static void Describe(auto& type) { type.template Field<&Unknown::Json>(); }  // so that copies keep it

    std::string Json;
};

// Creates a T, which is derived from Unknown, for the object that the reader has reached.
template <class T>
std::shared_ptr<T> MakeUnknown(const Engine::JsonReader& reader) {
    auto unknown = std::make_shared<T>();
    unknown->Json = TextOf(reader);
    return unknown;
}

// Counts the references to unknown definitions that this thread has read. A converter compares the count before and after it reads an object, to find out
// whether the object contains one.
inline thread_local int UnknownReferences = 0;
// True while this thread reads an object that must not lose a part. An error in any part then ends the reading of the whole object, and its converter
// catches the error.
inline thread_local bool RefusesPartialObjects = false;

// Reads objects of unknown classes as a TUnknown and writes them unchanged, so that an older version of the game preserves what a newer one has saved.
template <class T, class TUnknown = Unknown<T>>
class UnknownConverter : public Engine::ValueConverter<std::shared_ptr<T>> {
public:
    using Placeholder = TUnknown;

protected:
    using Pointer = std::shared_ptr<T>;
    virtual void ReadKnown(const Engine::JsonReader& reader, const Engine::Type& type, Pointer& object) {
        Engine::KindOf<Pointer>().Read(reader, &object);
    }

private:
    void Write(Engine::JsonWriter& writer, const Pointer& object) final {
        if (auto* unknown = Engine::As<const TUnknown>(object.get())) writer.WriteTree(Engine::JsonDocument(unknown->Json).Root());
        else Engine::KindOf<Pointer>().Write(writer, &object);
    }
    void Read(const Engine::JsonReader& reader, Pointer& object) final {
        const Engine::Type* type = FindClass(reader, Engine::Type::Of<T>());
        if (reader.Value().is_null()) object = nullptr;
        else if (type && (type->CanMake() || object)) ReadKnown(reader, *type, object);
        else object = MakeUnknown<TUnknown>(reader);
    }
};

// Adds an UnknownConverter to the serializer for all saves:
//
//     static const KeepsUnknown<UnknownConverter<ABuildingDataModule>> keepsUnknown;  // in the source of the class
template <class TConverter>
struct KeepsUnknown : Engine::Described<typename TConverter::Placeholder> {
    KeepsUnknown() { SaveSerializer::AddConverter(std::make_shared<TConverter>()); }
};

}  // namespace Orvo::Saving
