#include "framework/saving/ExternalLinkDefinitionsProvider.h"

#include "engine/types/Type.h"

namespace Orvo::Utils {

namespace {
const Engine::Described<ExternalLinkDefinitionsProvider> described;
}

void ExternalLinkDefinitionsProvider::Describe(Engine::TypeBuilder<ExternalLinkDefinitionsProvider>& type) {
    type.Field<&ExternalLinkDefinitionsProvider::_definitions>();
}

}  // namespace Orvo::Utils
