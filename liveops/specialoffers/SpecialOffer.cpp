/*
 * Runs one appearance of a special offer, from the start of its countdown to its end. A definition
 * holds the settings and two faces, the main offer and its fallback, and an instance picks one
 * face and owns the timer. Whether the offer can be sold isn't stored but worked out on each call
 * from the timer, the requirements and the face. Only a new appearance needs Start; a restored one
 * goes on with the timer that the constructor enables.
 */
#include "liveops/specialoffers/SpecialOffer.h"

#include "engine/content/AssetReview.h"
#include "engine/types/Type.h"

namespace Entities::Economy {

using Orvo::Timer::TimerState;

bool SpecialOfferFace::IsAvailable() const {
    auto* offer = OfferDefinition ? OfferDefinition->GetCurrentBaseOffer() : nullptr;
    return offer && offer->IsAvailable();
}

const std::string& SpecialOfferDefinition::OfferId() const {
    static const std::string empty;
    return _main.OfferDefinition ? _main.OfferDefinition->UniqueID() : empty;
}

// Follows both requirements and both offers, because a change in one of them can also swap the
// main offer for the fallback. Parts that aren't set are skipped.
void SpecialOfferDefinition::AddFollower(const Engine::Action<>& follower, Orvo::Core::Subscriptions& subscriptions) const {
    for (const auto& requirement : {_availabilityRequirement, _fallbackAvailabilityRequirement}) {
        if (requirement) requirement->AddFollower(follower, subscriptions);
    }
    for (const auto& offer : {_main.OfferDefinition, _fallback.OfferDefinition}) {
        if (offer) subscriptions.Listen(offer->OnStateChangedSignal, follower);
    }
}

// The timer's name comes from the main offer's ID, so it stays the same after a switch to the
// fallback. Bundle::FindRunningOffers builds the same name, so change both together. A timer that
// has already run out is removed before the listener is added, so it doesn't reach End.
SpecialOfferInstance::SpecialOfferInstance(const SpecialOfferDefinition& definition, bool isFallback)
    : _definition(&definition), _isFallback(isFallback), _timer("duration_" + definition.OfferId()) {
    _timer.Enable();
    if (_timer.IsExpired()) _timer.RemoveTimer();
    _timer.SignalOnTimerStateChange.AddListener({this, &SpecialOfferInstance::OnTimerState});
}

void SpecialOfferInstance::Start() {
    _timer.StartTimer(Definition().OfferDuration());
    if (Definition().StartsOnlyAfterPopup()) PauseTimer();
}

// An instance that has switched to the fallback doesn't return to the main offer when the
// fallback's requirement is no longer met. It becomes unavailable instead.
bool SpecialOfferInstance::IsAvailable() const {
    return HasTime() && Definition().IsRequirementMet() && (!_isFallback || Definition().IsFallbackWanted()) && Face().IsAvailable();
}

void SpecialOfferInstance::OnTimerState(TimerState state) {
    if (state == TimerState::Expired) End();
}

// The timer goes first, so that listeners already find an offer without time.
void SpecialOfferInstance::End() {
    _timer.RemoveTimer();
    OfferChangedSignal.Dispatch();
}

// Each view is chosen separately: a fallback with only a shop view keeps that one, but opens the
// main offer's window.
const OfferViewReference& SpecialOfferInstance::ViewOf(OfferViewReference SpecialOfferFace::* place) const {
    const OfferViewReference& view = Face().*place;
    return view.HasValidKey() ? view : Definition().Main().*place;
}

Orvo::UniversalOffers::OfferWindowContext SpecialOfferInstance::GetOfferWindowContext(bool openedByPlayer) {
    return {ViewOf(&SpecialOfferFace::SpecialOfferControllerRef), this, openedByPlayer};
}

void SpecialOfferFace::Describe(Engine::TypeBuilder<SpecialOfferFace>& type) {
    type.Field("offer", &SpecialOfferFace::OfferDefinition);
    type.Field<&SpecialOfferFace::VisualPreset>();
    type.Field("windowView", &SpecialOfferFace::SpecialOfferControllerRef);
    type.Field("shopView", &SpecialOfferFace::SpecialOfferShopDisplayRef);
}
void SpecialOfferDefinition::Describe(Engine::TypeBuilder<SpecialOfferDefinition>& type) {
    using Self = SpecialOfferDefinition;
    type.Fields<&Self::_main, &Self::_fallback>();
    type.Field<&Self::_availabilityRequirement>().FormerName("unlockRequirement").FormerName("requirement");
    type.Fields<&Self::_fallbackAvailabilityRequirement, &Self::_offerDuration, &Self::_startsOnlyAfterPopup, &Self::_offerDisplayCount,
                &Self::_offerCooldown>();
    type.Saved("OfferDisplayCount", &Self::_offerDisplayCount).AtLeast(-1);
    type.Saved<&Self::_availabilityRequirement, &Self::_fallbackAvailabilityRequirement>();
    type.Saved(
        "fallbackOfferDefinition", [](const Self& special) { return special._fallback.OfferDefinition; },
        [](Self& special, Engine::Ref<ABaseOfferDefinitionProvider> offer) { special._fallback.OfferDefinition = offer; });
}
// Only the main window view is required, because ViewOf has nothing else to turn to when it is
// empty.
static const Engine::Reviewed<SpecialOfferDefinition> reviewed([](const SpecialOfferDefinition& special, Engine::AssetReview& review) {
    if (!special.Main().SpecialOfferControllerRef.HasValidKey())
        review.Report("The window of the offer would be empty. Set its view, such as templates/specialOffers/view.", "main.windowView");
    if (!special.Main().OfferDefinition) review.Report("The offer is missing. Set one, such as data/shop/specials/coins.", "main.offer");
});

}  // namespace Entities::Economy
