#pragma once

#include "framework/saving/GlobalData.h"
#include "framework/stats/attributes/AttributeDefinition.h"

namespace Entities::Level {

// Provides the attributes that the code uses by name, to compare them with an attribute from data:
//
//     if (ApplyIfSame(GlobalAttributes::Damage(), attribute, value, _damage)) return;
class GlobalAttributes : public Orvo::Data::AGlobalDataObject<GlobalAttributes> {
public:
    static void Describe(Engine::TypeBuilder<GlobalAttributes>& type);
    using Definition = Orvo::Attributes::AttributeDefinition;

    static Definition* None() { return nullptr; }
#define ATTRIBUTE(name)                                                                                                                              \
    static Definition* name() { return Instance() ? Instance()->_##name.Get() : nullptr; }
#include "game/level/fight/attributes/StatTable.h"

protected:
    void PlayModeStarted() override;

private:
    Engine::Ref<Orvo::Attributes::AttributeDefinitionsTranslator> _definitions;
#define ATTRIBUTE(name) Engine::Ref<Definition> _##name;
#include "game/level/fight/attributes/StatTable.h"
};

// If attribute is the expected one, copies value to target, provided that both have the same type. Returns whether attribute is the expected one.
template <class T>
bool ApplyIfSame(const Orvo::Attributes::AttributeDefinition* expected, const Orvo::Attributes::AttributeDefinition& attribute,
                 const Orvo::Attributes::AttributeValue& value, T& target) {
    if (expected != &attribute) return false;
    if (const T* typedValue = std::get_if<T>(&value)) target = *typedValue;
    return true;
}

// If attribute is the expected one, makes value the base value of the stat variable. The bonuses of the stat are kept. Returns whether attribute is
// the expected one.
template <class Variable>
bool SetBase(const Orvo::Attributes::AttributeDefinition* expected, const Orvo::Attributes::AttributeDefinition& attribute,
             const Orvo::Attributes::AttributeValue& value, Variable& variable) {
    if (expected != &attribute) return false;
    if (const auto* typedValue = std::get_if<typename Variable::Value>(&value)) variable.SetBaseValue(*typedValue);
    return true;
}

}  // namespace Entities::Level
