#pragma once

#include <stop_token>

#include "engine/objects/Component.h"
#include "engine/objects/Ref.h"
#include "engine/tasks/Task.h"
#include "engine/types/TypeFwd.h"
#include "framework/core/events/SafeSignal.h"

namespace Orvo::Currencies {
class CurrencyDefinitionInt;
class CurrencyPocket;
struct CurrencyChange;
}  // namespace Orvo::Currencies

namespace Entities::Level {

class InGameLevelDefinition;
class RunInstance;
struct LevelSkillChoiceEntry;

// The hero's level in a run. What enemies leave fills it up, and each new level brings a choice of skills.
class PlayerLevelController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<PlayerLevelController>& type);

    void Initialize(RunInstance& run);
    void Terminate();

    // Towards the next level and its cards: it never comes sooner than they can. Beyond 1 until the level is taken.
    float XpProgress() const { return _patience < 1 ? std::min(_xpProgress, _patience) : _xpProgress; }
    int PlayerLevel() const { return _playerLevel; }
    bool CanLevelUp() const { return _canLevelUp; }   // false at the last level, and where levels bring nothing
    bool IsSkillChoiceInProgress() const { return _isSkillChoiceInProgress; }
    Engine::Signal<>& StateChangedSignal() { return _stateChanged; }

protected:
    void OnDestroy() override { Terminate(); }
    void OnFrame() override;

private:
    void OnXpChanged(Orvo::Currencies::CurrencyPocket&, const Orvo::Currencies::CurrencyChange&);
    void OnSkillChoiceInProgressChanged();
    Engine::Task<> LevelUpRoutine(std::stop_token run);
    bool HasEarnedLevel() const;
    bool TryLevelUp();
    float SecondsUntilDue() const;
    void UpdateState();
    // What the next level brings; none where there is no next one, or it brings nothing.
    const LevelSkillChoiceEntry* SkillChoice() const;
    Orvo::Currencies::CurrencyPocket* XpPocket() const;

    Engine::Ref<InGameLevelDefinition> _defaultInGameLevelDefinition;
    Engine::Ref<Orvo::Currencies::CurrencyDefinitionInt> _playerXpCurrencyDefinition;

    std::shared_ptr<RunInstance> _run;
    std::stop_source _runEnd;
    Engine::Ref<InGameLevelDefinition> _levelDefinition;  // the stage's own where it has one
    int _stageXpPool = 0;                                 // all that its enemies can leave
    bool _isCheckingLevelUp = false;
    float _xpProgress = 0;
    float _patience = 1;     // the part of the wait for the next cards that is over
    double _nextLevelTime = 0;  // not before
    int _playerLevel = 0;
    bool _canLevelUp = false;
    bool _isSkillChoiceInProgress = false;
    Orvo::Utils::SafeSignal<> _stateChanged;
};

}  // namespace Entities::Level
