/*
 * Supplies the version of the running game to the comparison in the base class, and describes the
 * version to compare with. The version is read anew at each call of TryGetValue.
 */
#include "framework/stats/conditions/GameVersionCondition.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/versions/GameVersion.h"

namespace Orvo::Conditions {

std::optional<Core::Version> GameVersionCondition::TryGetValue() const {
    Core::AGame* game = Core::AGame::HasInstance() ? Core::AGame::Instance() : nullptr;  // null during a restart of the game
    Core::GameVersion* version = game ? game->GetGameVersion() : nullptr;
    // Gives no value if the game or its version object is missing, so that no made-up version
    // enters the comparison.
    return version ? std::optional(version->GetVersion()) : std::nullopt;
}

void GameVersionCondition::Describe(Engine::TypeBuilder<GameVersionCondition>& type) {
    type.Name("Orvo.Conditions.Shared.GameVersionCondition").SaveName("GameVersionCondition").Base<AComparingCondition<Core::Version>>();
    type.BothCapitalized<&GameVersionCondition::_version>();
}

}  // namespace Orvo::Conditions
