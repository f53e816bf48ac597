/*
 * Declares the window for redeeming codes, the context it is opened with, and the record it logs
 * for an attempt. The context may carry a code; otherwise the player types one.
 */
#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/InputField.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/window/WindowController.h"

namespace Entities::PromoCodes {

// If PromoCode is set, the code is redeemed as soon as the window is open.
struct PromoCodeWindowContext {
    static void Describe(Engine::TypeBuilder<PromoCodeWindowContext>& type);
    std::string PromoCode;
};

struct PromoCodeAnalyticsEntry {
    static void Describe(Engine::TypeBuilder<PromoCodeAnalyticsEntry>& type);
    std::string PromoCode;
    // 1 if the attempt ended with SUCCESS, 0 for every other answer, including none.
    int Result = 0;
};

class RedeemPromoCodeWindowController : public Orvo::View::WindowController<PromoCodeWindowContext> {
public:
    // NoAnswer is separate from CodeNotValid because the code may be fine and its claim may still
    // be finished later.
    enum class WindowState { Default = 0, CodeNotValid = 1, CodeAlreadyRedeemed = 2, SuccessfullyRedeemed = 3, NoAnswer = 4 };
    static void Describe(Engine::TypeBuilder<RedeemPromoCodeWindowController>& type);

protected:
    void OnCreate() override;
    void PrepareToOpenWindow(const PromoCodeWindowContext& context) override;
    void OnWindowOpened() override;
    void OnWindowClosing() override;
    // The empty code means that nothing is redeemed on opening.
    Orvo::Core::Param DefaultContext() const override { return PromoCodeWindowContext(); }

private:
    void OnInputChanged(const std::string& text);
    void OnRedeemClicked();
    Engine::Task<> Redeem(std::string code);
    void SetLoading(bool isLoading);

    Engine::Ref<Engine::Button> _redeemButton;
    Engine::Ref<Engine::InputField> _promoCodeInputField;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _windowStateBehavior;
    Orvo::View::ToggleRef _buttonStateBehavior, _loadingToggle;
    // True while Redeem waits for the manager. Opening the window doesn't reset it.
    bool _isLoading = false;
    // Set by PrepareToOpenWindow and consumed by OnWindowOpened.
    bool _redeemWhenOpened = false;
    std::vector<PromoCodeAnalyticsEntry> _attempts;
};

}  // namespace Entities::PromoCodes
