/*
 * Loads the view of an offer into a slot, fills it with data and reports that it was seen. Loading
 * takes time, so each request gets a number from _latest, and only the newest may put its view
 * into the slot.
 */
#include "liveops/offers/OfferViews.h"

#include "engine/Log.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/core/game/AGame.h"

namespace Orvo::UniversalOffers {

void ASpecialOfferController::ReportDisplayed(bool openedByPlayer) {
    OfferDisplay* display = MainOfferDisplay();
    if (!display || !display->Offer()) return;
    EventOfferPopupDisplayed event{.OfferID = display->Offer()->OfferID(), .LocationID = display->LocationID(), .OpenedByPlayer = openedByPlayer};
    Core::Announce("An offer is seen", event);
}

Engine::Task<> OfferViewSlot::Show(OfferViewReference view, Engine::Ref<IOfferControllerData> data, std::optional<bool> openedByPlayer) {
    if (!view.HasValidKey()) co_return Clear();
    int order = ++_latest;
    co_await Engine::NextFrame();  // at the end of a frame, it would be too late to fill the view before it is drawn
    Engine::Ref<Engine::StageObject> loaded = co_await view.InstantiateAsync(&GetObject());
    auto* controller = loaded ? loaded->GetComponent<ASpecialOfferController>() : nullptr;
    // Must be stored before Clear, which raises _latest and would make the comparison fail. If
    // requests 1 and 2 overlap, 1 finds _latest at 2 and releases its view.
    bool isLatest = order == _latest && data;
    if (isLatest) Clear();
    if (!isLatest || !controller) {
        if (loaded) Engine::Assets::ReleaseInstance(*loaded);
        if (isLatest) Engine::Log::Error(fmt::format("'{}' is no view of a special offer.", view.Key()), this);
        co_return;
    }
    _loadedInstance = loaded;
    controller->SignalCloseWindow.AddListener({&SignalCloseWindow, &Engine::Signal<>::Dispatch});
    // A view that fails to initialize is removed before the error reaches the caller, and isn't
    // reported as seen.
    try {
        controller->Initialize(*data);
    } catch (...) {
        Clear();
        throw;
    }
    if (openedByPlayer) controller->ReportDisplayed(*openedByPlayer);
}

void OfferViewSlot::Clear() {
    // Makes views that are still loading outdated, so that they can't appear after the slot was
    // emptied.
    ++_latest;
    if (_loadedInstance) Engine::Assets::ReleaseInstance(*_loadedInstance);
    _loadedInstance = nullptr;
}

static const Engine::Described<OfferViewSlot> slot;

}  // namespace Orvo::UniversalOffers
