#pragma once

#include "framework/core/platform/AExternalLink.h"
#include "framework/saving/ADefinitionsProvider.h"

namespace Orvo::Utils {

class ExternalLinkDefinitionsProvider : public Data::DefinitionsProvider<AExternalLink, ExternalLinkDefinitionsProvider> {
public:
    static void Describe(Engine::TypeBuilder<ExternalLinkDefinitionsProvider>& type);
};

}  // namespace Orvo::Utils
