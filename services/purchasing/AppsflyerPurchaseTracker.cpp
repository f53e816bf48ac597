/*
 * Passes purchases claimed on this device from the event of ILocallyInitiatedPurchases to the
 * attribution service. The component subscribes once the purchases service is there, and
 * unsubscribes when it is destroyed, so that the event keeps no listener to a dead object.
 */
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "services/purchasing/IPurchaseAttribution.h"
#include "services/purchasing/LocallyInitiatedPurchases.h"

namespace Orvo::Purchasing {

using Core::AGame;

// Tells the attribution service, where there is one, of what was bought on this device.
class AppsflyerPurchaseTracker : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AppsflyerPurchaseTracker>&) {}

protected:
    void OnCreate() override { AGame::WhenService<ILocallyInitiatedPurchases>().Then({this, &AppsflyerPurchaseTracker::Follow}); }
    void OnDestroy() override {
        // Can be null, if the service never came or went first.
        auto* purchases = AGame::Service<ILocallyInitiatedPurchases>();
        if (purchases) purchases->OnLocallyInitializedPurchaseClaimed().RemoveListener({this, &AppsflyerPurchaseTracker::OnClaimed});
    }

private:
    void Follow(ILocallyInitiatedPurchases& purchases) {
        purchases.OnLocallyInitializedPurchaseClaimed().AddListener({this, &AppsflyerPurchaseTracker::OnClaimed});
    }
    void OnClaimed(const StoreProduct& product, const StoreOrder& order) {
        // Looked up for each purchase, so the service may start later than this component.
        // Purchases claimed before that aren't kept for it.
        if (auto* attribution = AGame::Service<IPurchaseAttribution>()) attribution->OnPurchase(product, order);
    }
};
static const Engine::Described<AppsflyerPurchaseTracker> described;

}  // namespace Orvo::Purchasing
