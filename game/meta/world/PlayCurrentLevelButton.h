/*
 * Declares a button that shows the price and state of the current stage and starts it when
 * clicked. OnShow prepares the view and has to run before Refresh, which draws the state again
 * after each change.
 */
#pragma once

#include "framework/core/localization/LocalizedString.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "game/meta/world/StageInstance.h"

namespace Engine {
class Button;
}
namespace Orvo::Currencies {
class CurrencyDisplay;
}
namespace Orvo::StateControls {
class AMultiStateBehaviour;
class AToggleableBehaviour;
}  // namespace Orvo::StateControls

namespace Entities::WorldProgress {

using Level::StageDiffMode;

// Starts the current stage and takes its price in energy.
class PlayCurrentLevelButton : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<PlayCurrentLevelButton>& type);

protected:
    void OnShow() override;

private:
    // Changes nothing if there is no current stage, so the last state stays visible.
    void Refresh();
    void OnClicked();

    // Required: without it OnShow returns early and the other displays aren't filled either.
    Engine::Ref<Engine::Button> _playButton;
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _energyCostDisplay;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _isStageDiffModeUnlockedToggle;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _isStageCompletedToggle;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _stageDiffModeMultiState;
    Orvo::Localization::EngineLocalizedString _notEnoughEnergyMessage;
};

}  // namespace Entities::WorldProgress
