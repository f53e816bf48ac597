#include "game/level/draft/skills/SkillDraft.h"

namespace Entities::Level {

static SkillManager& Skills() { return *Orvo::Core::AGame::Service<SkillManager>(); }

void SkillDraft::Begin(const SkillChoiceWindowContext& context) {
    *this = {};
    _context = context;
    DealRound();
}

void SkillDraft::Deal(const SkillGenerationParams& params, const std::shared_ptr<ASkillInstance>& promised) {
    _cards = Skills().GenerateChoiceBundle(_context.SkillOptionCount, params, promised);
}

// Deals the cards of the current round. The first round uses the requested type of choice. Later rounds offer cards as for a new level.
void SkillDraft::DealRound() {
    Skills().IncrementSkillChoiceIndex();
    if (_round == 0) Deal(Skills().GetSkillGenerationParams(_context.SkillChoiceType), _context.PromisedSkill);
    else Deal(Skills().GetSkillGenerationParams(SkillChoiceType::DefaultOnLevelUp));
}

void SkillDraft::DealOtherCards() { Deal(Skills().GetRerollSkillGenerationParams(_context.SkillChoiceType)); }

void SkillDraft::Select(const std::shared_ptr<ASkillInstance>& skill) {
    Add(skill);
    _selected.push_back(skill);
    ++_selectedInRound;
}

void SkillDraft::Add(const std::shared_ptr<ASkillInstance>& skill) {
    _taken.push_back(skill);
    Skills().AddSkill(skill, true);
    Skills().Choices().FulfilOpen();
}

int SkillDraft::LeftToSelect() const { return std::min<int>(_context.ChoicesPerRound, std::ssize(_cards)) - _selectedInRound; }

void SkillDraft::GoToNextRound() {
    ++_round;
    _selectedInRound = 0;
}

}  // namespace Entities::Level
