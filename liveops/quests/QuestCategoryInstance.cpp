/*
 * Runs the quests of a category while a manager is attached. Begin binds the saved data, and
 * RefreshUnlockState then switches between Initialize and Terminate as the unlock requirement
 * changes. A reset or swap first alters _data and marks it dirty, and later calls OnQuestsChanged,
 * which activates quests that have no category yet. Signals and quests can call back into this
 * code and even end the category, so loops that may change the list run over copies, and _manager
 * is checked again.
 */
#include "liveops/quests/QuestCategoryInstance.h"

#include "engine/callbacks/Busy.h"
#include "framework/core/events/Announce.h"
#include "framework/scheduling/timers/MomentTimer.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "liveops/quests/QuestGenerateStrategies.h"
#include "liveops/quests/QuestManager.h"
#include "services/news/Leftovers.h"

namespace Orvo::QuestSystem {

using Timer::Period;
using enum QuestClearingStrategy;

QuestCategoryInstance::~QuestCategoryInstance() = default;

bool QuestCategoryInstance::IsCompletedAndClaimed() const {
    // all_of is true for an empty list, so this check keeps a category without valid quests from
    // counting as completed.
    bool hasAny = std::ranges::any_of(CurrentQuests(), &AQuestInstance::IsValid);
    return hasAny && std::ranges::all_of(CurrentQuests(), [](const Quest& quest) { return quest->IsClaimed() || !quest->IsValid(); });
}

const QuestCategoryData& QuestCategoryInstance::DataOf(const AQuestCategoryDefinition& other) const {
    static const QuestCategoryData empty;
    return _manager ? *_manager->DataOf(other) : empty;
}

Quests QuestCategoryInstance::ShownQuests() const {
    Quests visibleQuests = _definition.GenerateStrategy().OneOfEachChain(CurrentQuests());
    std::erase_if(visibleQuests, [](const Quest& quest) { return !quest->IsVisible(); });
    // Claimable quests come first and claimed ones last; the stable sort keeps the earlier order
    // within each group. Claimed A, running B, claimable C and running D become C, B, D, A.
    std::ranges::stable_sort(visibleQuests, {}, [](const Quest& quest) { return quest->IsClaimable() ? 0 : quest->IsClaimed() ? 2 : 1; });
    return visibleQuests;
}

std::optional<QuestChainPlace> QuestCategoryInstance::PlaceInChain(const AQuestInstance& quest) const {
    return _definition.GenerateStrategy().PlaceInChain(*quest.Definition());
}

void QuestCategoryInstance::Begin(QuestManager& manager) {
    _manager = &manager;
    _data = manager.DataOf(_definition);
    ListenToRequirements();
    RefreshUnlockState();
    // Also needed for a locked category, whose quests must be entered so that completed ones can
    // be claimed. After Initialize, it skips those already entered.
    OnQuestsChanged();
}

void QuestCategoryInstance::End() {
    if (!_manager) return;
    // Subscriptions end first, so that no requirement can initialize the category again during the
    // shutdown. Terminate still needs the old _data to make its quests leave.
    _subscriptions.End();
    Terminate();
    _manager = nullptr;
    _data = std::make_shared<QuestCategoryData>();
    StateUpdated.Dispatch();
}

void QuestCategoryInstance::ListenToRequirements() {
    if (auto* unlock = _definition.UnlockRequirement()) unlock->AddFollower({this, &QuestCategoryInstance::RefreshUnlockState}, _subscriptions);
    if (auto* progress = _definition.ProgressionRequirement())
        progress->AddFollower({this, &QuestCategoryInstance::DispatchStateUpdated}, _subscriptions);
    for (const auto& quest : _definition.Definitions()) {
        if (quest) quest->AddFollower({this, &QuestCategoryInstance::DispatchStateUpdated}, _subscriptions);
    }
}

static Rewards::Reward Sum(const std::vector<EventQuestRewardClaimed>& claims) {
    auto rewards = std::make_shared<Rewards::MultiRewardInstance>();
    for (const auto& claim : claims) rewards->AddReward(claim.Reward);
    return rewards;
}

// Also works for a category that hasn't begun: its data come from the given manager, and _data
// becomes empty again at the end. The rewards are returned instead of sent, so the caller must
// hand them over.
Rewards::Reward QuestCategoryInstance::DeleteProgress(QuestManager& manager) {
    _data = manager.DataOf(_definition);
    Rewards::Reward unclaimed = Sum(Clear(ClearAllIncludingArchive));
    _data->ResetsCount = 0;
    _data->LastReset = _data->LastSwap = std::nullopt;
    _data->ChangeHistory().Given = std::nullopt;
    _data->SetDirty(Saving::DirtyFlag::OnEndOfFrame);
    if (_manager) End();
    else _data = std::make_shared<QuestCategoryData>();
    return unclaimed;
}

void QuestCategoryInstance::SendByLetter(const Rewards::Reward& unclaimed) const {
    // The name contains the number of resets: save ID "daily" with 4 resets gives quests_daily_4.
    // ResetQuests raises the count before it sends, so the new number is used.
    News::TrySendLeftovers(fmt::format("quests_{}_{}", _definition.SaveID(), ResetsCount()), unclaimed, "Quests/Title");
}

void QuestCategoryInstance::SendByLetter(Claims claims) const {
    SendByLetter(Sum(claims));
    for (auto& claim : claims) {
        claim.IsSentByLetter = true;
        Core::Announce("A quest's reward was sent by letter", claim);
    }
}

void QuestCategoryInstance::ReloadData() {
    if (!_manager) return;
    // The old quests must leave before _data is replaced, because Terminate finds them through it.
    // It also clears _isInitialized, so that Initialize runs again for the new data.
    Terminate();
    _data = _manager->DataOf(_definition);
    RefreshUnlockState();
    OnQuestsChanged();
}

void QuestCategoryInstance::RefreshUnlockState() {
    if (_definition.IsUnlocked()) return Initialize();
    if (!_isInitialized) return;
    Terminate();
    // Terminate made the quests leave; this enters them again in the locked state, where they
    // don't count but can be claimed.
    OnQuestsChanged();
}

void QuestCategoryInstance::Initialize() {
    if (_isInitialized) return;
    for (const Quest& quest : CurrentQuests()) quest->Leave();  // because they entered the locked category without counting
    // Set before OnInitializing, which may reach IsDue, and that returns false until this is set.
    _isInitialized = true;
    ListenToStrategy();
    // If the save has no set yet, it starts with the archived and current quests, which the player
    // has already received.
    if (AddsEachOnce() && !_data->History().Given) {
        _data->ChangeHistory().Given.emplace(Archive().begin(), Archive().end());
        MarkAsGiven();
    }
    Claims unclaimed = ArchiveRemovedQuests();
    if (_definition.SwapStrategy()) {
        auto nextSwap = [this] { return _data->LastSwap ? std::optional(Period::Day().EndFor(*_data->LastSwap).ToLocal()) : std::nullopt; };
        _swapTimer =
            std::make_shared<Orvo::Timer::MomentTimer>(SwapTimerID(), nextSwap, Engine::Action<>(this, &QuestCategoryInstance::DispatchStateUpdated));
    }
    OnInitializing();
    SendByLetter(std::move(unclaimed));
    OnQuestsChanged();
}

void QuestCategoryInstance::MarkAsGiven() {
    for (const Quest& quest : CurrentQuests()) _data->ChangeHistory().Given->insert(quest->Definition());
}

void QuestCategoryInstance::Terminate() {
    OnTerminating();
    _swapTimer = nullptr;
    _isInitialized = false;
    for (const Quest& quest : CurrentQuests()) quest->Leave();
}

void QuestCategoryInstance::ResetQuests(std::optional<QuestClearingStrategy> clearing) {
    if (_manager) QuestsWillReset.Dispatch();
    if (!_manager) return;  // a listener may have ended this category
    // Rewards are collected before the old quests are gone, but sent only when the new state is
    // complete, because letters and signals may run other code.
    Claims unclaimed = Clear(clearing.value_or(_definition.ClearingStrategy()));
    bool givesEachOnce = _data->History().Given.has_value();
    if (givesEachOnce) _data->ChangeHistory().Given->clear();
    GenerateQuests(true);
    // Adds the quests that survived the clearing, which Insert didn't add. This follows
    // GenerateQuests, so that the strategy chooses while the set is still empty.
    if (givesEachOnce) MarkAsGiven();
    ++_data->ResetsCount;
    _data->LastReset = _definition.CountReset(_data->LastReset);
    _data->SetDirty(Saving::DirtyFlag::OnEndOfFrame);
    SendByLetter(std::move(unclaimed));
    OnQuestsChanged();
    QuestsReset.Dispatch();
}

// Moves the quests to the archive without choosing new ones. ResetsCount and LastReset stay, but
// an empty timed category counts as due unless it allows having no quests or removes claimed ones.
void QuestCategoryInstance::ClearQuests() {
    Claims unclaimed = Clear(ClearAll);
    _data->SetDirty(Saving::DirtyFlag::OnEndOfFrame);
    SendByLetter(std::move(unclaimed));
    OnQuestsChanged();
}

void QuestCategoryInstance::ClearArchive() {
    _data->ClearArchive();
    _data->SetDirty(Saving::DirtyFlag::OnEndOfFrame);
    OnQuestsChanged();
}

// Resets the categories whose claimed quests are counted by quests of this category. Only resets them if they are due, because they have their own
// reset times. Such a reset may end this category, which sets _manager to null.
void QuestCategoryInstance::ResetCountedCategories() {
    if (_isResettingOthers) return;
    // Two due categories that count each other's claims would otherwise call each other without
    // end.
    Engine::Busy busy(_isResettingOthers);
    for (const Quest& quest : Quests(CurrentQuests())) {
        for (const auto& category : quest->CountsClaimsIn()) {
            if (category && _manager) _manager->ResetIfDue(*category);
        }
    }
}

// Removes the quests that clearing defines, and returns their earned but unclaimed rewards. The removed quests count as claimed for quests that count
// claims.
QuestCategoryInstance::Claims QuestCategoryInstance::Clear(QuestClearingStrategy clearing) {
    // For one running, one claimable and one claimed quest, KeepClaimable removes the first and
    // last, ClearClaimed only the last, and both ClearAll values remove all three.
    auto isRemoved = [clearing](const Quest& quest) {
        switch (clearing) {
            case None: return false;
            case KeepClaimable: return !quest->IsClaimable();
            case ClearClaimed: return quest->IsClaimed();
            default: return true;
        }
    };
    Claims unclaimed;
    for (const Quest& quest : Quests(CurrentQuests())) {
        if (!isRemoved(quest)) continue;
        quest->CountLastClaims(*this);
        CollectRewards(quest, unclaimed);
    }
    // Must come last, because CollectRewards has just moved the removed quests into the archive.
    if (clearing == ClearAllIncludingArchive) _data->ClearArchive();
    return unclaimed;
}

// Removes completed quests whose definition was removed by an update, because the player can't see them any more. Returns their rewards.
QuestCategoryInstance::Claims QuestCategoryInstance::ArchiveRemovedQuests() {
    Claims unclaimed;
    for (const Quest& quest : Quests(CurrentQuests())) {
        if (quest->IsValid() || !quest->IsClaimable()) continue;
        CollectRewards(quest, unclaimed);
        _data->SetDirty(Saving::DirtyFlag::OnEndOfFrame);
    }
    return unclaimed;
}

// Only gathers the reward; the caller must send or return it, or the player loses it. Quests
// without a due reward are just archived.
void QuestCategoryInstance::CollectRewards(const Quest& quest, Claims& unclaimed) {
    if (auto reward = quest->RewardsDue()) {
        unclaimed.push_back({{}, quest, &_definition, reward});
        CountClaim(*quest);
    }
    _data->MoveToArchive(quest, _definition.ArchiveSize());
}

void QuestCategoryInstance::ListenToStrategy() {
    _definition.GenerateStrategy().MoreQuestsRequested.AddListener({this, &QuestCategoryInstance::AddQuests});
}

void QuestCategoryInstance::GenerateQuests(bool isReset) {
    ListenToStrategy();  // because remote data may have replaced the strategy
    std::set<const AQuestDefinition*> keptDefinitions;
    for (const Quest& quest : CurrentQuests()) {
        // On a reset, a completed quest that stayed doesn't block a new copy of itself. If
        // completed A and running B stay and the strategy chooses A, B and C, a reset adds A and
        // C, but AddQuests adds only C.
        if (!isReset || !quest->IsCompleted()) keptDefinitions.insert(quest->Definition());
    }
    for (AQuestDefinition* definition : _definition.GenerateStrategy().Choose(*this, _definition.GenerateAmount())) {
        Quest quest = keptDefinitions.contains(definition) ? nullptr : definition->CreateInstance();
        if (!quest) continue;
        _data->Insert(CurrentQuests().size(), quest);
        _data->SetDirty(Saving::DirtyFlag::OnEndOfFrame);
    }
}

// Activates new quests. Earlier progress may complete some of them at once, which may add other quests or end the category.
void QuestCategoryInstance::OnQuestsChanged() {
    for (const Quest& quest : Quests(CurrentQuests())) {
        // Enter may remove later quests of the copied list or end the category, so this is checked
        // for each quest. A nested call may already have entered some, which the test of Category
        // skips.
        if (_manager && !quest->Category() && _data->Has(quest)) quest->Enter(*this);
    }
    StateUpdated.Dispatch();
}

void QuestCategoryInstance::AddQuests() {
    if (!_isInitialized) return;
    GenerateQuests(false);
    OnQuestsChanged();
}

void QuestCategoryInstance::OnQuestCompleted() {
    if (_definition.GivesOthersOnCompletion()) AddQuests();
}

void QuestCategoryInstance::CountClaim(const AQuestInstance& quest) {
    if (!quest.IsValid()) return;
    ++_data->QuestsClaimed;
    // Negative points count as 0, so they can't lower the total.
    _data->PointsClaimed += std::max(quest.Definition()->Points(), 0);
    _data->SetDirty(Saving::DirtyFlag::OnEndOfFrame);
}

void QuestCategoryInstance::OnRewardClaimed(const Quest& quest) {
    if (_definition.RemovesClaimedQuests() && quest->IsClaimed()) {
        _data->MoveToArchive(quest, _definition.ArchiveSize());
        _data->SetDirty(Saving::DirtyFlag::OnEndOfFrame);
    }
    StateUpdated.Dispatch();
}

Quest QuestCategoryInstance::NextInChain(const AQuestInstance& quest) const {
    AQuestDefinition* next = _definition.GenerateStrategy().NextInChain(*quest.Definition());
    // The test of next keeps a missing successor from matching a quest whose definition is
    // missing, too.
    auto found = std::ranges::find_if(CurrentQuests(), [next](const Quest& other) { return next && other->Definition() == next; });
    return found == CurrentQuests().end() ? nullptr : *found;
}

bool QuestCategoryInstance::CanSwapQuest() const {
    return _isInitialized && _definition.SwapStrategy() && Period::Day().HasPassedSince(_data->LastSwap);
}

void QuestCategoryInstance::SwapQuest(const Quest& quest) {
    auto found = std::ranges::find(CurrentQuests(), quest);
    if (!CanSwapQuest() || found == CurrentQuests().end() || quest->IsCompleted() || quest->IsClaimable()) return;
    auto replacements = _definition.SwapStrategy()->Choose(*this, 1);
    Quest oldQuest = quest, newQuest = replacements.empty() ? nullptr : replacements.front()->CreateInstance();
    // Nothing has been changed up to here, so without a replacement the player keeps both the
    // quest and the swap.
    if (!newQuest) return;
    // Removing the quest invalidates found, so its position is kept as a number. Swapping B in A,
    // B, C leaves A, C, and inserting at 1 gives A, new, C.
    std::size_t index = found - CurrentQuests().begin();
    if (_definition.KeepsSwappedQuests()) _data->MoveToArchive(oldQuest, _definition.ArchiveSize());
    else _data->Remove(oldQuest);
    _data->Insert(index, newQuest);
    _data->LastSwap = Period::Day().CountCycle(_data->LastSwap);
    _data->SetDirty(Saving::DirtyFlag::OnEndOfFrame);
    _swapTimer->StartForNextMoment();
    Core::Announce("A quest was replaced", EventQuestReplaced{{}, oldQuest, newQuest, &_definition});
    OnQuestsChanged();
}

void PermanentQuestCategory::OnInitializing() {
    bool wasEmpty = Data().History().Given->empty();  // no quest was available yet
    // None keeps the current quests. The reset raises ResetsCount, so later starts only add
    // quests, unless Given is still empty.
    if (ResetsCount() == 0 || wasEmpty) ResetQuests(None);
    else if (Definition().AddsQuestsAnytime()) GenerateQuests(false);
}

void PermanentQuestCategory::AddUnlockedQuests() {
    if (Definition().AddsQuestsAnytime()) AddQuests();
}

void TimedQuestCategory::ResetQuests(std::optional<QuestClearingStrategy> clearing) {
    QuestCategoryInstance::ResetQuests(clearing);
    // The reset has changed LastReset and thus the next moment. The timer may be missing if a
    // listener has ended the category.
    if (_timer) _timer->StartForNextMoment();
}

void TimedQuestCategory::OnInitializing() {
    _timer = std::make_shared<Orvo::Timer::MomentTimer>(
        _definition.TimerID(), [this] { return NextReset(); }, Engine::Action<>(this, &TimedQuestCategory::ResetIfDue));
    // Catches up on a reset that fell due while the category wasn't running. The timer must exist
    // by then, so that ResetQuests can restart it.
    ResetIfDue();
}

void TimedQuestCategory::OnNextResetChanged() {
    // The new time may already be over. If not, the timer still has to be moved to it.
    ResetIfDue();
    if (_timer) _timer->StartForNextMoment();
}

// Starts the next period with the same quests.
void TimedQuestCategory::KeepQuests() {
    Data().LastReset = _definition.CountReset(Data().LastReset);
    Data().SetDirty(Saving::DirtyFlag::OnEndOfFrame);
    if (_timer) _timer->StartForNextMoment();
}

std::optional<DateTime> TimedQuestCategory::NextReset() const {
    auto next = Data().LastReset ? _definition.NextResetAfter(*Data().LastReset) : std::nullopt;
    return next ? std::optional(next->ToLocal()) : std::nullopt;
}

void TimedQuestCategory::ResetIfDue() {
    if (!IsDue()) return;
    // Otherwise, the player would get letters about quests that were never shown.
    if (!Manager()->AreQuestsUnlocked() && !CurrentQuests().empty()) return KeepQuests();
    // Comes before this category's own reset, so that quests cleared there can still count for its
    // quests before those are removed.
    ResetCountedCategories();
    // Checked again, because the other resets may have reset or ended this category meanwhile.
    if (IsDue()) ResetQuests();
}

bool TimedQuestCategory::IsDue() const {
    if (!IsInitialized()) return false;
    // An empty list is normal if claimed quests are removed or no quests are allowed; then only
    // the time decides.
    bool wasEmpty = CurrentQuests().empty() && !_definition.RemovesClaimedQuests() && !_definition.AllowsNoQuests();  // no quest was available yet
    auto last = Data().LastReset;
    auto next = last ? _definition.NextResetAfter(*last) : std::nullopt;
    return IsInitialized() && (wasEmpty || !last || (next && *next <= Timer::TimerUtils::UtcNow()));  // NextResetAfter may have ended this category
}

}  // namespace Orvo::QuestSystem
