#pragma once

#include "framework/core/game/AServiceManager.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/LoadingOverlayController.h"
#include "framework/ui/view/ScreenRevealAnimations.h"

namespace Entities::Global {

class NavigationController;

// UI that all screens and windows of the menu share: elements above and below them, the balances of required currencies, and the loading overlay.
class ViewExtensions : public Orvo::Core::AServiceManager<ViewExtensions>, public Utils::IMenuLoadingOverlay {
public:
    using Currency = Orvo::Currencies::ABaseCurrencyDefinition;
    using Currencies = std::vector<Currency*>;
    static void Describe(Engine::TypeBuilder<ViewExtensions>& type);

    // Shows the balances of currencies until RemoveFromRequiredCurrencies is called with the same source. A currency that several sources require is
    // shown once. Those of the lowest window are hidden while it opens and closes, because they would cover the balances of the screen below. If alone
    // is true, hides the currencies of earlier sources. If hidesTopPanel is true, also hides the panel at the upper edge.
    void AddToRequiredCurrencies(const Currencies& currencies, const Engine::Component& source, bool alone = false, bool hidesTopPanel = false);
    void RemoveFromRequiredCurrencies(const Engine::Tracked& source);
    Currencies GetCurrentlyRequiredCurrencies() const;

    NavigationController* Navigation() const { return _navigationController.Get(); }
    void ShowLoadingOverlay();
    void HideLoadingOverlay();
    void ShowInvisibleLoadingOverlay() override;
    void HideInvisibleLoadingOverlay() override;

protected:
    void OnCreate() override;

private:
    void RefreshOverlay();

    std::vector<Engine::Ref<Orvo::View::EventBehaviour>> _topUIElements;
    std::vector<Engine::Ref<Orvo::View::EventBehaviour>> _bottomUIElements;
    Engine::Ref<Orvo::Currencies::CurrencyOverlay> _currencyOverlay;
    Engine::Ref<Orvo::View::LoadingOverlayController> _loadingOverlay;
    Engine::Ref<NavigationController> _navigationController;
    struct Requirement {
        Engine::ObjectId Source;
        Engine::Ref<Orvo::View::BaseWindowController> Window;  // the window of the source; null if it is part of a screen
        ViewExtensions::Currencies Currencies;
        bool IsAlone = false;
        bool HidesTopPanel = false;
    };
    std::vector<Requirement> _requiredCurrencies;  // oldest first
};

// Shows the balances of _currencies while this view is visible, for example in a window with prices.
class RequiredCurrenciesViewBehaviour : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<RequiredCurrenciesViewBehaviour>& type);
    void SetCurrencies(const ViewExtensions::Currencies& currencies);

protected:
    void OnShow() override { Require(true); }
    void OnHide() override { Require(false); }

private:
    void Require(bool isRequired) const;

    std::vector<Engine::Ref<ViewExtensions::Currency>> _currencies;
    bool _alone = false;         // hides the balances that earlier views require; for windows so tall that they reach the balances
    bool _hideTopPanel = false;  // also hides the panel at the upper edge of the screen
};

}  // namespace Entities::Global
