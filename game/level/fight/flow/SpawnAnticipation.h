#pragma once

#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/saving/DefinitionsTranslator.h"
#include "game/level/fight/pooling/LevelPools.h"

namespace Entities::Level {

// The marker on the ground that shows where an enemy will spawn.
class SpawnAnticipationDefinition : public Orvo::Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<SpawnAnticipationDefinition>& type);
    const LevelPools::TemplateReference& AnticipationPrefabRef() const { return _anticipationPrefabRef; }

private:
    LevelPools::TemplateReference _anticipationPrefabRef;  // template with a SpawnAnticipationController
};

// Animates the marker.
class SpawnAnticipationController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SpawnAnticipationController>& type);
    // Plays the animation of the marker. The task ends with the animation, but at the latest after maxTweenDuration.
    Engine::Task<> StartAnticipation();
    float SpawnDelay() const { return _spawnDelay; }  // seconds until the enemy spawns at the latest

private:
    float _maxTweenDuration = 3;  // greatest duration of the animation in seconds
    float _spawnDelay = 2;        // seconds until the enemy spawns, if the animation takes longer
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _tweenAnimationController;
};

}  // namespace Entities::Level
