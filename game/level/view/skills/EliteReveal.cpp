/*
 * Works out how the next face-down card of an elite can be revealed and shows it through an
 * optional state widget. SkillManager makes the decisions, and this class only remembers whether
 * the next reveal is free. Begin or Resume must set that before Advance is called.
 */
#include "game/level/view/skills/EliteReveal.h"

#include "engine/types/Type.h"
#include "game/level/draft/skills/SkillManager.h"

namespace Entities::Level {

using State = RevealingSkillChoiceState;

void EliteReveal::Initialize(bool isRevealing) {
    _isRevealing = isRevealing;
    SetToggle(_toggle, isRevealing, true);
    if (_state && isRevealing) _state->ApplyState(State::FirstReveal);
}

void EliteReveal::Begin(const SkillManager& skills) { _isNextFree = skills.IsEliteRevealFree(0, false); }

void EliteReveal::Resume(bool isNextFree) {
    _isNextFree = isNextFree;
    if (_state) _state->ApplyState(isNextFree ? State::BonusManualReveal : State::OptionalReveal);
}

RevealingSkillChoiceState EliteReveal::Advance(SkillManager& skills, int revealedCount, int cardCount, int choiceCount) {
    skills.RecordEliteReveal();
    // The new answer depends on the old one, which exchange then returns. The check below needs
    // both.
    bool wasFree = std::exchange(_isNextFree, skills.IsEliteRevealFree(revealedCount, _isNextFree));
    State next = State::AllRevealed;
    if (revealedCount < cardCount && skills.CanRevealNextSkill(revealedCount, wasFree, _isNextFree)) {
        // With choiceCount 2 and revealedCount 1, the next reveal completes the choice, so a free
        // one becomes BonusAutoReveal.
        bool isLast = revealedCount == choiceCount - 1;
        next = !_isNextFree ? State::OptionalReveal : isLast ? State::BonusAutoReveal : State::BonusManualReveal;
    }
    if (_state) _state->ApplyState(next);
    return next;
}

void EliteReveal::Describe(Engine::TypeBuilder<EliteReveal>& type) { type.Fields<&EliteReveal::_toggle, &EliteReveal::_state>(); }

}  // namespace Entities::Level
