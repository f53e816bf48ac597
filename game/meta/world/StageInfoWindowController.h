#pragma once

#include "framework/ui/window/WindowController.h"
#include "game/meta/world/StageDiffModeSwitcher.h"
#include "game/meta/world/StageInstance.h"

namespace Entities::WorldProgress {

class StageDisplay;

struct StageInfoWindowContext {
    std::shared_ptr<Level::StageInstance> Stage;
};

// Shows the details of a stage. The mode that is selected here doesn't change the mode of the campaign.
class StageInfoWindowController : public Orvo::View::WindowController<StageInfoWindowContext> {
public:
    static void Describe(Engine::TypeBuilder<StageInfoWindowController>& type);

    StageDiffMode CurrentStageDiffMode() const { return _currentStageDiffMode; }
    void SetStageMode(StageDiffMode mode);
    Engine::Signal<StageDiffMode> StageModeChangedSignal;

protected:
    void PrepareToOpenWindow(const StageInfoWindowContext& context) override;

private:
    void Refresh();

    Engine::Ref<StageDisplay> _stageDisplay;
    Engine::Ref<StageDiffModeSwitcher> _stageModeSwitcher;
    std::shared_ptr<Level::StageInstance> _stage;
    StageDiffMode _currentStageDiffMode = StageDiffMode::Normal;
};

}  // namespace Entities::WorldProgress
