/*
 * Decides which special offers of a bundle are active, and remembers what was shown and when.
 * Initialize restores the saved offers; after that, changed requirements, ended offers and expired
 * cooldowns lead through RequestUpdate to UpdateActiveOffers at the end of the frame. That pass
 * switches offers to their fallbacks, drops those that ended, lets the subclass spawn new ones,
 * and saves and signals only if something changed. The looping bundle goes round its list with one
 * shared cooldown, while the simple bundle has separate rules for first and repeated appearances.
 */
#include "liveops/specialoffers/SpecialOfferBundles.h"

#include "engine/types/Type.h"
#include "framework/core/collections/CollectionUtils.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "framework/scheduling/timers/ITimerManager.h"
#include "framework/scheduling/timers/TimerUtils.h"

namespace Entities::Economy {

using Orvo::Core::AGame;
using Orvo::Timer::TimerState;
namespace TimerUtils = Orvo::Timer::TimerUtils;
using Bundle = ASpecialOffersBundleDefinition;

// Returns true if the fallback replaces the main offer now. A fallback that can't be sold replaces nothing.
static bool ShowsFallback(const SpecialOfferDefinition& offer) { return offer.ShouldDisplayFallback() && offer.Fallback().IsAvailable(); }

// The order matters: the save is set before Data() is used, and unusable entries are erased before
// Start and the loops below, which use each definition without a null check.
void Bundle::Initialize(SpecialOffersSO& data) {
    _save = &data;
    std::erase_if(_specialOfferDefinitions, [this](const auto& offer) {
        bool isUsable = offer && offer->Main().OfferDefinition;
        if (!isUsable) Debug::LogError(fmt::format("Bundle {} has a special offer that sells nothing.", Name()), this);
        return !isUsable;
    });
    Start();
    if (Data().ActiveOfferIds.empty()) FindRunningOffers();
    // Restored offers aren't new, so their timers aren't restarted and their display counts don't
    // rise. IDs that are no longer in the bundle are skipped. The face isn't saved but chosen
    // again here, and UpdateActiveOffers can still switch it to the fallback once the game is
    // loaded.
    for (const std::string& id : Data().ActiveOfferIds) {
        if (Definition* offer = Find(id)) Add(*offer, ShowsFallback(*offer), false);
    }
    for (const auto& offer : _specialOfferDefinitions) offer->AddFollower({this, &Bundle::RequestUpdate}, _subscriptions);
    AGame::WhenLoadedPromise().Then({this, &Bundle::UpdateActiveOffers});
}

// Finds running offers by their timers, because a save may not list them.
void Bundle::FindRunningOffers() {
    auto* timers = AGame::Service<Orvo::Timer::ITimerManager>();
    for (const auto& offer : _specialOfferDefinitions) {
        if (timers && WasActive(offer->OfferId()) && timers->IsTimerActive("duration_" + offer->OfferId()))
            Data().ActiveOfferIds.push_back(offer->OfferId());
    }
}

// Removes the waiting update before the data goes away. Clearing the active offers disposes of
// their timers through the destructor but doesn't call End, so shutting down isn't treated as the
// end of an offer.
void Bundle::Terminate() {
    if (!_save.WasSet()) return;
    AGame::RemoveEOFCallback({this, &Bundle::UpdateActiveOffers});
    _subscriptions.End();
    Stop();
    _activeOffers.clear();
    _save = nullptr;
}

// Waits for the end of the frame, so that an offer isn't removed from the list and destroyed while
// it is still sending its own signal.
void Bundle::RequestUpdate() { AGame::AddEOFCallback({this, &Bundle::UpdateActiveOffers}); }

// The ID is looked up in the face that is sold now. Buying the main offer elsewhere therefore
// doesn't end an instance that sells a fallback without that offer. End only stops the timer; the
// update that it requests takes the offer off the list.
void Bundle::OnOfferPurchased(const std::string& offerID) {
    for (const auto& offer : Offers(_activeOffers)) {
        auto* provider = offer->ActiveOfferProvider();
        if (provider && provider->TryGetOffer(offerID)) offer->End();
    }
}

int Bundle::DisplayCount(const std::string& offerID) const { return Orvo::Core::CollectionUtils::ValueOf(Data().DisplayCount, offerID); }

Bundle::Definition* Bundle::Find(const std::string& offerID) const {
    auto found = std::ranges::find_if(_specialOfferDefinitions, [&](const auto& offer) { return offer && offer->OfferId() == offerID; });
    return found == _specialOfferDefinitions.end() ? nullptr : found->Get();
}

// Has three results: true spawns the fallback, false spawns the main offer, and an empty result
// spawns nothing. Callers must test whether there is a value, not the value itself. An active
// definition is refused, as two instances would share one timer name. With a display limit of 1,
// an offer that was shown once is refused too, because 1 < 1 is false.
std::optional<bool> Bundle::FaceToSpawn(Definition& offer) const {
    bool isActive = std::ranges::any_of(_activeOffers, [&](const auto& other) { return &other->Definition() == &offer; });
    if (isActive || !offer.IsRequirementMet() || !offer.MayBeDisplayedAgain(DisplayCount(offer.OfferId()))) return std::nullopt;
    if (ShowsFallback(offer)) return true;
    return offer.Main().IsAvailable() ? std::optional(false) : std::nullopt;
}

void Bundle::Add(Definition& offer, bool isFallback, bool isNew) {
    auto added = std::make_shared<SpecialOfferInstance>(offer, isFallback);
    if (isNew) added->Start();
    added->OfferChangedSignal.AddListener({this, &Bundle::RequestUpdate});
    _activeOffers.push_back(std::move(added));
}

// Later choices depend on these records: the count limits appearances and tells first ones from
// repeats, the time sets the pause, and the last ID sets where the looping bundle continues. The
// last line sets the flag that makes UpdateActiveOffers save them, so call this only from within
// that pass.
bool Bundle::TrySpawn(Definition& offer) {
    std::optional<bool> isFallback = FaceToSpawn(offer);
    if (!isFallback) return false;
    Add(offer, *isFallback, true);
    ++Data().DisplayCount[offer.OfferId()];
    Data().LastShown[offer.OfferId()] = TimerUtils::UtcNow();
    Data().LastDisplayedOfferId = offer.OfferId();
    return _hasChanged = true;
}

// Does nothing until all services are loaded. Before that, requirements that need them aren't met, and their offers would end.
void Bundle::UpdateActiveOffers() {
    if (!HasData() || !AGame::IsLoaded()) return;
    // Switches before the removal below, so that an offer whose main face can no longer be sold
    // lives on as its fallback, with the time it has left.
    for (const auto& offer : _activeOffers) {
        if (offer->IsFallback() || !ShowsFallback(offer->Definition())) continue;
        offer->SwitchToFallback();
        _hasChanged = true;
    }
    // However many offers ended, OnOfferEnded is called once, and before SpawnOffers, so that its
    // effects already count in this pass.
    if (std::erase_if(_activeOffers, [](const auto& offer) { return !offer->IsAvailable(); }) > 0) {
        _hasChanged = true;
        OnOfferEnded();
    }
    SpawnOffers();
    // Resets the flag while reading it. Without a change, nothing is written and no listener is
    // called.
    if (!std::exchange(_hasChanged, false)) return;
    Data().ActiveOfferIds.clear();
    for (const auto& offer : _activeOffers) Data().ActiveOfferIds.push_back(offer->OfferId());
    _save->SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
    OffersChangedSignal.Dispatch();
}

void LoopingSpecialOffersBundleDefinition::Start() {
    _cooldown.Enable("cooldown_" + UniqueID());
    if (_cooldown.IsExpired()) _cooldown.RemoveTimer();
    _cooldown.SignalOnTimerStateChange.AddListener({this, &LoopingSpecialOffersBundleDefinition::OnCooldownState});
}

// Removes the timer first, because the update may start it again.
void LoopingSpecialOffersBundleDefinition::OnCooldownState(TimerState state) {
    if (state != TimerState::Expired) return;
    _cooldown.RemoveTimer();
    RequestUpdate();
}

// Starts after the offer that was shown last and goes once round the list. With three offers and
// the last one at index 1, it tries 2, 0 and 1, so an offer repeats only if no other may spawn. If
// the last offer is unknown, it starts at 0. An empty list never reaches the modulo.
Bundle::Definition* LoopingSpecialOffersBundleDefinition::Next() const {
    const auto& offers = Definitions();
    auto last = std::ranges::find_if(offers, [last = Find(Data().LastDisplayedOfferId)](const auto& offer) { return offer && offer.Get() == last; });
    std::size_t start = last == offers.end() ? 0 : last - offers.begin() + 1;
    for (std::size_t i = 0; i < offers.size(); ++i) {
        Definition* offer = offers[(start + i) % offers.size()].Get();
        if (offer && MaySpawn(*offer)) return offer;
    }
    return nullptr;
}

// Checks the cooldown and the number of active offers again after each spawn. A refused spawn must
// leave the loop, because nothing would have changed and Next would return the same offer forever.
void LoopingSpecialOffersBundleDefinition::SpawnOffers() {
    while (!_cooldown.IsActive() && std::ssize(GetActiveOffers()) < _maxConcurrentOffers) {
        Definition* next = Next();
        if (!next || !TrySpawn(*next)) return;
    }
}

void SimpleSpecialOffersBundleDefinition::Start() {
    for (Rule* rule : {&_firstTime, &_recurring}) {
        rule->Cooldown.Enable((rule == &_firstTime ? "firsttime_spawn_cooldown_" : "recurring_spawn_cooldown_") + UniqueID());
        rule->Cooldown.SignalOnTimerStateChange.AddListener({this, &SimpleSpecialOffersBundleDefinition::OnCooldownState});
    }
    for (const auto& offer : Definitions()) {
        auto& cooldown = _offerCooldowns[offer->OfferId()];
        cooldown.Enable("cooldown_" + offer->OfferId());
        cooldown.SignalOnTimerStateChange.AddListener({this, &SimpleSpecialOffersBundleDefinition::OnCooldownState});
    }
    // Wakes the bundle when the next pause ends, since the end of a pause is calculated from saved
    // times and has no cooldown timer of its own.
    _nextReturn = std::make_shared<Orvo::Timer::MomentTimer>(
        "return_" + UniqueID(), [this] { return NextReturn(); }, Engine::Action<>(this, &SimpleSpecialOffersBundleDefinition::RequestUpdate));
}

void SimpleSpecialOffersBundleDefinition::Stop() {
    _firstTime.Cooldown.Dispose();
    _recurring.Cooldown.Dispose();
    for (auto& [offer, cooldown] : _offerCooldowns) cooldown.Dispose();
    _offerCooldowns.clear();
    _nextReturn = nullptr;
}

void SimpleSpecialOffersBundleDefinition::OnCooldownState(TimerState state) {
    if (state == TimerState::Expired) RequestUpdate();
}

// An offer that is active for the first time already has a display count of 1.
bool SimpleSpecialOffersBundleDefinition::IsOpen(bool firstTime) const {
    const Rule& rule = RuleFor(firstTime);
    auto isOfThatKind = [&](const auto& offer) { return (DisplayCount(offer->OfferId()) <= 1) == firstTime; };
    // A negative limit means no limit, while 0 keeps this kind of offer from spawning at all.
    return !rule.Cooldown.IsActive() &&
           (rule.MaxConcurrentOffers < 0 || std::ranges::count_if(GetActiveOffers(), isOfThatKind) < rule.MaxConcurrentOffers);
}

// New offers come before returning ones. One that spawns in the first call counts as returning in
// the second, but FaceToSpawn refuses it because it is active. The timer is set last, because
// spawning changes the times it is based on.
void SimpleSpecialOffersBundleDefinition::SpawnOffers() {
    SpawnOffers(true);
    SpawnOffers(false);
    if (_nextReturn) _nextReturn->StartForNextMoment();
}

void SimpleSpecialOffersBundleDefinition::SpawnOffers(bool firstTime) {
    std::vector<Definition*> candidates;
    for (const auto& offer : Definitions()) {
        // The limit is < 1 here but <= 1 in IsOpen, because a candidate's coming appearance isn't
        // counted yet: 0 is a first appearance, and 1 or more is a repeat.
        if (!offer || (DisplayCount(offer->OfferId()) < 1) != firstTime || _offerCooldowns[offer->OfferId()].IsActive()) continue;
        std::optional<DateTime> endOfPause = EndOfPause(*offer);
        if (!endOfPause || *endOfPause <= TimerUtils::UtcNow()) candidates.push_back(offer.Get());
    }
    // The offer that was shown longest ago goes first, and equal times keep the order of the list.
    // First appearances simply follow the list.
    if (!firstTime) std::ranges::stable_sort(candidates, {}, [this](Definition* offer) { return DateTime(Data().LastShown[offer->OfferId()]); });
    // The rule is checked before each candidate, because a spawn takes a place and may start the
    // cooldown. With three free places and a cooldown of one hour, one offer spawns now and the
    // next has to wait. Without a cooldown, all three places can be filled at once. A refused
    // candidate costs nothing, and the next one is tried.
    for (Definition* offer : candidates) {
        if (!IsOpen(firstTime)) return;
        if (TrySpawn(*offer) && TimeSpan(RuleFor(firstTime).SpawnCooldown) > TimeSpan::zero())
            RuleFor(firstTime).Cooldown.StartTimer(RuleFor(firstTime).SpawnCooldown);
    }
}

// Counts from the moment the offer appeared and always adds the full duration, even if the offer
// was bought early. With the default two days for each, an offer shown on Monday at noon may
// return on Friday at noon. An offer with no recorded time has no pause.
std::optional<DateTime> SimpleSpecialOffersBundleDefinition::EndOfPause(Definition& offer) const {
    auto lastShown = Data().LastShown.find(offer.OfferId());
    if (lastShown == Data().LastShown.end()) return std::nullopt;
    return lastShown->second.UTC() + offer.OfferDuration() + offer.OfferCooldown();
}

// Finds the earliest end of a pause that is still ahead, and skips offers that have used up their
// appearances. If pauses ended two hours ago and end in three and five hours, the result is in
// three hours. Times are compared in UTC, and only the result is converted to local time.
std::optional<DateTime> SimpleSpecialOffersBundleDefinition::NextReturn() const {
    std::optional<DateTime> next;
    if (!HasData()) return next;
    for (const auto& offer : Definitions()) {
        std::optional<DateTime> endOfPause = offer && offer->MayBeDisplayedAgain(DisplayCount(offer->OfferId())) ? EndOfPause(*offer) : std::nullopt;
        if (endOfPause && *endOfPause > TimerUtils::UtcNow() && (!next || *endOfPause < *next)) next = endOfPause;
    }
    return next ? std::optional(next->ToLocal()) : std::nullopt;
}

static std::map<std::string, std::int64_t> TicksOf(const SpecialOfferBundleData& data) {
    std::map<std::string, std::int64_t> ticks;
    for (const auto& [id, time] : data.LastShown) ticks[id] = time.UTC().ticks.count();
    return ticks;
}
// Limits each time to between 0 and now. A saved time in the future, for example after the
// device's clock was set back, would otherwise make the pause too long.
static void SetTicks(SpecialOfferBundleData& data, const std::map<std::string, std::int64_t>& ticks) {
    for (const auto& [id, count] : ticks)
        data.LastShown[id] = DateTime(TimeSpan(std::clamp<std::int64_t>(count, 0, TimerUtils::UtcNow().ticks.count())), Orvo::DateTimeKind::Utc);
}

void SpecialOfferBundleData::Describe(Engine::TypeBuilder<SpecialOfferBundleData>& type) {
    // A negative count would allow more appearances than the offer's limit.
    type.Saved<&SpecialOfferBundleData::DisplayCount>().AtLeast(0);
    type.Saved("lastShownTicks", &TicksOf, &SetTicks);
    type.Saved("ActiveOfferIds", &SpecialOfferBundleData::ActiveOfferIds).Replace();
    type.Saved("lastOfferId", &SpecialOfferBundleData::LastDisplayedOfferId);
}
void SpecialOffersSO::Describe(Engine::TypeBuilder<SpecialOffersSO>& type) {
    type.Saved("BundleData", &SpecialOffersSO::BundleData);
    type.Saved<&SpecialOffersSO::PopupTimestamps>();
}
void ASpecialOffersBundleDefinition::Describe(Engine::TypeBuilder<ASpecialOffersBundleDefinition>& type) {
    type.Base<SavedDefinition>();
    type.Field("offers", &ASpecialOffersBundleDefinition::_specialOfferDefinitions);
}
void LoopingSpecialOffersBundleDefinition::Describe(Engine::TypeBuilder<LoopingSpecialOffersBundleDefinition>& type) {
    type.Base<ASpecialOffersBundleDefinition>();
    type.Field<&LoopingSpecialOffersBundleDefinition::_maxConcurrentOffers>();
    type.Field<&LoopingSpecialOffersBundleDefinition::_cooldownBetweenOffers>().FormerName("postOfferCooldown");
}
void SimpleSpecialOffersBundleDefinition::Rule::Describe(Engine::TypeBuilder<Rule>& type) {
    type.Fields<&Rule::MaxConcurrentOffers, &Rule::SpawnCooldown>();
}
void SimpleSpecialOffersBundleDefinition::Describe(Engine::TypeBuilder<SimpleSpecialOffersBundleDefinition>& type) {
    type.Base<ASpecialOffersBundleDefinition>();
    type.Fields<&SimpleSpecialOffersBundleDefinition::_firstTime, &SimpleSpecialOffersBundleDefinition::_recurring>();
}
static const Engine::Described<SpecialOffersVariable> variable;

}  // namespace Entities::Economy
