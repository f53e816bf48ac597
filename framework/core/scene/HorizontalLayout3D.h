#pragma once

#include "engine/objects/Transform.h"
#include "engine/ui/Text.h"

namespace Entities::Utils {

// Puts the children side by side along x, each as wide as its x scale. The row begins at 0, stands about it or ends there.
class HorizontalLayout3D : public Engine::Component {
public:
    float Spacing = 1;
    Engine::HorizontalAlignment Alignment = Engine::HorizontalAlignment::Center;

    static void Describe(Engine::TypeBuilder<HorizontalLayout3D>& type);

    // Has to be called when children came, went or changed their size.
    void Recalculate();

protected:
    void OnEnable() override { Recalculate(); }
};

}  // namespace Entities::Utils
