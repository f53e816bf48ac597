#pragma once

#include "framework/core/game/AServiceManager.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/LoadingOverlayController.h"
#include "framework/ui/view/ScreenRevealAnimations.h"

namespace Entities::Global {

class NavigationController;

// What all screens and windows of the menu share: elements that lie over them, the counters of what they cost, and a cover while
// something loads.
class ViewExtensions : public Orvo::Core::AServiceManager<ViewExtensions>, public Utils::IMenuLoadingOverlay {
public:
    using Currency = Orvo::Currencies::ABaseCurrencyDefinition;
    using Currencies = std::vector<Currency*>;
    static void Describe(Engine::TypeBuilder<ViewExtensions>& type);

    // Each may be wanted by several, and is shown once, until the last of them lets go. Who wants his alone hides those that were there before.
    void AddToRequiredCurrencies(const Currencies& currencies, const Engine::Tracked& source, bool alone = false);
    void RemoveFromRequiredCurrencies(const Engine::Tracked& source);
    Currencies GetCurrentlyRequiredCurrencies() const;

    NavigationController* Navigation() const { return _navigationController.Get(); }
    void ShowLoadingOverlay() override;
    void HideLoadingOverlay() override;

protected:
    void OnCreate() override;

private:
    void RefreshOverlay();

    std::vector<Engine::Ref<Orvo::View::EventBehaviour>> _topUIElements;
    std::vector<Engine::Ref<Orvo::View::EventBehaviour>> _bottomUIElements;
    Engine::Ref<Orvo::Currencies::CurrencyOverlay> _currencyOverlay;
    Engine::Ref<Orvo::View::LoadingOverlayController> _loadingOverlay;
    Engine::Ref<NavigationController> _navigationController;
    struct Demand {
        Engine::ObjectId Source;
        ViewExtensions::Currencies Currencies;
        bool IsAlone = false;
    };
    std::vector<Demand> _requiredCurrencies;  // the first one first
};

// Has currencies counted over everything for as long as it is shown itself, as a window does that asks for them.
class RequiredCurrenciesViewBehaviour : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<RequiredCurrenciesViewBehaviour>& type);
    void SetCurrencies(const ViewExtensions::Currencies& currencies);

protected:
    void OnShow() override;
    void OnHide() override;

private:
    void Require(bool isRequired) const;

    std::vector<Engine::Ref<ViewExtensions::Currency>> _currencies;
    bool _alone = false;  // for a window that reaches up to the counters
};

}  // namespace Entities::Global
