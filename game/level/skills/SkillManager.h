#pragma once

#include "engine/tasks/Task.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "game/level/skills/ASkillDefinition.h"
#include "game/level/skills/SkillChoice.h"

namespace Orvo::View {
class WindowDefinition;
struct WindowReturnData;
}

namespace Entities::Level {

class AForcedSkillRequest;
class ASkillGenerationStrategy;
class EnemyClassDefinition;
class ISkillGenerationModifier;
class RunInstance;
class SkillConfig;
class SkillGenerationParams;
struct EliteRevealRule;

// The skills of the run, and the choices that bring them: one after the other, with time standing still.
class SkillManager : public Orvo::Loader::ALoadableServiceManager<SkillManager>, public Orvo::Modifiers::IModifierProvider {
public:
    static void Describe(Engine::TypeBuilder<SkillManager>& type);
    using Skills = std::vector<std::shared_ptr<ASkillInstance>>;

    // A new run: no skills, and none of the old run's choices can reach into it.
    void ResetState();
    const Skills& CurrentSkills() const { return _currentSkills; }
    void AddSkill(const std::shared_ptr<ASkillInstance>& skill, bool announceChoice);
    // Those that a run had when the game ended. What they did at once, as they were taken, is done.
    void Restore(const Skills& skills, int skillChoiceIndex);
    std::shared_ptr<ASkillInstance> TryGetCurrentSkill(const ASkillInstance& skill) const;
    Engine::Signal<>& CurrentSkillsChanged() { return _currentSkillsChanged; }
    Engine::Signal<ASkillInstance&>& SkillAddedSignal() { return _skillAdded; }

    // Waits its turn behind other choices, windows, card flights and blocks. Time stops for it; the battle isn't suspended.
    void OpenSkillChoiceWindow(SkillChoiceWindowContext context, std::string source, bool delay);
    bool IsSkillChoiceInProgress() const { return _inProgress > 0; }
    bool IsSkillChoiceBlocked() const { return _blocks > 0; }
    bool IsSkillChoicePending() const { return _pending > 0; }
    bool HasChoicesToCome() const { return _pending > 0 || _farOff > 0; }  // whoever waits for the next one doesn't wait for these
    Engine::Signal<>& SkillChoiceInProgressChangedSignal() { return _inProgressChanged; }

    // Counts one up as long as it lives, for the run in which it was made.
    class Hold {
    public:
        Hold() = default;
        Hold(SkillManager& manager, int SkillManager::*counter) : _manager(&manager), _counter(counter), _run(manager._run) { ++(manager.*counter); }
        Hold(Hold&& other) noexcept : _manager(std::exchange(other._manager, nullptr)), _counter(other._counter), _run(other._run) {}
        Hold& operator=(Hold&& other) noexcept {
            std::swap(_manager, other._manager);
            std::swap(_counter, other._counter);
            std::swap(_run, other._run);
            return *this;
        }
        ~Hold() {
            SkillManager* manager = _manager.Get();
            if (manager && manager->_run == _run) --(manager->*_counter);
        }

    private:
        Engine::Ref<SkillManager> _manager;
        int SkillManager::*_counter = nullptr;
        std::uint32_t _run = 0;
    };
    Hold BlockSkillChoice() { return {*this, &SkillManager::_blocks}; }
    Hold PrepareSkillChoice() { return {*this, &SkillManager::_pending}; }
    bool ShouldBlockSkillChoiceDuringDeathAnim(const EnemyClassDefinition* enemyClass) const;

    Skills GenerateChoiceBundle(int count, const SkillGenerationParams& params);
    // Keeps a copy of its own.
    void RequestSkill(const AForcedSkillRequest& request);
    void AddSkillGenerationModifier(std::shared_ptr<ISkillGenerationModifier> modifier);
    void RemoveSkillGenerationModifier(const std::shared_ptr<ISkillGenerationModifier>& modifier);
    // 0 for the first choice of a run.
    int SkillChoiceIndex() const { return _skillChoiceIndex; }
    void IncrementSkillChoiceIndex() { ++_skillChoiceIndex; }

    SkillConfig* Config() const { return _config.Get(); }
    static bool IsChallenge();
    const SkillGenerationParams& GetSkillGenerationParams(SkillChoiceType type) const;
    const SkillGenerationParams& GetRerollSkillGenerationParams(SkillChoiceType type) const;
    Orvo::View::WindowDefinition* GetSkillChoiceWindowDefinition(const SkillChoiceWindowContext& context) const;
    // Those that the run can open, to be loaded ahead.
    void CollectRunWindowDefinitions(const RunInstance& run, std::vector<Orvo::View::WindowDefinition*>& into) const;

    // What an elite leaves: cards that are turned over one by one. Some are free by chance, and the last by luck alone.
    const std::vector<EliteRevealRule>& GetEliteRevealSettings() const;
    bool IsEliteRevealFree(int revealIndex, bool previousRevealWasFree) const;
    bool CanRevealNextSkill(int revealIndex, bool previousRevealWasFree, bool shouldNextBeFree) const;
    void RecordEliteReveal();
    bool IsLowOnRerolls() const;

    // Skill tiers of towers that this choice has completed.
    struct SkillTierUnlockInfo {
        ASkillDefinition* SkillDefinition;
        ATowerDefinition* TowerDefinition;
    };
    std::vector<SkillTierUnlockInfo> GetSkillTierUnlocks(const Skills& newlySelectedSkills) const;

    Orvo::Modifiers::ModifierList GetCurrentModifiers() override;
    Engine::Signal<Orvo::Modifiers::IModifierProvider&>& ModifiersUpdatedSignal() override { return _modifiersUpdated; }

protected:
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback progressCallback) override;
    void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const override;

private:
    class TimeStop;
    Engine::Task<> OpenSkillChoiceWindowRoutine(SkillChoiceWindowContext context, std::string source, bool delay, std::stop_token run);
    Engine::Task<Hold> WaitUntilDue(bool isElite, bool delay, std::stop_token run);
    Engine::Task<Hold> TakeTurn(std::stop_token run);
    Engine::Task<> LetTimeGoOn(Engine::Task<Orvo::View::WindowReturnData> closed, std::stop_token run);
    Engine::Task<> ShowTierUnlocks(Skills selected, std::stop_token run);
    void ReportTakeAll(std::string source, bool hasTakenAll) const;
    Engine::Task<> HoldForCardFlights(float duration, std::stop_token run);
    Engine::Task<> HoldForPause(std::stop_token run);
    bool MustChoiceWait() const;
    bool IsTooSoonForNextChoice() const;
    void ReleaseTimeStopHold(bool resumeImmediately);

    Engine::Ref<Orvo::View::WindowDefinition> _skillChoiceWindow;
    Engine::Ref<Orvo::View::WindowDefinition> _eliteSkillChoiceWindow;
    Engine::Ref<Orvo::View::WindowDefinition> _multiSkillChoiceWindow;
    Engine::Ref<Orvo::View::WindowDefinition> _skillTierUnlockedPopupWindow;
    Engine::Ref<ASkillGenerationStrategy> _skillGenerationStrategy;
    Engine::Ref<Orvo::Rewards::RarityWeightTable> _defaultRarityWeightTable;
    Engine::Ref<SkillConfig> _config;
    int _recentlyGeneratedSkillsCapacity = 9;

    Skills _currentSkills;
    Skills _recentlyGeneratedSkills;
    std::vector<std::shared_ptr<AForcedSkillRequest>> _forcedSkillRequests;
    std::vector<std::shared_ptr<ISkillGenerationModifier>> _additionalGenerationModifiers;
    std::uint32_t _run = 0;    // counts the runs, so that what an old one held lets go of nothing
    std::stop_source _runEnd;  // ends its choices
    std::stop_source _resuming;
    int _inProgress = 0;
    int _blocks = 0;
    int _pending = 0;
    int _farOff = 0;
    int _cardFlights = 0;
    int _pauses = 0;
    int _queued = 0;
    int _windows = 0;  // one at most
    int _nextSkillInstanceID = 0;
    int _skillChoiceIndex = -1;
    Orvo::Utils::SafeSignal<> _currentSkillsChanged;
    Orvo::Utils::SafeSignal<ASkillInstance&> _skillAdded;
    Orvo::Utils::SafeSignal<> _inProgressChanged;
    Engine::Signal<Orvo::Modifiers::IModifierProvider&> _modifiersUpdated;
};

}  // namespace Entities::Level
