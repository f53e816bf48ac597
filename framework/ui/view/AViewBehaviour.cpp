#include "framework/ui/view/AViewBehaviour.h"

#include "engine/types/Type.h"

namespace Orvo::View {

void ParentLink::Describe(Engine::TypeBuilder<ParentLink>& type) {
    type.Field("type", &ParentLink::type);
    type.Field("relinkOnParentChange", &ParentLink::relinkOnParentChange);
}

void AViewBehaviour::Describe(Engine::TypeBuilder<AViewBehaviour>& type) { type.Field("link", &AViewBehaviour::_link); }

}  // namespace Orvo::View
