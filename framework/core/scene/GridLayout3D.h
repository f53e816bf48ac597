#pragma once

#include "engine/objects/Transform.h"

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

}  // namespace Entities::Utils
