#pragma once

#include "engine/objects/DataSheet.h"

namespace Orvo::DataStructures {

// The frames of an animated sprite, in order.
class SpriteSheetDefinition : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<SpriteSheetDefinition>& type);
    const std::vector<Engine::Ref<Engine::Sprite>>& Sprites() const { return _sprites; }

private:
    std::vector<Engine::Ref<Engine::Sprite>> _sprites;
};

}  // namespace Orvo::DataStructures
