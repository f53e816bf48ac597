/*
 * Leads the player to star chests that are still to be claimed on one side of the selected stage.
 * Refresh runs when the selection, the current stage or a chest changes, and shows or hides the
 * button with the look of the chest it found. A click searches again and passes the stage to the
 * selector on the carousel's object, which does the scrolling.
 */
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "game/meta/world/StageSelectorController.h"
#include "game/meta/world/WorldManager.h"

namespace Entities::WorldProgress {

using Orvo::Core::AGame;

enum class UnclaimedStarChestButtonNotificationMode { BeforeCurrent = 0, AfterCurrent = 1 };

// A button beside the carousel that scrolls to the first unclaimed star chest on its side.
class UnclaimedStarChestNotificationController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<UnclaimedStarChestNotificationController>& type) {
        using Self = UnclaimedStarChestNotificationController;
        type.Field<&Self::_stageScroller>().FormerName("worldScroller");
        type.Fields<&Self::_toggleActive, &Self::_chestVisual, &Self::_mode>();
        type.Field<&Self::_scrollShortcutButton>().FormerName("button");
    }

protected:
    void OnCreate() override {
        if (_stageScroller) _stageScroller->CurrentStageChanged.AddListener({this, &UnclaimedStarChestNotificationController::Refresh});
        if (_scrollShortcutButton) _scrollShortcutButton->Clicked.AddListener({this, &UnclaimedStarChestNotificationController::OnClicked});
        // Also refreshes after a change of mode, because StageSelectorController then selects another stage.
        if (auto* world = AGame::Service<WorldManager>())
            world->CurrentStageChangedSignal.AddListener({this, &UnclaimedStarChestNotificationController::Refresh});
        AGame::GlobalEventAggregator().Register<EventStarChestClaimed>({this, &UnclaimedStarChestNotificationController::Refresh});
        // Sets the first state, since no signal may have come yet.
        Refresh();
    }

private:
    struct Unclaimed {
        Level::StageModeWrapper* Stage = nullptr;
        int Star = 0;
    };
    // The returned pointer stays valid after the local list is gone, because WorldManager keeps
    // the stage instances. A null Stage means that nothing was found.
    Unclaimed FindFirstUnclaimedReward() const {
        auto* world = AGame::Service<WorldManager>();
        if (!world || !_stageScroller) return {};
        auto stages = world->UnlockedStageInstances();
        // Leaves out the stage after the highest completed one, which is unlocked but not yet won.
        int current = _stageScroller->CurrentCellIndex(), last = std::min(static_cast<int>(stages.size()) - 1, world->HighestStageIndexCompleted());
        bool isBefore = _mode == UnclaimedStarChestButtonNotificationMode::BeforeCurrent;
        // Skips the selected stage itself. With current 3 and last 5, searches 0 to 2 before it or
        // 4 to 5 after it. Both directions count upwards, so the button for earlier stages finds
        // the one farthest away first. If nothing is selected, current is -1 and only the later
        // side has stages.
        for (int i = isBefore ? 0 : current + 1; i <= (isBefore ? std::min(current - 1, last) : last); ++i) {
            for (StageDiffMode mode : Engine::EnumValues<StageDiffMode>()) {
                Level::StageModeWrapper& stage = stages[i]->GetModeInstance(mode);
                for (int star = 0; star < stage.GetTotalStarCount(); ++star) {
                    if (stage.IsStarRewardClaimable(star)) return {&stage, star};
                }
            }
        }
        return {};
    }
    void Refresh() {
        Unclaimed unclaimed = FindFirstUnclaimedReward();
        if (_toggleActive) _toggleActive->SetState(unclaimed.Stage);
        const auto* chest = unclaimed.Stage ? unclaimed.Stage->GetStars()[unclaimed.Star].ChestDefinition.Get() : nullptr;
        // Without a chest, the visual keeps its last look.
        if (chest) _chestVisual.ApplyPresets(&chest->VisualPreset());
    }
    void OnClicked() {
        Unclaimed unclaimed = FindFirstUnclaimedReward();
        auto* selector = _stageScroller ? _stageScroller->GetObject().GetComponent<StageSelectorController>() : nullptr;
        if (unclaimed.Stage && selector) selector->VisitChests(*unclaimed.Stage);
    }

    Engine::Ref<StageSelectorScrollView> _stageScroller;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _toggleActive;
    Orvo::VisualPresets::VisualSwitcherBundle _chestVisual;
    UnclaimedStarChestButtonNotificationMode _mode = UnclaimedStarChestButtonNotificationMode::BeforeCurrent;
    Engine::Ref<Engine::Button> _scrollShortcutButton;
};

}  // namespace Entities::WorldProgress
