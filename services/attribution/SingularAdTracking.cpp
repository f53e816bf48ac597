/*
 * Turns paid adverts into "ad_revenue" events for SingularManager. It attaches its listeners once
 * an advert service is there, so the order in which the two are created doesn't matter. Video and
 * interstitial formats have a signal for each type and banners have their own, but both lead to
 * OnRevenuePaid. Consent isn't checked here, because SendEvent does that.
 */
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "services/ads/IAds.h"
#include "services/attribution/SingularManager.h"

namespace Orvo::External::Singular {

using namespace Adverts;
using Core::AGame;

// Reports the revenue of each advert to the attribution service.
class SingularAdTracking : public Engine::Component {
protected:
    void OnCreate() override { AGame::WhenService<IAds>().Then({this, &SingularAdTracking::ListenTo}); }

private:
    void ListenTo(IAds& ads) {
        for (AdType type : {AdType::RewardedVideo, AdType::RewardedInterstitial, AdType::Interstitial}) {
            // These signals pass a string before the advert, which the lambda drops so that
            // banners can share the same handler.
            ads.Signals(type).RevenuePaid.AddListener({this, [this](const std::string&, const AdInfoRef& ad) { OnRevenuePaid(ad); }});
        }
        ads.OnBannerRevenuePaidSignal.AddListener({this, &SingularAdTracking::OnRevenuePaid});
    }

    void OnRevenuePaid(const AdInfoRef& ad) {
        // Looked up for each advert, so one that is paid while there is no manager is skipped
        // without an error.
        auto* manager = AGame::Service<SingularManager>();
        if (!manager || !ad) return;
        if (!(ad->Revenue > 0)) {  // also true for NaN
            return Debug::LogError("Failed to parse valid revenue value from ad info or revenue is not greater than 0", this);
        }
        Engine::Json event = {{"ad_platform", "Applovin"},
                              {"currency", "USD"},
                              {"revenue", ad->Revenue},
                              {"precision", ad->RevenuePrecision},
                              {"ad_type", ad->AdFormat},
                              {"placement_id", ad->CreativeIdentifier},
                              {"placement_name", ad->Placement},
                              {"ad_unit_id", ad->AdUnitIdentifier},
                              {"ad_unit_name", ad->NetworkPlacement},
                              {"network_name", ad->NetworkName}};
        // The attribute is absent if the duration is negative, whereas 0 is sent.
        if (ad->AdDuration() >= 0) event["ad_duration"] = ad->GetCurrentAdDuration();
        manager->SendEvent("ad_revenue", event);
    }
};
static const Engine::Described<SingularAdTracking> described;

}  // namespace Orvo::External::Singular
