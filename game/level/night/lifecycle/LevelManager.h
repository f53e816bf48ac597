#pragma once

#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/scheduling/sequencer/ASequenceAction.h"
#include "framework/ui/Fwd.h"
#include "game/level/fight/stages/AStageDefinition.h"
#include "game/level/night/lifecycle/LevelSetup.h"
#include "game/level/night/lifecycle/PaidNight.h"

namespace Orvo::Currencies {
enum class DealResult;
}
namespace Entities::Level {

class ALevelContext;
class PlayerVariables;
class RunInstance;
class WorldLevelDifficultyScalingPreset;
enum class RunResultType;

enum class LevelPhase { None, Beginning, Open, Ending };

// Starts runs, and opens and closes their levels. Code inside of a level uses CurrentLevel.
class LevelManager : public Orvo::Loader::ALoadableServiceManager<LevelManager, Orvo::Modifiers::ModifierManager> {
public:
    static void Describe(Engine::TypeBuilder<LevelManager>& type);

    using Skills = std::vector<std::shared_ptr<ASkillInstance>>;
    using Context = std::shared_ptr<ALevelContext>;
    // Returns false while another level starts, runs or ends. Must be checked before the player pays for a level.
    bool CanStartLevel() const { return _phase == LevelPhase::None; }
    void StartLevel(Context context) { StartLevelAsync(std::move(context)); }
    // Throws if the level can't be opened. The player is back on the previous screen then. If another level is open, only logs an error.
    Engine::Task<> StartLevelAsync(Context context, Orvo::View::ScreenDefinition* returnScreen = nullptr);
    // Starts a level and pays for it. If it can't be opened, returns Refused and the player gets the price back.
    static Engine::Task<Orvo::Currencies::DealResult> PlayAsync(Context level, Orvo::View::ScreenDefinition* returnScreen = nullptr);
    // Closes the level and returns to the previous screen. If the level is still starting, closes it afterwards. If it is already closing, waits
    // for the end.
    Engine::Task<> CloseLevelAsync();
    void CloseLevel() { CloseLevelAsync(); }
    // Closes the level and starts the next stage after a victory, or the same stage after a defeat. If the player can't pay for it, returns to the
    // previous screen. queueToSuspend shows no windows in the meantime.
    Engine::Task<> CloseLevelAndStartNext(Context finished, bool isAutomatic, Orvo::TaskQueue::TaskQueueDefinition* queueToSuspend = nullptr);
    // Starts the next floor of the run. The hero keeps skills and health. Skill choices that weren't made yet open again.
    Engine::Task<> StartNextFloor();

    PaidNight& Night() { return _night; }
    // Continues the run in which the game was closed. Asks the player first; if the answer is no or the run was already decided, opens the level
    // only to show the result and the reward. Returns false if there is no such run. Also returns false and refunds the price if the run hadn't
    // started or can't be opened.
    Engine::Task<bool> TryContinueUnfinishedLevel();

    // Returns true while a level is starting or open.
    bool IsLevelOpen() const { return _phase == LevelPhase::Beginning || _phase == LevelPhase::Open; }
    Orvo::View::ScreenDefinition* MenuScreen() const { return _menuScreen.Get(); }
    WorldLevelDifficultyScalingPreset* GetDifficultyScalingPresetForMode(StageDiffMode mode) const {
        return mode == StageDiffMode::Hard ? _hardModeDifficultyScalingPreset.Get() : _difficultyScalingPreset.Get();
    }

    RunResultType PreviousLevelResult{};
    int PreviousLevelStageIndex = -1;
    bool PreviousLevelUnlockedNewStage = false;

protected:
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback progressCallback) override;
    void OnQuit() override;
    void OnDestroy() override;

private:
    using SharedRun = std::shared_ptr<RunInstance>;

    Engine::Task<> LoadLevel(LevelBeginning beginning);
    Engine::Task<> PrepareLevel(LevelBeginning beginning);
    Engine::Task<Orvo::View::ScreenStay> OpenLevelScreen();
    void NotifyStarted(const LevelBeginning& beginning);

    // Takes waiting windows, such as the content of a chest, out of the queue until the player has returned from the level.
    void SuspendWindowQueue();
    void CloseWindowsOfHome();
    Engine::Task<> ShowHome();

    Engine::Task<> Close(bool hasNextLevel);
    Engine::Task<> ReturnToPreviousScreen();
    void ClearRun();

    // Set by designers.
    Engine::Ref<Orvo::View::ScreenDefinition> _levelScreen;
    Engine::Ref<Orvo::View::ScreenDefinition> _menuScreen;       // opened after a level without a previous screen
    Engine::Ref<Orvo::View::ScreenDefinition> _challengeScreen;  // opened instead after a challenge
    Engine::Ref<WorldLevelDifficultyScalingPreset> _difficultyScalingPreset;
    Engine::Ref<WorldLevelDifficultyScalingPreset> _hardModeDifficultyScalingPreset;

    Engine::Ref<Orvo::View::WindowDefinition> _dialogWindow;
    Engine::Ref<Orvo::View::DialogSetup> _continueUnfinishedLevelDialog;

    SharedRun _currentRun;
    PaidNight _night;
    LevelSetup _setup;
    std::shared_ptr<PlayerVariables> _playerVariables;
    Engine::Ref<Orvo::View::ScreenDefinition> _previousScreen;
    std::vector<Orvo::SequenceActions::ActionPtr> _waitingWindows;
    LevelPhase _phase = LevelPhase::None;
};

}  // namespace Entities::Level
