/*
 * Ties the attribution service to consent, analytics and platform info. LoadRoutine subscribes to
 * the sources and then applies the current consent, and later changes take the same path through
 * OnConsentChanged. All events leave through SendEvent, which drops them without consent or before
 * the service is initialized.
 */
#include "services/attribution/SingularManager.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/game/IOrvoUserIDProvider.h"
#include "services/analytics/IAnalytics.h"
#include "services/consent/IConsentManager.h"

namespace Orvo::External::Singular {

using Core::AGame;

Engine::Task<> SingularManager::LoadRoutine(Loader::ProgressCallback) {
    if (!_sdk) co_return;
    if (_logConversionEvents) AGame::WhenService<Analytics::IAnalytics>().Then({this, &SingularManager::OnAnalytics});
    AGame::OnPlatformInfoChanged().AddListener({this, &SingularManager::UpdatePlatformInfo});
    // Must come before consent is applied, because Initialize can dispatch a link at once, as
    // FileAttributionSdk does.
    _sdk->LinkResolved.AddListener({this, &SingularManager::OnLink});
    auto* consent = AGame::Service<Consent::IConsentManager>();
    // Without a consent service _hasConsent stays false, so nothing is sent.
    if (!consent) co_return;
    consent->ConsentChangedSignal().AddListener({this, &SingularManager::OnConsentChanged});
    OnConsentChanged(consent->PersonalizedAdsConsentReceived());
}

void SingularManager::OnConsentChanged(bool isGiven) {
    _hasConsent = isGiven;
    _sdk->SetTracking(isGiven);
    if (!isGiven) return;
    auto* user = AGame::Service<UserIdentification::IOrvoUserIDProvider>();
    // FileAttributionSdk counts as uninitialized after a withdrawal, so it is started again here
    // when consent returns.
    if (!_sdk->IsInitialized()) _sdk->Initialize(user ? user->GetOrvoUserID() : "");
    UpdatePlatformInfo();
}

void SingularManager::OnLink(const Core::UriUtils::Parameters& link) {
    // Stored before the dispatch, because listeners fetch it with TakeLink. A newer link replaces
    // one that nobody took.
    _link = link;
    LinkResolvedSignal.Dispatch();
}

void SingularManager::UpdatePlatformInfo() {
    // Changes without consent are skipped. OnConsentChanged calls this again, so the current value
    // isn't lost.
    if (_hasConsent) _sdk->SetGlobalProperty("platform", AGame::GetPlatformInfo());
}

void SingularManager::OnAnalytics(Analytics::IAnalytics& analytics) {
    analytics.OnConversionEvent().AddListener({this, &SingularManager::OnConversion});
}

void SingularManager::OnConversion(const Analytics::AnalyticsEvent& event) { SendEvent(event.EventName(), Analytics::ToJson(event.Parameters())); }

void SingularManager::SendEvent(std::string_view name, const Engine::Json& attributes) {
    if (_hasConsent && _sdk && _sdk->IsInitialized()) _sdk->Event(name, attributes);
}

void SingularManager::Describe(Engine::TypeBuilder<SingularManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Field<&SingularManager::_sdk>().Needed();
    type.Field<&SingularManager::_logConversionEvents>();
}

}  // namespace Orvo::External::Singular
