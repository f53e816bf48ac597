#pragma once

#include "framework/saving/containers/PersistentVariables.h"
#include "services/ads/AAdverts.h"
#include "services/ads/offerwall/IOfferWallNetwork.h"

namespace Orvo::Purchasing {
class ILocallyInitiatedPurchases;
struct StoreOrder;
struct StoreProduct;
}  // namespace Orvo::Purchasing

namespace Orvo::Adverts {

// The wall itself. Once the player has used it, the network may also have a message for him.
class TapjoyOfferWallAds : public Engine::Component, public IOfferWallAds {
public:
    static void Describe(Engine::TypeBuilder<TapjoyOfferWallAds>& type);

    void Initialize(IOfferWallNetwork& network);
    void Hear(const OfferWallEvent& event);

    bool IsLoaded() const override { return IsReady(_placementID); }
    bool IsVisible() const override { return _isVisible; }
    bool ShowIfReady(const std::string&) override { return ShowMessageVariantIfReady() || Show(_placementID); }
    bool ShowMessageVariantIfReady() { return Show(_messagePlacementID); }
    // All who ask before the wall has answered get the same answer.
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
    void OnBalance(OfferWallReport report, const std::string& error);

    std::string _placementID = "Offerwall";
    std::string _messagePlacementID = "OfferwallMessage";
    std::string _customWalletID = "TapjoyOfferWall";
    bool _checkRewardsOnClose = true;

    Engine::Ref<IOfferWallNetwork> _network;  // once it is connected
    std::shared_ptr<Answer> _answer;          // that is waited for
    bool _isVisible = false;
};

// Connects an offer wall after the player was asked what it may know of him. It knows him by an ID that nobody else has.
class TapjoyAdverts : public AAdverts {
public:
    static void Describe(Engine::TypeBuilder<TapjoyAdverts>& type);
    Engine::Task<> Load() override;

protected:
    void OnCreate() override;

private:
    void Connect();
    Engine::Task<> ConnectLater();
    void Hear(const OfferWallEvent& event);
    void OnConsentChanged(bool) { TellConsent(); }
    void TellConsent();
    void Follow(Purchasing::ILocallyInitiatedPurchases& purchases);
    void OnPurchase(const Purchasing::StoreProduct& product, const Purchasing::StoreOrder&);

    std::string _androidAppKey;
    Engine::Ref<Saving::PersistentStringVariable> _customUserID;
    bool _trackIAPs = true;

    Engine::Ref<IOfferWallNetwork> _network;
    bool _hasStarted = false;
};

}  // namespace Orvo::Adverts
