/*
 * Displays a challenge's progress rewards and keeps the display in step with the module.
 * InitializeModule connects the button and the scroller, and Refresh then fills the texts, toggles
 * and timer before it shows the rewards. Without a scroller, ShowList passes all steps to a plain
 * list. With one, ShowWindow selects a range of steps, the scroller asks for its rows through
 * RowCount and ShowRow, and PlaceBar fits the bar to the positions of those rows.
 */
#include "engine/types/Type.h"
#include "framework/core/localization/LocalizeStringEvent.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/widgets/progress/ProgressBars.h"
#include "framework/ui/widgets/scrolling/RecyclingList.h"
#include "framework/ui/widgets/timers/TimerViews.h"
#include "liveops/board/BoardLadderViews.h"
#include "liveops/challenges/ChallengeProgressRewards.h"
#include "liveops/challenges/CheckpointChallengeModule.h"

namespace Entities::Seasonality {

// Shows the rewards for progress in a challenge. Shows either all rewards in one list, or a scrolling list of the rewards around the player's
// progress, with a progress bar behind them.
class ChallengeProgressRewardsComponent : public Orvo::Seasonality::ASeasonModuleComponent<AChallengeProgressRewardsModule>,
                                          public Orvo::CustomUI::IRecyclingListSource {
public:
    static void Describe(Engine::TypeBuilder<ChallengeProgressRewardsComponent>& type);
    void Refresh() override;

    // Rows are counted within the window, not within the whole reward list; ShowRow adds
    // _windowStart to get the step.
    int RowCount() const override { return _windowCount; }
    void ShowRow(int index, Engine::StageObject& row) override;

protected:
    void InitializeModule() override;
    void TerminateModule() override;

private:
    void ShowList();
    void ShowWindow();
    void PlaceBar();
    float FilledRows() const;

    Engine::Ref<Orvo::Localization::LocalizeStringEvent> _title;
    Engine::Ref<Orvo::Localization::LocalizeStringEvent> _floorsUntilReset;  // its text contains {FLOORS}
    Engine::Ref<Engine::Button> _claimButton;
    Orvo::View::ToggleRef _isClaimableToggle;
    Orvo::View::TextRef _currentProgressText;
    Engine::Ref<Orvo::Timer::SimpleTimerView> _resetTimer;
    Orvo::View::ToggleRef _hasResetToggle;
    Engine::Ref<Orvo::CustomUI::AnimatedProgressBarController> _progressBar;
    Orvo::CustomUI::DynamicStageObjectList<BoardProgressRewardDisplay> _entries;

    Engine::Ref<Orvo::CustomUI::RecyclingList> _scroller;  // used instead of _entries if set
    Engine::Ref<Engine::RectTransform> _progressBarRoot;   // inside the content of the scroller
    // The window begins this many steps before the first unclaimed one, or at the start of the
    // list if fewer are claimed.
    int _claimedDisplayCount = 5;
    int _unclaimedDisplayCount = 20;
    int _windowStart = 0;
    int _windowCount = 0;
};

using Orvo::Rewards::RewardLadder;

void ChallengeProgressRewardsComponent::InitializeModule() {
    ListenToClicks(_claimButton, {Module(), [rewards = Module()] { rewards->ClaimAllRewards(); }});
    _windowStart = _windowCount = 0;  // the rows of the previous challenge, because the new one may have fewer rewards
    // Without a scroller, the bar jumps to the current progress, so that it doesn't move there
    // from the value of the previous challenge.
    if (_scroller) _scroller->SetSource(this);
    else if (_progressBar) _progressBar->JumpToProgress(RewardLadder::Progress(Module()->Rewards(), Module()->MaxProgress()));
}
void ChallengeProgressRewardsComponent::TerminateModule() {
    // ShowRow uses the module without a check, so the scroller must stop asking for rows when the
    // module goes away.
    if (_scroller) _scroller->SetSource(nullptr);
}

void ChallengeProgressRewardsComponent::Refresh() {
    ASeasonModuleComponent::Refresh();
    if (!Module()) return;
    Orvo::View::SetToggle(_isClaimableToggle, Module()->HasClaimableRewards());
    Orvo::View::SetNumber(_currentProgressText, Module()->MaxProgress());
    if (_title) _title->SetTerm(Module()->Title());
    auto* challenge = Module()->TryGetModule<CheckpointChallengeModule>();
    if (_floorsUntilReset && challenge) _floorsUntilReset->SetParameterValue("FLOORS", challenge->CheckpointStageInterval());
    Orvo::TimeSpan untilReset = Module()->TimeUntilPeriodicReset();
    // A reset is announced only if it comes before the season ends: if the season has 2 days left
    // and the reset is 3 days away, the timer stays hidden. Zero means that no reset is pending.
    bool isBeforeEnd = untilReset > Orvo::TimeSpan::zero() && Orvo::Timer::TimerUtils::UtcNow() + untilReset < Module()->ParentSeason()->EndDate();
    std::string resetTimerID = isBeforeEnd ? Module()->ResetTimerID() : "";
    Orvo::View::SetToggle(_hasResetToggle, !resetTimerID.empty());
    if (_resetTimer) _resetTimer->SetTimerID(resetTimerID);
    if (_scroller) ShowWindow();
    else ShowList();
}

void ChallengeProgressRewardsComponent::ShowList() {
    const auto& steps = Module()->Rewards();
    if (_progressBar) _progressBar->SetProgress(RewardLadder::Progress(steps, Module()->MaxProgress()));
    // Without a template for the entries, only the bar is shown.
    if (!_entries.Template()) return;
    _entries.ShowAll(steps, [this](auto& entry, const auto& step) { entry.SetData(step, Module()->StateOf(step.Goal)); });
}

// Shows a part of the list: the last claimed reward, and some rewards before and after it.
void ChallengeProgressRewardsComponent::ShowWindow() {
    int claimed = Module()->ClaimedRewardsCount();
    // The limit has to grow with the number of claimed rewards, or the list might end before the
    // unclaimed ones. This can rebuild the list, so Rewards() is read only afterwards.
    Module()->SetDisplayLimit(claimed + _unclaimedDisplayCount);
    _windowStart = std::max(claimed - _claimedDisplayCount, 0);
    // Example with the default counts: 12 claimed of 40 steps gives a limit of 32 and a start of
    // 7. The window then has 32 - 7 = 25 rows, for the steps 7 to 31.
    _windowCount = std::max(std::min(static_cast<int>(Module()->Rewards().size()), claimed + _unclaimedDisplayCount) - _windowStart, 0);
    _scroller->Reload();
    // With no rows, the upper bound of the clamp below would be -1, and PlaceBar would ask for a
    // row that doesn't exist.
    if (_windowCount == 0) return;
    // Jumps to the last claimed reward: with 12 claimed and a start of 7, that is row 4. With none
    // claimed, the clamp turns -1 into row 0.
    _scroller->JumpTo(std::clamp(claimed - 1 - _windowStart, 0, _windowCount - 1), 0, 0.5f);
    PlaceBar();
}

void ChallengeProgressRewardsComponent::ShowRow(int index, Engine::StageObject& row) {
    const auto& step = Module()->Rewards()[_windowStart + index];
    if (auto* display = row.GetComponent<BoardProgressRewardDisplay>()) display->SetData(step, Module()->StateOf(step.Goal));
}

// Places the bar from the middle of the first row to the middle of the last row.
void ChallengeProgressRewardsComponent::PlaceBar() {
    auto middle = [this](int row) { return (_scroller->RowStart(row) + _scroller->RowEnd(row)) / 2; };
    float first = middle(0), length = middle(_windowCount - 1) - first;
    if (_progressBarRoot) {
        bool isVertical = _scroller->Direction() == Engine::Axis::Vertical;
        Engine::Vector2 position = _progressBarRoot->AnchoredPosition();
        _progressBarRoot->SetSizeAlong(_scroller->Direction(), length);
        // Only the position along the scroll direction changes. It is negated for vertical lists,
        // because row positions grow downwards and y grows upwards.
        _progressBarRoot->SetAnchoredPosition(isVertical ? Engine::Vector2(position.x, -first) : Engine::Vector2(first, position.y));
    }
    if (!_progressBar) return;
    float rows = FilledRows();
    // On the last row, both indices are the same, so the interpolation below adds nothing and
    // doesn't read past the end.
    int rowBefore = static_cast<int>(rows), rowAfter = std::min(rowBefore + 1, _windowCount - 1);
    // Rows can differ in size, so the fill is interpolated between the middles of rows. With
    // middles at 50, 150 and 350 and 1.5 filled rows, the end is at 250, which is 200 of 300, or
    // two thirds of the bar.
    float distance = middle(rowBefore) + (middle(rowAfter) - middle(rowBefore)) * (rows - static_cast<float>(rowBefore)) - first;
    // With a single row the length is 0, and rows is also 0, so the bar is empty and nothing is
    // divided by zero.
    _progressBar->JumpToProgress(length > 0 ? distance / length : rows);
}

// Returns the filled part of the bar, in rows. For example, 2.5 is halfway between the third and the fourth row.
float ChallengeProgressRewardsComponent::FilledRows() const {
    const auto& steps = Module()->Rewards();
    // next is the window row of the first reward that isn't reached. Below 1, no row in the window
    // is reached; from _windowCount on, all of them are.
    int reachedCount = Module()->ReachedRewardCount(), next = reachedCount - _windowStart;
    if (next < 1) return 0;
    if (next >= _windowCount) return static_cast<float>(_windowCount - 1);
    int from = steps[reachedCount - 1].Goal, to = steps[reachedCount].Goal;
    // With a start of 7, 10 reached rewards, the goals 50 and 55 and progress 52, next is 3 and
    // the result is 2 + 2/5 = 2.4. The goal after the last reached one is above the progress, so
    // the fraction stays below 1.
    return static_cast<float>(next - 1) + Orvo::View::SafeRatio(static_cast<float>(Module()->MaxProgress() - from), static_cast<float>(to - from));
}

void ChallengeProgressRewardsComponent::Describe(Engine::TypeBuilder<ChallengeProgressRewardsComponent>& type) {
    using Self = ChallengeProgressRewardsComponent;
    type.Base<ABaseSeasonModuleComponent>();
    type.Fields<&Self::_title, &Self::_claimButton, &Self::_isClaimableToggle, &Self::_currentProgressText, &Self::_resetTimer,
                &Self::_hasResetToggle, &Self::_progressBar, &Self::_entries, &Self::_scroller, &Self::_progressBarRoot>();
    type.Field<&Self::_floorsUntilReset>().Placeholders({"FLOORS"});
    type.Field<&Self::_claimedDisplayCount>().AtLeast(0);
    // At least 1, so that the first reward is visible even when none is claimed.
    type.Field<&Self::_unclaimedDisplayCount>().AtLeast(1);
}

}  // namespace Entities::Seasonality
