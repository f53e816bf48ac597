#pragma once

#include "framework/core/events/SafeSignal.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "services/Fwd.h"
#include "services/attribution/AAttributionSdk.h"

namespace Orvo::External::Singular {

// Starts the attribution service once the player allows it, and stops it if consent is withdrawn. Reports conversion events itself. Adverts and
// purchases are reported by SingularAdTracking and SingularPurchaseTracker.
class SingularManager : public Loader::ALoadableServiceManager<SingularManager> {
public:
    static void Describe(Engine::TypeBuilder<SingularManager>& type);

    void SetSdk(AAttributionSdk* sdk) { _sdk = sdk; }
    // Sends an event to the attribution service. Does nothing if the player doesn't allow tracking.
    void SendEvent(std::string_view name, const Engine::Json& attributes = Engine::Json::object());

    // Returns the link of the advert that led the player to the game, and clears it.
    Core::UriUtils::Parameters TakeLink() { return std::exchange(_link, {}); }
    Utils::SafeSignal<> LinkResolvedSignal;

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback progressCallback) override;

private:
    void OnConsentChanged(bool isGiven);
    void OnLink(const Core::UriUtils::Parameters& link);
    void OnAnalytics(Analytics::IAnalytics& analytics);
    void OnConversion(const Analytics::AnalyticsEvent& event);
    void UpdatePlatformInfo();

    Engine::Ref<AAttributionSdk> _sdk;
    bool _logConversionEvents = true;
    bool _hasConsent = false;
    Core::UriUtils::Parameters _link;
};

}  // namespace Orvo::External::Singular
