#pragma once

#include "framework/ui/view/ABaseViewBehaviour.h"

namespace Orvo::View {

// The base of simple views. Override OnShow and OnHide.
class AViewBehaviour : public LinkedView<ABaseViewBehaviour, IChildViewBehaviour> {
public:
    static void Describe(Engine::TypeBuilder<AViewBehaviour>& type);
};

}  // namespace Orvo::View
