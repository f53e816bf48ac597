#include "game/level/draft/skills/SkillDraft.h"

namespace Entities::Level {

static SkillManager& Skills() { return *Orvo::Core::AGame::Service<SkillManager>(); }

void SkillDraft::Begin(const SkillChoiceWindowContext& context) {
    *this = {};
    _context = context;
    DealRound();
}

void SkillDraft::Deal(const SkillGenerationParams& params) { _cards = Skills().GenerateChoiceBundle(_context.SkillOptionCount, params); }

// Only the first round is of the kind that was asked for.
void SkillDraft::DealRound() {
    Skills().IncrementSkillChoiceIndex();
    Deal(Skills().GetSkillGenerationParams(_round == 0 ? _context.SkillChoiceType : SkillChoiceType::DefaultOnLevelUp));
}

void SkillDraft::DealOthers() { Deal(Skills().GetRerollSkillGenerationParams(_context.SkillChoiceType)); }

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
