/*
 * Shows leaderboards in lists, reward tables, buttons and claim windows. Views based on
 * ALeaderboardView get their leaderboard from SetDefinition, which window controllers and season
 * components call for them. When shown, they subscribe to the board, call Begin once and then
 * Refresh at the end of a frame after each change. The claim views take the reward of a finished
 * cycle from the board's Past(), remember it, and pass the same instance back when the player
 * claims it.
 */
#include "liveops/leaderboards/LeaderboardViews.h"

#include "engine/callbacks/Busy.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/text/FormatHelper.h"
#include "framework/economy/displays/RewardGeneratorDisplays.h"
#include "framework/ui/widgets/timers/TimerViews.h"
#include "framework/ui/window/AskPlayer.h"
#include "framework/ui/window/InfoBubbleButtons.h"
#include "framework/ui/window/WindowDefinition.h"

namespace Entities::Leaderboards {

using Orvo::Rewards::Reward;
using Orvo::Utils::FormatHelper;
using Orvo::View::SetText;
using Orvo::View::SetToggle;

// Null is allowed and leaves the view without a board. A change needs ShowAgain, because OnShow is
// the place that subscribes to the board and calls Begin.
void ALeaderboardView::SetDefinition(LeaderboardDefinition* leaderboard) {
    if (_definition == leaderboard) return;
    _definition = leaderboard;
    ShowAgain();
}

void ALeaderboardView::OnShow() {
    AViewBehaviour::OnShow();
    if (!_definition) return;
    // Subscribes before Begin, so that a change sent while Begin runs isn't missed. The call of
    // OnChanged below shows the data that the board already has, even if Begin changes nothing.
    ListenWhileShown(_definition->Board().Changed, {this, &ALeaderboardView::OnChanged});
    Begin(_definition->Board());
    OnChanged();
}
// Refreshes at the end of the frame, because views can't be added while others are being shown.
void ALeaderboardView::OnChanged() { Orvo::Core::CallOnEndOfFrame({this, &ALeaderboardView::OnEndOfFrame}); }
void ALeaderboardView::OnEndOfFrame() {
    // The view may have been hidden or have lost its definition since the change was reported, so
    // both are checked again.
    if (_definition && IsVisible()) Refresh(_definition->Board());
}

void LeaderboardDisplay::OnCreate() {
    ALeaderboardView::OnCreate();
    if (_upButton) _upButton->Clicked.AddListener({this, [this] { ScrollTo(0); }});
    // Counts the rows at the time of the click, because the list grows and shrinks with the loaded
    // entries. An empty list gives -1, which ScrollTo ignores.
    if (_downButton) _downButton->Clicked.AddListener({this, [this] { ScrollTo(RowCount() - 1); }});
    if (_playerButton) _playerButton->Clicked.AddListener({this, &LeaderboardDisplay::ScrollToPlayer});
}

// A view without a list only shows the player's own row, which is always loaded.
void LeaderboardDisplay::Begin(LeaderboardInstance& leaderboard) {
    if (_scroller) leaderboard.Load();
    else leaderboard.Refresh();
}

void LeaderboardDisplay::Refresh(LeaderboardInstance& leaderboard) {
    _scoreVisualDisplay.ApplyPresets(&leaderboard.Definition().ScoreVisualPresetBundle());
    if (_timerView) _timerView->SetTimerID(leaderboard.TimerId());
    // The row shows PlayerRow, but its reward is looked up with the rank in PlayerEntry.
    if (_playerView) _playerView->SetData(leaderboard, leaderboard.PlayerRow(), RewardsOf(leaderboard, leaderboard.PlayerEntry()));
    // Keeps the old rows visible until new ones are loaded.
    if (_loadingMultiState) _loadingMultiState->ApplyState(RowCount() > 0 ? LeaderboardLoadingState::Ready : leaderboard.LoadingState());
    SetToggle(_isLocalToggle, leaderboard.IsLocal());
    SetToggle(_isOverToggle, leaderboard.IsLocal() && leaderboard.Cycle().empty());
    // Stores the new cycle before comparing, so one change of cycle requests at most one load
    // here. In the Ready state, the loaded entries still belong to the previous cycle and must be
    // replaced.
    std::string previousCycle = std::exchange(_cycle, leaderboard.Cycle());
    if (_cycle != previousCycle && leaderboard.LoadingState() == LeaderboardLoadingState::Ready) leaderboard.Load();
    // Reads the loading state again, because the call of Load above may have changed it. While
    // loading, the list keeps its rows.
    if (_scroller && leaderboard.LoadingState() != LeaderboardLoadingState::Loading) ShowRows();
}

// Scrolling moves the list without a change of the board, so the buttons can't be left to Refresh.
void LeaderboardDisplay::OnFrame() {
    if (_scroller) ShowScrollButtons();
}

// Reads the offset before the source is set and restores it afterwards, so that a refresh doesn't
// move the list away from where the player has scrolled.
void LeaderboardDisplay::ShowRows() {
    _playerRow = FindPlayerRow();
    float offset = _scroller->Offset();
    _scroller->SetSource(this);
    _scroller->ScrollTo(offset);
}

// Returns an index into the loaded entries, not a rank, or -1 if the player isn't among them.
// ScrollTo and ShowScrollButtons both accept -1. Needs a board, which Refresh guarantees.
int LeaderboardDisplay::FindPlayerRow() const {
    const auto& entries = Board()->LoadedEntries();
    auto player = std::ranges::find_if(entries, [&](const LeaderboardEntry& entry) { return Board()->IsPlayer(entry); });
    return player == entries.end() ? -1 : static_cast<int>(player - entries.begin());
}

void LeaderboardDisplay::ScrollTo(int row) {
    constexpr float Seconds = 0.3f;
    if (!_scroller || row < 0 || row >= RowCount()) return;
    // Takes the height of the target row as the height of all rows. With a view of 600, rows of
    // 100 and a position of 0.5, 6 rows are visible and 3 stay above the target, so row 10 jumps
    // to row 7.
    float visibleRows = _scroller->ViewSize() / (_scroller->RowEnd(row) - _scroller->RowStart(row));
    // The limit of visibleRows - 1 keeps the target itself in view: at position 1, 5 of the 6 rows
    // are above it. It can't fall below 0, even if the view is smaller than a row.
    int rowsAbove = static_cast<int>(std::min(visibleRows * _scrolledRowPosition, std::max(visibleRows - 1, 0.0f)));
    _scroller->JumpTo(std::max(row - rowsAbove, 0), Seconds);
}

void LeaderboardDisplay::ScrollToPlayer() { ScrollTo(_playerRow); }

void LeaderboardDisplay::ShowScrollButtons() const {
    constexpr float Near = 50;
    auto show = [](const Engine::Ref<Engine::Button>& button, bool isShown) {
        if (button) button->GetObject().SetActive(isShown);
    };
    // If the content is shorter than the view, hiddenBelow is negative and the down button stays
    // hidden.
    float hiddenAbove = _scroller->Offset(), hiddenBelow = _scroller->ContentSize() - _scroller->ViewSize() - hiddenAbove;
    show(_upButton, hiddenAbove > Near);
    show(_downButton, hiddenBelow > Near);
    // Offers the jump only if the player's row is loaded but not active in the scroller at the
    // moment.
    show(_playerButton, _playerRow >= 0 && !_scroller->ActiveRow(_playerRow));
}

int LeaderboardDisplay::RowCount() const { return Board() ? static_cast<int>(Board()->LoadedEntries().size()) : 0; }

void LeaderboardDisplay::ShowRow(int index, Engine::StageObject& row) {
    if (index >= RowCount()) return;  // a new cycle has begun, and the list isn't updated yet
    const LeaderboardEntry& entry = Board()->LoadedEntries()[index];
    if (auto* view = row.GetComponent<LeaderboardParticipantView>()) view->SetData(*Board(), entry, RewardsOf(*Board(), entry));
}

// Returns null if the leaderboard has no reward table or the rank matches no entry, and the row
// then shows no reward. The entry count is needed for the percent ranges.
const RankRewards* LeaderboardDisplay::RewardsOf(const LeaderboardInstance& leaderboard, const LeaderboardEntry& entry) {
    const LeaderboardRewardTable* table = leaderboard.Definition().RewardTable();
    return table ? table->TryGetMatchingEntry(entry.Rank(), leaderboard.EntryCount()) : nullptr;
}

void LeaderboardRewardEntryView::SetData(const std::string& label, const RankRewards& rewards, bool isPlayerInRange) {
    SetText(_rangeText, label);
    ShowRewards(_rewardDisplay, &rewards);
    SetToggle(_isPlayerInRange, isPlayerInRange);
}

// The rows point to entries inside the table, so they must not be kept longer than the table. They
// have the order in which TryGetMatchingEntry searches: exact ranks, then percent ranges.
std::vector<LeaderboardRewardTableDisplay::RowData> LeaderboardRewardTableDisplay::BuildRows(const LeaderboardRewardTable& table) {
    std::vector<RowData> rows;
    int highest = 0;
    for (const auto& entry : table.ExactRankEntries()) {
        rows.push_back({&entry, entry.GetRangeLabel()});
        highest = std::max(highest, entry.To());
    }
    for (const auto& entry : table.PercentRanges()) {
        // The first percent range also covers ranks that the exact entries take first, so its
        // label starts at the first rank left over. With exact ranks up to 10 and a range up to
        // 0.1, it reads 11 to 10 percent. An unbounded entry makes highest the largest int, where
        // adding 1 would overflow, so the normal label is used.
        bool followsRanks = &entry == &table.PercentRanges().front() && highest > 0 && highest < std::numeric_limits<int>::max();
        rows.push_back({&entry, followsRanks ? fmt::format("{}-{}", highest + 1, FormatHelper::FormatPercent(std::lrint(entry.To() * 100)))
                                             : entry.GetRangeLabel()});
    }
    return rows;
}

void LeaderboardRewardTableDisplay::Refresh(LeaderboardInstance& leaderboard) {
    auto rows = leaderboard.Definition().RewardTable() ? BuildRows(*leaderboard.Definition().RewardTable()) : std::vector<RowData>();
    _rows.UpdateActiveStates(static_cast<int>(rows.size()));
    bool isFound = false;
    for (int i = 0; i < std::ssize(rows); ++i) {
        // Ranges can overlap, but only the first match pays. Rank 5 fits both 1-10 and the best
        // half, and only the row for 1-10 is marked.
        bool isPlayersRow = !isFound && leaderboard.IsRanked() && rows[i].Entry->Contains(leaderboard.PlayerEntry().Rank(), leaderboard.EntryCount());
        isFound = isFound || isPlayersRow;
        _rows[i].SetData(rows[i].Label, *rows[i].Entry, isPlayersRow);
    }
    // Also on for a player without a rank, but never for an empty table.
    SetToggle(_playerOutsideRowsToggle, !rows.empty() && !isFound);
}

void LeaderboardWindowController::PrepareToOpenWindow(LeaderboardDefinition& leaderboard) {
    for (const auto& view : _views) {
        if (view) view->SetDefinition(&leaderboard);
    }
}

void PeriodicLeaderboardController::OnCreate() {
    ALeaderboardView::OnCreate();
    if (_claimButton) _claimButton->Clicked.AddListener({this, &PeriodicLeaderboardController::OnClaimButtonClicked});
}

void PeriodicLeaderboardController::Refresh(LeaderboardInstance& leaderboard) {
    SetText(_rankText, leaderboard.IsRanked() ? FormatHelper::FormatLargeNumber(leaderboard.PlayerEntry().Rank()) : "---");
    // A claimable reward from an earlier cycle keeps this off, even if the player has no score and
    // no rank now.
    SetToggle(_notRankedToggle, leaderboard.Score() <= 0 && !leaderboard.IsRanked() && !leaderboard.Past().IsRewardClaimable());
    SetToggle(_claimable, leaderboard.Past().IsRewardClaimable());
    // Keeps the shown instance, so that the button claims exactly the reward that the player sees.
    _rewardInstance = leaderboard.Past().TryResolveLastReward();
    ShowReward(_rewardDisplay, _rewardInstance);
}

void PeriodicLeaderboardController::OnClaimButtonClicked() {
    // The button can be used without a check, because OnCreate adds this handler only if there is
    // one. The board can be gone, since the definition may be set to null.
    if (Board()) Board()->Past().TryClaimReward(_rewardInstance, std::make_shared<Orvo::Rewards::FlyInClaimMetaData>(&_claimButton->GetTransform()));
}

// Refresh can run many times while the window is open, and _isOpen keeps it from starting Open
// again. Nothing waits for the task that Open returns.
void LeaderboardRewardClaimController::Refresh(LeaderboardInstance& leaderboard) {
    if (!_isOpen && leaderboard.Past().IsRewardClaimable()) Open(leaderboard);
}

Engine::Task<> LeaderboardRewardClaimController::Open(LeaderboardInstance& leaderboard) {
    constexpr float SecondsToTryAgain = 60;
    // Marks the view as busy until the coroutine ends, whichever way it ends.
    Engine::Busy open(_isOpen);
    while (IsVisible() && leaderboard.Past().IsRewardClaimable()) {
        Orvo::View::WindowReturnData answer = co_await Orvo::View::AnswerOf(_claimWindow->OpenWindow(&leaderboard.Definition()));
        // An answer that names a window ends the loop. Otherwise the next attempt follows after 60
        // seconds, if the view is still visible and the reward still claimable. After the loop has
        // ended, a later Refresh can start it again.
        if (answer.windowDefinition) co_return;
        co_await Engine::Seconds(SecondsToTryAgain);
    }
}

void LeaderboardRewardClaimWindowController::OnCreate() {
    WindowController::OnCreate();
    _claimButton->Clicked.AddListener({this, &LeaderboardRewardClaimWindowController::OnClaimClicked});
}

void LeaderboardRewardClaimWindowController::PrepareToOpenWindow(LeaderboardDefinition& leaderboard) {
    _visual.ApplyPresets(&leaderboard.ScoreVisualPresetBundle());
    _rewardInstance = leaderboard.Board().Past().TryResolveLastReward();
    // Remembers which cycle the shown reward belongs to. IsOutdated compares it with the board's
    // latest finished cycle.
    _cycle = leaderboard.Board().Past().Cycle();
    int rank = leaderboard.Board().Past().LastRankedLeaderboardRank();
    SetText(_rankText, rank > 0 ? FormatHelper::FormatLargeNumber(rank) : "---");
    ShowReward(_rewardDisplay, _rewardInstance);
    // Runs on by itself, so the rank and the reward appear without waiting for the entries.
    LoadRows(&leaderboard.Board());
}

// A null entry hides the row. SetData gets no rewards here, so the rows in this window show only
// the entries.
static void ShowRow(const Engine::Ref<LeaderboardParticipantView>& view, const LeaderboardInstance& leaderboard, const LeaderboardEntry* entry) {
    if (!view) return;
    view->GetObject().SetActive(entry);
    if (entry) view->SetData(leaderboard, *entry);
}

// Takes the Ref by value, so that the coroutine has its own copy after the caller has returned.
Engine::Task<> LeaderboardRewardClaimWindowController::LoadRows(Engine::Ref<LeaderboardInstance> leaderboard) {
    // Hides all rows first, because the views may still show entries from the last time and the
    // answers arrive later.
    ShowRow(_playerEntry, *leaderboard, nullptr);
    for (const auto& view : _topEntries) ShowRow(view, *leaderboard, nullptr);
    auto best = co_await leaderboard->Past().GetParticipatedVersionTopEntries(static_cast<int>(_topEntries.size()));
    // An unknown answer fills no row, and a short list leaves the remaining views hidden.
    for (std::size_t i = 0; best && i < std::min(_topEntries.size(), best->size()); ++i) ShowRow(_topEntries[i], *leaderboard, &(*best)[i]);
    // Avoids showing the player twice. With three top rows, a player at rank 2 is already visible,
    // while one at rank 57 gets the separate row below. If the top entries are unknown, the
    // player's own entry is still requested.
    if (best && std::ranges::any_of(*best, [&](const LeaderboardEntry& entry) { return LeaderboardInstance::IsPlayer(entry); })) co_return;
    auto player = co_await leaderboard->Past().GetParticipatedVersionPlayerEntry();
    if (player && player->Ranked()) ShowRow(_playerEntry, *leaderboard, &*player);
}

void LeaderboardRewardClaimWindowController::OnWindowOpening() {
    WindowController::OnWindowOpening();
    ListenWhileOpen(CurrentContext().Board().Changed, {this, &LeaderboardRewardClaimWindowController::OnChanged});
}

// Returns true if another cycle has ended since the window was opened. The shown reward was then sent by letter.
bool LeaderboardRewardClaimWindowController::IsOutdated() const { return _cycle != CurrentContext().Board().Past().Cycle(); }

void LeaderboardRewardClaimWindowController::OnChanged() {
    // The board also changes for other reasons, such as new scores, and these must not disturb the
    // window. Only a newly finished cycle makes it show the next reward or close.
    if (!IsOutdated()) return;
    if (CurrentContext().Board().Past().IsRewardClaimable()) ShowAgain();
    else CloseWindow();
}

void LeaderboardRewardClaimWindowController::OnClaimClicked() {
    // The cycle may have ended just before the click. The remembered reward then no longer belongs
    // to the board's latest finished cycle and must not be claimed here.
    if (IsOutdated()) return;
    Engine::Transform* source = _rewardDisplay ? &_rewardDisplay->GetObject().GetTransform() : nullptr;
    // Configured claim data takes precedence. Without it, the reward flies in from its display, or
    // source is null if there is no display.
    auto claim = _claimMetaData ? _claimMetaData : std::make_shared<Orvo::Rewards::FlyInClaimMetaData>(source);
    // Closes only after a successful claim, so the player can try again after a failed one.
    if (CurrentContext().Board().Past().TryClaimReward(_rewardInstance, claim)) CloseWindow();
}

void LeaderboardSeasonComponent::InitializeModule() {
    for (const auto& view : _views) {
        // Passes null on if the module has no leaderboard, and the views then stay without a
        // board.
        if (view) view->SetDefinition(Module()->Leaderboard());
    }
}
// Takes the leaderboard away from the views, so that they don't keep following it after the module
// has ended.
void LeaderboardSeasonComponent::TerminateModule() {
    for (const auto& view : _views) {
        if (view) view->SetDefinition(nullptr);
    }
}

void LeaderboardButtonComponent::InitializeModule() {
    ListenToClicks(_button, {this, &LeaderboardButtonComponent::OnClicked});
    // The ranked toggle depends on the player's place on the board, so the button follows the
    // board's changes too.
    if (auto* leaderboard = Module()->Leaderboard()) ListenTo(leaderboard->Board().Changed);
}

void LeaderboardButtonComponent::Refresh() {
    ASeasonModuleComponent::Refresh();
    SetToggle(_isRankedToggle, Module() && Module()->IsRanked());
}

void LeaderboardButtonComponent::OnClicked() {
    LeaderboardDefinition* leaderboard = Module() ? Module()->Leaderboard() : nullptr;
    if (!leaderboard) return;
    // A waiting reward opens the window even if the score is too low for the current cycle,
    // because the player couldn't reach the reward otherwise. With a minimum of 100 and no reward
    // waiting, a player who still needs more score gets the bubble with 100 instead.
    if (!leaderboard->Board().RequiresMoreScoreToEnlist() || leaderboard->Board().Past().IsRewardClaimable()) return Module()->OpenWindow();
    if (!_minEnlistInfoBubble) return;
    _minEnlistInfoBubble->AddParameter(_minScoreParameterKey, FormatHelper::FormatLargeNumber(std::llround(leaderboard->MinScoreToEnlist())));
    _minEnlistInfoBubble->TryShowBubble();
}

void ALeaderboardView::Describe(Engine::TypeBuilder<ALeaderboardView>& type) {
    type.Base<AViewBehaviour>().Field("leaderboard", &ALeaderboardView::_definition);
}
void LeaderboardDisplay::Describe(Engine::TypeBuilder<LeaderboardDisplay>& type) {
    using Self = LeaderboardDisplay;
    type.Base<ALeaderboardView>();
    type.Fields<&Self::_scroller, &Self::_upButton, &Self::_downButton, &Self::_playerButton, &Self::_playerView>();
    type.Field("loadingState", &Self::_loadingMultiState).Shows<LeaderboardLoadingState>();
    type.Fields<&Self::_timerView, &Self::_isLocalToggle, &Self::_isOverToggle>();
    type.Field("visual", &Self::_scoreVisualDisplay);
    // The part of the view that stays above the row that ScrollTo jumps to: 0 puts the row at the
    // top, 1 at the bottom.
    type.Field<&Self::_scrolledRowPosition>().Between(0, 1);
}
void LeaderboardRewardEntryView::Describe(Engine::TypeBuilder<LeaderboardRewardEntryView>& type) {
    type.Fields<&LeaderboardRewardEntryView::_rangeText, &LeaderboardRewardEntryView::_rewardDisplay,
                &LeaderboardRewardEntryView::_isPlayerInRange>();
}
void LeaderboardRewardTableDisplay::Describe(Engine::TypeBuilder<LeaderboardRewardTableDisplay>& type) {
    type.Base<ALeaderboardView>();
    type.Fields<&LeaderboardRewardTableDisplay::_rows, &LeaderboardRewardTableDisplay::_playerOutsideRowsToggle>();
}
void LeaderboardWindowController::Describe(Engine::TypeBuilder<LeaderboardWindowController>& type) {
    type.Base<BaseWindowController>();
    type.Field<&LeaderboardWindowController::_views>().Needed();
    type.Field("default", &LeaderboardWindowController::_defaultDefinition);
}
void PeriodicLeaderboardController::Describe(Engine::TypeBuilder<PeriodicLeaderboardController>& type) {
    using Self = PeriodicLeaderboardController;
    type.Base<ALeaderboardView>();
    type.Fields<&Self::_rewardDisplay, &Self::_rankText>();
    type.Field("claimableToggle", &Self::_claimable);
    type.Fields<&Self::_notRankedToggle, &Self::_claimButton>();
}
void LeaderboardRewardClaimController::Describe(Engine::TypeBuilder<LeaderboardRewardClaimController>& type) {
    // Needed, because Open uses the window without checking for null.
    type.Base<ALeaderboardView>().Field("claimWindow", &LeaderboardRewardClaimController::_claimWindow).Needed();
}
void LeaderboardRewardClaimWindowController::Describe(Engine::TypeBuilder<LeaderboardRewardClaimWindowController>& type) {
    using Self = LeaderboardRewardClaimWindowController;
    type.Base<BaseWindowController>();
    type.Fields<&Self::_visual, &Self::_rankText, &Self::_rewardDisplay, &Self::_playerEntry, &Self::_topEntries, &Self::_claimMetaData>();
    // Needed, because OnCreate adds its click handler without checking for null.
    type.Field<&Self::_claimButton>().Needed();
}
void LeaderboardSeasonComponent::Describe(Engine::TypeBuilder<LeaderboardSeasonComponent>& type) {
    type.Base<ASeasonModuleComponent>().Field("views", &LeaderboardSeasonComponent::_views).Needed();
}
void LeaderboardButtonComponent::Describe(Engine::TypeBuilder<LeaderboardButtonComponent>& type) {
    using Self = LeaderboardButtonComponent;
    type.Base<ASeasonModuleComponent>();
    type.Field<&Self::_leaderboard>();
    type.Field<&Self::_button>().Needed();
    type.Field<&Self::_isRankedToggle>();
    // OnClicked fills the placeholder under the name in _minScoreParameterKey, so the two names
    // must match.
    type.Field("minScoreBubble", &Self::_minEnlistInfoBubble).Placeholders({"minScore"});
    type.Field("minScoreParameter", &Self::_minScoreParameterKey);
}

}  // namespace Entities::Leaderboards
