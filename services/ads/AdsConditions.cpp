/*
 * Provides two conditions that pass on the advert service's flags for removed adverts, asking the
 * service anew at each evaluation.
 */
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/stats/conditions/ABoolCondition.h"
#include "services/ads/IAds.h"

namespace Orvo::Adverts {
namespace {

class HasRemoveAdsCondition : public Conditions::ABoolCondition {
protected:
    bool GetValue() const override {
        auto* ads = Core::AGame::Service<IAds>();
        // False while there is no advert service, so adverts then count as not removed.
        return ads && ads->HasRemoveAds();
    }
};

class ForceRemoveAdsCondition : public Conditions::ABoolCondition {
protected:
    bool GetValue() const override {
        auto* ads = Core::AGame::Service<IAds>();
        // As above, a missing service gives false instead of a null access.
        return ads && ads->ForceRemoveAds();
    }
};

const Engine::Described<HasRemoveAdsCondition> removed;
const Engine::Described<ForceRemoveAdsCondition> forced;

}  // namespace
}  // namespace Orvo::Adverts
