#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/stats/conditions/ABoolCondition.h"
#include "services/ads/IAds.h"
#include "services/ads/placements/MonetizationManager.h"

namespace Orvo::Adverts {
namespace {

class HasRemoveAdsCondition : public Conditions::ABoolCondition {
protected:
    bool GetValue() const override {
        auto* ads = Core::AGame::Service<IAds>();
        return ads && ads->HasRemoveAds();
    }
};

// Met if an interstitial would be shown now at a placement. Windows use it to announce the interstitial.
class InterstitialIsNextCondition : public Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<InterstitialIsNextCondition>& type) {
        type.Base<ABoolCondition>().Field<&InterstitialIsNextCondition::_placementID>();
    }

protected:
    bool GetValue() const override {
        auto* ads = Core::AGame::Service<IAds>();
        auto* manners = Core::AGame::Service<Entities::Monetization::MonetizationManager>();
        return ads && manners && ads->IsReady(AdType::Interstitial) && manners->CanShowInterstitial() && manners->CanShowAdPlacement(_placementID);
    }

private:
    std::string _placementID;
};

class ForceRemoveAdsCondition : public Conditions::ABoolCondition {
protected:
    bool GetValue() const override {
        auto* ads = Core::AGame::Service<IAds>();
        return ads && ads->ForceRemoveAds();
    }
};

const Engine::Described<HasRemoveAdsCondition> removed;
const Engine::Described<ForceRemoveAdsCondition> forced;
const Engine::Described<InterstitialIsNextCondition> next;

}  // namespace
}  // namespace Orvo::Adverts
