#pragma once

#include "engine/objects/Component.h"
#include "framework/ui/Fwd.h"
#include "services/ads/offerwall/IOfferWallNetwork.h"

namespace Orvo::Adverts {

// Simulates an offer wall with a window of the game. Each task pays once, when the player taps it.
class SimulatedOfferWall : public Engine::Component, public IOfferWallNetwork {
public:
    static void Describe(Engine::TypeBuilder<SimulatedOfferWall>& type);

    const std::vector<int>& Credits() const { return _credits; }  // earnings for each task
    bool IsDone(std::size_t offer) const;
    void CompleteOffer(std::size_t offer);

    void SetPrivacy(bool, bool) override {}
    void Connect(const std::string& key, const std::string& userID) override;
    void TrackPurchase(const std::string&, double) override {}
    void RequestContent(const std::string& placement) override { Notify({OfferWallEvent::Kind::ContentReady, placement}); }
    bool IsContentReady(const std::string& placement) const override;
    void ShowContent(const std::string& placement) override { Open(placement); }
    void RequestBalance() override;

private:
    void Notify(const OfferWallEvent& event) {
        if (OnEvent) OnEvent(event);
    }
    Engine::Task<> Open(std::string placement);
    std::string DoneKey() const { return "SimulatedOfferWall_" + _userID; }

    Engine::Ref<View::WindowDefinition> _window;
    std::vector<int> _credits;
    int _failedConnects = 0;  // number of attempts that fail before it connects
    std::string _messagePlacement = "OfferwallMessage";
    std::string _userID;
    bool _wasOpened = false;  // the wall or the message was opened in this session
};

}  // namespace Orvo::Adverts
