#pragma once

#include "framework/saving/containers/PersistentVariables.h"
#include "services/Fwd.h"
#include "services/ads/AAdverts.h"
#include "services/ads/offerwall/IOfferWallNetwork.h"

namespace Orvo::Adverts {

// Shows the network's offer wall. If the network provides a message for the player, shows that first.
class TapjoyOfferWallAds : public Engine::Component, public IOfferWallAds {
public:
    static void Describe(Engine::TypeBuilder<TapjoyOfferWallAds>& type);

    void Initialize(IOfferWallNetwork& network);
    void Handle(const OfferWallEvent& event);

    bool IsLoaded() const override { return IsReady(_placementID); }
    bool IsVisible() const override { return _isVisible; }
    bool ShowIfReady(const std::string&) override { return ShowMessageVariantIfReady() || Show(_placementID); }
    bool ShowMessageVariantIfReady() { return Show(_messagePlacementID); }
    // Requests the player's earnings. Calls at the same time share one answer.
    Engine::Task<OfferWallReport> GetCurrencyUpdate() override;

private:
    struct Answer {
        bool IsThere = false;
        std::string Error;
        OfferWallReport Report;
    };
    bool IsReady(const std::string& placement) const { return _network && _network->IsContentReady(placement); }
    bool Show(const std::string& placement);
    void RequestContent();
    void SetVisible(bool isVisible);
    Engine::Task<> GiveUpWaiting(int visit);
    void OnBalance(OfferWallReport report, const std::string& error);

    std::string _placementID = "Offerwall";
    std::string _messagePlacementID = "OfferwallMessage";
    std::string _customWalletID = "TapjoyOfferWall";  // the OfferWallManager stores under this ID what it has paid out
    bool _checkRewardsOnClose = true;

    Engine::Ref<IOfferWallNetwork> _network;  // set once it is connected
    std::shared_ptr<Answer> _answer;          // answer to the current request, for all callers that wait for it
    bool _isVisible = false;
    int _visit = 0;  // counts how often the wall has opened
};

// Connects an offer wall after the player was asked for consent. Identifies the player by a random ID that no other service uses.
class TapjoyAdverts : public AAdverts {
public:
    static void Describe(Engine::TypeBuilder<TapjoyAdverts>& type);
    Engine::Task<> Load() override;

protected:
    void OnCreate() override;

private:
    void Connect();
    Engine::Task<> ConnectLater();
    void Handle(const OfferWallEvent& event);
    void SendConsent();
    void ListenTo(Purchasing::ILocallyInitiatedPurchases& purchases);
    void OnPurchase(const Purchasing::StoreProduct& product, const Purchasing::StoreOrder&);

    std::string _androidAppKey;
    Engine::Ref<Saving::PersistentStringVariable> _customUserID;
    bool _trackIAPs = true;

    Engine::Ref<IOfferWallNetwork> _network;
    bool _hasStarted = false;
    bool _isRetrying = false;  // true while it waits before the next attempt to connect
};

}  // namespace Orvo::Adverts
