#pragma once

#include "framework/core/events/IEvent.h"
#include "framework/stats/conditions/ACompoundCondition.h"
#include "framework/ui/window/WindowController.h"
#include "liveops/offers/OfferDisplay.h"

namespace Orvo::UniversalOffers {

// Shows one offer by itself, and goes when that is bought.
class OfferWindowController : public View::WindowController<> {
public:
    static void Describe(Engine::TypeBuilder<OfferWindowController>& type);

protected:
    void PrepareToOpenWindow() override;
    void OnWindowOpened() override;

private:
    void OnPurchased(IBaseOffer&) { CloseWindow(); }

    Engine::Ref<OfferDisplay> _display;
};

struct EventOfferPopupDisplayed : Core::IEvent {
    std::string OfferID;
};

// The offers can be bought now: all of them, or any.
class OfferProviderAvailabilityCondition
    : public Conditions::ACompoundCondition<Engine::Ref<ABaseOfferDefinitionProvider>> {
public:
    static void Describe(Engine::TypeBuilder<OfferProviderAvailabilityCondition>& type);

protected:
    std::span<const Engine::Ref<ABaseOfferDefinitionProvider>> EvaluationCollection() const override {
        return _offerProviders;
    }
    bool EvaluationMethod(const Engine::Ref<ABaseOfferDefinitionProvider>& provider) const override;

private:
    std::vector<Engine::Ref<ABaseOfferDefinitionProvider>> _offerProviders;
};

}  // namespace Orvo::UniversalOffers
