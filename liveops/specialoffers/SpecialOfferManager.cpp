/*
 * Connects the bundles of special offers with the save, the purchase events and the automatic
 * popups. On loading, each bundle gets the saved data, and its later changes are forwarded through
 * OffersChanged, to which the views listen. When the save is replaced, the bundles are stopped and
 * started again with the new data. The popup tasks pick from the active offers, store the time of
 * each popup, and wait in Open for the result of the window. The stored times and the task's own
 * _lastOfferShownTime together decide when TryOpenSpecialOfferTask may show an offer again.
 */
#include "liveops/specialoffers/SpecialOfferManager.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/scheduling/timers/ITimerManager.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "framework/ui/window/WindowManager.h"
#include "game/meta/world/WorldManager.h"
#include "game/meta/world/WorldProgressSaveData.h"
#include "liveops/offers/OfferManager.h"

namespace Entities::Economy {

using Orvo::Core::AGame;
namespace TimerUtils = Orvo::Timer::TimerUtils;
using Orvo::UniversalOffers::OfferManager;
using Orvo::UniversalOffers::PurchaseContext;

SpecialOfferManager::Offers SpecialOfferManager::GetActiveOffers(const Bundles& bundles) {
    Offers offers;
    for (const auto& bundle : bundles) {
        if (bundle) offers.insert(offers.end(), bundle->GetActiveOffers().begin(), bundle->GetActiveOffers().end());
    }
    return offers;
}

SpecialOfferManager::Offers SpecialOfferManager::GetOffersToPopup(const Bundles& bundles) const {
    Offers offers = GetActiveOffers(bundles);
    std::ranges::stable_sort(offers, {}, [this](const auto& offer) {
        // false sorts before true, so paused offers come first. Offers that were never shown use a
        // default DateTime. Ties keep the order of the bundles, because the sort is stable.
        return std::pair(!offer->IsPaused(), TryGetLastPopupTimestamp(offer->OfferId()).value_or(DateTime()));
    });
    return offers;
}

bool SpecialOfferManager::IsOfferActive(const SpecialOfferDefinition& definition) const {
    return std::ranges::any_of(GetActiveOffers(), [&](const auto& offer) { return &offer->Definition() == &definition; });
}

void SpecialOfferManager::OfferPopupOpened(const SpecialOfferInstance& offer) {
    _saveDataVariable->GetValue()->PopupTimestamps[offer.OfferId()] = TimerUtils::Now();
    _saveDataVariable->SetDirty(Orvo::Saving::DirtyFlag::OnApplicationPause);
}

std::optional<DateTime> SpecialOfferManager::TryGetLastPopupTimestamp(const std::string& offerID) const {
    const auto& times = _saveDataVariable->GetValue()->PopupTimestamps;
    auto found = times.find(offerID);
    return found == times.end() ? std::nullopt : std::optional(found->second.Local());
}

Engine::Task<> SpecialOfferManager::LoadRoutine(Orvo::Loader::ProgressCallback) {
    // The manager's other methods use these entries without a null check, except StopBundles,
    // which doesn't rely on this method having run.
    std::erase(_specialOffers, nullptr);
    StartBundles();
    // The forwarding is set up here and not in StartBundles, because that runs again for each
    // replaced save and would add the listeners again.
    for (const auto& bundle : _specialOffers) bundle->OffersChangedSignal.AddListener({&OffersChanged, &Orvo::Utils::SafeSignal<>::Dispatch});
    _saveDataVariable->Replaced.AddListener({this, &SpecialOfferManager::OnSaveReplaced});
    AGame::Service<OfferManager>()->OfferPurchased.AddListener({this, &SpecialOfferManager::OnOfferPurchased});
    co_return;
}

void SpecialOfferManager::OnDestroy() {
    StopBundles();
    ALoadableServiceManager::OnDestroy();
}

// Guards each bundle, so that a faulty one doesn't stop the others.
void SpecialOfferManager::StartBundles() {
    SpecialOffersSO& save = *_saveDataVariable->GetValue();
    for (const auto& bundle : _specialOffers) Engine::Guarded(bundle->UniqueID(), [&] { bundle->Initialize(save); });
}

void SpecialOfferManager::StopBundles() {
    for (const auto& bundle : _specialOffers) {
        if (bundle) Engine::Guarded(bundle->UniqueID(), [&] { bundle->Terminate(); });
    }
}

void SpecialOfferManager::OnSaveReplaced() {
    // Initialize gave the bundles a reference to the old save object, so they must stop using it
    // before they get the new one.
    StopBundles();
    StartBundles();
    OffersChanged.Dispatch();
}

void SpecialOfferManager::OnOfferPurchased(const PurchaseContext& purchase) {
    // Iterates over a copy, so the loop stays valid even if a reaction to the purchase changes
    // _specialOffers.
    for (const auto& bundle : Bundles(_specialOffers)) bundle->OnOfferPurchased(purchase.OfferID);
}

bool TryOpenSpecialOfferTask::IsTooEarlyFor(const SpecialOfferInstance& offer) const {
    auto* offers = AGame::Service<SpecialOfferManager>();
    auto lastPopup = offers ? offers->TryGetLastPopupTimestamp(offer.OfferId()) : std::nullopt;
    if (offer.IsPaused() || !lastPopup) return false;
    // Counts from the later of two times: the last popup of this offer, and the last popup of any
    // offer by this task. With a cooldown of 20 minutes, an offer seen at 10:00 and another opened
    // by the task at 10:15, this one has to wait until 10:35.
    TimeSpan elapsed = TimerUtils::Now() - std::max(*lastPopup, _lastOfferShownTime.value_or(*lastPopup));
    return elapsed >= TimeSpan(0) && elapsed < TimeSpan(_cooldownBetweenPopups);  // it is negative if the clock was set back
}

Engine::Task<> TryOpenSpecialOfferTask::Open(std::shared_ptr<SpecialOfferInstance> offer, std::stop_token cancellation) {
    auto* offers = AGame::Service<SpecialOfferManager>();
    if (!offers) co_return;
    _lastOfferShownTime = TimerUtils::Now();
    offers->OfferPopupOpened(*offer);
    if (offer->IsPaused()) {
        offer->UnpauseTimer();
        offers->OffersChanged.Dispatch();  // Home only shows buttons for offers whose time is running
    }
    MarkCooldownSuccess();
    co_await OpenAndWaitForWindowResult(_windowDefinition.Get(), cancellation, offer->GetOfferWindowContext(false));
}

Engine::Task<> TryOpenSpecialOfferTask::Execute(std::stop_token cancellation) {
    auto* offers = AGame::Service<SpecialOfferManager>();
    auto* windows = AGame::Service<Orvo::View::WindowManager>();
    if (!offers || !windows || !_windowDefinition) co_return;
    if (auto* openWindow = windows->GetOpenedWindow(*_windowDefinition)) co_await openWindow->WaitForClosed();
    // The wait above can take long, so the service is looked up again instead of using the old
    // pointer.
    if (cancellation.stop_requested() || !(offers = AGame::Service<SpecialOfferManager>())) co_return;
    int shownCount = 0;
    for (const auto& offer : offers->GetOffersToPopup(_supportedBundles)) {
        if (shownCount == _maxDisplayedOffers || cancellation.stop_requested()) co_return;
        if (!offer->IsAvailable() || IsTooEarlyFor(*offer)) continue;  // the state may have changed while earlier windows were open
        co_await Open(offer, cancellation);
        // Open has just set _lastOfferShownTime, so a further offer in this run normally passes
        // IsTooEarlyFor only if it is paused, was never shown, or the window stayed open for the
        // whole cooldown.
        ++shownCount;
    }
}

Engine::Task<> TryOpenOnLossSpecialOfferTask::Execute(std::stop_token cancellation) {
    auto* world = AGame::Service<WorldProgress::WorldManager>();
    if (!world) co_return;
    int stage = world->SaveData().CurrentStageIndex();
    int lostCount = world->CurrentStageLostCount();
    // Both exchanges must run each time, so that the next call compares with the current values.
    // Losing stage 12 once gives a new loss; a second call with the same count doesn't, and a
    // count of 2 does again. The values are stored even if no offer is active, so that loss isn't
    // made up for later.
    bool isNew = stage != std::exchange(_lastSeenStage, stage);
    isNew |= lostCount > std::exchange(_lastSeenLostCount, lostCount);
    auto offers = SpecialOfferManager::GetActiveOffers(_supportedBundles);
    if (lostCount > 0 && isNew && !offers.empty() && _windowDefinition) co_await Open(offers.front(), cancellation);
}

void SpecialOfferManager::Describe(Engine::TypeBuilder<SpecialOfferManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Field<&SpecialOfferManager::_specialOffers>().FormerName("specialOffersN");
    type.Field("data", &SpecialOfferManager::_saveDataVariable).Needed();
}
void TryOpenSpecialOfferTask::Describe(Engine::TypeBuilder<TryOpenSpecialOfferTask>& type) {
    type.Base<AWindowPopupTask>();
    type.Field("window", &TryOpenSpecialOfferTask::_windowDefinition).Needed();
    type.Fields<&TryOpenSpecialOfferTask::_supportedBundles, &TryOpenSpecialOfferTask::_maxDisplayedOffers,
                &TryOpenSpecialOfferTask::_cooldownBetweenPopups>();
}
static const Engine::Described<TryOpenOnLossSpecialOfferTask> afterLoss;

}  // namespace Entities::Economy
