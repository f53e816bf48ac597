#pragma once

#include "engine/objects/Transform.h"

namespace Entities::Utils {

// Keeps the children in rows on the ground: each row stands about x = 0 and all of them about z = 0, the first one
// furthest away.
class GridLayout3D : public Engine::Component {
public:
    int MaxItemsPerRow = 4;
    Engine::Vector2 CellSize{2, 2};
    Engine::Ref<Engine::Transform> CoordinateSpace;  // nothing moves while there is none

    static void Describe(Engine::TypeBuilder<GridLayout3D>& type);

protected:
    void OnFrame() override;
};

}  // namespace Entities::Utils
