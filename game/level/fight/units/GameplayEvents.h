/*
 * Defines messages that share the base IEvent and are told apart by their type. Some are empty,
 * because the type says enough; the others carry a definition, a skill or stage numbers.
 */
#pragma once

#include "engine/objects/Ref.h"
#include "framework/core/events/IEvent.h"
#include "game/level/fight/Fwd.h"

namespace Entities::Level {

struct EventEnemyDied : Orvo::Core::IEvent {
    Engine::Ref<EnemyDefinition> Definition;
};
struct EventEnemySpawned : Orvo::Core::IEvent {
    Engine::Ref<EnemyDefinition> Definition;
};

namespace GameplayEvents {

struct SkillChoiceOpenedEvent : Orvo::Core::IEvent {};
struct SkillChoiceSelectedEvent : Orvo::Core::IEvent {
    // Shared ownership keeps the skill alive for as long as a listener holds a copy.
    std::shared_ptr<ASkillInstance> SkillInstance;
};
struct VictoryEvent : Orvo::Core::IEvent {};
struct DefeatEvent : Orvo::Core::IEvent {};
struct TalkingEvent : Orvo::Core::IEvent {};
struct HeroReloadStartedEvent : Orvo::Core::IEvent {};
struct ChallengeFloorCompletedEvent : Orvo::Core::IEvent {
    int StageIndex = 0;
    int MaxReachedStageOnChallengeStartIndex = 0;
};

}  // namespace GameplayEvents
}  // namespace Entities::Level
