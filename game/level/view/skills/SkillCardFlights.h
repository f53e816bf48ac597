#pragma once

#include "engine/tasks/Task.h"
#include "engine/tween/Ease.h"
#include "game/level/view/skills/SkillCards.h"

namespace Entities::Level {

class TowerHUD;

// Sends copies of the taken cards to their towers while the window closes.
class SkillCardFlights {
public:
    struct ClaimedCard {
        std::shared_ptr<ASkillInstance> Skill;
        Engine::Ref<SkillChoicePurchaseController> Card;
    };
    using ClaimedCards = std::vector<ClaimedCard>;
    static void Describe(Engine::TypeBuilder<SkillCardFlights>& type);

    // Returns the duration in seconds of real time. It is shorter if the game runs faster. Only the first card of each tower flies.
    float GetDuration(const ClaimedCards& cards) const;
    void Start(const ClaimedCards& cards) const { Fly(*this, cards); }

private:
    static Engine::Task<> Fly(SkillCardFlights flights, ClaimedCards cards);
    static Engine::Task<> FlyCard(SkillCardFlights flights, ClaimedCard claimed, Engine::Ref<TowerHUD> hud, float delay);

    Engine::Ref<SkillDisplay> _flyingCardPrefab;
    float _cardFlyDuration = 0.6f;
    float _cardFlyStagger = 0.12f;
    float _cardFlyEndScale = 0.3f;
    Engine::Ease _cardFlyEase = Engine::Ease::InQuad;
    float _newTowerRevealLead = 0.45f;
};

}  // namespace Entities::Level
