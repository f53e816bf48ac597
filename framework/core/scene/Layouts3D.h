#pragma once

#include "engine/objects/Transform.h"
#include "engine/ui/Text.h"

namespace Entities::Utils {

// Arranges the children in centred rows on the ground plane. The first row is the farthest one.
class GridLayout3D : public Engine::Component {
public:
    int MaxItemsPerRow = 4;
    Engine::Vector2 CellSize{2, 2};
    Engine::Ref<Engine::Transform> CoordinateSpace;  // if null, nothing is arranged

    static void Describe(Engine::TypeBuilder<GridLayout3D>& type);

protected:
    void OnFrame() override;
};

// Arranges the children in a row along the x axis. Each child is as wide as its x scale. Alignment selects whether the row starts, is centred or ends
// at the position of this object.
class HorizontalLayout3D : public Engine::Component {
public:
    float Spacing = 1;
    Engine::HorizontalAlignment Alignment = Engine::HorizontalAlignment::Center;

    static void Describe(Engine::TypeBuilder<HorizontalLayout3D>& type);

    // Call this after children were added, removed or resized.
    void Recalculate();

protected:
    void OnEnable() override { Recalculate(); }
};

}  // namespace Entities::Utils
