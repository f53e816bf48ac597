/*
 * Describes the version as the one field of the GameVersion data sheet.
 */
#include "framework/core/versions/GameVersion.h"

#include "engine/types/Type.h"

namespace Orvo::Core {

void GameVersion::Describe(Engine::TypeBuilder<GameVersion>& type) { type.Field<&GameVersion::_version>(); }

}  // namespace Orvo::Core
