#pragma once

#include "engine/json/JsonConverter.h"
#include "game/level/fight/units/behaviours/AUnitBehaviourModule.h"

namespace Entities::Level {

// Converts a list of modules to a JSON object with one member for each module, named by its Id. Reading changes the modules that are
// named and adds new ones, so that remote data only has to contain the changed values.
class BehaviourListConverter : public Engine::ValueConverter<BehaviourModules> {
public:
    void Write(Engine::JsonWriter& writer, const BehaviourModules& modules) override;
    void Read(const Engine::JsonReader& reader, BehaviourModules& modules) override;
};

}  // namespace Entities::Level
