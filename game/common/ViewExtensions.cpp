/*
 * Collects which currencies the visible views require, and updates the shared overlay and top
 * panel from that list. A RequiredCurrenciesViewBehaviour adds its requirement when it is shown
 * and removes it when it is hidden, with itself as the source. Each change to the list, and each
 * window event, leads to RefreshOverlay, which computes the result anew from all requirements. The
 * loading overlay methods only forward their calls if an overlay is set.
 */
#include "game/common/ViewExtensions.h"

#include "engine/types/Type.h"
#include "framework/ui/window/BaseWindowController.h"
#include "framework/ui/window/WindowManager.h"
#include "game/common/Navigation.h"

namespace Entities::Global {

using Orvo::Core::AGame;
using WindowState = Orvo::View::BaseWindowController::WindowState;

void ViewExtensions::OnCreate() {
    AServiceManager::OnCreate();
    auto* windows = AGame::Service<Orvo::View::WindowManager>();
    if (!windows) return;
    for (const auto& element : _topUIElements) windows->AddViewToTopUI(element->GetObject(), *element);
    for (const auto& element : _bottomUIElements) windows->AddViewToBottomUI(element->GetObject(), *element);
    // The displayed currencies depend on the states of windows, so they must be computed again
    // even if no requirement changes.
    windows->WindowEventSignal.AddListener({this, &ViewExtensions::RefreshOverlay});
}

void ViewExtensions::AddToRequiredCurrencies(const Currencies& currencies, const Engine::Component& source, bool alone, bool hidesTopPanel) {
    auto requirement = std::ranges::find(_requiredCurrencies, source.Id(), &Requirement::Source);
    if (requirement == _requiredCurrencies.end())
        requirement =
            _requiredCurrencies.insert(requirement, {source.Id(), source.GetObject().GetComponentInParent<Orvo::View::BaseWindowController>()});
    // A second call with the same source extends its entry, which keeps its place in the order.
    // The flags can only be switched on here; removing the source is the way to reset them.
    requirement->Currencies.insert(requirement->Currencies.end(), currencies.begin(), currencies.end());
    requirement->IsAlone |= alone;
    requirement->HidesTopPanel |= hidesTopPanel;
    RefreshOverlay();
}

void ViewExtensions::RemoveFromRequiredCurrencies(const Engine::Tracked& source) {
    if (std::erase_if(_requiredCurrencies, [&](const Requirement& requirement) { return requirement.Source == source.Id(); })) RefreshOverlay();
}

ViewExtensions::Currencies ViewExtensions::GetCurrentlyRequiredCurrencies() const {
    Currencies currencies;
    for (const Requirement& requirement : _requiredCurrencies) {
        WindowState state = requirement.Window ? requirement.Window->State() : WindowState::Undefined;
        // Skips a moving window only while nothing has been collected from older requirements. If
        // a screen already requires one currency, those of an opening window are added at once.
        // Sources outside windows have the state Undefined and are never skipped.
        if (currencies.empty() && (state == WindowState::Opening || state == WindowState::Closing)) continue;
        // Only older requirements are dropped. If A requires gold, B alone requires gems and C
        // requires gold, the result is gems, gold.
        if (requirement.IsAlone) currencies.clear();
        for (Currency* currency : requirement.Currencies) {
            if (currency && !Engine::Holds(currencies, currency)) currencies.push_back(currency);
        }
    }
    return currencies;
}

void ViewExtensions::RefreshOverlay() {
    if (_currencyOverlay) _currencyOverlay->SetDisplayedCurrencies(GetCurrentlyRequiredCurrencies());
    // Unlike the currencies, this also counts windows that are opening or closing.
    if (_navigationController) _navigationController->SetTopPanelHidden(std::ranges::any_of(_requiredCurrencies, &Requirement::HidesTopPanel));
}

void ViewExtensions::ShowLoadingOverlay() {
    if (_loadingOverlay) _loadingOverlay->ShowLoadingOverlay();
}

void ViewExtensions::HideLoadingOverlay() {
    if (_loadingOverlay) _loadingOverlay->HideLoadingOverlay();
}

void ViewExtensions::ShowInvisibleLoadingOverlay() {
    if (_loadingOverlay) _loadingOverlay->ShowInvisibleLoadingOverlay();
}

void ViewExtensions::HideInvisibleLoadingOverlay() {
    if (_loadingOverlay) _loadingOverlay->HideInvisibleLoadingOverlay();
}

void RequiredCurrenciesViewBehaviour::SetCurrencies(const ViewExtensions::Currencies& currencies) {
    // The old requirement must go first, because adding would append the new currencies to the old
    // ones. As a result, this view becomes the newest source.
    Require(false);
    _currencies.assign(currencies.begin(), currencies.end());
    // If the view is hidden, OnShow will add the new currencies later.
    if (IsVisible()) Require(true);
}

void RequiredCurrenciesViewBehaviour::Require(bool isRequired) const {
    auto* shell = AGame::Service<ViewExtensions>();
    if (!shell) return;
    if (!isRequired) return shell->RemoveFromRequiredCurrencies(*this);
    ViewExtensions::Currencies currencies;
    for (const auto& currency : _currencies) currencies.push_back(currency.Get());
    shell->AddToRequiredCurrencies(currencies, *this, _alone, _hideTopPanel);
}

void ViewExtensions::Describe(Engine::TypeBuilder<ViewExtensions>& type) {
    using Self = ViewExtensions;
    type.Base<ABaseServiceManager>();
    type.Fields<&Self::_topUIElements, &Self::_bottomUIElements, &Self::_currencyOverlay, &Self::_loadingOverlay, &Self::_navigationController>();
}
void RequiredCurrenciesViewBehaviour::Describe(Engine::TypeBuilder<RequiredCurrenciesViewBehaviour>& type) {
    type.Base<AViewBehaviour>();
    using Self = RequiredCurrenciesViewBehaviour;
    type.Fields<&Self::_currencies, &Self::_alone, &Self::_hideTopPanel>();
}

}  // namespace Entities::Global
