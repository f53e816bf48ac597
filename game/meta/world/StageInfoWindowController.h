#pragma once

#include "framework/core/localization/LocalizeStringEvent.h"
#include "framework/ui/window/WindowController.h"
#include "game/meta/world/StageDiffModeSwitcher.h"
#include "game/meta/world/StageInstance.h"

namespace Entities::WorldProgress {

class StageDisplay;
class WorldManager;

struct StageInfoWindowContext {
    std::shared_ptr<Level::StageInstance> Stage;
};

// Shows the details of a stage in both modes. The campaign changes only when the player chooses the shown mode.
class StageInfoWindowController : public Orvo::View::WindowController<StageInfoWindowContext> {
public:
    static void Describe(Engine::TypeBuilder<StageInfoWindowController>& type);

    StageDiffMode CurrentStageDiffMode() const { return _currentStageDiffMode; }
    void SetStageMode(StageDiffMode mode);
    Engine::Signal<StageDiffMode> StageModeChangedSignal;

protected:
    void OnCreate() override;
    void PrepareToOpenWindow(const StageInfoWindowContext& context) override;

private:
    void Refresh();
    void ShowLock(const WorldManager& world, bool isLocked);
    void OnChooseClicked();

    Engine::Ref<StageDisplay> _stageDisplay;
    Engine::Ref<StageDiffModeSwitcher> _stageModeSwitcher;
    Engine::Ref<Engine::Button> _chooseButton;                         // visible if the shown mode is unlocked and not yet chosen
    Engine::Ref<Orvo::Localization::LocalizeStringEvent> _lockLabel;   // replaces the button if the shown mode is locked
    Orvo::Localization::EngineLocalizedString _hardModeLockedMessage;  // the Normal mode isn't far enough for the next stage in Hard mode
    Orvo::Localization::EngineLocalizedString _otherStageMessage;      // the Hard mode continues with an earlier stage
    std::shared_ptr<Level::StageInstance> _stage;
    StageDiffMode _currentStageDiffMode = StageDiffMode::Normal;
};

}  // namespace Entities::WorldProgress
