/*
 * Connects to an offer wall network and turns its events into the state of the wall. TapjoyAdverts
 * sends the consent, makes sure that there is a user ID, connects, and forwards events on the main
 * thread to TapjoyOfferWallAds. That class only gets the network once it is connected, so until
 * then nothing is ready and balance requests throw. Balances also arrive as events, which answer
 * the waiting callers and notify the listeners of CurrencyChange. ShowOfferWallMessageTask shows
 * the message alone, without falling back to the wall.
 */
#include "engine/Time.h"
#include "engine/objects/StageObject.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/StringHelper.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/scheduling/taskqueue/AQueueableTask.h"
#include "services/Fwd.h"
#include "services/ads/AAdverts.h"
#include "services/ads/IAds.h"
#include "services/ads/offerwall/IOfferWallNetwork.h"
#include "services/consent/IConsentManager.h"
#include "services/purchasing/LocallyInitiatedPurchases.h"

namespace Orvo::Adverts {

using Consent::IConsentManager;
using Core::AGame;
using WallEvent = OfferWallEvent::Kind;

// The connection

static bool HasConsent() {
    // Without a consent service, consent counts as not given.
    auto* consent = AGame::Service<IConsentManager>();
    return consent && consent->PersonalizedAdsConsentReceived();
}

// The wall

// Shows the network's offer wall. If the network provides a message for the player, shows that first.
class TapjoyOfferWallAds : public Engine::Component, public IOfferWallAds {
public:
    static void Describe(Engine::TypeBuilder<TapjoyOfferWallAds>& type) {
        type.Fields<&TapjoyOfferWallAds::_placementID, &TapjoyOfferWallAds::_messagePlacementID, &TapjoyOfferWallAds::_customWalletID,
                    &TapjoyOfferWallAds::_checkRewardsOnClose>();
    }

    void Initialize(IOfferWallNetwork& network) {
        // Another Connected event changes nothing. The first one also requests the balance, so
        // that listeners learn of earnings without the player opening the wall.
        if (_network) return;
        _network = &network;
        RequestContent();
        network.RequestBalance();
    }

    void Handle(const OfferWallEvent& event) {
        if (!_network) return;
        switch (event.What) {
            // TapjoyAdverts deals with both connection events itself.
            case WallEvent::Connected:
            case WallEvent::ConnectFailed: break;
            case WallEvent::ContentReady:
                // IsLoaded depends only on the wall's placement, so the arrival of a message isn't
                // announced. ShowIfReady can therefore show a message even while IsLoaded returns
                // false.
                if (event.Text == _placementID) AvailabilityChange.Dispatch(IsLoaded());
                break;
            case WallEvent::ContentFailed: Debug::LogWarning("[TapjoyOfferWallAds] Placement request failed! Error: " + event.Text, this); break;
            case WallEvent::Shown: SetVisible(true); break;
            case WallEvent::Dismissed:
                // Has to come before the dispatch, because Show refuses as long as the wall counts
                // as visible, and a listener may want to show it again.
                SetVisible(false);
                AvailabilityChange.Dispatch(IsLoaded());
                RequestContent();
                if (_checkRewardsOnClose) _network->RequestBalance();
                break;
            // The network gives a single number, which fills both amounts of the entry.
            case WallEvent::Balance: OnBalance({_customWalletID, {{event.Text, event.Balance, event.Balance}}}, ""); break;
            // An empty error means success in OnBalance and GetCurrencyUpdate, so a failure
            // without a text needs a substitute.
            case WallEvent::BalanceFailed: OnBalance({}, event.Text.empty() ? "The offer wall doesn't say" : event.Text); break;
        }
    }

    bool IsLoaded() const override { return IsReady(_placementID); }
    bool IsVisible() const override { return _isVisible; }
    bool ShowIfReady(const std::string&) override { return ShowMessageVariantIfReady() || Show(_placementID); }
    bool ShowMessageVariantIfReady() { return Show(_messagePlacementID); }

    // Requests the player's earnings. Calls at the same time share one answer.
    Engine::Task<OfferWallReport> GetCurrencyUpdate() override {
        if (!_network) throw std::runtime_error("OfferWall not available");
        if (!_answer) _answer = std::make_shared<Answer>();
        // Keeps the answer alive for this caller, because OnBalance clears _answer before the wait
        // ends.
        auto answer = _answer;
        _network->RequestBalance();
        constexpr double longest = 15;
        // Each caller has its own limit, even if the answer is shared. If one asks at second 40
        // and another at 50, they give up at 55 and 65. Unscaled time keeps the limit independent
        // of the game's time scale.
        double limit = Engine::Time::UnscaledNow() + longest;
        // The answer may already be there if the network reports the balance during the request;
        // then there is no wait.
        if (!answer->HasArrived) co_await Engine::Until([answer, limit] { return answer->HasArrived || Engine::Time::UnscaledNow() >= limit; });
        // _answer stays in place after a timeout, so a later call joins it and a late balance can
        // still answer that call.
        if (!answer->HasArrived) throw std::runtime_error("The offer wall doesn't answer");
        if (!answer->Error.empty()) throw std::runtime_error(answer->Error);
        co_return answer->Report;
    }

private:
    struct Answer {
        bool HasArrived = false;
        std::string Error;
        OfferWallReport Report;
    };
    bool IsReady(const std::string& placement) const { return _network && _network->IsContentReady(placement); }
    // Returns false if nothing was shown. ShowIfReady then tries the wall, and
    // ShowOfferWallMessageTask doesn't mark a success.
    bool Show(const std::string& placement) {
        if (_isVisible || !IsReady(placement)) return false;
        _network->ShowContent(placement);
        return true;
    }
    void RequestContent() {
        _network->RequestContent(_placementID);
        _network->RequestContent(_messagePlacementID);
    }
    void SetVisible(bool isVisible) {
        // Only real changes go on. If the network reports the closing after GiveUpWaiting already
        // did, VisibleChange isn't dispatched a second time.
        if (std::exchange(_isVisible, isVisible) == isVisible) return;
        if (isVisible) GiveUpWaiting(++_visit);
        VisibleChange.Dispatch(isVisible);
    }
    // Treats the wall as closed after five minutes, because the network may never report it. Until then, the game is mute and shows no other adverts.
    Engine::Task<> GiveUpWaiting(int visit) {
        co_await Engine::UnscaledSeconds(300);
        // The number tells visits apart. If the player closes visit 1 after four minutes and opens
        // the wall again, the first timer finds _visit at 2 and leaves the new visit alone.
        if (_isVisible && _visit == visit) Handle({WallEvent::Dismissed});
    }
    void OnBalance(OfferWallReport report, const std::string& error) {
        // Clears _answer first, so that a listener of CurrencyChange that asks for the balance
        // again starts a new request. It is null if nobody waits, as after Initialize; then only
        // the listeners are notified.
        auto answer = std::exchange(_answer, nullptr);
        if (answer) *answer = {true, error, report};
        if (error.empty()) CurrencyChange.Dispatch(report);
    }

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
    static void Describe(Engine::TypeBuilder<TapjoyAdverts>& type) {
        type.Fields<&TapjoyAdverts::_androidAppKey, &TapjoyAdverts::_customUserID, &TapjoyAdverts::_trackIAPs>();
    }

    // Returns immediately. The connection is made in the background.
    Engine::Task<> Load() override {
        // The flag is only set if there is a network. Later calls return here, so the listeners
        // below are added once.
        if (!_network || std::exchange(_hasStarted, true)) co_return;
        // The network has to know the privacy settings before Connect. They are sent again when
        // the consent service is available and whenever the consent changes.
        SendConsent();
        AGame::WhenService<IConsentManager>().Then({this, [this](IConsentManager& consent) {
                                                        consent.ConsentChangedSignal().AddListener({this, &TapjoyAdverts::SendConsent});
                                                        SendConsent();
                                                    }});
        if (_trackIAPs) AGame::WhenService<Purchasing::ILocallyInitiatedPurchases>().Then({this, &TapjoyAdverts::ListenTo});
        // The ID is created once and saved, so the network recognises the player in later
        // sessions. This must happen before Connect, which reads it.
        if (_customUserID && _customUserID->GetValue().empty()) {
            _customUserID->SetValue(Utils::StringHelper::GetGloballyUniqueID(22));
            _customUserID->SetDirty(Saving::DirtyFlag::OnEndOfFrame);
        }
        Connect();
    }

protected:
    void OnCreate() override {
        AAdverts::OnCreate();
        _network = GetObject().GetComponent<IOfferWallNetwork>();
        if (!_network) return;
        // The network may report from another thread, so the event is copied and handled on the
        // main thread. This object may be gone by then, hence the check of self.
        _network->OnEvent = [self = Engine::Ref<TapjoyAdverts>(this)](const OfferWallEvent& event) {
            AGame::CallOnMainThread([self, event] {
                if (self) self->Handle(event);
            });
        };
    }

private:
    void Connect() { _network->Connect(_androidAppKey, _customUserID ? _customUserID->GetValue() : ""); }

    // Tries to connect again after a minute, because the game may have started without a network connection.
    Engine::Task<> ConnectLater() {
        co_await Engine::UnscaledSeconds(60);
        // Reset before connecting, so that another failure can schedule the next attempt. While
        // the network stays unreachable, this repeats every minute.
        _isRetrying = false;
        Connect();
    }

    void Handle(const OfferWallEvent& event) {
        if (event.What == WallEvent::ConnectFailed) {
            Debug::LogWarning("[TapjoyAdverts] Initialize failed: " + event.Text, this);
            // Further failures during the wait don't start a second timer.
            if (!std::exchange(_isRetrying, true)) ConnectLater();
            return;
        }
        auto* wall = GetComponent<TapjoyOfferWallAds>();
        if (!wall) return;
        if (event.What == WallEvent::Connected) wall->Initialize(*_network);
        else wall->Handle(event);
    }

    void SendConsent() {
        auto* consent = AGame::Service<IConsentManager>();
        // As long as there is no consent service, the strictest case is assumed: GDPR applies and
        // consent is missing.
        _network->SetPrivacy(!consent || consent->IsSubjectToGDPR(), HasConsent());
    }
    void ListenTo(Purchasing::ILocallyInitiatedPurchases& purchases) {
        purchases.OnLocallyInitializedPurchaseClaimed().AddListener({this, &TapjoyAdverts::OnPurchase});
    }
    void OnPurchase(const Purchasing::StoreProduct& product, const Purchasing::StoreOrder&) {
        // Consent is checked at each purchase rather than when the listener is added, so a
        // withdrawal takes effect at once.
        if (HasConsent()) _network->TrackPurchase(product.Metadata.IsoCurrencyCode, static_cast<double>(product.Metadata.LocalizedPrice));
    }

    std::string _androidAppKey;
    Engine::Ref<Saving::PersistentStringVariable> _customUserID;
    bool _trackIAPs = true;

    Engine::Ref<IOfferWallNetwork> _network;
    bool _hasStarted = false;
    bool _isRetrying = false;  // true while it waits before the next attempt to connect
};

// Shows the network's message, if there is one.
class ShowOfferWallMessageTask : public TaskQueue::AQueueableTaskWithCooldown {
public:
    static void Describe(Engine::TypeBuilder<ShowOfferWallMessageTask>& type) {
        type.SaveName("ShowOfferWallMessageTask").Base<TaskQueue::AQueueableTaskWithCooldown>();
    }
    Engine::Task<> Execute(std::stop_token) override {
        auto* ads = AGame::Service<IAds>();
        auto* adverts = ads ? ads->GetFirstAdvert<TapjoyAdverts>() : nullptr;
        auto* wall = adverts ? Engine::As<TapjoyOfferWallAds>(adverts->OfferWall()) : nullptr;
        // The cooldown is only marked if the message really appeared. If a service, the wall or
        // the message is missing, the task ends without it.
        if (wall && wall->ShowMessageVariantIfReady()) MarkCooldownSuccess();
        co_return;
    }
};

}  // namespace Orvo::Adverts
