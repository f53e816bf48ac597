/*
 * Shows quests, quest categories and point ladders, and passes the player's clicks on to them. A
 * category display refreshes at the end of the frame after its category has changed, gives each
 * shown quest a row and hides the rows left over. Rows are reused, so each Show must set
 * everything that the previous quest may have left. Claims and swaps run as tasks that wait for
 * animations, during which a row may get another quest. Refreshes pause while a row shows a fresh
 * claim.
 */
#include "liveops/quests/QuestViews.h"

#include "engine/Time.h"
#include "engine/draw/Sprite.h"
#include "engine/input/RepeatedTaps.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScreenRect.h"
#include "framework/core/localization/LocalizeStringEvent.h"
#include "framework/core/text/FormatHelper.h"
#include "framework/economy/displays/RewardDisplays.h"
#include "framework/economy/displays/RewardInfo.h"
#include "framework/economy/rewards/Chests.h"
#include "framework/ui/widgets/progress/ProgressBarDecorators.h"
#include "framework/ui/widgets/progress/ProgressBars.h"
#include "framework/ui/widgets/timers/TimerViews.h"
#include "framework/ui/window/AInfoBubbleController.h"
#include "framework/ui/window/AskPlayer.h"
#include "framework/ui/window/ConfirmationWindow.h"
#include "framework/ui/window/WindowDefinition.h"
#include "liveops/quests/CountingQuests.h"
#include "liveops/quests/QuestCategoryInstance.h"

namespace Orvo::QuestSystem {

using Orvo::View::SetText;
using Orvo::View::SetToggle;

// Explains the contents of a chest only while it can't be claimed, because otherwise a click claims it.
static void ExplainChest(const Engine::Ref<Rewards::RewardsInfoBubbleButton>& button, const Rewards::Reward& reward, bool isClaimable) {
    if (!button) return;
    auto* chest = Engine::As<Rewards::ChestRewardInstance>(reward.get());
    button->GetObject().SetActive(chest && !isClaimable);
    // For other rewards the button keeps its old data, but it is hidden then.
    if (chest) button->Data = Rewards::RewardsInfo{chest->Definition()->RewardGenerator()};
}

// Animates the progress, unless the bar shows another quest than before.
static void ShowProgress(const Engine::Ref<CustomUI::AnimatedProgressBarController>& bar, float progress, bool isOther) {
    if (!bar) return;
    if (isOther) bar->JumpToProgress(progress);
    else bar->SetProgress(progress);
}

template <class Owner>
static void OnClick(const Engine::Ref<Engine::Button>& button, Owner* owner, void (Owner::*method)()) {
    if (button) button->Clicked.AddListener({owner, method});
}

void QuestDisplay::OnCreate() {
    OnClick(_claimButton, this, &QuestDisplay::OnClaimClicked);
    OnClick(_goButton, this, &QuestDisplay::OnGoClicked);
    OnClick(_swapButton, this, &QuestDisplay::OnSwapClicked);
}

// Returns the number of steps if there are few enough to show them separately, and 0 otherwise.
static int StepsToCount(const AQuestInstance& quest) {
    auto* counting = Engine::As<const ACountingQuest>(&quest);
    // A goal of 5 gives 5 segments. A goal of 1 or 7 gives 0, as do quests that don't count.
    return counting && counting->NextGoal() > 1 && counting->NextGoal() <= 6 ? counting->NextGoal() : 0;
}

void QuestDisplay::Show(const Quest& quest) {
    // Compared before _quest is overwritten. An expired row has no quest, so whatever it shows
    // next also counts as another one, and its bar jumps instead of moving.
    bool isOther = _quest != quest;
    _quest = quest;
    const AQuestDefinition& definition = *quest->Definition();
    if (_title) _title->SetTerm(quest->Title());
    if (_picture) _picture->SetSprite(definition.Picture());
    ShowProgress(_progressBar, quest->Progress(), isOther);
    if (_progressSteps) _progressSteps->SetSegmentCount(StepsToCount(*quest));
    SetText(_progressText, quest->ProgressText());
    // Rounds to the nearest percent, so a progress of 0.996 already gives 100 although the quest
    // isn't completed.
    SetText(_percentageText, Orvo::Utils::FormatHelper::FormatPercent(std::lrint(quest->Progress() * 100)));
    SetText(_pointsText, fmt::format("+{}", definition.Points()));
    SetToggle(_hasPointsToggle, definition.Points() > 0);
    Rewards::Reward reward = quest->Reward();
    ShowReward(_rewardDisplay, reward);
    ExplainChest(_chestInfoButton, reward, quest->IsClaimable());
    ShowChain();
    using enum QuestDisplayState;
    if (_state) _state->ApplyState(quest->IsClaimable() ? Claimable : quest->IsClaimed() ? Claimed : InProgress);
    // A completed quest can still be claimed while its category is locked, so it doesn't depend on
    // CanProgress, which is false then.
    SetToggle(_canProgressToggle, quest->IsCompleted() || quest->CanProgress());
    ShowGoButton(isOther);
    // Category returns null while the category is locked, so it is checked before it is asked
    // about swaps.
    SetToggle(_canSwapToggle, !quest->IsCompleted() && quest->Category() && quest->Category()->CanSwapQuest());
}

// Returns false if the row has no expired look, and the caller then hides it.
bool QuestDisplay::TryShowExpired() {
    if (!_staysWhenExpired || !_state) return false;
    // The click handlers do nothing without a quest, so an expired row can't be claimed, swapped
    // or followed.
    _quest = nullptr;
    ExplainChest(_chestInfoButton, nullptr, false);
    SetToggle(_canGoToggle, false);
    SetToggle(_canSwapToggle, false);
    return _state->ApplyState(QuestDisplayState::Expired);
}

// If the button appears where the player has just claimed a reward, it ignores clicks for a moment. Otherwise a player who claims several rewards
// in a row would hit it by accident.
void QuestDisplay::ShowGoButton(bool isOther) {
    constexpr double SecondsToNotice = 1.5;
    bool canGo = !_quest->IsCompleted() && !_quest->IsClaimable() && _quest->Definition()->HasValidNavigation();
    // The button has just appeared if it belongs to another quest or was hidden before. This must
    // be worked out before _canGo is updated, or a reappearing button would go unnoticed.
    bool isNew = canGo && (isOther || !_canGo);
    _canGo = canGo;
    SetToggle(_canGoToggle, canGo);
    std::optional<Engine::Vector2> tapPosition = Engine::LastTapPosition();
    bool isUnderFinger =
        isNew && _goButton && tapPosition && Engine::ScreenRect(Engine::RectTransform::Of(_goButton->GetObject())).Contains(*tapPosition);
    // If the time is 10.0, clicks do nothing until 11.5. Other refreshes leave the value alone, so
    // they neither extend nor lift a block that is still running.
    if (isUnderFinger) _goBlockedUntil = Engine::Time::UnscaledNow() + SecondsToNotice;
}

void QuestDisplay::ShowChain() {
    if (!_chain.Template()) return;
    auto place = _quest->Category() ? _quest->Category()->PlaceInChain(*_quest) : std::nullopt;
    // A length of 0 hides all dots of a quest that isn't part of a chain.
    _chain.UpdateActiveStates(place ? place->Length : 0);
    for (int i = 0; place && i < place->Length; ++i) {
        using enum ProgressDotState;
        auto currentState = _quest->IsClaimable() ? Claimable : _quest->IsClaimed() ? Completed : InProgress;
        // For the third quest of four, the index is 2: dots 0 and 1 are completed, dot 2 shows the
        // quest's own state, and dot 3 is locked.
        _chain[i].ApplyState(i < place->Index ? Completed : i > place->Index ? Locked : currentState);
    }
}

void QuestDisplay::OnClaimClicked() {
    if (_quest && !IsAnimating()) Claim(_quest);
}
// Takes the quest by value, because the task must keep it alive and claim the one that was
// clicked, even if the row shows another quest after the animation.
Engine::Task<> QuestDisplay::Claim(Quest quest) {
    co_await _claimAnimation.Play().Ended();
    quest->TryClaim(&_claimButton->GetTransform(), _claimMetaData);
    // Asks the quest instead of using the result of TryClaim, because a quest with further steps
    // may have paid one without being fully claimed. Its row needn't be held then.
    if (!quest->IsClaimed()) co_return;
    // Set in the same frame as the claim, so that the refresh at the end of the frame already
    // finds the row claimed and waits. That is also why the state is applied here directly.
    _claimedAt = Engine::Time::UnscaledNow();
    if (_state && _quest == quest) _state->ApplyState(QuestDisplayState::Claimed);
}
bool QuestDisplay::ShowsClaimed() const {
    constexpr double SecondsOfClaimedRow = 1;
    // A row claimed at 20.0 holds back refreshes until 21.0.
    return Engine::Time::UnscaledNow() - _claimedAt < SecondsOfClaimedRow;
}
void QuestDisplay::OnGoClicked() {
    if (_quest && Engine::Time::UnscaledNow() >= _goBlockedUntil) _quest->Definition()->Navigate();
}
void QuestDisplay::OnSwapClicked() {
    if (_quest && !IsAnimating()) Swap(_quest);
}
Engine::Task<> QuestDisplay::Swap(Quest quest) {
    bool losesProgress = quest->Progress() > 0 && _swapQuestion;
    // Closing the question without an answer counts as a no, and the quest stays.
    if (losesProgress && !(co_await View::AskPlayer(_questionWindow.Get(), _swapQuestion.Get())).value_or(false)) co_return;
    co_await _switchOutAnimation.Play().Ended();
    // Not awaited, so the swap follows immediately while the animation runs.
    _switchInAnimation.Play();
    // Asks for the category again, because it may have been locked or left while the player was
    // deciding.
    if (quest->Category()) quest->Category()->SwapQuest(quest);
}

void QuestCategoryDisplay::OnCreate() {
    AViewBehaviour::OnCreate();
    Refresh();
}

void QuestCategoryDisplay::OnShow() {
    AViewBehaviour::OnShow();
    if (_nameText) _nameText->SetTerm(_category->LocalizedName());
    ListenWhileShown(_category->RunningCategory().StateUpdated.AtEndOfFrame, {this, &QuestCategoryDisplay::Refresh});
    // Also catches up on changes made while the display was hidden, because it doesn't listen
    // then.
    Core::CallOnEndOfFrame({this, &QuestCategoryDisplay::Refresh});  // views can't be added while others are being shown
}

void QuestCategoryDisplay::ShowRows(const Quests& quests) {
    // Includes the placed rows first, because the lists of special rows add theirs to the same parent.
    if (_specialRows.empty()) _quests.TryFindAndIncludeExistingObjects();
    // Counts the rows used in each pool, by the pool's address. Pools must therefore stay where
    // they are when _specialRows gets another one.
    std::map<const Rows*, int> usedRowCounts;
    int index = 0;
    for (const Quest& quest : quests) {
        AQuestDisplay* display = quest->Definition()->Display();
        Rows& rows = display ? _specialRows.try_emplace(display, display, _quests.Parent()).first->second : _quests;
        // Each pool hands out its rows from the start. If a plain, a special and another plain
        // quest follow each other, they get plain row 0, special row 0 and plain row 1.
        AQuestDisplay& row = rows[usedRowCounts[&rows]++];
        Engine::StageObject& object = row.GetObject();
        // Brings rows of different pools into the order of the quests. If plain rows are at 0 and
        // 1 and a special row at 2, the sequence plain, special, plain first uses 0 and 2. The
        // last row is at 1, which is less than 2, so it moves to 2 and the special row slides to
        // 1.
        if (object.SiblingIndex() < index) object.SetSiblingIndex(index);
        index = object.SiblingIndex();
        object.SetActive(true);
        row.Show(quest);
        // A quest in a hidden display stays new, and so still counts for badges.
        if (IsVisible()) quest->MarkAsSeen();
    }
    auto hideRest = [&](Rows& rows) {
        // Starts after the rows just used. A pool that got no quest this time has a count of 0, so
        // all its rows expire or disappear.
        for (int i = usedRowCounts[&rows]; i < rows.Count(); ++i) {
            if (!rows[i].TryShowExpired()) rows[i].GetObject().SetActive(false);
        }
    };
    hideRest(_quests);
    for (auto& [display, rows] : _specialRows) hideRest(rows);
}

// Also checks the other categories of the same list, because their rows would move if this category became shorter.
bool QuestCategoryDisplay::ShowsClaimed() const {
    const Engine::StageObject* list = &GetObject();
    for (const auto* parent = list->Parent(); parent; parent = parent->Parent()) {
        // Goes up to the root without stopping at the first match, so the outermost display that
        // contains this one is searched.
        if (parent->GetComponent<QuestCategoryDisplay>()) list = parent;
    }
    return std::ranges::any_of(list->GetComponentsInChildren<AQuestDisplay>(), [](const AQuestDisplay* row) { return row->ShowsClaimed(); });
}

Engine::Task<> QuestCategoryDisplay::RefreshLater() {
    co_await Engine::While([this] { return ShowsClaimed(); });
    // A display that was hidden meanwhile needs no refresh, because OnShow requests one.
    if (IsVisible()) Core::CallOnEndOfFrame({this, &QuestCategoryDisplay::Refresh});
}

// A claimed row stays for a moment, because otherwise the next click would hit the row that takes its place.
void QuestCategoryDisplay::Refresh() {
    if (ShowsClaimed()) {
        // Refresh may be called many times during the wait, but only one task waits.
        if (_delayedRefresh.IsDone()) _delayedRefresh = RefreshLater();
        return;
    }
    Quests quests = _category->RunningCategory().ShownQuests();
    // The size is checked because resize(1) would add a null quest to an empty list.
    if (_showsFirstOnly && quests.size() > 1) quests.resize(1);
    ShowRows(quests);
    auto place = quests.empty() ? std::nullopt : _category->RunningCategory().PlaceInChain(*quests.front());
    if (_progress) _progress->GetObject().SetActive(place.has_value());
    // The index starts at 0, so index 2 of length 5 is shown as "3 / 5".
    if (_progress && place) _progress->SetParameterValue("PROGRESS", fmt::format("{} / {}", place->Index + 1, place->Length));
    SetToggle(_isCompletedAndClaimedToggle, _category->RunningCategory().IsCompletedAndClaimed());
    SetToggle(_hasQuestsToggle, !quests.empty());
    SetToggle(_swapCooldownToggle, !_category->RunningCategory().CanSwapQuest());
    if (_swapTimer) _swapTimer->SetTimerID(_category->RunningCategory().SwapTimerID());
    auto* timed = Engine::As<ATimedQuestCategoryDefinition>(_category.Get());
    if (_timer) _timer->GetObject().SetActive(timed);
    if (_timer && timed) _timer->SetTimerID(timed->TimerID());
}

void QuestPointStepDisplay::OnCreate() { OnClick(_button, this, &QuestPointStepDisplay::OnClicked); }

// The step must be a valid index of the track's steps, as in the loop of
// QuestPointTrackDisplay::Show.
void QuestPointStepDisplay::Show(const std::shared_ptr<QuestPointTrack>& track, int step) {
    _track = track;
    _step = step;
    View::SetNumber(_pointsText, track->Steps()[step].Goal);
    Rewards::Reward reward = track->RewardOfStep(step);
    ShowReward(_rewardDisplay, reward);
    Rewards::ClaimState state = track->StateOfStep(step);
    ExplainChest(_chestInfoButton, reward, state == Rewards::ClaimState::Claimable);
    if (_button) _button->SetInteractable(state == Rewards::ClaimState::Claimable);  // otherwise, touches explain the reward
    if (_state) _state->ApplyState(state);
}

void QuestPointStepDisplay::OnClicked() {
    // The local copy keeps the track alive, because the claim notifies listeners that may make
    // this display show another track.
    if (auto track = _track) track->TryClaimStep(_step, &GetObject().GetTransform(), _claimMetaData);
}

void QuestPointTrackDisplay::Show(const Quest& quest) {
    auto track = std::dynamic_pointer_cast<QuestPointTrack>(quest);
    // Any other type of quest hides all steps, and the bar and text keep their last values.
    _steps.UpdateActiveStates(track ? static_cast<int>(track->Steps().size()) : 0);
    if (!track) return;
    for (int step = 0; step < std::ssize(track->Steps()); ++step) _steps[step].Show(track, step);
    // Stores the new track and compares the old one with it, so the bar jumps for another track
    // and moves for the same one.
    ShowProgress(_progressBar, track->Progress(), std::exchange(_track, track) != track);
    SetText(_pointsText, track->ProgressText());
}

void QuestDisplay::Describe(Engine::TypeBuilder<QuestDisplay>& type) {
    using Self = QuestDisplay;
    type.Fields<&Self::_claimAnimation, &Self::_switchOutAnimation, &Self::_switchInAnimation, &Self::_title, &Self::_picture, &Self::_progressBar,
                &Self::_progressSteps, &Self::_chestInfoButton, &Self::_chain, &Self::_progressText, &Self::_percentageText, &Self::_pointsText,
                &Self::_hasPointsToggle, &Self::_rewardDisplay, &Self::_claimMetaData, &Self::_canProgressToggle, &Self::_canGoToggle,
                &Self::_canSwapToggle, &Self::_claimButton, &Self::_goButton, &Self::_swapButton, &Self::_questionWindow, &Self::_swapQuestion,
                &Self::_staysWhenExpired>();
    type.Field<&Self::_state>().Shows<QuestDisplayState>();
}
void QuestCategoryDisplay::Describe(Engine::TypeBuilder<QuestCategoryDisplay>& type) {
    using Self = QuestCategoryDisplay;
    type.Base<AViewBehaviour>();
    // Needed, because showing and refreshing use the category without a check.
    type.Field<&Self::_category>().Needed();
    type.Fields<&Self::_showsFirstOnly, &Self::_quests, &Self::_nameText, &Self::_timer, &Self::_swapTimer, &Self::_isCompletedAndClaimedToggle,
                &Self::_hasQuestsToggle, &Self::_swapCooldownToggle>();
    // Must match the parameter name that Refresh sets.
    type.Field<&Self::_progress>().Placeholders({"PROGRESS"});
}
// The track and the step aren't described, because Show sets them.
void QuestPointStepDisplay::Describe(Engine::TypeBuilder<QuestPointStepDisplay>& type) {
    using Self = QuestPointStepDisplay;
    type.Fields<&Self::_pointsText, &Self::_rewardDisplay, &Self::_button, &Self::_chestInfoButton, &Self::_claimMetaData>();
    type.Field<&Self::_state>().Shows<Rewards::ClaimState>();
}
void QuestPointTrackDisplay::Describe(Engine::TypeBuilder<QuestPointTrackDisplay>& type) {
    type.Fields<&QuestPointTrackDisplay::_steps, &QuestPointTrackDisplay::_progressBar, &QuestPointTrackDisplay::_pointsText>();
}

}  // namespace Orvo::QuestSystem
