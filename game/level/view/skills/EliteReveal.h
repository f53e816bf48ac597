#pragma once

#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "game/level/view/ui/OptionalWidgets.h"

namespace Entities::Level {

class SkillManager;

enum class RevealingSkillChoiceState { FirstReveal = 0, OptionalReveal = 1, BonusManualReveal = 2, BonusAutoReveal = 3, AllRevealed = 4 };

// The cards of an elite may be face down. The player reveals one, and more by luck or for a video ad.
class EliteReveal {
public:
    static void Describe(Engine::TypeBuilder<EliteReveal>& type);

    void Initialize(bool isRevealing);
    bool IsRevealing() const { return _isRevealing; }
    // Decides whether the first reveal is free. Must be called for each new set of cards.
    void Begin(const SkillManager& skills);
    // Continues after a restart. At least one card was revealed before.
    void Resume(bool isNextFree);
    // Must be called after the player has revealed a card. choiceCount is the number of cards that the player can take. Returns and shows how the
    // next card can be revealed.
    RevealingSkillChoiceState Advance(SkillManager& skills, int revealedCount, int cardCount, int choiceCount);
    bool IsNextFree() const { return _isNextFree; }

private:
    ToggleRef _toggle;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _state;
    bool _isRevealing = false;
    bool _isNextFree = false;
};

}  // namespace Entities::Level
