#include "framework/ui/view/AViewBehaviour.h"

#include "engine/types/Type.h"

namespace Orvo::View {

void ParentLink::Describe(Engine::TypeBuilder<ParentLink>& type) { type.Fields<&ParentLink::type, &ParentLink::relinkOnParentChange>(); }

void AViewBehaviour::Describe(Engine::TypeBuilder<AViewBehaviour>& type) { type.Field<&AViewBehaviour::_link>(); }

}  // namespace Orvo::View
