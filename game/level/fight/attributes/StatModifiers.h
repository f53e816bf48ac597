#pragma once

#include "framework/stats/modifiers/AModifier.h"
#include "game/level/fight/attributes/GlobalAttributes.h"
#include "game/level/fight/attributes/StatOwners.h"

namespace Entities::Level {

// A bonus that changes a stat. Attribute returns the attribute for this stat, or null. Windows use it to show the new value.
class IAttributeModifier {
public:
    virtual ~IAttributeModifier() = default;
    virtual Orvo::Attributes::AttributeDefinition* Attribute() const = 0;
};

// Defines a modifier class for each stat. It applies to all objects with this stat unless it has a constraint.
#define STAT(modifier, kind, owner, variable, attribute)                                                                                             \
    class modifier final : public Orvo::Modifiers::A##kind##Modifier<owner, modifier>, public IAttributeModifier {                                   \
    public:                                                                                                                                          \
        static void Describe(Engine::TypeBuilder<modifier>& type);                                                                                   \
        Orvo::Attributes::AttributeDefinition* Attribute() const override { return GlobalAttributes::attribute(); }                                  \
                                                                                                                                                     \
    protected:                                                                                                                                       \
        Orvo::Modifiers::kind##ModifiableVariable& GetVariable(owner& statOwner) const override { return statOwner.variable(); }                     \
    };
#include "game/level/fight/attributes/StatTable.h"

}  // namespace Entities::Level
