#include "framework/saving/ExternalLinkDefinitionsProvider.h"

#include "engine/types/Type.h"

namespace Orvo::Utils {

static const Engine::Described<ExternalLinkDefinitionsProvider> described;

}  // namespace Orvo::Utils
