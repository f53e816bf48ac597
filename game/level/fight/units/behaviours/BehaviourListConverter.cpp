/*
 * Stores each module under its Id and, when reading, lays the JSON over the existing list, so
 * modules that aren't named keep their values and null changes nothing.
 */
#include "game/level/fight/units/behaviours/BehaviourListConverter.h"

#include "engine/json/JsonSerializer.h"
#include "engine/types/Type.h"

namespace Entities::Level {

void BehaviourListConverter::Write(Engine::JsonWriter& writer, const BehaviourModules& modules) {
    writer.BeginObject();
    for (const auto& module : modules) {
        if (!module) continue;
        writer.Key(module->Id());
        writer.Write(module);
    }
    writer.EndObject();
}

void BehaviourListConverter::Read(const Engine::JsonReader& reader, BehaviourModules& modules) {
    const Engine::Json& value = reader.Value();
    if (value.is_null()) return;
    if (!value.is_object()) reader.Fail(fmt::format("Unexpected token {} at the start of JSON.", Engine::TokenName(value)));
    for (const auto& [id, settings] : value.items()) {
        Engine::JsonReader entry = reader.Member(id, settings);
        // Searches from the back, so if two modules share an Id, the later one gets the values.
        auto found = std::ranges::find_if(modules.rbegin(), modules.rend(), [&](const auto& module) { return module && module->Id() == id; });
        if (found != modules.rend()) {
            AUnitBehaviourModule& module = **found;
            // The cast gives the address of the complete object, which has to match the runtime
            // type passed beside it.
            entry.Read(Engine::Type::Get(typeid(module)), dynamic_cast<void*>(&module));
        } else if (auto added = entry.Read<std::shared_ptr<AUnitBehaviourModule>>()) {
            modules.push_back(std::move(added));
        }
    }
}

}  // namespace Entities::Level
