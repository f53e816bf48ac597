#pragma once

#include "engine/ui/Button.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/window/WindowController.h"
#include "game/level/ui/OptionalWidgets.h"
#include "liveops/board/BoardRewardModules.h"
#include "liveops/seasons/SeasonComponents.h"

namespace Orvo::CustomUI {
class AnimatedProgressBarController;
}
namespace Orvo::Rewards {
class RewardGeneratorDisplayController;
}
namespace Orvo::StateControls {
class AMultiStateBehaviour;
}

namespace Entities::Seasonality {

// One reward of a ladder: what it takes, what it gives, and whether the player has it.
class BoardProgressRewardDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BoardProgressRewardDisplay>& type);
    void SetData(const Orvo::Rewards::LadderStep& step, Orvo::Rewards::ClaimState state);

private:
    Level::TextRef _requiredPointsText;
    Engine::Ref<Orvo::Rewards::RewardGeneratorDisplayController> _rewardDisplayController;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _claimStateController;
    const void* _shown = nullptr;
};

// A ladder of the event with its bar, its next goal, and a button that takes all that can be taken. Designers choose of it what they want to show,
// on the board or in a window.
class ABoardLadderComponent : public Orvo::Seasonality::ASeasonModuleComponent<ABoardLadderModule> {
public:
    static void Describe(Engine::TypeBuilder<ABoardLadderComponent>& type);
    void Refresh() override;

protected:
    void InitializeModule() override;
    void TerminateModule() override;

private:
    void OnClaimClicked();
    void OnOpenClicked();

    Engine::Ref<Engine::Button> _claimButton;
    Engine::Ref<Engine::Button> _openButton;
    Level::ToggleRef _isClaimableToggle;
    Level::TextRef _progressText;
    Engine::Ref<Orvo::CustomUI::AnimatedProgressBarController> _progressBar;
    Orvo::CustomUI::DynamicStageObjectList<BoardProgressRewardDisplay> _entries;
    bool _showsNextOnly = false;
};

class BoardProgressRewardsComponent : public ABoardLadderComponent {
public:
    static void Describe(Engine::TypeBuilder<BoardProgressRewardsComponent>& type);

protected:
    bool ModuleFilter(const ABoardLadderModule& module) const override { return Engine::Is<BoardProgressRewardsModule>(&module); }
};

// Opens its window by itself once in a session, when a reward waits there.
class BoardDailyLoginComponent : public ABoardLadderComponent {
public:
    static void Describe(Engine::TypeBuilder<BoardDailyLoginComponent>& type);
    void Refresh() override;

protected:
    bool ModuleFilter(const ABoardLadderModule& module) const override { return Engine::Is<BoardDailyLoginModule>(&module); }

private:
    bool _opensByItself = false;
};

// The button that leads to the board.
class OpenBoardEventWindow : public Orvo::Seasonality::ASeasonModuleComponent<BoardEventModule> {
public:
    static void Describe(Engine::TypeBuilder<OpenBoardEventWindow>& type);
    void Refresh() override;

protected:
    void InitializeModule() override;
    void TerminateModule() override;

private:
    void OnClicked();
    Engine::Ref<Engine::Button> _openButton;
    Level::ToggleRef _badge;  // a roll can be paid, or a reward waits
};

// What the tiles pay, and how likely.
class BoardChancesComponent : public Orvo::Seasonality::ASeasonModuleComponent<BoardEventModule> {
public:
    static void Describe(Engine::TypeBuilder<BoardChancesComponent>& type);
    void Refresh() override;

private:
    Orvo::CustomUI::DynamicStageObjectList<BoardProgressRewardDisplay> _rows;
};

}  // namespace Entities::Seasonality
