/*
 * Describes a data sheet whose one field, the list of sprites, is marked as needed.
 */
#include "framework/core/presentation/SpriteSheetDefinition.h"

#include "engine/draw/Sprite.h"
#include "engine/types/Type.h"

namespace Orvo::DataStructures {

void SpriteSheetDefinition::Describe(Engine::TypeBuilder<SpriteSheetDefinition>& type) { type.Field<&SpriteSheetDefinition::_sprites>().Needed(); }

}  // namespace Orvo::DataStructures
