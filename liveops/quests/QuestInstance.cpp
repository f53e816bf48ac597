/*
 * Holds the state that quests share and the steps that concrete quest types build on. A category
 * calls Enter, which starts listening; a subclass then reports changes through OnProgressed, and
 * claims its reward through Pay. Both mark the quest for saving, tell the category and announce a
 * global event. Leave undoes Enter, so a quest without a category neither completes nor pays.
 */
#include "liveops/quests/QuestInstance.h"

#include "engine/Log.h"
#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/economy/rewards/RewardUtils.h"
#include "liveops/quests/QuestCategoryInstance.h"
#include "services/analytics/IEngagementTimeTracker.h"

namespace Orvo::QuestSystem {

using Core::AGame;
using Saving::DirtyFlag;

static std::int64_t SecondsInGame() {
    auto* tracker = AGame::Service<Analytics::IEngagementTimeTracker>();
    // Also 0 if the tracker has no value yet. _completed is optional for this reason: a quest
    // completed at second 0 still counts as completed.
    return tracker ? tracker->TotalUserEngagement().value_or(0) : 0;
}

AQuestInstance::AQuestInstance(AQuestDefinition& definition) : _definition(&definition), _received(SecondsInGame()) {}

QuestCategoryInstance* AQuestInstance::Category() const { return _category && _category->IsInitialized() ? _category.Get() : nullptr; }
bool AQuestInstance::CanProgress() const { return IsValid() && _definition->CanProgress() && _category && _category->CanProgress(); }

Localization::EngineLocalizedString AQuestInstance::Title() const {
    return _definition ? _definition->Title() : Localization::EngineLocalizedString::UNDEFINED;
}

void AQuestInstance::MarkAsSeen() {
    // Only the first call goes on. A category's display calls this on each refresh, and the
    // dispatch below causes another refresh, so without the early return they would trigger each
    // other endlessly.
    if (!std::exchange(_isNew, false)) return;
    SetDirty(DirtyFlag::OnEndOfFrame);
    if (_category) _category->StateUpdated.Dispatch();
}

void AQuestInstance::Enter(QuestCategoryInstance& category) {
    _category = &category;
    if (!category.IsInitialized() || !IsValid() || IsClaimed()) return;
    if (!IsCompleted()) StartListening();
    else if (!_completed) OnProgressed();
}

void AQuestInstance::Leave() {
    StopListening();
    _category = nullptr;
}

// Saves a new count within a second, and a completion in the same frame.
void AQuestInstance::OnProgressed() {
    // Local copies, because listeners may make the quest leave its category, which clears
    // _category, or may drop the last other pointer to the quest.
    Quest self = shared_from_this();
    Engine::Ref<QuestCategoryInstance> category = _category;
    bool completesNow = category && IsCompleted() && !_completed;
    if (completesNow) _completed = SecondsInGame();
    SetDirty(completesNow ? DirtyFlag::OnEndOfFrame : DirtyFlag::WithinOneSecond);
    if (!category) return;
    if (completesNow) {
        // Comes before the notifications, so that a completed quest no longer reacts to events
        // that its own completion causes.
        StopListening();
        category->OnQuestCompleted();
        Core::Announce("A quest was completed", EventQuestCompleted{{}, self, &category->Definition()});
    }
    category->StateUpdated.Dispatch();
}

bool AQuestInstance::Pay(const Rewards::Reward& reward, const Rewards::VisualSourcePosition& source, const Rewards::ClaimMetaData& metaData) {
    auto* claimer = AGame::Service<Rewards::IGlobalRewardClaimer>();
    if (!claimer || !_category) return false;
    Quest self = shared_from_this();
    Engine::Ref<QuestCategoryInstance> category = _category;
    Rewards::IGlobalRewardClaimer::Result result;
    SetDirty(DirtyFlag::OnEndOfFrame);  // marked as changed before the claim, so that a save written by a listener includes this quest
    if (!claimer->TryClaimSilently(reward, result)) return false;
    _isNew = false;
    SetDirty(DirtyFlag::OnEndOfFrame);
    // Counted before the announcement, because listeners such as QuestPointTrack count claims when
    // the event arrives.
    category->CountClaim(*this);
    Core::Announce("A quest's reward was claimed", EventQuestRewardClaimed{{}, self, &category->Definition(), reward});
    category->OnRewardClaimed(self);
    Engine::Guarded("Showing a quest's reward", [&] {
        // Without a window, the player only sees changes of counters, and skins have none.
        bool isInvisible = result->IsEmpty() && Rewards::RewardUtils::HasVisibleParts(reward);
        if (metaData) claimer->Show(reward, result, FlyingInFrom(source, metaData));
        else if (isInvisible) claimer->OpenClaimWindow({reward, result});
        else claimer->PerformClaimVisuals(result, source);
    });
    return true;
}

// The category isn't saved. A loaded quest has none until Enter is called.
void AQuestInstance::Describe(Engine::TypeBuilder<AQuestInstance>& type) {
    type.Saved("def", &AQuestInstance::_definition);
    type.Saved("new", &AQuestInstance::_isNew);
    type.Saved("tRec", &AQuestInstance::_received);
    type.Saved("tCom", &AQuestInstance::_completed);
}

}  // namespace Orvo::QuestSystem
