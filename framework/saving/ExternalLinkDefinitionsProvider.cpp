/*
 * Defines the provider that lists the AExternalLink definitions, and describes it to the engine
 * with a static object.
 */
#include "engine/types/Type.h"
#include "framework/core/platform/AExternalLink.h"
#include "framework/saving/ADefinitionsProvider.h"

namespace Orvo::Utils {

class ExternalLinkDefinitionsProvider : public Data::DefinitionsProvider<AExternalLink, ExternalLinkDefinitionsProvider> {};
static const Engine::Described<ExternalLinkDefinitionsProvider> described;

}  // namespace Orvo::Utils
