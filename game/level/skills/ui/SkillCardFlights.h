#pragma once

#include "engine/tasks/Task.h"
#include "engine/tween/Ease.h"
#include "framework/core/game/IService.h"
#include "game/level/skills/ui/SkillCards.h"

namespace Engine {
class Canvas;
}

namespace Entities::Level {

// The place of one tower in the level's display, to which its cards fly.
class ISkillCardTarget {
public:
    virtual ~ISkillCardTarget() = default;
    virtual Engine::Transform& CardTarget() = 0;
    // True for a tower that isn't to be seen there yet.
    virtual bool ReserveSlotForCard() = 0;
    virtual void RevealReservedSlot() = 0;  // nothing when none is reserved
    virtual void PlayTowerUpgradedTween() = 0;
};

// Finds them. The level's tower display registers as this; without it no card flies.
class ISkillCardTargets : public Orvo::Core::IService {
public:
    virtual ISkillCardTarget* TryGetHud(const ATowerDefinition& tower) = 0;
};

// Sends copies of the cards that were taken to their towers, while the window that they come from closes.
class SkillCardFlights {
public:
    struct ClaimedCard {
        std::shared_ptr<ASkillInstance> Skill;
        Engine::Ref<SkillChoicePurchaseController> Card;
    };
    using ClaimedCards = std::vector<ClaimedCard>;
    static void Describe(Engine::TypeBuilder<SkillCardFlights>& type);

    // At the game's speed. Only the first card of each tower flies.
    float GetDuration(const ClaimedCards& cards) const;
    void Start(const ClaimedCards& cards) const { Fly(*this, cards); }

private:
    static Engine::Task<> Fly(SkillCardFlights flights, ClaimedCards cards);
    static Engine::Task<> FlyCard(SkillCardFlights flights, ClaimedCard claimed, Engine::Ref<ISkillCardTarget> target, float delay);

    Engine::Ref<SkillDisplay> _flyingCardPrefab;
    float _cardFlyDuration = 0.6f;
    float _cardFlyStagger = 0.12f;
    float _cardFlyEndScale = 0.3f;
    Engine::Ease _cardFlyEase = Engine::Ease::InQuad;
    float _newTowerRevealLead = 0.45f;
};

}  // namespace Entities::Level
