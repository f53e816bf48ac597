/*
 * Keeps the state of one skill choice and mirrors it into the choice queue of the SkillManager.
 * Begin restores saved cards or deals a new round; Select and Add pass skills on to the run at
 * once. Deal, Add, SaveNextReveal and a restoring Begin end in SaveRemainingCards, which derives
 * the saved state from the members, so these must be up to date before it runs.
 */
#include "game/level/draft/skills/SkillDraft.h"

namespace Entities::Level {

static SkillManager& Skills() { return *Orvo::Core::AGame::Service<SkillManager>(); }

void SkillDraft::Begin(const SkillChoiceWindowContext& context) {
    *this = {};
    _context = context;
    _round = context.Dealt.Round;
    // _round is set before this, because DealRound picks its parameters by it. An entry saved as
    // only Round 1, without cards, is thus dealt as the second round.
    if (context.Dealt.Cards.empty()) return DealRound();
    _selectedInRound = context.Dealt.SelectedInRound;
    _isRevealFree = context.Dealt.IsRevealFree;
    _cards = Skills().RestoreCards(context.Dealt.Cards, ParamsOfRound());
    SaveRemainingCards();
}

void SkillDraft::Deal(const SkillGenerationParams& params, const std::shared_ptr<ASkillInstance>& promised) {
    _cards = Skills().GenerateChoiceBundle(_context.SkillOptionCount, params, promised);
    SaveRemainingCards();
}

// The first round uses the requested type of choice. Later rounds offer cards as for a new level.
const SkillGenerationParams& SkillDraft::ParamsOfRound() const {
    return Skills().GetSkillGenerationParams(_round == 0 ? _context.SkillChoiceType : SkillChoiceType::DefaultOnLevelUp);
}

void SkillDraft::DealRound() {
    Skills().IncrementSkillChoiceIndex();
    Deal(ParamsOfRound(), _round == 0 ? _context.PromisedSkill : nullptr);
}

void SkillDraft::DealOtherCards() { Deal(Skills().GetRerollSkillGenerationParams(_context.SkillChoiceType)); }

void SkillDraft::Select(const std::shared_ptr<ASkillInstance>& skill) {
    _selected.push_back(skill);
    // Must come before Add, which saves the count.
    ++_selectedInRound;
    Add(skill);
}

void SkillDraft::Add(const std::shared_ptr<ASkillInstance>& skill) {
    _taken.push_back(skill);
    Skills().AddSkill(skill, true);
    SaveRemainingCards();
}

SkillInstances SkillDraft::RemainingCards() const {
    SkillInstances cards = _cards;
    std::erase_if(cards, [this](const auto& card) { return IsTaken(card); });
    return cards;
}

// With 2 choices per round, 1 selected and 3 cards left, the result is min(1, 3) = 1. With no
// cards left it is 0.
int SkillDraft::RemainingSelections() const { return std::min<int>(_context.ChoicesPerRound - _selectedInRound, std::ssize(RemainingCards())); }

void SkillDraft::SaveNextReveal(bool canReveal, bool isFree) {
    _canReveal = canReveal;
    _isRevealFree = isFree;
    SaveRemainingCards();
}

// Saves what the player can still take, together with the cards that were just taken. So a restart offers neither other cards nor the same card twice.
void SkillDraft::SaveRemainingCards() const {
    SkillChoiceQueue& choices = Skills().Choices();
    // Once the round is used up, only the next round number is saved, without cards, so Begin
    // deals it anew. After the last round, or when _canReveal is false, the choice is completed.
    if (_canReveal && RemainingSelections() > 0) choices.UpdateOpenChoice({RemainingCards(), _round, _selectedInRound, _isRevealFree});
    else if (_canReveal && HasNextRound()) choices.UpdateOpenChoice({.Round = _round + 1});
    else choices.CompleteOpenChoice();
}

void SkillDraft::GoToNextRound() {
    ++_round;
    _selectedInRound = 0;
}

}  // namespace Entities::Level
