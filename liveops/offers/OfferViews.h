#pragma once

#include <optional>

#include "engine/content/AssetReference.h"
#include "framework/core/events/IEvent.h"
#include "liveops/offers/OfferDisplay.h"

// Offers with their own views, for a window or a place in the shop.
namespace Orvo::UniversalOffers {

// The data for the view of an offer: an active special offer, or a track of daily rewards.
class IOfferControllerData {
public:
    virtual ~IOfferControllerData() = default;
};

class ASpecialOfferController : public View::AViewBehaviour {
public:
    virtual OfferDisplay* MainOfferDisplay() const = 0;
    virtual void Initialize(IOfferControllerData& data) = 0;
    // Reports that the offer was shown, either automatically or because the player opened it.
    virtual void ReportDisplayed(bool openedByPlayer);
    Engine::Signal<> SignalCloseWindow;  // sent when the window can close, because everything was bought or claimed
};

struct EventOfferPopupDisplayed : Core::IEvent {
    std::string OfferID;
    std::string LocationID;
    bool OpenedByPlayer = false;
};

using OfferViewReference = Engine::AssetReference<Engine::StageObject>;

// Shows the view of an offer. Loads it when it is needed, and replaces the previous one. A view that was replaced while it was loading is discarded.
class OfferViewSlot : public Engine::Component {
public:
    // If openedByPlayer is empty, doesn't report that the offer was shown.
    Engine::Task<> Show(OfferViewReference view, Engine::Ref<IOfferControllerData> data, std::optional<bool> openedByPlayer = std::nullopt);
    void Clear();
    Engine::Signal<> SignalCloseWindow;

private:
    int _latest = 0;
    Engine::Ref<Engine::StageObject> _loadedInstance;
};

}  // namespace Orvo::UniversalOffers
