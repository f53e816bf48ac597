#pragma once

#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/saving/DefinitionsTranslator.h"
#include "game/level/fight/pooling/LevelPools.h"

namespace Entities::Level {

// The marker that shows where an enemy is about to appear.
class SpawnAnticipationDefinition : public Orvo::Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<SpawnAnticipationDefinition>& type);
    const LevelPools::TemplateReference& AnticipationPrefabRef() const { return _anticipationPrefabRef; }

private:
    LevelPools::TemplateReference _anticipationPrefabRef;
};

class SpawnAnticipationController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SpawnAnticipationController>& type);
    // Done with its animation, or when that has lasted long enough.
    Engine::Task<> StartAnticipation();
    float SpawnDelay() const { return _spawnDelay; }  // the enemy appears after so many seconds at the latest

private:
    float _maxTweenDuration = 3;
    float _spawnDelay = 2;
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _tweenAnimationController;
};

}  // namespace Entities::Level
