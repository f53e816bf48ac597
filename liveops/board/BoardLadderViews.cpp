/*
 * Shows the reward ladders of the board, the button that opens it with its badges, and the table
 * of drop chances. The ladder components read their module on each Refresh and hand every visible
 * step to a BoardProgressRewardDisplay, whose click returns through an action to ClaimAllRewards.
 * OpenBoardEventWindow subscribes in InitializeModule to the sources of its badges and
 * recalculates them all in Refresh. The chance rows are calculated from the board definition and
 * the bound topology, so they wait until a board exists.
 */
#include "liveops/board/BoardLadderViews.h"

#include "engine/types/Type.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/text/FormatHelper.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/displays/RewardInfo.h"
#include "framework/economy/rewards/Chests.h"
#include "framework/ui/widgets/progress/ProgressBars.h"
#include "framework/ui/window/AInfoBubbleController.h"
#include "liveops/quests/QuestCategoryInstance.h"

// A generator with one reward, because explanations need a generator.
class Orvo::Rewards::SingleRecordRewardGenerator : public BundleDefinition {
public:
    // Replaces the whole list, so one generator can be reused for one step after another.
    void SetRecord(GeneratorRecord record) { _records = {std::move(record)}; }
};

namespace Entities::Seasonality {

using Orvo::Rewards::ClaimState;
using Orvo::Utils::FormatHelper;

void BoardProgressRewardDisplay::OnCreate() {
    if (_button) _button->Clicked.AddListener({this, &BoardProgressRewardDisplay::OnClicked});
}
// Explain creates this sheet at runtime for this display alone, so the display has to destroy it.
void BoardProgressRewardDisplay::OnDestroy() { Engine::Destroy(_infoReward.Get()); }

void BoardProgressRewardDisplay::OnClicked() {
    // Runs a copy, because claiming can refresh the ladder, and SetData would then replace
    // _onClaim while it is still running. An empty action makes the click do nothing.
    if (auto claim = _onClaim) claim();
}

// Explains the possible contents of a chest, or the reward itself.
void BoardProgressRewardDisplay::Explain(const Orvo::Rewards::LadderStep& step) {
    // The reward is generated only to find out whether it is a chest. The info button isn't
    // checked here, because SetData calls this method only if there is one.
    auto reward = step.GenerateReward();
    if (auto* chest = Engine::As<Orvo::Rewards::ChestRewardInstance>(reward.get())) {
        _infoButton->Data = Orvo::Rewards::RewardsInfo{chest->Definition()->RewardGenerator()};
        return;
    }
    // Created on first use and then kept; later steps only exchange its record.
    if (!_infoReward) _infoReward = &Engine::DataSheet::Create<Orvo::Rewards::SingleRecordRewardGenerator>();
    _infoReward->SetRecord(Orvo::Rewards::GeneratorRecord(step.Preset));
    _infoButton->Data = Orvo::Rewards::RewardsInfo{_infoReward.Get()};
}

void BoardProgressRewardDisplay::SetData(const Orvo::Rewards::LadderStep& step, ClaimState state, Engine::Action<> claim) {
    // Any other state stores an empty action, which also discards the one left from an earlier
    // claimable step.
    _onClaim = state == ClaimState::Claimable ? std::move(claim) : Engine::Action<>();
    // The info button gives way while a click would claim, and returns once there is no action.
    if (_infoButton) _infoButton->GetObject().SetActive(!_onClaim);
    Orvo::View::SetNumber(_requiredPointsText, step.Goal);
    if (_claimStateController) _claimStateController->ApplyState(state);
    // Goal and state above are updated on every call, but the reward is rebuilt only if the preset
    // differs from the one shown last. std::exchange returns the old preset while storing the new
    // one, so comparison and update happen together.
    if (!_rewardDisplayController || std::exchange(_shownPreset, step.Preset.get()) == step.Preset.get()) return;
    _rewardDisplayController->CleanDisplay();
    _rewardDisplayController->DisplayReward(Orvo::Rewards::GeneratorRecord(step.Preset));
    if (_infoButton) Explain(step);
}

void ABoardLadderComponent::InitializeModule() {
    if (_progressBar) _progressBar->JumpToProgress(Progress());
    ListenToClicks(_claimButton, {this, &ABoardLadderComponent::OnClaimClicked});
    ListenToClicks(_openButton, {Module(), &ABoardLadderModule::OpenRewardsWindow});
}
void ABoardLadderComponent::OnClaimClicked() {
    // A click on any single entry ends up here too, so it claims everything that is claimable, not
    // just that step.
    if (Module()) Module()->ClaimAllRewards();
}

float ABoardLadderComponent::Progress() const {
    const auto* next = Module()->Next();
    // The ratio runs from zero, not from the previous goal: with 30 reached and a next goal of 40
    // the bar stands at 0.75. Without a next step it is full.
    return next ? Orvo::View::SafeRatio(static_cast<float>(Module()->Reached()), static_cast<float>(next->Goal)) : 1;
}

void ABoardLadderComponent::Refresh() {
    ASeasonModuleComponent::Refresh();
    if (!Module()) return;
    const auto& steps = Module()->Rewards();
    const auto* next = Module()->Next();
    // Once no step is left the last goal stays on display, so a ladder with goals 20 and 40 keeps
    // showing 40. An empty ladder uses 0.
    int reached = Module()->Reached(), goal = next ? next->Goal : steps.empty() ? 0 : steps.back().Goal;
    Orvo::View::SetText(_progressText, FormatHelper::FormatProgress(reached, goal));
    if (_progressBar) _progressBar->SetProgress(Progress());
    Orvo::View::SetToggle(_isClaimableToggle, Module()->ClaimableRewardsCount() > 0);
    if (!_entries.Template()) return;
    if (_showsNextOnly) {
        _entries.UpdateActiveStates(steps.empty() ? 0 : 1);
        // The chosen step is the one that goal was taken from above, so its state matches.
        // Checking for an empty ladder protects both back() and the first entry.
        if (!steps.empty()) _entries[0].SetData(next ? *next : steps.back(), Module()->StateOf(goal));
        return;
    }
    // The number of entries is set first, because the loop then accesses one for each step.
    _entries.UpdateActiveStates(static_cast<int>(steps.size()));
    for (int i = 0; i < std::ssize(steps); ++i)
        _entries[i].SetData(steps[i], Module()->StateOf(steps[i].Goal), {this, &ABoardLadderComponent::OnClaimClicked});
}

void BoardDailyLoginComponent::Refresh() {
    ABoardLadderComponent::Refresh();
    auto* days = Engine::As<BoardDailyLoginModule>(Module());
    // The flag belongs to the module, not to this component, so a recreated component doesn't open
    // the window again.
    if (!_opensByItself || !days || days->AutoOpenConsumed || days->ClaimableRewardsCount() == 0) return;
    // Set before the callback is queued, so that further refreshes in the same frame don't queue
    // another one.
    days->AutoOpenConsumed = true;
    // Waits until the end of the frame, so that the window opens above the one that is just being opened.
    Orvo::Core::AGame::AddEOFCallback({static_cast<ABoardLadderModule*>(days), &ABoardLadderModule::OpenRewardsWindow});
}

void OpenBoardEventWindow::InitializeModule() {
    // Empty slots are dropped first, because the loop below and HasClaimableTask dereference each
    // entry.
    std::erase(_tasks, nullptr);
    auto* dice = Orvo::Currencies::ICurrencyManager::PocketOf(Module()->RollCurrency().Currency.Get());
    if (dice) ListenTo(dice->SignalOnCurrencyChange);
    _pass = Module()->TryGetModule<Orvo::Seasonality::BattlePassSeasonModule>();
    if (_pass) ListenTo(_pass->StateChanged);
    // Each subscription in this method feeds a condition in Refresh. A new badge condition needs
    // its own source here, or the badge goes stale.
    for (auto* ladder : Module()->ParentSeason()->GetModulesImplementing<ABoardLadderModule>()) ListenTo(ladder->StateChanged);
    ListenToClicks(_openButton, {Module(), &BoardEventModule::OpenBoardEventWindow});
    for (const auto& tasks : _tasks) ListenTo(tasks->RunningCategory().StateUpdated.AtEndOfFrame);
}

bool OpenBoardEventWindow::HasClaimableTask() const {
    return std::ranges::any_of(_tasks, [](const auto& tasks) {
        // Claimable quests in a category that is still locked don't light the badge.
        return tasks->IsUnlocked() &&
               std::ranges::any_of(tasks->RunningCategory().CurrentQuests(), [](const auto& quest) { return quest->IsClaimable(); });
    });
}
bool OpenBoardEventWindow::HasPassReward() const { return _pass && _pass->IsBattlePassUnlocked() && _pass->HasUnclaimedRewards(); }

void OpenBoardEventWindow::Refresh() {
    ASeasonModuleComponent::Refresh();
    auto hasClaimable = [](const ABoardLadderModule* ladder) { return ladder->ClaimableRewardsCount() > 0; };
    // Every later condition begins with isOn, and short-circuiting keeps the module from being
    // dereferenced when there is none.
    bool isOn = Module() && Module()->ParentSeason() && Module()->IsActive();
    bool hasTask = isOn && HasClaimableTask(), hasPassReward = isOn && HasPassReward();
    // A roll also needs the event to be in progress, whereas tasks, pass and ladder rewards count
    // for as long as the module is active.
    bool canRoll = isOn && Module()->IsInProgress() && Module()->RollCurrency().Balance() > 0;
    Orvo::View::SetToggle(_tasksBadge, hasTask);
    Orvo::View::SetToggle(_passBadge, hasPassReward);
    bool hasReward = isOn && std::ranges::any_of(Module()->ParentSeason()->GetModulesImplementing<ABoardLadderModule>(), hasClaimable);
    // The main badge covers all four reasons; free dice and ladder rewards have no badge of their
    // own.
    Orvo::View::SetToggle(_badge, hasTask || hasPassReward || canRoll || hasReward);
}

std::string BoardDropChanceRowDisplay::ChanceText(float chance) {
    // Keeps one decimal from 1 percent upwards and two below. A chance of 0.1234 becomes 123.4,
    // rounded to 123, so 12.3 percent; 0.00456 becomes 45.6, rounded to 46, so 0.46 percent.
    double percent = static_cast<double>(chance) * 100, digits = percent >= 1 ? 10 : 100;
    return FormatHelper::FormatPercent(std::round(percent * digits) / digits);
}

void BoardDropChanceRowDisplay::SetData(const BoardDropChanceRow& row, bool isEventVariant) {
    std::array counts{Orvo::Localization::LocalizedString::Value(row.TileCount), Orvo::Localization::LocalizedString::Value(row.TotalTiles)};
    // Without a localized text the row falls back to plain numbers such as 3/20.
    Orvo::View::SetText(_countText, _count.IsEmpty() ? fmt::format("{}/{}", row.TileCount, row.TotalTiles) : _count.GetLocalizedString(counts));
    Orvo::View::SetText(_chanceText, ChanceText(row.Chance));
    if (_look) {
        std::string look(Engine::EnumText(row.Variant));
        // The event look is used only if the controller really has a state of that name; otherwise
        // the event variant shows the normal look.
        bool hasEventLook = isEventVariant && std::ranges::count(_look->GetAvailableStates(), look + "Event") > 0;
        _look->ApplyState(hasEventLook ? look + "Event" : look);
    }
    if (!_rewardDisplay) return;
    _rewardDisplay->CleanDisplay();
    _rewardDisplay->DisplayReward(row.Reward);
}

void BoardChancesComponent::Refresh() {
    ASeasonModuleComponent::Refresh();
    if (!Module()) return;
    Orvo::View::SetToggle(_variantToggle, Module()->IsEventVariant());
    // The toggle above is set even without a board, but the rows need both the definition and the
    // topology.
    if (!Module()->HasBoard()) return;
    auto chances = BoardDropChanceRow::AllOf(*Module()->Board(), Module()->Topology());
    _rows.ShowAll(chances, [this](auto& display, const auto& row) { display.SetData(row, Module()->IsEventVariant()); });
}

void BoardProgressRewardDisplay::Describe(Engine::TypeBuilder<BoardProgressRewardDisplay>& type) {
    using Self = BoardProgressRewardDisplay;
    type.Field("goal", &Self::_requiredPointsText);
    type.Field("rewardDisplay", &Self::_rewardDisplayController);
    type.Field("state", &Self::_claimStateController).Shows<ClaimState>();
    type.Fields<&Self::_button, &Self::_infoButton>();
}
void ABoardLadderComponent::Describe(Engine::TypeBuilder<ABoardLadderComponent>& type) {
    using Self = ABoardLadderComponent;
    type.Base<ABaseSeasonModuleComponent>();
    type.Fields<&Self::_claimButton, &Self::_openButton, &Self::_isClaimableToggle, &Self::_progressText, &Self::_progressBar, &Self::_entries,
                &Self::_showsNextOnly>();
}
void BoardDailyLoginComponent::Describe(Engine::TypeBuilder<BoardDailyLoginComponent>& type) {
    type.Base<ABoardLadderComponent>().Field("opensByItself", &BoardDailyLoginComponent::_opensByItself);
}
void OpenBoardEventWindow::Describe(Engine::TypeBuilder<OpenBoardEventWindow>& type) {
    using Self = OpenBoardEventWindow;
    type.Base<ABaseSeasonModuleComponent>();
    type.Fields<&Self::_openButton, &Self::_tasks, &Self::_badge, &Self::_tasksBadge, &Self::_passBadge>();
}
void BoardDropChanceRowDisplay::Describe(Engine::TypeBuilder<BoardDropChanceRowDisplay>& type) {
    using Self = BoardDropChanceRowDisplay;
    type.Fields<&Self::_rewardDisplay, &Self::_look, &Self::_countText, &Self::_chanceText>();
    // The placeholders follow the order of the counts array in SetData: 0 is the number of tiles
    // with this reward, 1 the total.
    type.Field<&Self::_count>().Placeholders({"0", "1"});
}
void BoardChancesComponent::Describe(Engine::TypeBuilder<BoardChancesComponent>& type) {
    type.Base<ABaseSeasonModuleComponent>().Fields<&BoardChancesComponent::_rows, &BoardChancesComponent::_variantToggle>();
}
// Nothing here reads this constant; it takes effect through its mere existence, so it must stay.
static const Engine::Described<BoardProgressRewardsComponent> progress;

}  // namespace Entities::Seasonality
