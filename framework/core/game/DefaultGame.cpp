/*
 * Describes a minimal game root and gives its two first-open queries one shared answer.
 */
#include "framework/core/game/DefaultGame.h"

#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"

namespace Orvo::Core {

void DefaultGame::Describe(Engine::TypeBuilder<DefaultGame>& type) { type.Name("Orvo.Core.GlobalManager.DefaultGame").Base<AGame>(); }

// Logs on each call, then answers false.
bool DefaultGame::ReportMissing() const {
    Debug::LogError("'IsFirstOpenInCurrentVersion' not implemented!", this);
    return false;
}

}  // namespace Orvo::Core
