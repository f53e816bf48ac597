/*
 * Provides the definitions of type AExternalLink; all behaviour comes from the DefinitionsProvider
 * template.
 */
#pragma once

#include "framework/core/platform/AExternalLink.h"
#include "framework/saving/ADefinitionsProvider.h"

namespace Orvo::Utils {

class ExternalLinkDefinitionsProvider : public Data::DefinitionsProvider<AExternalLink, ExternalLinkDefinitionsProvider> {};

}  // namespace Orvo::Utils
