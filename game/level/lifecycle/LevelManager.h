#pragma once

#include "engine/callbacks/Promise.h"
#include "framework/core/events/IEvent.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "game/level/lifecycle/Attack.h"
#include "game/level/stages/AStageDefinition.h"

namespace Orvo::View {
class ScreenDefinition;
class WindowDefinition;
}  // namespace Orvo::View

namespace Entities::Level {

class ALevelContext;
class ASkillInstance;
class LevelSceneHandler;
class LevelStateController;
class PlayerVariables;
class RunInstance;
class WorldLevelDifficultyScalingPreset;
enum class RunResultType;

// Starts a run, brings up its level and takes it down again. All that happens inside a level hangs off the run and the
// scene handler that stand here. Both are none outside a level.
class LevelManager : public Orvo::Loader::ALoadableServiceManager<LevelManager> {
public:
    static void Describe(Engine::TypeBuilder<LevelManager>& type);

    using Skills = std::vector<std::shared_ptr<ASkillInstance>>;
    void StartLevel(std::shared_ptr<ALevelContext> context);
    Engine::Task<> StartLevelAsync(std::shared_ptr<ALevelContext> context, Orvo::View::ScreenDefinition* returnScreen = nullptr,
                                   Skills carriedSkills = {});
    // Leaves the level for the screen that the player came from. One close at a time; who asks meanwhile waits for it.
    Engine::Task<> CloseLevelAsync();
    Engine::Task<> CloseLevelAndStartNext();
    void TerminateLevel();

    LevelSceneHandler* SceneHandler() const { return _sceneHandler.Get(); }
    void SetSceneHandler(LevelSceneHandler* handler);
    Engine::Promise<Engine::Ref<LevelSceneHandler>>& WhenSceneHandlerReady() { return *_whenSceneHandlerReady; }
    RunInstance* CurrentRunInstance() const { return _currentRun.get(); }
    LevelStateController* LevelStates() const;
    Level::PlayerVariables* PlayerVariables() const { return _playerVariables.get(); }
    bool IsLevelOpen() const { return _isLevelOpen; }

    Engine::Signal<>& LevelLoadedSignal() { return _levelLoadedSignal; }
    Engine::Signal<>& LevelUnloadedSignal() { return _levelUnloadedSignal; }
    Engine::Signal<AProjectile&>& ProjectileSpawnedSignal() { return _projectileSpawnedSignal; }

    RunResultType PreviousLevelResult{};
    int PreviousLevelStageIndex = -1;
    bool PreviousLevelUnlockedNewStage = false;

    // Every hit in a level, whoever deals it. The dead take none. Without a position it lands where the target stands.
    void InitiateAttack(IUnit* attacker, IDamageable& target, const AttackInfo& attack, const std::optional<Engine::Vector3>& position = {},
                        std::span<const AttackProcessor* const> additionalProcessors = {});
    void RegisterAttackProcessor(const AttackProcessor& processor);
    void UnregisterAttackProcessor(const AttackProcessor& processor);

protected:
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback progressCallback) override;
    void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const override;

private:
    Engine::Ref<LevelSceneHandler> _sceneHandler;
    std::shared_ptr<RunInstance> _currentRun;
    std::shared_ptr<Level::PlayerVariables> _playerVariables;
    std::shared_ptr<Engine::Promise<Engine::Ref<LevelSceneHandler>>> _whenSceneHandlerReady;
    bool _isLevelOpen = false;
    AttackProcessorList _attackProcessors;  // by ascending priority
    Engine::Signal<> _levelLoadedSignal;
    Engine::Signal<> _levelUnloadedSignal;
    Engine::Signal<AProjectile&> _projectileSpawnedSignal;
};

}  // namespace Entities::Level
