#pragma once

#include "framework/stats/conditions/ACompoundCondition.h"
#include "framework/ui/window/WindowController.h"
#include "liveops/offers/OfferViews.h"

namespace Orvo::UniversalOffers {

struct OfferWindowContext {
    OfferViewReference View;
    Engine::Ref<IOfferControllerData> Data;
    bool OpenedByPlayer = false;
};

// A window for any special offer. The offer provides the view.
class OfferWindowController : public View::WindowController<OfferWindowContext> {
public:
    static void Describe(Engine::TypeBuilder<OfferWindowController>& type);

protected:
    void OnCreate() override;
    void PrepareToOpenWindow(const OfferWindowContext& context) override;
    void OnWindowClosed(bool onPreload) override;

private:
    void OnDone() { CloseWindow(); }

    Engine::Ref<OfferViewSlot> _content;
};

// True if all of the offers can be bought now. With the match type "any", one available offer is enough.
class OfferProviderAvailabilityCondition : public Conditions::ACompoundCondition<Engine::Ref<ABaseOfferDefinitionProvider>> {
public:
    static void Describe(Engine::TypeBuilder<OfferProviderAvailabilityCondition>& type);

protected:
    std::span<const Engine::Ref<ABaseOfferDefinitionProvider>> EvaluationCollection() const override { return _offerProviders; }
    bool EvaluationMethod(const Engine::Ref<ABaseOfferDefinitionProvider>& provider) const override;

private:
    std::vector<Engine::Ref<ABaseOfferDefinitionProvider>> _offerProviders;
};

}  // namespace Orvo::UniversalOffers
