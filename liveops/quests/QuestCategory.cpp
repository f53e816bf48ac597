/*
 * Runs groups of quests for a player: it hands out quests, clears and resets them, swaps one for
 * another, and keeps what is saved of them. Begin links a category to its saved data, and while it
 * is unlocked Initialize fills the quest list and OnQuestsChanged lets the quests enter; Terminate
 * and End undo this in reverse. Quests that go pass through Clear or TakeDue, which collect
 * unclaimed rewards before archiving. Listeners may end a category or exchange its data in the
 * middle of a call, so methods finish changing the data before they announce, loop over copies and
 * check their state again afterwards.
 */
#include "liveops/quests/QuestCategory.h"

#include "engine/callbacks/Busy.h"
#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/scheduling/timers/MomentTimer.h"
#include "liveops/quests/QuestGenerateStrategies.h"
#include "liveops/quests/QuestManager.h"
#include "services/news/Leftovers.h"

namespace Orvo::QuestSystem {

using Timer::Period;
using enum QuestClearingStrategy;

// What is saved

QuestHistory& QuestCategoryData::ChangeHistory() {
    // Dropping the cached text makes AppendTo write the history anew. A change to _history that
    // doesn't come through here would be missing from the save while the old text is cached.
    _historyText.clear();
    return _history;
}

void QuestCategoryData::Insert(std::size_t index, const Quest& quest) {
    // An index past the end appends. The iterator arithmetic would otherwise leave the vector.
    CurrentQuests.insert(CurrentQuests.begin() + std::min(index, CurrentQuests.size()), quest);
    if (_history.Given) ChangeHistory().Given->insert(quest->Definition());
    RegisterNode(quest.get());
}

void QuestCategoryData::Remove(const Quest& quest) {
    // The argument may be a reference to an element of CurrentQuests, which the erase would
    // overwrite or destroy. The copy also keeps the quest alive until Leave.
    Quest kept = quest;
    std::erase(CurrentQuests, kept);
    UnregisterNode(kept.get());
    kept->Leave();
}

void QuestCategoryData::MoveToArchive(const Quest& quest, int archiveSize) {
    // A quest that is no longer in the list isn't archived or counted a second time.
    if (!Has(quest)) return;
    Quest kept = quest;
    Remove(kept);
    auto& archive = ChangeHistory().Archive;
    ++_history.ArchivedCount;
    archive.push_back(kept->Definition());
    // Drops the oldest from the front: with a size of 50 and 51 entries, one goes. ArchivedCount
    // isn't lowered, so it still tells how many ever went.
    if (std::ssize(archive) > archiveSize) archive.erase(archive.begin(), archive.end() - archiveSize);
}

void QuestCategoryData::AppendTo(std::string& save, const Engine::JsonSerializer& serializer) {
    // The two texts are cached apart: OnDirty clears _text, ChangeHistory clears _historyText. A
    // change of progress therefore doesn't cost writing a long history again.
    if (_historyText.empty()) _historyText = serializer.Write(_history);
    if (_text.empty()) {
        _text = serializer.Write(*this);
        _text.erase(_text.rfind('}'));  // the past comes before it
    }
    // Puts the history in as the last member and closes the object again: {"rsts":2} is cut to
    // {"rsts":2 and becomes {"rsts":2,"history":{...}}.
    save.append(_text).append(R"(,"history":)").append(_historyText) += '}';
}

AQuestCategoryDefinition::~AQuestCategoryDefinition() = default;

const Quests& AQuestCategoryDefinition::CurrentQuests() const {
    static const Quests none;
    return _data ? _data->CurrentQuests : none;
}

const std::vector<Engine::Ref<AQuestDefinition>>& AQuestCategoryDefinition::Archive() const {
    static const std::vector<Engine::Ref<AQuestDefinition>> none;
    return _data ? _data->History().Archive : none;
}

bool AQuestCategoryDefinition::IsCompletedAndClaimed() const {
    // all_of is true for an empty list, so a category without a valid quest has to be ruled out
    // separately.
    bool hasAny = std::ranges::any_of(CurrentQuests(), &AQuestInstance::IsValid);
    return hasAny && std::ranges::all_of(CurrentQuests(), [](const Quest& quest) { return quest->IsClaimed() || !quest->IsValid(); });
}

const QuestCategoryData& AQuestCategoryDefinition::DataOf(const AQuestCategoryDefinition& other) const {
    static const QuestCategoryData none;
    return _manager ? *_manager->DataOf(other) : none;
}

Quests AQuestCategoryDefinition::ShownQuests() const {
    // The strategy picks one quest per chain from the full list, before the hidden ones are
    // dropped. So if the one picked is hidden, its chain isn't shown at all.
    Quests shown = _generateStrategy ? _generateStrategy->OneOfEachChain(CurrentQuests()) : CurrentQuests();
    std::erase_if(shown, [](const Quest& quest) { return !quest->IsVisible(); });
    // Claimable quests rank 0, open ones 1, claimed ones 2. The sort is stable, so quests of equal
    // rank stay in the order of CurrentQuests.
    std::ranges::stable_sort(shown, {}, [](const Quest& quest) { return quest->IsClaimable() ? 0 : quest->IsClaimed() ? 2 : 1; });
    return shown;
}

std::optional<QuestChainPlace> AQuestCategoryDefinition::PlaceInChain(const AQuestInstance& quest) const {
    return _generateStrategy ? _generateStrategy->PlaceInChain(*quest.Definition()) : std::nullopt;
}

// Its life

void AQuestCategoryDefinition::Begin(QuestManager& manager) {
    // Both members must be set before RefreshUnlockState, since Initialize does nothing without
    // _data.
    _manager = &manager;
    _data = manager.DataOf(*this);
    if (_unlockRequirement) {
        _unlockRequirement->RegisterListeners();
        _unlockRequirement->StateChangedSignal().AddListener({this, &AQuestCategoryDefinition::RefreshUnlockState});
    }
    RefreshUnlockState();
}

void AQuestCategoryDefinition::End() {
    if (!_manager) return;
    if (_unlockRequirement) {
        _unlockRequirement->StateChangedSignal().RemoveListener({this, &AQuestCategoryDefinition::RefreshUnlockState});
        _unlockRequirement->UnregisterListeners();
    }
    // Must run while _data is still set: Terminate finds the quests that have to leave through it.
    // Listeners are told last, when CurrentQuests is already empty.
    Terminate();
    _manager = nullptr;
    _data = nullptr;
    StateUpdated.Dispatch();
}

// Without claims this gives an empty MultiRewardInstance, not null.
static Rewards::Reward Sum(const std::vector<EventQuestRewardClaimed>& claims) {
    auto all = std::make_shared<Rewards::MultiRewardInstance>();
    for (const auto& claim : claims) all->AddReward(claim.Reward);
    return all;
}

Rewards::Reward AQuestCategoryDefinition::Forget(QuestManager& manager) {
    // Fetches the data itself, so that it also works for a category that hasn't begun. Clear needs
    // _data.
    _data = manager.DataOf(*this);
    Rewards::Reward unclaimed = Sum(Clear(ClearAllIncludingArchive));
    _data->ResetsCount = 0;
    _data->LastReset = _data->LastSwap = std::nullopt;
    // With no Given, Initialize builds it anew from the archive and the current quests. A count of
    // 0 and no LastReset make the next start give quests as if for the first time.
    _data->ChangeHistory().Given = std::nullopt;
    _data->SetDirty(Saving::DirtyFlag::OnEndOfFrame);
    if (_manager) End();
    else _data = nullptr;
    return unclaimed;
}

void AQuestCategoryDefinition::SendByLetter(const Rewards::Reward& unclaimed) const {
    // A reset raises the count before it sends, so the letter bears the new number: going from 3
    // to 4 resets with the save ID "daily" gives "quests_daily_4".
    News::TrySendLeftovers(fmt::format("quests_{}_{}", SaveID(), ResetsCount()), unclaimed);
}

void AQuestCategoryDefinition::SendByLetter(Claims claims) const {
    // The letter goes first. A listener to the announcements may end this category, and then
    // ResetsCount would be 0 in the ID.
    SendByLetter(Sum(claims));
    for (auto& claim : claims) {
        claim.IsSentByLetter = true;
        Core::Announce("A quest was paid by letter", claim);
    }
}

void AQuestCategoryDefinition::TakeDataAnew() {
    if (!_manager) return;
    // The old quests must leave before _data is replaced, because Terminate reaches them through
    // it.
    Terminate();
    _data = _manager->DataOf(*this);
    RefreshUnlockState();
    StateUpdated.Dispatch();
}

void AQuestCategoryDefinition::RefreshUnlockState() {
    // May be called at any time: _isInitialized makes a repeated Initialize or Terminate do
    // nothing.
    if (IsUnlocked()) Initialize();
    else Terminate();
}

void AQuestCategoryDefinition::Initialize() {
    if (!_data || _isInitialized) return;
    // Set before OnInitializing, because IsDue is false and OnQuestsChanged lets no quest enter
    // while this is false.
    _isInitialized = true;
    // Happens when the save has no Given yet, or after Forget. What is in the archive or the list
    // then counts as given.
    if (GivesEachOnce() && !_data->History().Given) {
        _data->ChangeHistory().Given.emplace(Archive().begin(), Archive().end());
        MarkAsGiven();
    }
    Claims lost = ClearLostQuests();
    if (_swapStrategy) {
        auto nextSwap = [this] {
            return _data && _data->LastSwap ? std::optional(Period::Day().EndFor(*_data->LastSwap).ToLocal()) : std::nullopt;
        };
        _swapTimer = std::make_shared<Orvo::Timer::MomentTimer>(SwapTimerID(), nextSwap, Engine::Action<>(this, &AQuestCategoryDefinition::OnSwapTimer));
    }
    OnInitializing();
    // Sent only now, so that whoever hears of these claims finds the new quests in place.
    SendByLetter(std::move(lost));
    OnQuestsChanged();
}

void AQuestCategoryDefinition::MarkAsGiven() {
    // Given must have a value here; both callers see to that.
    for (const Quest& quest : CurrentQuests()) _data->ChangeHistory().Given->insert(quest->Definition());
}

void AQuestCategoryDefinition::Terminate() {
    if (!_isInitialized) return;
    // Runs while the category still counts as initialized. The flag falls before the quests leave,
    // so CanProgress is already false for them.
    OnTerminating();
    _swapTimer = nullptr;
    _isInitialized = false;
    for (const Quest& quest : CurrentQuests()) quest->Leave();
}

void AQuestCategoryDefinition::PopulateDependencies(Loader::ServiceTypes& dependencies) const {
    for (const auto& quest : _quests) {
        if (quest) quest->PopulateDependencies(dependencies);
    }
}

// Quests come and go

void AQuestCategoryDefinition::ResetQuests(std::optional<QuestClearingStrategy> clearing) {
    if (!_data) return;
    Claims unclaimed = Clear(clearing.value_or(_clearingStrategy));
    bool givesEachOnce = _data->History().Given.has_value();
    // Emptied before the choice, so that WasGiven is false for quests of the time before.
    // MarkAsGiven then adds those that Clear has left in the list; Insert has already added the
    // new ones.
    if (givesEachOnce) _data->ChangeHistory().Given->clear();
    GenerateQuests(true);
    if (givesEachOnce) MarkAsGiven();
    // Raised before the letter, which carries this number, and before
    // RelativeQuestCategoryDefinition works out the next reset from it.
    ++_data->ResetsCount;
    _data->LastReset = Period::Count(_data->LastReset);
    _data->SetDirty(Saving::DirtyFlag::OnEndOfFrame);
    SendByLetter(std::move(unclaimed));
    OnQuestsChanged();
}

// They have their own time, and may end this category meanwhile.
void AQuestCategoryDefinition::ResetWhatTheseCount() {
    // Two categories may count each other's claims. Without this guard, A would ask B to reset, B
    // would ask A, and so on without end.
    if (_waitsForOthers) return;
    Engine::Busy busy(_waitsForOthers);
    for (const Quest& quest : Quests(CurrentQuests())) {
        for (const auto& category : quest->CountsClaimsIn()) {
            // _manager is tested for each category, since the reset of one may have ended this
            // one.
            if (category && _manager) _manager->ResetIfDue(*category);
        }
    }
}

// What the player had earned of it and not claimed. For others it counts as claimed.
AQuestCategoryDefinition::Claims AQuestCategoryDefinition::Clear(QuestClearingStrategy clearing) {
    // Of a claimable, a claimed and an unfinished quest, KeepClaimable takes the last two,
    // ClearClaimed only the claimed one, and both ClearAll kinds take the three.
    auto goes = [clearing](const Quest& quest) {
        switch (clearing) {
            case None: return false;
            case KeepClaimable: return !quest->IsClaimable();
            case ClearClaimed: return quest->IsClaimed();
            default: return true;
        }
    };
    Claims unclaimed;
    for (const Quest& quest : Quests(CurrentQuests())) {
        if (!goes(quest)) continue;
        // Comes before TakeDue, as these last claims may bring the quest to a goal and make a
        // reward due.
        quest->CountLastClaims(*this);
        TakeDue(quest, unclaimed);
    }
    // After the loop, because TakeDue has just put the removed quests into the archive. Marking
    // the data as dirty is left to the callers.
    if (clearing == ClearAllIncludingArchive) {
        _data->ChangeHistory().Archive.clear();
        _data->ChangeHistory().ArchivedCount = 0;
    }
    return unclaimed;
}

// An update may take a quest away that the player has done already. He can't see it any more.
AQuestCategoryDefinition::Claims AQuestCategoryDefinition::ClearLostQuests() {
    Claims unclaimed;
    for (const Quest& quest : Quests(CurrentQuests())) {
        // A quest without a valid definition stays in the list if nothing can be claimed, so its
        // progress is kept.
        if (quest->IsValid() || !quest->IsClaimable()) continue;
        TakeDue(quest, unclaimed);
        _data->SetDirty(Saving::DirtyFlag::OnEndOfFrame);
    }
    return unclaimed;
}

void AQuestCategoryDefinition::TakeDue(const Quest& quest, Claims& unclaimed) {
    // With nothing due the quest is still archived, but not counted as claimed.
    if (auto due = quest->RewardsDue()) {
        unclaimed.push_back({{}, quest, this, due});
        CountClaim(*quest);
    }
    _data->MoveToArchive(quest, _archiveSize);
}

bool AQuestCategoryDefinition::GivesWhatIsNext() const { return !_generateStrategy || _generateStrategy->HasChains(); }

void AQuestCategoryDefinition::GenerateQuests(bool isReset) {
    // Holds the definitions that mustn't be given again now. After a reset a completed quest isn't
    // among them: if A was kept because it is unclaimed, the player may get a fresh A beside it.
    std::set<const AQuestDefinition*> taken;
    for (const Quest& quest : CurrentQuests()) {
        if (!isReset || !quest->IsCompleted()) taken.insert(quest->Definition());
    }
    std::vector<AQuestDefinition*> chosen = _generateStrategy ? _generateStrategy->Choose(*this) : AllQuestGenerateStrategy().Choose(*this, {});
    for (AQuestDefinition* definition : chosen) {
        Quest quest = taken.contains(definition) ? nullptr : definition->CreateInstance();
        if (!quest) continue;
        _data->Insert(CurrentQuests().size(), quest);
        _data->SetDirty(Saving::DirtyFlag::OnEndOfFrame);
    }
}

// Some may be done at once by what the player did before, which brings others or ends all.
void AQuestCategoryDefinition::OnQuestsChanged() {
    // Holds on to the data, to notice when another save is put in its place while a quest enters.
    auto data = _data;
    for (const Quest& quest : Quests(CurrentQuests())) {
        if (!_isInitialized || _data != data) break;
        // A quest with a category has entered before. One may also have been removed since the
        // copy was made. Quests added meanwhile aren't in the copy; the nested call that added
        // them lets them enter.
        if (!quest->Category() && data->Has(quest)) quest->Enter(*this);
    }
    StateUpdated.Dispatch();
}

void AQuestCategoryDefinition::OnQuestCompleted() {
    if (!_data || (!_regenerateOnQuestCompletion && !(_generateStrategy && _generateStrategy->HasChains()))) return;
    // Not a reset, so the completed quest still counts as taken and isn't handed out again while
    // it is in the list.
    GenerateQuests(false);
    OnQuestsChanged();
}

void AQuestCategoryDefinition::CountClaim(const AQuestInstance& quest) {
    if (!_data || !quest.IsValid()) return;
    ++_data->QuestsClaimed;
    // Negative points count as 0, so the total never falls.
    _data->PointsClaimed += std::max(quest.Definition()->Points(), 0);
    _data->SetDirty(Saving::DirtyFlag::OnEndOfFrame);
}

void AQuestCategoryDefinition::OnRewardClaimed(const Quest& quest) {
    // A ladder quest is claimed only when its last step is. With goals 10, 20 and 30 it stays in
    // the list after the claims for 10 and 20.
    if (_data && _removeClaimedQuests && quest->IsClaimed()) {
        _data->MoveToArchive(quest, _archiveSize);
        _data->SetDirty(Saving::DirtyFlag::OnEndOfFrame);
    }
    StateUpdated.Dispatch();
}

Quest AQuestCategoryDefinition::NextInChain(const AQuestInstance& quest) const {
    AQuestDefinition* next = _generateStrategy ? _generateStrategy->NextInChain(*quest.Definition()) : nullptr;
    // Without the test of next, a missing successor would match a quest whose definition is null.
    auto found = std::ranges::find_if(CurrentQuests(), [next](const Quest& other) { return next && other->Definition() == next; });
    return found == CurrentQuests().end() ? nullptr : *found;
}

bool AQuestCategoryDefinition::CanSwapQuest() const {
    return _isInitialized && _swapStrategy && Period::Day().HasPassedSince(_data->LastSwap);
}

void AQuestCategoryDefinition::SwapQuest(const Quest& quest) {
    auto found = std::ranges::find(CurrentQuests(), quest);
    if (!CanSwapQuest() || found == CurrentQuests().end() || quest->IsCompleted() || quest->IsClaimable()) return;
    auto others = _swapStrategy->Choose(*this, 1);
    // The successor is created before anything is removed, so the player keeps his quest if there
    // is none. old is a copy because quest may refer to an element of the list.
    Quest old = quest, next = others.empty() ? nullptr : others.front()->CreateInstance();
    if (!next) return;
    // Taken before the removal, which invalidates found. Swapping B for D in A, B, C gives index
    // 1, then A, C, then A, D, C.
    std::size_t index = found - CurrentQuests().begin();
    if (_keepSwappedQuests) _data->MoveToArchive(old, _archiveSize);
    else _data->Remove(old);
    _data->Insert(index, next);
    _data->LastSwap = Period::Count(_data->LastSwap);
    _data->SetDirty(Saving::DirtyFlag::OnEndOfFrame);
    // The timer's end depends on LastSwap, which has just changed. CanSwapQuest has made sure that
    // there is a timer.
    _swapTimer->Align();
    Core::Announce("A quest was replaced", EventQuestReplaced{{}, old, next, this});
    OnQuestsChanged();
}

// The kinds

void PermanentQuestCategoryDefinition::OnInitializing() {
    bool hadNone = CurrentQuests().empty() && ArchivedCount() == 0;  // there was nothing for him yet
    // None takes nothing away, so this only adds quests. It also starts again for a player who has
    // been through a reset but got no quest from it.
    if (ResetsCount() == 0 || hadNone) ResetQuests(None);
    else if (GivesWhatIsNext()) GenerateQuests(false);
}

void PermanentQuestCategoryDefinition::TakeWhatHasOpened() {
    if (!IsInitialized() || !GivesWhatIsNext()) return;
    GenerateQuests(false);
    OnQuestsChanged();
}

ATimedQuestCategoryDefinition::~ATimedQuestCategoryDefinition() = default;

void ATimedQuestCategoryDefinition::ResetQuests(std::optional<QuestClearingStrategy> clearing) {
    AQuestCategoryDefinition::ResetQuests(clearing);
    // The reset has moved LastReset and with it the end of the timer. The timer is gone if a
    // listener ended the category during the reset.
    if (_timer) _timer->Align();
}

void ATimedQuestCategoryDefinition::OnInitializing() {
    // Turns the next reset of an older save into the last one: Tuesday 00:00 with a duration of
    // one day becomes Monday 00:00. The exchange empties NextReset, so this happens once.
    if (auto next = std::exchange(Data().NextReset, std::nullopt)) Data().LastReset = next->UTC() - Duration();
    _timer = std::make_shared<Orvo::Timer::MomentTimer>(
        TimerID(), [this] { return NextReset(); }, Engine::Action<>(this, &ATimedQuestCategoryDefinition::ResetIfDue));
    // Catches up on a reset that fell due while the category wasn't running.
    ResetIfDue();
}

void ATimedQuestCategoryDefinition::OnTerminating() { _timer = nullptr; }

void ATimedQuestCategoryDefinition::OnNextResetChanged() {
    // The new time may already have passed. If it hasn't, the timer still has to be set to it.
    ResetIfDue();
    if (_timer) _timer->Align();
}

std::optional<DateTime> ATimedQuestCategoryDefinition::NextReset() const {
    // IsLinked comes first because Data dereferences _data. Without a last reset there is nothing
    // to count down to.
    auto next = IsLinked() && Data().LastReset ? NextResetAfter(*Data().LastReset) : std::nullopt;
    return next ? std::optional(next->ToLocal()) : std::nullopt;
}

void ATimedQuestCategoryDefinition::ResetIfDue() {
    if (!IsDue()) return;
    ResetWhatTheseCount();
    // Asks again, because the resets of the other categories may have ended this one or reset it
    // already.
    if (IsDue()) ResetQuests();
}

bool ATimedQuestCategoryDefinition::IsDue() const {
    if (!IsInitialized()) return false;
    // An empty list only means this where claimed quests stay in it. Where they are removed, the
    // player may simply have claimed them all.
    bool hadNone = CurrentQuests().empty() && KeepsClaimedQuests() && !_allowNoQuests;  // there was nothing for him yet
    auto last = Data().LastReset;
    auto next = last ? NextResetAfter(*last) : std::nullopt;
    // IsLinked is tested after NextResetAfter for that reason. A category that was never reset is
    // due at once; one without a next time is never due by the clock.
    return IsLinked() && (hadNone || !last || (next && *next <= Timer::TimerUtils::UtcNow()));  // whoever was asked may have ended this
}

std::optional<DateTime> RelativeQuestCategoryDefinition::NextResetAfter(DateTime last) const {
    // With a first duration of 3 days and a duration of 1, the reset that makes the count 1 is
    // followed by 3 days, and later ones by 1.
    return Period::Since(ResetsCount() <= 1 && _firstDuration ? TimeSpan(*_firstDuration) : Duration()).EndFor(last);
}

void QuestHistory::Describe(Engine::TypeBuilder<QuestHistory>& type) {
    type.Saved<&QuestHistory::Archive>();
    type.Saved("archived", &QuestHistory::ArchivedCount).AtLeast(0);
    type.Saved<&QuestHistory::Given>();
}
void QuestCategoryData::Describe(Engine::TypeBuilder<QuestCategoryData>& type) {
    using Self = QuestCategoryData;
    type.Saved("currQuests", &Self::CurrentQuests);
    type.Saved("rsts", &Self::ResetsCount).AtLeast(0);
    type.Saved("claims", &Self::QuestsClaimed).AtLeast(0);
    type.Saved("points", &Self::PointsClaimed).AtLeast(0);
    // Only read, not saved, because AppendTo adds this member itself.
    type.Read("history", &Self::ReadHistory);  // see Text
    // Leaves ArchivedCount at 0, which is why AQuestCategoryDefinition::ArchivedCount takes the
    // archive's size if that is larger.
    type.Read("archive", &Self::ReadArchive);  // in older saves
    type.Read("next", &Self::ReadNextReset);
    type.Saved("last", &Self::LastReset);
    type.Saved("swapped", &Self::LastSwap);
}
void AQuestCategoryDefinition::Describe(Engine::TypeBuilder<AQuestCategoryDefinition>& type) {
    using Self = AQuestCategoryDefinition;
    type.Base<SavedDefinition>();
    type.Fields<&Self::_name, &Self::_unlockRequirement, &Self::_progressionRequirement, &Self::_quests>();
    type.Field("generate", &Self::_generateStrategy);
    type.Field("swap", &Self::_swapStrategy);
    type.Field("clear", &Self::_clearingStrategy);
    type.Fields<&Self::_regenerateOnQuestCompletion, &Self::_removeClaimedQuests>();
    // A negative size would make MoveToArchive erase past the end of the archive.
    type.Field<&Self::_archiveSize>().AtLeast(0);
    type.Field<&Self::_keepSwappedQuests>();
}
void ATimedQuestCategoryDefinition::Describe(Engine::TypeBuilder<ATimedQuestCategoryDefinition>& type) {
    type.Base<AQuestCategoryDefinition>();
    type.Fields<&ATimedQuestCategoryDefinition::_duration, &ATimedQuestCategoryDefinition::_allowNoQuests>();
}
void PeriodicQuestCategoryDefinition::Describe(Engine::TypeBuilder<PeriodicQuestCategoryDefinition>& type) {
    type.Base<ATimedQuestCategoryDefinition>();
    // Anchors the cycles: with a duration of 7 days and a start on a Monday, the resets fall on
    // Mondays.
    type.Field<&PeriodicQuestCategoryDefinition::_cyclesStart>();
}
void RelativeQuestCategoryDefinition::Describe(Engine::TypeBuilder<RelativeQuestCategoryDefinition>& type) {
    type.Base<ATimedQuestCategoryDefinition>();
    type.Field<&RelativeQuestCategoryDefinition::_firstDuration>();
}
static const Engine::Described<QuestCategoryData> data;
// The abstract classes have no such object here; their fields come in through type.Base of these
// three.
static const Engine::Described<PermanentQuestCategoryDefinition> permanent;
static const Engine::Described<PeriodicQuestCategoryDefinition> periodic;
static const Engine::Described<RelativeQuestCategoryDefinition> relative;
static const Engine::Described<QuestCategoryDefinitionsTranslator> translator;

}  // namespace Orvo::QuestSystem
