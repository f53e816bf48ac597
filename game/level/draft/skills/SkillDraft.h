#pragma once

#include "game/level/draft/skills/SkillManager.h"

namespace Entities::Level {

// A choice of skills, independent of its window: the cards of each round, the skills that the player took, and the next round. Adds taken skills
// to the run immediately.
class SkillDraft {
public:
    // Deals the first round. If the game was closed during this choice, continues it with the same cards.
    void Begin(const SkillChoiceWindowContext& context);
    const SkillInstances& Cards() const { return _cards; }  // empty if there is nothing to offer

    void Select(const std::shared_ptr<ASkillInstance>& skill);
    // Adds a skill that the player got by luck or for money. Selected() doesn't include it.
    void Add(const std::shared_ptr<ASkillInstance>& skill);
    bool IsTaken(const std::shared_ptr<ASkillInstance>& skill) const { return std::ranges::find(_taken, skill) != _taken.end(); }
    const SkillInstances& Selected() const { return _selected; }  // the skills that the player has selected in all rounds so far

    int Round() const { return _round; }
    int SelectedInRound() const { return _selectedInRound; }
    int RemainingSelections() const;
    SkillInstances RemainingCards() const;
    // Saves whether the player can reveal another hidden card, and whether that is free. Must be called after each revealed card.
    void SaveNextReveal(bool canReveal, bool isFree);
    bool HasNextRound() const { return _round < _context.RoundCount - 1; }
    // Increases the round number. DealRound must be called afterwards, because the old cards remain until then.
    void GoToNextRound();
    void DealRound();
    void DealOtherCards();

private:
    void Deal(const SkillGenerationParams& params, const std::shared_ptr<ASkillInstance>& promised = nullptr);
    const SkillGenerationParams& ParamsOfRound() const;
    void SaveRemainingCards() const;

    SkillChoiceWindowContext _context;
    SkillInstances _cards;
    SkillInstances _selected, _taken;
    int _round = 0;
    int _selectedInRound = 0;
    bool _canReveal = true, _isRevealFree = false;
};

}  // namespace Entities::Level
