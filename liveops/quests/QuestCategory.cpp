#include "liveops/quests/QuestCategory.h"

#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "liveops/offers/MomentTimer.h"
#include "liveops/quests/QuestGenerateStrategies.h"
#include "liveops/quests/QuestManager.h"

namespace Orvo::QuestSystem {

using Timer::Period;
using enum QuestClearingStrategy;

// What is saved

void QuestCategoryData::Insert(std::size_t index, const Quest& quest) {
    CurrentQuests.insert(CurrentQuests.begin() + index, quest);
    RegisterNode(quest.get());
}

void QuestCategoryData::Remove(std::size_t index) {
    UnregisterNode(CurrentQuests[index].get());
    CurrentQuests.erase(CurrentQuests.begin() + index);
}

AQuestCategoryDefinition::~AQuestCategoryDefinition() = default;

const Quests& AQuestCategoryDefinition::CurrentQuests() const {
    static const Quests none;
    return _data ? _data->CurrentQuests : none;
}

const std::vector<Engine::Ref<AQuestDefinition>>& AQuestCategoryDefinition::Archive() const {
    static const std::vector<Engine::Ref<AQuestDefinition>> none;
    return _data ? _data->Archive : none;
}

bool AQuestCategoryDefinition::IsCompletedAndClaimed() const {
    return !CurrentQuests().empty() && std::ranges::all_of(CurrentQuests(), [](const Quest& quest) { return quest->IsClaimed(); });
}

Quests AQuestCategoryDefinition::ShownQuests() const {
    Quests shown = _generateStrategy ? _generateStrategy->OneOfEachChain(CurrentQuests()) : CurrentQuests();
    std::erase_if(shown, [](const Quest& quest) { return !quest->IsVisible(); });
    std::ranges::stable_sort(shown, {}, [](const Quest& quest) { return quest->IsClaimable() ? 0 : quest->IsClaimed() ? 2 : 1; });
    return shown;
}

std::optional<QuestChainPlace> AQuestCategoryDefinition::PlaceInChain(const AQuestInstance& quest) const {
    return _generateStrategy ? _generateStrategy->PlaceInChain(*quest.Definition()) : std::nullopt;
}

// Its life

void AQuestCategoryDefinition::Begin(QuestManager& manager) {
    _manager = &manager;
    _data = manager.DataOf(*this);
    if (_unlockRequirement) {
        _unlockRequirement->RegisterListeners();
        _unlockRequirement->StateChangedSignal().AddListener({this, &AQuestCategoryDefinition::RefreshUnlockState});
    }
    RefreshUnlockState();
}

void AQuestCategoryDefinition::End() {
    if (_unlockRequirement && _manager) {
        _unlockRequirement->StateChangedSignal().RemoveListener({this, &AQuestCategoryDefinition::RefreshUnlockState});
        _unlockRequirement->UnregisterListeners();
    }
    Terminate();
    _manager = nullptr;
    _data = nullptr;
    StateUpdated.Dispatch();
}

void AQuestCategoryDefinition::Forget(QuestManager& manager) {
    bool isOn = static_cast<bool>(_manager);
    _manager = &manager;
    _data = manager.DataOf(*this);
    Clear(ClearAllIncludingArchive);
    _data->ResetsCount = 0;
    _data->LastReset = _data->LastSwap = std::nullopt;
    SaveData();
    if (isOn) return End();
    _manager = nullptr;
    _data = nullptr;
}

void AQuestCategoryDefinition::TakeDataAnew() {
    Terminate();
    _data = _manager->DataOf(*this);
    RefreshUnlockState();
    StateUpdated.Dispatch();
}

void AQuestCategoryDefinition::RefreshUnlockState() {
    if (IsUnlocked()) Initialize();
    else Terminate();
}

void AQuestCategoryDefinition::Initialize() {
    if (!_data || _isInitialized) return;
    OnInitializing();
    _isInitialized = true;
    for (const Quest& quest : Quests(CurrentQuests())) quest->Enter(*this);
    StateUpdated.Dispatch();
}

void AQuestCategoryDefinition::Terminate() {
    if (!_isInitialized) return;
    OnTerminating();
    _isInitialized = false;
    for (const Quest& quest : Quests(CurrentQuests())) quest->Leave();
}

void AQuestCategoryDefinition::PopulateDependencies(Loader::ServiceTypes& dependencies) const {
    for (const auto& quest : _quests) {
        if (quest) quest->PopulateDependencies(dependencies);
    }
}

// Quests come and go

void AQuestCategoryDefinition::ResetQuests(std::optional<QuestClearingStrategy> clearing) {
    if (!_data) return;
    Clear(clearing.value_or(_clearingStrategy));
    GenerateQuests();
    ++_data->ResetsCount;
    SaveData();
}

void AQuestCategoryDefinition::Clear(QuestClearingStrategy clearing) {
    auto goes = [clearing](const Quest& quest) {
        switch (clearing) {
            case None: return false;
            case KeepClaimable: return !quest->IsClaimable();
            case ClearClaimed: return quest->IsClaimed();
            default: return true;
        }
    };
    Rewards::MultiRewardInstance unclaimed;
    for (const Quest& quest : Quests(CurrentQuests())) {
        if (!goes(quest)) continue;
        if (auto due = quest->RewardsDue()) unclaimed.AddReward(due);
        MoveToArchive(quest);
    }
    if (clearing == ClearAllIncludingArchive) _data->Archive.clear();
    if (!unclaimed.IsEmpty() && _manager) _manager->SendByLetter(*this, unclaimed.GetCopy());
}

void AQuestCategoryDefinition::MoveToArchive(const Quest& quest) {
    auto found = std::ranges::find(_data->CurrentQuests, quest);
    if (found == _data->CurrentQuests.end()) return;
    Quest kept = quest;
    kept->Leave();
    _data->Remove(found - _data->CurrentQuests.begin());
    _data->Archive.push_back(kept->Definition());
    if (std::ssize(_data->Archive) > _archiveSize) _data->Archive.erase(_data->Archive.begin(), _data->Archive.end() - _archiveSize);
    SaveData();
    StateUpdated.Dispatch();
}

bool AQuestCategoryDefinition::HasQuest(const AQuestDefinition* definition) const {
    return std::ranges::count(CurrentQuests(), definition, &AQuestInstance::Definition);
}

void AQuestCategoryDefinition::GenerateQuests() {
    std::vector<AQuestDefinition*> chosen;
    if (_generateStrategy) chosen = _generateStrategy->Choose(*this);
    else for (const auto& quest : _quests) {
        if (quest && quest->IsAvailable() && !HasQuest(quest.Get())) chosen.push_back(quest.Get());
    }
    for (AQuestDefinition* definition : chosen) AddQuest(*definition, CurrentQuests().size());
}

Quest AQuestCategoryDefinition::AddQuest(AQuestDefinition& definition, std::size_t index) {
    Quest quest = definition.CreateInstance();
    if (!quest) return nullptr;
    _data->Insert(std::min(index, CurrentQuests().size()), quest);
    SaveData();
    if (_isInitialized) quest->Enter(*this);
    StateUpdated.Dispatch();
    return quest;
}

void AQuestCategoryDefinition::OnQuestCompleted() {
    if (_regenerateOnQuestCompletion || (_generateStrategy && _generateStrategy->HasChains())) GenerateQuests();
}

void AQuestCategoryDefinition::OnRewardClaimed(const Quest& quest) {
    if (_removeClaimedQuests && quest->IsClaimed()) MoveToArchive(quest);
    StateUpdated.Dispatch();
}

Quest AQuestCategoryDefinition::NextInChain(const AQuestInstance& quest) const {
    AQuestDefinition* next = _generateStrategy ? _generateStrategy->NextInChain(*quest.Definition()) : nullptr;
    auto found = std::ranges::find_if(CurrentQuests(), [next](const Quest& other) { return next && other->Definition() == next; });
    return found == CurrentQuests().end() ? nullptr : *found;
}

bool AQuestCategoryDefinition::CanSwapQuest() const {
    return _isInitialized && _swapStrategy && Period::Day().HasPassedSince(_data->LastSwap);
}

void AQuestCategoryDefinition::SwapQuest(const Quest& quest) {
    auto found = std::ranges::find(CurrentQuests(), quest);
    if (!CanSwapQuest() || found == CurrentQuests().end() || quest->IsCompleted()) return;
    auto others = _swapStrategy->Choose(*this, 1);
    if (others.empty()) return;
    std::size_t index = found - CurrentQuests().begin();
    Quest old = quest;
    _data->LastSwap = Period::Count(_data->LastSwap);
    MoveToArchive(old);
    Quest next = AddQuest(*others.front(), index);  // it may be done and gone already
    if (next) Core::Announce("A quest was replaced", EventQuestReplaced{{}, old, next, this});
}

// The kinds

void PermanentQuestCategoryDefinition::OnInitializing() {
    if (ResetsCount() == 0) return ResetQuests(None);
    if (!GivesAllQuests()) return;
    for (const auto& quest : Definitions()) {
        if (quest && quest->IsAvailable() && !HasQuest(quest.Get()) && !std::ranges::count(Archive(), quest))
            AddQuest(*quest, CurrentQuests().size());
    }
}

ATimedQuestCategoryDefinition::~ATimedQuestCategoryDefinition() = default;

void ATimedQuestCategoryDefinition::ResetQuests(std::optional<QuestClearingStrategy> clearing) {
    if (!IsLinked()) return;
    AQuestCategoryDefinition::ResetQuests(clearing);
    Data().LastReset = Period::Count(Data().LastReset);
    if (_timer) _timer->Align();
}

void ATimedQuestCategoryDefinition::OnInitializing() {
    if (auto next = std::exchange(Data().NextReset, std::nullopt)) Data().LastReset = next->UTC() - Duration();
    ResetIfDue();
    _timer = std::make_shared<UniversalOffers::MomentTimer>(
        TimerID(), [this] { return NextReset(); }, Engine::Action<>(this, &ATimedQuestCategoryDefinition::ResetIfDue));
}

void ATimedQuestCategoryDefinition::OnTerminating() { _timer = nullptr; }

std::optional<DateTime> ATimedQuestCategoryDefinition::NextReset() const {
    if (!Data().LastReset) return std::nullopt;
    return ResetPeriod().EndFor(*Data().LastReset).ToLocal();
}

void ATimedQuestCategoryDefinition::ResetIfDue() {
    bool hadNone = CurrentQuests().empty() && KeepsClaimedQuests();  // there was nothing for him yet
    if (hadNone || ResetPeriod().HasPassedSince(Data().LastReset)) ResetQuests();
}

Period PeriodicQuestCategoryDefinition::ResetPeriod() const { return Period::Cycle(Duration(), _cyclesStart); }

Period RelativeQuestCategoryDefinition::ResetPeriod() const {
    return Period::Since(ResetsCount() <= 1 && _firstDuration ? TimeSpan(*_firstDuration) : Duration());
}

void QuestCategoryData::Describe(Engine::TypeBuilder<QuestCategoryData>& type) {
    type.Saved("currQuests", &QuestCategoryData::CurrentQuests);
    type.Saved("archive", &QuestCategoryData::Archive);
    type.Saved("rsts", &QuestCategoryData::ResetsCount);
    type.Saved("next", &QuestCategoryData::NextReset);
    type.Saved("last", &QuestCategoryData::LastReset);
    type.Saved("swapped", &QuestCategoryData::LastSwap);
}
void AQuestCategoryDefinition::Describe(Engine::TypeBuilder<AQuestCategoryDefinition>& type) {
    type.Base<SavedDefinition>();
    type.Field("name", &AQuestCategoryDefinition::_name);
    type.Field("unlockRequirement", &AQuestCategoryDefinition::_unlockRequirement);
    type.Field("progressionRequirement", &AQuestCategoryDefinition::_progressionRequirement);
    type.Field("quests", &AQuestCategoryDefinition::_quests);
    type.Field("generate", &AQuestCategoryDefinition::_generateStrategy);
    type.Field("swap", &AQuestCategoryDefinition::_swapStrategy);
    type.Field("clear", &AQuestCategoryDefinition::_clearingStrategy);
    type.Field("regenerateOnQuestCompletion", &AQuestCategoryDefinition::_regenerateOnQuestCompletion);
    type.Field("removeClaimedQuests", &AQuestCategoryDefinition::_removeClaimedQuests);
    type.Field("archiveSize", &AQuestCategoryDefinition::_archiveSize);
}
void ATimedQuestCategoryDefinition::Describe(Engine::TypeBuilder<ATimedQuestCategoryDefinition>& type) {
    type.Base<AQuestCategoryDefinition>();
    type.Field("duration", &ATimedQuestCategoryDefinition::_duration);
}
void PeriodicQuestCategoryDefinition::Describe(Engine::TypeBuilder<PeriodicQuestCategoryDefinition>& type) {
    type.Base<ATimedQuestCategoryDefinition>();
    type.Field("cyclesStart", &PeriodicQuestCategoryDefinition::_cyclesStart);
}
void RelativeQuestCategoryDefinition::Describe(Engine::TypeBuilder<RelativeQuestCategoryDefinition>& type) {
    type.Base<ATimedQuestCategoryDefinition>();
    type.Field("firstDuration", &RelativeQuestCategoryDefinition::_firstDuration);
}
static const Engine::Described<PermanentQuestCategoryDefinition> permanent;
static const Engine::Described<PeriodicQuestCategoryDefinition> periodic;
static const Engine::Described<RelativeQuestCategoryDefinition> relative;

}  // namespace Orvo::QuestSystem
