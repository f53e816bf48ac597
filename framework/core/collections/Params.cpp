/*
 * Saves parameters as JSON, restores them and copies them. A JSON object becomes a new instance
 * that the parameter owns, while other JSON is read as a reference to an existing object.
 */
#include "framework/core/collections/Params.h"

#include "engine/json/JsonReader.h"
#include "engine/json/JsonWriter.h"
#include "engine/types/Type.h"

namespace Orvo::Core {

using Engine::Object;
using Engine::Tracked;

void WriteJson(Engine::JsonWriter& writer, const Param& param) {
    const Engine::Type* type = param ? Engine::Type::Find(param.Type()) : nullptr;
    // The cast yields the start of the complete object, which matches the dynamic type found above
    // even if Tracked lies at an offset.
    const void* address = param._object ? dynamic_cast<const void*>(param._object.Get()) : param._value.get();
    if (type) type->WriteMembers(writer, address, true);
    else writer.Null();
}

void ReadJson(const Engine::JsonReader& reader, Param& param) {
    if (!reader.Value().is_object()) {
        Engine::Ref<Object> asset;
        reader.Read(Engine::KindOf<Engine::Ref<Object>>(), &asset);
        param = asset;
        return;
    }
    const Engine::Type* type = reader.NamedType();
    std::shared_ptr<void> value = type ? type->NewShared() : nullptr;
    if (!value) reader.Fail("\"$type\" must name the class of this object.");
    reader.Read(*type, value.get());
    param = {};
    if (type->Is<Tracked>()) param._object = type->Class().Cast<Tracked>(value.get());
    else param._type = &type->Class().Info();
    // _object is only a reference, so this pointer keeps a newly read object alive.
    param._value = std::move(value);
}

void CopyValue(const Param& from, Param& to, Engine::CopyContext& context) {
    auto* object = Engine::As<Object>(from._object);
    // Only an object without shared ownership is remapped; otherwise the copy shares the value.
    to = object && !from._value ? Param(context.Remap(object)) : from;
}

}  // namespace Orvo::Core
