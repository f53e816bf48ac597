#include "liveops/offers/OfferViews.h"

#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/core/game/AGame.h"

namespace Orvo::UniversalOffers {

void ASpecialOfferController::ReportDisplayed(bool openedByPlayer) {
    OfferDisplay* display = MainOfferDisplay();
    if (!display || !display->Offer()) return;
    EventOfferPopupDisplayed event;
    event.OfferID = display->Offer()->OfferID();
    event.LocationID = display->LocationID();
    event.OpenedByPlayer = openedByPlayer;
    Core::Announce("An offer is seen", event);
}

Engine::Task<> OfferViewSlot::Show(OfferViewReference view, Engine::Ref<IOfferControllerData> data, std::optional<bool> openedByPlayer) {
    int order = ++_latest;
    Engine::Ref<Engine::StageObject> loaded = co_await view.InstantiateAsync(&GetObject());
    auto* controller = loaded ? loaded->GetComponent<ASpecialOfferController>() : nullptr;
    if (order != _latest || !data || !controller) {
        if (loaded) Engine::Assets::ReleaseInstance(*loaded);
        if (loaded && !controller) throw std::invalid_argument(fmt::format("'{}' is no view of a special offer.", view.Key()));
        co_return;
    }
    if (_shown) Engine::Assets::ReleaseInstance(*_shown);
    _shown = loaded;
    controller->SignalCloseWindow.AddListener({&SignalCloseWindow, &Engine::Signal<>::Dispatch});
    controller->Initialize(*data);
    if (openedByPlayer) controller->ReportDisplayed(*openedByPlayer);
}

void OfferViewSlot::Clear() {
    ++_latest;
    if (_shown) Engine::Assets::ReleaseInstance(*_shown);
    _shown = nullptr;
}

static const Engine::Described<OfferViewSlot> slot;

}  // namespace Orvo::UniversalOffers
