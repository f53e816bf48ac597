#pragma once

#include <optional>

#include "engine/content/AssetReference.h"
#include "framework/core/events/IEvent.h"
#include "liveops/offers/OfferDisplay.h"

// Offers that bring a view of their own, for a window or a place in the shop.
namespace Orvo::UniversalOffers {

// What such a view shows: a special offer that is on, or a track of daily rewards.
class IOfferControllerData {
public:
    virtual ~IOfferControllerData() = default;
};

class ASpecialOfferController : public View::AViewBehaviour {
public:
    virtual OfferDisplay* MainOfferDisplay() const = 0;
    virtual void Initialize(IOfferControllerData& data) = 0;
    // It came up by itself, or the player wanted to see it.
    virtual void ReportDisplayed(bool openedByPlayer);
    Engine::Signal<> SignalCloseWindow;  // there is nothing more to do
};

struct EventOfferPopupDisplayed : Core::IEvent {
    std::string OfferID;
    std::string LocationID;
    bool OpenedByPlayer = false;
};

using OfferViewReference = Engine::AssetReference<Engine::StageObject>;

// The place for one such view. It is loaded when it is wanted, and takes the place of the one before; what comes too late goes again.
class OfferViewSlot : public Engine::Component {
public:
    // Who only shows it anew doesn't say who opened it, and nobody hears of it.
    Engine::Task<> Show(OfferViewReference view, Engine::Ref<IOfferControllerData> data, std::optional<bool> openedByPlayer = std::nullopt);
    void Clear();
    Engine::Signal<> SignalCloseWindow;

private:
    int _latest = 0;
    Engine::Ref<Engine::StageObject> _shown;
};

}  // namespace Orvo::UniversalOffers
