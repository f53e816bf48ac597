#include "liveops/board/BoardLadderViews.h"

#include "engine/types/Type.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/economy/displays/RewardGeneratorDisplays.h"
#include "framework/ui/widgets/progress/ProgressBars.h"

namespace Entities::Seasonality {

void BoardProgressRewardDisplay::SetData(const Orvo::Rewards::LadderStep& step, Orvo::Rewards::ClaimState state) {
    Level::SetText(_requiredPointsText, fmt::format("{}", step.Goal));
    if (_claimStateController) _claimStateController->ApplyState(state);
    if (!_rewardDisplayController || std::exchange(_shown, step.Preset.get()) == step.Preset.get()) return;
    _rewardDisplayController->CleanDisplay();
    _rewardDisplayController->DisplayReward(Orvo::Rewards::GeneratorRecord(step.Preset));
}

void ABoardLadderComponent::InitializeModule() {
    if (_claimButton) _claimButton->Clicked.AddListener({this, &ABoardLadderComponent::OnClaimClicked});
    if (_openButton) _openButton->Clicked.AddListener({this, &ABoardLadderComponent::OnOpenClicked});
}
void ABoardLadderComponent::TerminateModule() {
    if (_claimButton) _claimButton->Clicked.RemoveListener({this, &ABoardLadderComponent::OnClaimClicked});
    if (_openButton) _openButton->Clicked.RemoveListener({this, &ABoardLadderComponent::OnOpenClicked});
}
void ABoardLadderComponent::OnClaimClicked() {
    if (Module()) Module()->ClaimAllRewards();
}
void ABoardLadderComponent::OnOpenClicked() {
    if (Module()) Module()->OpenRewardsWindow();
}

void ABoardLadderComponent::Refresh() {
    ASeasonModuleComponent::Refresh();
    if (!Module()) return;
    const auto& steps = Module()->Rewards();
    const auto* next = Module()->Next();
    int reached = Module()->Reached(), goal = next ? next->Goal : steps.empty() ? 0 : steps.back().Goal;
    Level::SetText(_progressText, fmt::format("{}/{}", reached, goal));
    if (_progressBar) _progressBar->SetProgress(_showsNextOnly ? Level::SafeRatio(static_cast<float>(reached), static_cast<float>(goal))
                                                               : Orvo::Rewards::RewardLadder::Progress(steps, reached));
    Level::SetToggle(_isClaimableToggle, Module()->ClaimableRewardsCount() > 0);
    if (!_entries.Template()) return;
    if (_showsNextOnly) {
        _entries.UpdateActiveStates(steps.empty() ? 0 : 1);
        if (!steps.empty()) _entries[0].SetData(next ? *next : steps.back(), Module()->StateOf(goal));
        return;
    }
    _entries.UpdateActiveStates(static_cast<int>(steps.size()));
    for (int i = 0; i < std::ssize(steps); ++i) _entries[i].SetData(steps[i], Module()->StateOf(steps[i].Goal));
}

void BoardDailyLoginComponent::Refresh() {
    ABoardLadderComponent::Refresh();
    auto* days = Engine::As<BoardDailyLoginModule>(Module());
    if (!_opensByItself || !days || days->AutoOpenConsumed || days->ClaimableRewardsCount() == 0) return;
    days->AutoOpenConsumed = true;
    days->OpenRewardsWindow();
}

void OpenBoardEventWindow::InitializeModule() {
    if (_openButton) _openButton->Clicked.AddListener({this, &OpenBoardEventWindow::OnClicked});
}
void OpenBoardEventWindow::TerminateModule() {
    if (_openButton) _openButton->Clicked.RemoveListener({this, &OpenBoardEventWindow::OnClicked});
}
void OpenBoardEventWindow::OnClicked() {
    if (Module()) Module()->OpenBoardEventWindow();
}
void OpenBoardEventWindow::Refresh() {
    ASeasonModuleComponent::Refresh();
    auto waits = [](const ABoardLadderModule* ladder) { return ladder->ClaimableRewardsCount() > 0; };
    Level::SetToggle(_badge, Module() && Module()->ParentSeason() &&
                                 (Module()->RollCurrency().Balance() > 0 ||
                                  std::ranges::any_of(Module()->ParentSeason()->GetModulesImplementing<ABoardLadderModule>(), waits)));
}

void BoardChancesComponent::Refresh() {
    ASeasonModuleComponent::Refresh();
    if (!Module()) return;
    auto chances = Module()->GetDropChanceRows();
    _rows.UpdateActiveStates(static_cast<int>(chances.size()));
    for (int i = 0; i < std::ssize(chances); ++i) {
        Orvo::Rewards::LadderStep row{.Goal = static_cast<int>(std::lround(chances[i].Chance * 100)), .Preset = chances[i].Reward.RewardPreset()};
        _rows[i].SetData(row, Orvo::Rewards::ClaimState::NotClaimable);
    }
}

void BoardProgressRewardDisplay::Describe(Engine::TypeBuilder<BoardProgressRewardDisplay>& type) {
    type.Field("goal", &BoardProgressRewardDisplay::_requiredPointsText);
    type.Field("rewardDisplay", &BoardProgressRewardDisplay::_rewardDisplayController);
    type.Field("state", &BoardProgressRewardDisplay::_claimStateController);
}
void ABoardLadderComponent::Describe(Engine::TypeBuilder<ABoardLadderComponent>& type) {
    type.Base<ABaseSeasonModuleComponent>();
    type.Field("claimButton", &ABoardLadderComponent::_claimButton);
    type.Field("openButton", &ABoardLadderComponent::_openButton);
    type.Field("isClaimableToggle", &ABoardLadderComponent::_isClaimableToggle);
    type.Field("progressText", &ABoardLadderComponent::_progressText);
    type.Field("progressBar", &ABoardLadderComponent::_progressBar);
    type.Field("entries", &ABoardLadderComponent::_entries);
    type.Field("showsNextOnly", &ABoardLadderComponent::_showsNextOnly);
}
void BoardProgressRewardsComponent::Describe(Engine::TypeBuilder<BoardProgressRewardsComponent>& type) { type.Base<ABoardLadderComponent>(); }
void BoardDailyLoginComponent::Describe(Engine::TypeBuilder<BoardDailyLoginComponent>& type) {
    type.Base<ABoardLadderComponent>().Field("opensByItself", &BoardDailyLoginComponent::_opensByItself);
}
void OpenBoardEventWindow::Describe(Engine::TypeBuilder<OpenBoardEventWindow>& type) {
    type.Base<ABaseSeasonModuleComponent>();
    type.Field("openButton", &OpenBoardEventWindow::_openButton);
    type.Field("badge", &OpenBoardEventWindow::_badge);
}
void BoardChancesComponent::Describe(Engine::TypeBuilder<BoardChancesComponent>& type) {
    type.Base<ABaseSeasonModuleComponent>().Field("rows", &BoardChancesComponent::_rows);
}
static const Engine::Described<BoardProgressRewardDisplay> entry;
static const Engine::Described<BoardProgressRewardsComponent> progress;
static const Engine::Described<BoardDailyLoginComponent> daily;
static const Engine::Described<OpenBoardEventWindow> open;
static const Engine::Described<BoardChancesComponent> chances;

}  // namespace Entities::Seasonality
