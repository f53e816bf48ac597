#pragma once

#include "framework/ui/Fwd.h"
#include "game/level/fight/run/ALevelContext.h"
#include "game/level/fight/run/ASkillDefinition.h"
#include "liveops/seasons/SeasonInstance.h"

namespace Entities::Seasonality {

class TrialCardModuleSaveData : public Orvo::Seasonality::ASeasonModuleSaveData {
public:
    static void Describe(Engine::TypeBuilder<TrialCardModuleSaveData>& type);
    const Level::SkillInstances& StoredCards() const { return _storedCards; }
    // Returns true if the skill is already stored. Each skill can be stored only once.
    bool Contains(const Level::ASkillDefinition* skill) const;
    bool TryAddCard(std::shared_ptr<Level::ASkillInstance> card);

    // The question which card of the last run the player wants to keep: the skills of the run, the offered cards, and how often the player has
    // requested other cards.
    const Level::SkillInstances& RunSkills() const { return _runSkills; }
    const Level::SkillInstances& Choices() const { return _choices; }  // empty if the player has answered
    int RerollsUsed() const { return _rerollsUsed; }
    void SetQuestion(Level::SkillInstances runSkills, Level::SkillInstances choices, int rerollsUsed = 0);

    void OnRegistered() override { RegisterNodes(_storedCards); }
    void OnUnregistered() override { UnregisterNodes(_storedCards); }

private:
    Level::SkillInstances _storedCards;
    Level::SkillInstances _runSkills;
    Level::SkillInstances _choices;
    int _rerollsUsed = 0;
};

// After each run of a challenge, the player can keep one of its skills as a card. Later runs in this season start with all kept cards. If the game
// is closed before the player has chosen, the question returns when the player opens the challenge again.
class TrialCardModule : public Orvo::Seasonality::UniqueSeasonModule,
                        public Level::IRunStartingHook,
                        public Level::IRunFinishedHook,
                        public Level::IRunFinishedAfterWindowHook,
                        public Level::IRunLevelClosedHook {
public:
    static void Describe(Engine::TypeBuilder<TrialCardModule>& type);

    const Level::SkillInstances& StoredCards() const;
    int MaxStoredCards() const { return _maxStoredCards; }  // how many cards the player can keep; 0 means no limit
    bool HasCapacity() const { return _maxStoredCards <= 0 || std::ssize(StoredCards()) < _maxStoredCards; }
    int MaxRerollsPerRun() const { return _maxRerollsPerRun; }
    int RerollsLeft() const;
    // Picks random skills of the run that aren't stored yet. Prefers skills that aren't in shown. Returns an empty list if shown contains all of
    // them.
    Level::SkillInstances PickRandomChoices(const Level::SkillInstances& runSkills, const Level::SkillInstances& shown = {}) const;
    // Stores the card and removes the other offered cards. Returns false if the card is already stored or the limit is reached.
    bool TryStoreCard(const Level::ASkillInstance& card);
    // Replaces the offered cards and counts one reroll.
    void Reroll(const Level::SkillInstances& choices);
    // Returns the offered cards, or an empty list if the player has answered.
    Level::SkillInstances PendingChoices() const;
    // Opens the window with the offered cards if the player hasn't answered yet. Completes when the window has closed.
    Engine::Task<> AskForCard() { return AskForCard(this); }

    int InitPriority() const override { return 1; }  // after the challenge, so that its window opens above the challenge's window
    void OnRunStarting(Level::RunInstance& run) override;
    Engine::Task<> OnRunFinished(std::shared_ptr<Level::RunInstance> run) override;
    // Asks before the level is closed, so that the player has the card in the next run even if it begins directly after this one.
    Engine::Task<> OnRunFinishedAfterWindow(std::shared_ptr<Level::RunInstance>) override { return AskForCard(); }
    Engine::Task<> OnRunLevelClosed(std::shared_ptr<Level::RunInstance> run) override;

private:
    bool IsAllowed(const Level::ASkillDefinition& skill) const;
    void SaveQuestion(const Level::RunInstance& run);
    static Engine::Task<> AskForCard(Engine::Ref<TrialCardModule> module);

    int _maxStoredCards = 5;                                    // the number of cards that the player can keep; 0 for no limit
    int _choiceCount = 3;                                       // the number of offered cards after a run
    std::vector<Level::SkillDefinitionType> _allowedCardTypes;  // the types of skills that can be kept as cards; empty means all types
    int _maxRerollsPerRun = 1;                                  // how often the player can request other cards
    Engine::Ref<Orvo::View::WindowDefinition> _choiceWindow;    // the window that offers the cards
    std::weak_ptr<Level::RunInstance> _lastFinishedRun;         // the run for which the last question was saved
};

// The context of the window in which the player chooses a card.
struct TrialCardChoiceContext {
    Engine::Ref<TrialCardModule> Module;
    Level::SkillInstances Choices;
    Level::SkillInstances RunSkills;
};
struct TrialCardChoiceResult {
    std::shared_ptr<Level::ASkillInstance> SelectedCard;  // null if the player wants none
};

}  // namespace Entities::Seasonality
