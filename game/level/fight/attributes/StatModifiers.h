#pragma once

#include "framework/stats/modifiers/AModifier.h"
#include "game/level/fight/attributes/GlobalAttributes.h"
#include "game/level/fight/attributes/StatOwners.h"

namespace Entities::Level {

// A bonus that tells which attribute it raises, for screens that show what a stat will be. None for some.
class IAttributeModifier {
public:
    virtual ~IAttributeModifier() = default;
    virtual Orvo::Attributes::AttributeDefinition* Attribute() const = 0;
};

// A modifier for each stat. It reaches whoever has the stat, unless its constraint says otherwise.
#define STAT(modifier, kind, owner, variable, attribute)                                                              \
    class modifier final : public Orvo::Modifiers::A##kind##Modifier<owner, modifier>, public IAttributeModifier {  \
    public:                                                                                                           \
        static void Describe(Engine::TypeBuilder<modifier>& type);                                                   \
        Orvo::Attributes::AttributeDefinition* Attribute() const override { return GlobalAttributes::attribute(); } \
                                                                                                                      \
    protected:                                                                                                        \
        Orvo::Modifiers::kind##ModifiableVariable& GetVariable(owner& whose) const override { return whose.variable(); } \
    };
#include "game/level/fight/attributes/StatTable.h"

}  // namespace Entities::Level
