#pragma once

#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/scheduling/sequencer/ASequenceAction.h"
#include "game/level/fight/stages/AStageDefinition.h"
#include "game/level/night/lifecycle/LevelSetup.h"
#include "game/level/night/lifecycle/PaidNight.h"

namespace Orvo::Currencies {
enum class DealResult;
}
namespace Orvo::TaskQueue {
class TaskQueueDefinition;
}
namespace Orvo::View {
class DialogSetup;
class LoadingOverlay;
class ScreenDefinition;
class ScreenManager;
class ScreenStay;
class WindowDefinition;
}  // namespace Orvo::View

namespace Entities::Level {

class ALevelContext;
class PlayerVariables;
class RunInstance;
class WorldLevelDifficultyScalingPreset;
enum class RunResultType;

enum class LevelPhase { None, Beginning, Open, Ending };

// Starts a run, brings up its level and takes it down again. What happens inside the level asks CurrentLevel.
class LevelManager : public Orvo::Loader::ALoadableServiceManager<LevelManager> {
public:
    static void Describe(Engine::TypeBuilder<LevelManager>& type);

    using Skills = std::vector<std::shared_ptr<ASkillInstance>>;
    using Context = std::shared_ptr<ALevelContext>;
    // Whoever pays for a level asks first: nothing starts while another level starts, runs or ends.
    bool CanStartLevel() const { return _phase == LevelPhase::None; }
    void StartLevel(Context context) { StartLevelAsync(std::move(context)); }
    // Fails when the level can't be brought up; then the player is back where he was.
    Engine::Task<> StartLevelAsync(Context context, Orvo::View::ScreenDefinition* returnScreen = nullptr);
    // The same for what it costs. If it doesn't come up, nothing is paid, and the answer is Refused.
    static Engine::Task<Orvo::Currencies::DealResult> PlayAsync(Context level, Orvo::View::ScreenDefinition* returnScreen = nullptr);
    // Leaves the level for the screen that the player came from. One close at a time; who asks meanwhile waits for it.
    Engine::Task<> CloseLevelAsync();
    void CloseLevel() { CloseLevelAsync(); }
    // The same, and on to what comes next, if the player can pay for it: the next stage, or the one that he has just lost.
    // Meanwhile the queue greets him with nothing.
    Engine::Task<> CloseLevelAndStartNext(Context finished, bool isAutomatic, Orvo::TaskQueue::TaskQueueDefinition* queueToSuspend = nullptr);
    // The next floor of a run, with the skills and the health that the hero has.
    Engine::Task<> StartNextFloor();

    PaidNight& Night() { return _night; }
    // Takes up the night in whose middle the game ended. Asks whether to go on, and does; or ends the night and pays for it, without a question
    // where it was decided. Either way the player is in a level then. False where there was none, or where it can't be opened or hadn't begun,
    // so that the player has his energy back.
    Engine::Task<bool> TryContinueUnfinishedLevel();

    // Also one that is coming up.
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
    void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const override;
    void OnQuit() override;
    void OnDestroy() override;

private:
    using SharedRun = std::shared_ptr<RunInstance>;

    Engine::Task<> BringUp(LevelBeginning beginning);
    Engine::Task<> LoadLevel(LevelBeginning beginning);
    Engine::Task<Orvo::View::ScreenStay> OpenLevelScreen();
    void TellThatItHasBegun(const LevelBeginning& beginning);

    // What waits its turn to be shown, such as an opened chest, waits until he is home.
    void LetWindowsWait();
    void CloseWindowsOfHome();
    Engine::Task<> ShowHome();

    Engine::Task<> Close(bool goesOn);
    Engine::Task<> ReturnToPreviousScreen();
    void ForgetRun();

    // Designers' settings.
    Engine::Ref<Orvo::View::ScreenDefinition> _levelScreen;
    Engine::Ref<Orvo::View::ScreenDefinition> _menuScreen;  // where a level ends that was started from nowhere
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
