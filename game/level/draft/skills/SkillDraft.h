#pragma once

#include "game/level/draft/skills/SkillManager.h"

namespace Entities::Level {

// One choice of skills, whatever it looks like: the cards of each round, what the player has taken of them, and what comes next.
// What he takes is his at once.
class SkillDraft {
public:
    // Deals the first round.
    void Begin(const SkillChoiceWindowContext& context);
    const SkillInstances& Cards() const { return _cards; }  // none where there is nothing to offer

    void Select(const std::shared_ptr<ASkillInstance>& skill);
    // On top of what he selects: by luck, or for money.
    void Add(const std::shared_ptr<ASkillInstance>& skill);
    bool IsTaken(const std::shared_ptr<ASkillInstance>& skill) const { return std::ranges::find(_taken, skill) != _taken.end(); }
    const SkillInstances& Selected() const { return _selected; }  // in all rounds

    int Round() const { return _round; }
    int SelectedInRound() const { return _selectedInRound; }
    int LeftToSelect() const;
    bool HasNextRound() const { return _round < _context.RoundCount - 1; }
    // Nothing can be selected until its cards are dealt.
    void GoToNextRound();
    void DealRound();
    void DealOthers();

private:
    void Deal(const SkillGenerationParams& params, const std::shared_ptr<ASkillInstance>& promised = nullptr);

    SkillChoiceWindowContext _context;
    SkillInstances _cards;
    SkillInstances _selected, _taken;
    int _round = 0;
    int _selectedInRound = 0;
};

}  // namespace Entities::Level
