/*
 * Searches the converter for a value, and implements how references to engine objects are
 * compared, copied, written and read. Each void* reference points to an AnyRef, whose address has
 * the declared class of the variable; the functions in _target convert between it and the object.
 * Set, TrySetAsset and Read store objects through TrySet, which rejects those of another class.
 */
#include "engine/json/JsonConverter.h"

#include <fmt/format.h>

#include <nlohmann/json.hpp>

#include "engine/Log.h"
#include "engine/content/AssetLoading.h"
#include "engine/json/JsonSerializer.h"
#include "engine/objects/DataSheet.h"

namespace Engine {

JsonConverter* ConverterTable::Search(const ValueKind& kind, const ClassInfo& type) const {
    // The first match wins, so the order of the list decides between converters that overlap. Find
    // caches a null result too.
    for (const auto& converter : _converters) {
        if (converter->CanConvert(kind, type)) return converter.get();
    }
    return nullptr;
}

static AnyRef& At(void* reference) { return *static_cast<AnyRef*>(reference); }
static const AnyRef& At(const void* reference) { return *static_cast<const AnyRef*>(reference); }

Tracked* ReferenceKind::Get(const void* reference) const {
    void* declared = At(reference).Address();
    return declared ? _target.tracked(declared) : nullptr;
}

bool ReferenceKind::TrySet(void* reference, Tracked* object) const {
    // With several base classes, this address can differ from that of object. Get later passes it
    // to _target as a pointer to the declared class, so object itself must not be stored.
    void* fitting = object ? _target.find(object) : nullptr;
    if (object && !fitting) return false;
    At(reference) = fitting ? AnyRef(fitting, object->Id()) : AnyRef();
    return true;
}

void ReferenceKind::Clear(void* reference) const { At(reference) = {}; }
// A reference to a destroyed object was set, so it isn't none and still reaches Write, which
// writes null.
bool ReferenceKind::IsNone(const void* reference) const { return !At(reference).WasSet(); }
bool ReferenceKind::Equals(const void* a, const void* b) const { return At(a).Id() == At(b).Id(); }

void ReferenceKind::Copy(const void* from, void* to, CopyContext& context) const {
    const AnyRef& original = At(from);
    void* declared = original.Address();
    Object* object = declared ? _target.object(declared) : nullptr;
    Object* other = object ? context.Remap(object) : nullptr;
    // Also true if both are null, so a reference to something that isn't an Object is copied
    // unchanged.
    if (other == object) {
        At(to) = original;
    } else if (!TrySet(to, other)) {
        Clear(to);
    }
}

bool ReferenceKind::TrySetAsset(void* reference, Object* asset) const {
    if (TrySet(reference, asset)) return true;
    auto* object = As<StageObject>(asset);
    if (!object) return false;
    for (const auto& component : object->Components()) {
        if (TrySet(reference, component.get())) return true;
    }
    return false;
}

void ReferenceKind::Set(const JsonReader& reader, void* reference, FunctionRef<Tracked*()> find) const {
    if (reader.Value().is_null()) return Clear(reference);
    Tracked* object = find();
    // TrySet fails only if object isn't null, so it can be dereferenced for the message. A null
    // from find clears the reference.
    if (!TrySet(reference, object)) reader.Fail(fmt::format("{} is no {}.", Type::NameOf(*object), Type::NameOf(Class().Info())));
}

const ClassInfo& ReferenceKind::ClassIn(const void* reference) const {
    Tracked* object = Get(reference);
    const Type* type = object ? Type::Find(typeid(*object)) : nullptr;
    return type ? type->Class() : Class();
}

// Writes the object itself. A converter can write a reference instead. A key of a map must be such a reference.
void ReferenceKind::Write(JsonWriter& writer, const void* reference) const {
    if (writer.IsKey()) {
        Log::Error(fmt::format("Could not find translator for type {}. The entries of this map can't be read again.", Type::NameOf(Class().Info())));
        return writer.Text("");
    }
    Tracked* object = Get(reference);
    if (!object) return writer.Null();
    const Type& type = Type::Get(typeid(*object));
    if (std::string id = IdOfAsset(As<Object>(object)); !id.empty())
        Log::Error(fmt::format("The save can't refer to '{}', because a {} isn't a saved definition. It will be read as a new object.", id,
                               type.ShortName()));
    // The cast gives the address of the whole object, to match the type from typeid. The last
    // argument is true if that type isn't the declared class, which Read assumes when there is no
    // "$type".
    type.WriteMembers(writer, dynamic_cast<const void*>(object), type.Class() != Class());
}

void ReferenceKind::Read(const JsonReader& reader, void* reference) const {
    if (reader.Value().is_null()) return Clear(reference);
    if (!reader.Value().is_object()) reader.Fail(fmt::format("Nothing here reads references to a {}.", Type::NameOf(Class().Info())));
    Tracked* object = Get(reference);
    // An object that is already there is kept and filled. "$type" is looked up here only to make a
    // new one.
    if (!object) {
        const Type* named = reader.NamedType();
        const Type& type = named ? *named : Type::Get(Class().Info());
        std::unique_ptr<DataSheet> sheet = Accepts(type.Class()) ? type.New<DataSheet>() : nullptr;
        if (!sheet) reader.Fail(fmt::format("{} can't be made here.", type.FullName()));
        object = &DataSheet::Adopt(std::move(sheet), "");
        // Set before the members are read, so the reference keeps the partly filled object if one
        // of them fails.
        TrySet(reference, object);
    }
    Type::Get(typeid(*object)).Read(reader, dynamic_cast<void*>(object));
}

}  // namespace Engine
