/*
 * Fills a cheat page with entries that steer the simulated store and show or clear what the game
 * remembers about purchases. The static category at the end ties ListStore to the name "Store".
 * ListStore only registers callbacks; each of them fetches its manager anew when it is called, so
 * the page itself keeps no state. Store and web shop entries go through Purchases(), while offers
 * and packs have managers of their own.
 */
#include "devtools/cheats/CheatList.h"

#ifdef CHEATS_ENABLED
#include "devtools/cheats/pages/Need.h"
#include "liveops/offers/OfferManager.h"
#include "liveops/shop/StageOffers.h"
#include "liveops/specialpacks/SpecialPacks.h"
#include "services/purchasing/IAPManager.h"
#include "services/purchasing/SimulatedStore.h"

namespace Orvo::Debugging::Cheats {

using Purchasing::ASimulatedStore;
using Purchasing::IAPManager;
using Purchasing::IPurchasingManager;
using Purchasing::StoreTrouble;
using SpecialOffers::SpecialPacksManager;
using UniversalOffers::OfferManager;

// The entries use functions of the concrete IAPManager, so the interface is cast here in one
// place. If another implementation is registered, the cast gives null and the call ends in an
// exception.
static IAPManager& Purchases() {
    if (auto* manager = Engine::As<IAPManager>(&Need<IPurchasingManager>())) return *manager;
    throw std::runtime_error("Another manager sells here");
}

// Offers that aren't marked as purchased get no entry, and a null provider is skipped by way of
// its empty ID. Each callback owns a copy of the ID, because the local string ends with its pass
// through the loop.
static void ListSoldOnce(CheatList& list) {
    for (const auto& provider : UniversalOffers::OfferDefinitionsTranslator::Instance()->GetDefinitions()) {
        std::string id = provider ? provider->UniqueID() : "";
        if (!id.empty() && Need<OfferManager>().IsOfferPurchased(id)) list.Method(id, [id] { Need<OfferManager>().ResetOfferPurchased(id); });
    }
}

// Lists the behaviour of the simulated store, and the state of purchases.
static void ListStore(CheatList& list) {
    auto stores = [] { return Purchases().GetObject().GetComponents<ASimulatedStore>(); };
    // The position of a text is cast to StoreTrouble and back, so the texts must keep the order of
    // that enum: "declines" stands for the value 2. Without a simulated store the entry shows
    // position 0. The first store is read, but a choice is set on all of them, which keeps them
    // alike.
    list.Enum(
        "It",
        {"sells", "can't be reached", "declines", "waits for an approval", "loses the connection", "answers late", "answers twice",
         "answers at the next start", "loses its answer", "reports paid purchases as failed", "lists orders late", "doesn't answer"},
        [stores] { return stores().empty() ? 0 : static_cast<int>(stores().front()->Trouble()); },
        [stores](int trouble) {
            for (ASimulatedStore* store : stores()) store->SetTrouble(static_cast<StoreTrouble>(trouble));
        });
    list.Method("Ask it for all that is paid", [] { Purchases().ProcessPendingPurchases(); });
    list.Report("What was bought", [] { return Purchases().PrintPurchasingHistoryDebugInfo(); });
    list.Page("Sell once more", &ListSoldOnce);
    list.Method("Forget the packs for stages", [] { Need<Entities::Shop::StageOffersManager>().ResetAll(); });
    list.Method("Forget all packs", [] { Need<SpecialPacksManager>().ResetAll(); });
    list.Box("The one on the web");
    list.Report("How it stands", [] { return Purchases().GetWebShop().BuildD2CDiagnostics(Purchases().ActiveStoreName()); });
    list.Method("Ask who may take money there", [] { Purchases().GetWebShop().RefreshEligiblePaymentProviders(); });
}
static const CheatCategory store("Store", &ListStore, "pv_stall");

}  // namespace Orvo::Debugging::Cheats
#endif
