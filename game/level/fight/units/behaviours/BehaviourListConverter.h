#pragma once

#include "engine/json/JsonConverter.h"
#include "game/level/fight/units/behaviours/AUnitBehaviourModule.h"

namespace Entities::Level {

// A list of modules as a JSON object with each under its Id. What is read changes the module of that Id, or adds one; so a
// remote change of one number needs to name no other.
class BehaviourListConverter : public Engine::ValueConverter<BehaviourModules> {
public:
    void Write(Engine::JsonWriter& writer, const BehaviourModules& modules) override;
    void Read(const Engine::JsonReader& reader, BehaviourModules& modules) override;
};

}  // namespace Entities::Level
