#pragma once

#include <stop_token>

#include "engine/objects/Component.h"
#include "engine/objects/Ref.h"
#include "engine/tasks/Task.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/economy/Fwd.h"

namespace Entities::Level {

class InGameLevelDefinition;
class RunInstance;
struct LevelSkillChoiceEntry;

// Manages the hero's level in a run. Enemies drop experience, and each new level opens a choice of skills.
class PlayerLevelController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<PlayerLevelController>& type);

    void Initialize(RunInstance& run);
    void Terminate();
    // Grants all levels for which the player has enough experience. Must only be called when skills can be offered. Only needed after an interrupted
    // run was restored, because each later change of the experience grants levels automatically.
    void GrantEarnedLevels();

    // Returns the progress towards the next level. At 1 or more, the level is due. While the next skill choice must wait, the progress is limited,
    // so that the bar isn't full before the cards can appear.
    float XpProgress() const { return _progressLimit < 1 ? std::min(_xpProgress, _progressLimit) : _xpProgress; }
    int PlayerLevel() const { return _playerLevel; }
    bool CanLevelUp() const { return _canLevelUp; }  // false at the last level, or if levels open no skill choice
    bool IsSkillChoiceInProgress() const { return _isSkillChoiceInProgress; }
    Engine::Signal<>& StateChangedSignal() { return _stateChanged; }

protected:
    void OnDestroy() override { Terminate(); }
    void OnFrame() override;

private:
    void OnSkillChoiceInProgressChanged();
    Engine::Task<> LevelUpRoutine(std::stop_token run);
    bool HasEarnedLevel() const;
    bool TryLevelUp();
    float SecondsUntilDue() const;
    void UpdateState();
    // Returns the skill choice of the next level. Returns null if there is no next level, or no choice for it.
    const LevelSkillChoiceEntry* SkillChoice() const;
    Orvo::Currencies::CurrencyPocket* XpPocket() const;

    Engine::Ref<InGameLevelDefinition> _defaultInGameLevelDefinition;
    Engine::Ref<Orvo::Currencies::CurrencyDefinitionInt> _playerXpCurrencyDefinition;

    std::shared_ptr<RunInstance> _run;
    std::stop_source _runEnd;
    Engine::Ref<InGameLevelDefinition> _levelDefinition;  // defines the cost of each level: the definition of the stage, or the default one
    int _stageXpPool = 0;                                 // experience that all enemies of the stage can drop
    bool _isCheckingLevelUp = false;
    float _xpProgress = 0;
    float _progressLimit = 1;   // upper limit of XpProgress() while the next cards must wait; 1 for no limit
    double _nextLevelTime = 0;  // the next level can't be granted before this time
    int _playerLevel = 0;
    bool _canLevelUp = false;
    bool _isSkillChoiceInProgress = false;
    Orvo::Utils::SafeSignal<> _stateChanged;
    Engine::Subscriptions _runSubscriptions;
};

}  // namespace Entities::Level
