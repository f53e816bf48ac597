#pragma once

#include "framework/ui/view/ABaseViewBehaviour.h"

namespace Orvo::View {

// Base of ordinary pieces of UI: override OnShow and OnHide.
class AViewBehaviour : public LinkedView<ABaseViewBehaviour, IChildViewBehaviour> {
public:
    static void Describe(Engine::TypeBuilder<AViewBehaviour>& type);
};

}  // namespace Orvo::View
