/*
 * Starts and ends the offer providers and keeps the counts of purchases, resets, periodic
 * purchases and watched ads. Loading first attaches to the counters, then reports the manager as
 * loaded, and only then initializes the providers, which may query the counts. Later events, such
 * as a replaced save or progress in the world, are passed on to each provider under its own guard.
 * When a purchase ends, the provider is told first and the manager's own listeners after it.
 */
#include "liveops/offers/OfferManager.h"

#include "engine/Log.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "framework/scheduling/timers/ITimerManager.h"
#include "game/meta/world/WorldManager.h"
#include "liveops/offers/OfferSales.h"

namespace Orvo::UniversalOffers {

using Core::AGame;
using Entities::WorldProgress::WorldManager;
using Saving::DirtyFlag;

// The result points into the saved list. Don't keep it across a call of Add, which may extend the
// list.
PurchasedOfferCounter* PurchasedOfferCounterVariable::Find(std::string_view offerID) {
    auto& counters = GetValue()->List;
    auto found = std::ranges::find(counters, offerID, &PurchasedOfferCounter::OfferID);
    return found == counters.end() ? nullptr : &*found;
}

int PurchasedOfferCounterVariable::Count(std::string_view offerID) {
    PurchasedOfferCounter* counter = Find(offerID);
    return counter ? counter->PurchaseCount : 0;
}

// Creates the counter if the offer has none. The count never falls below 0: 2 plus -5 gives 0.
// Only one earlier time is kept, so a second negative count in a row doesn't go back any further.
void PurchasedOfferCounterVariable::Add(const std::string& offerID, int count, const DateTime& at) {
    PurchasedOfferCounter* counter = Find(offerID);
    if (!counter) counter = &GetValue()->List.emplace_back(PurchasedOfferCounter{.OfferID = offerID});
    counter->PurchaseCount = std::max(counter->PurchaseCount + count, 0);
    if (count > 0) counter->TimeBefore = std::exchange(counter->LastPurchaseTimeStamp, at);
    else counter->LastPurchaseTimeStamp = counter->TimeBefore;
    SetDirty(DirtyFlag::OnEndOfFrame);
}

void PurchasedOfferCounterVariable::Reset(std::string_view offerID) {
    PurchasedOfferCounter* counter = Find(offerID);
    // Returns early if there is nothing to reset, so that the save isn't marked as changed.
    if (!counter || counter->PurchaseCount == 0) return;
    counter->PurchaseCount = 0;
    SetDirty(DirtyFlag::OnEndOfFrame);
}

std::optional<DateTime> PurchasedOfferCounterVariable::LastTime(std::string_view offerID) {
    PurchasedOfferCounter* counter = Find(offerID);
    return counter ? std::optional(counter->LastPurchaseTimeStamp.UTC()) : std::nullopt;
}

void OfferPurchaseResetVariable::RegisterOfferReset(const std::string& offerID, int purchaseCount) {
    // With 3 purchases and 1 already reset, adds 2, so that the stored count is 3. Calling it
    // again with 3 adds nothing.
    int uncountedPurchases = purchaseCount - Count(offerID);
    if (uncountedPurchases > 0) Add(offerID, uncountedPurchases);
}

// Guards each provider, so that a faulty one doesn't stop the others.
static void ForEachProvider(std::string_view action, void (ABaseOfferDefinitionProvider::*call)()) {
    for (const auto& provider : OfferDefinitionsTranslator::AllProviders()) {
        if (provider) Engine::Guarded(fmt::format("{} {}", action, provider->UniqueID()), [&] { (provider.Get()->*call)(); });
    }
}

// Lists the counters whose replacement the manager listens to, so a new counter belongs here, too.
// Null entries are removed because _purchaseResets is optional.
std::vector<Engine::Ref<PurchasedOfferCounterVariable>> OfferManager::Counters() const {
    std::vector<Engine::Ref<PurchasedOfferCounterVariable>> counters{_purchasedOffers, _purchaseResets, _periodicOffers, _watchedVideos};
    std::erase(counters, nullptr);
    return counters;
}

// Logs the active sales. Does nothing in builds whose log has no information lines.
static void LogSales() {
#ifdef VERBOSE
    std::string sales;
    for (const auto& provider : OfferDefinitionsTranslator::AllProviders()) {
        // The cast gives null for an offer that isn't a sale, so only sales get a line.
        auto* sale = Engine::As<ASaleVariant>(provider->GetCurrentBaseOffer());
        if (sale) sales += fmt::format("\n{}: {}", provider->UniqueID(), sale->GetSummary());
    }
    if (!sales.empty()) Debug::Log("[Offers] Sales:" + sales);
#endif
}

// Must call OnLoaded itself, because OnLoadedCalledManually returns true. It never waits: the
// world manager may appear later, and OnWorld runs then.
Engine::Task<> OfferManager::LoadRoutine(Loader::ProgressCallback) {
    for (const auto& variable : Counters()) variable->Replaced.AddListener({this, &OfferManager::OnSaveReplaced});
    OnLoaded();  // first, because offers ask the manager what was bought
    ForEachProvider("Starting the offer", &ABaseOfferDefinitionProvider::Initialize);
    Engine::Guarded("Logging the sales", LogSales);
    AGame::WhenService<WorldManager>().Then({this, &OfferManager::OnWorld});
    co_return;
}

// Disables the providers before the base class shuts down, the reverse of the order in
// LoadRoutine.
void OfferManager::OnDestroy() {
    ForEachProvider("Ending the offer", &ABaseOfferDefinitionProvider::Disable);
    ALoadableServiceManager::OnDestroy();
}

// Each counter has this listener, so one replaced save can call it several times.
void OfferManager::OnSaveReplaced() { ForEachProvider("Reading the replaced save for the offer", &ABaseOfferDefinitionProvider::OnSaveReplaced); }

void OfferManager::OnWorld(WorldManager& world) { world.WorldProgressChangedSignal.AddListener({this, &OfferManager::OnFrontierMoved}); }
void OfferManager::OnFrontierMoved() { ForEachProvider("Updating the sizes of the offer", &ABaseOfferDefinitionProvider::OnFrontierMoved); }

// Compares counts. With 3 purchases and a reset count of 3, the offer counts as not purchased, and
// the next purchase makes it 4 > 3. Without _purchaseResets, each purchase counts.
bool OfferManager::IsOfferPurchased(std::string_view offerID, bool includePurchaseReset) const {
    return _purchasedOffers->Count(offerID) > (includePurchaseReset && _purchaseResets ? _purchaseResets->Count(offerID) : 0);
}

// Resets all offers of the provider, not just the given ID, because a sale has an ID and a count
// of its own. Then tells the provider's listeners, since the offer may be for sale again.
void OfferManager::ResetOfferPurchased(std::string_view offerID) {
    auto* provider = OfferDefinitionsTranslator::TryGetOfferProvider(offerID);
    if (!provider || !_purchaseResets) return;
    for (IBaseOffer* offer : provider->GetAllOffers()) {
        if (offer) _purchaseResets->RegisterOfferReset(offer->OfferID(), _purchasedOffers->Count(offer->OfferID()));
    }
    provider->DispatchStateChanged();
}

void OfferManager::CountVideos(const std::string& offerID, int count) {
    // Offers without ads arrive here with 0. Adding that would create a needless counter and mark
    // the save as changed.
    if (count != 0) _watchedVideos->Add(offerID, count);
}

void OfferManager::OnPurchaseEnded(const PurchaseContext& purchase) {
    // The provider's listeners may destroy the manager, so `self` is checked before its signals
    // are used.
    Engine::Ref<OfferManager> self(this);
    if (auto* provider = OfferDefinitionsTranslator::TryGetOfferProvider(purchase.OfferID)) provider->DispatchStateChanged();
    if (self) (purchase.HasFailed() ? OfferFailed : OfferPurchased).Dispatch(purchase);
}

// TimeBefore isn't saved, so it can only restore the time within the same session.
void PurchasedOfferCounter::Describe(Engine::TypeBuilder<PurchasedOfferCounter>& type) {
    type.Saved("ID", &PurchasedOfferCounter::OfferID);
    type.Saved("Count", &PurchasedOfferCounter::PurchaseCount).AtLeast(0);
    type.Saved("ts", &PurchasedOfferCounter::LastPurchaseTimeStamp);
}
// The counters marked as needed are used elsewhere without a null check. _purchaseResets isn't, so
// code that uses it must check it.
void OfferManager::Describe(Engine::TypeBuilder<OfferManager>& type) {
    using Self = OfferManager;
    type.Base<ABaseServiceManager>();
    type.Field<&Self::_purchasedOffers>().Needed();
    type.Field<&Self::_periodicOffers>().Needed();
    type.Field<&Self::_watchedVideos>().Needed();
    type.Fields<&Self::_purchaseResets>();
}
static const Engine::Described<PurchasedOfferCounterVariable, OfferPurchaseResetVariable> described;

}  // namespace Orvo::UniversalOffers
