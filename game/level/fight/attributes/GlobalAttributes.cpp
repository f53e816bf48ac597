#include "game/level/fight/attributes/GlobalAttributes.h"

#include "engine/types/Type.h"

namespace Entities::Level {

void GlobalAttributes::Describe(Engine::TypeBuilder<GlobalAttributes>& type) {
    type.Name("Entities.Level.GlobalAttributes");
#define ATTRIBUTE(name, formerName) type.Field(#name, &GlobalAttributes::_##name).FormerName(*formerName ? formerName : #name);
#include "game/level/fight/attributes/AttributeTable.h"
#undef ATTRIBUTE
}
static const Engine::Described<GlobalAttributes> described;

}  // namespace Entities::Level
