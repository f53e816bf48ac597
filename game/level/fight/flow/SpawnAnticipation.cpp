/*
 * Plays the marker animation for a coming spawn and ends the task when the animation stops, its
 * time runs out or the object becomes inactive.
 */
#include "game/level/fight/flow/SpawnAnticipation.h"

#include "engine/Time.h"
#include "engine/objects/StageObject.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"

namespace Entities::Level {

Engine::Task<> SpawnAnticipationController::StartAnticipation() {
    if (!_tweenAnimationController) co_return;
    _tweenAnimationController->Play();
    // With a start at 10 s and the default limit of 3 s, the wait ends at 13 s at the latest, even
    // if the animation loops.
    double deadline = Engine::Time::Now() + _maxTweenDuration;
    co_await Engine::While(
        [this, deadline] { return GetObject().IsActiveInHierarchy() && _tweenAnimationController->IsPlaying() && Engine::Time::Now() < deadline; });
    // Also reached after a timeout or deactivation, when the animation may still be playing.
    _tweenAnimationController->Kill();
}

void SpawnAnticipationDefinition::Describe(Engine::TypeBuilder<SpawnAnticipationDefinition>& type) {
    type.Base<SavedDefinition>();
    type.Field("anticipationPrefab", &SpawnAnticipationDefinition::_anticipationPrefabRef);
}
void SpawnAnticipationController::Describe(Engine::TypeBuilder<SpawnAnticipationController>& type) {
    type.Field<&SpawnAnticipationController::_maxTweenDuration>().AtLeast(0);
    type.Field<&SpawnAnticipationController::_spawnDelay>().AtLeast(0);
    type.Field<&SpawnAnticipationController::_tweenAnimationController>();
}

}  // namespace Entities::Level
