#pragma once

#include "framework/stats/modifiers/IModifierReceiver.h"
#include "framework/stats/modifiers/ModifiableVariable.h"

namespace Entities::Level {

// For each stat an interface that whoever has it implements, and through which its modifiers find the variable:
//
//     class IDamageVariableOwner : public virtual Modifiers::IModifierReceiver {
//         virtual FloatModifiableVariable& Damage() = 0;
//     };
//
// The same variables are listed by the owner's GetAllModifiableVariables.
#define STAT(modifier, kind, owner, variable, attribute)               \
    class owner : public virtual Orvo::Modifiers::IModifierReceiver {  \
    public:                                                            \
        virtual Orvo::Modifiers::kind##ModifiableVariable& variable() = 0; \
    };
#include "game/level/fight/attributes/StatTable.h"
#undef STAT

}  // namespace Entities::Level
