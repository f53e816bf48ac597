/*
 * Gives three observable types their save names, in addition to the value field that
 * Observable::Describe registers. The name for OBool starts with an underscore.
 */
#include "framework/saving/variables/Observable.h"

#include "engine/types/Type.h"

namespace Orvo::DataStructures {

void OBool::Describe(Engine::TypeBuilder<OBool>& type) {
    Observable::Describe(type);
    type.SaveName("_OBool");
}
void OFloat::Describe(Engine::TypeBuilder<OFloat>& type) {
    Observable::Describe(type);
    type.SaveName("OFloat");
}
void ODouble::Describe(Engine::TypeBuilder<ODouble>& type) {
    Observable::Describe(type);
    type.SaveName("ODouble");
}

}  // namespace Orvo::DataStructures
