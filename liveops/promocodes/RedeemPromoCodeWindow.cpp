/*
 * Takes a code from the player or from the window's context, has PromoCodeManager redeem it, and
 * shows the answer as a window state. The button and the opening of the window both go through
 * OnRedeemClicked, which refuses to start while a request is running. SetLoading computes the
 * button from _isLoading and the text of the field, so it has to run after either of them changes.
 * Finished attempts are collected and logged together when the window closes.
 */
#include "liveops/promocodes/RedeemPromoCodeWindow.h"

#include <unicode/locid.h>
#include <unicode/uchar.h>
#include <unicode/unistr.h>

#include "engine/types/Type.h"
#include "framework/saving/SaveSerializer.h"
#include "liveops/promocodes/PromoCodeManager.h"
#include "services/analytics/AnalyticsEvents.h"

namespace Entities::PromoCodes {

using Orvo::Core::AGame;

// Converts the input to the format of printed codes: upper case, without spaces.
static std::string FormatAsCode(std::string_view text) {
    icu::UnicodeString letters = icu::UnicodeString::fromUTF8({text.data(), static_cast<int>(text.size())}), withoutSpaces;
    // Moves by whole code points, so a character that takes two UTF-16 units isn't split.
    for (int index = 0; index < letters.length(); index = letters.moveIndex32(index, 1)) {
        if (!u_isUWhiteSpace(letters.char32At(index))) withoutSpaces.append(letters.char32At(index));
    }
    std::string code;
    // The root locale makes the result independent of the device's language: "ab 1i" becomes
    // "AB1I", while Turkish rules would turn the i into a dotted capital.
    return withoutSpaces.toUpper(icu::Locale::getRoot()).toUTF8String(code);
}

static RedeemPromoCodeWindowController::WindowState StateAfter(int code) {
    using enum RedeemPromoCodeWindowController::WindowState;
    switch (code) {
        case ResponseCode::SUCCESS: return SuccessfullyRedeemed;
        case ResponseCode::ALREADY_CLAIMED: return CodeAlreadyRedeemed;
        case ResponseCode::NO_ANSWER: return NoAnswer;
        // Expired codes, reached claim limits, empty codes and unknown numbers all end here.
        default: return CodeNotValid;
    }
}

void RedeemPromoCodeWindowController::OnCreate() {
    WindowController::OnCreate();
    _redeemButton->Clicked.AddListener({this, &RedeemPromoCodeWindowController::OnRedeemClicked});
    _promoCodeInputField->TextChanged.AddListener({this, &RedeemPromoCodeWindowController::OnInputChanged});
}

void RedeemPromoCodeWindowController::PrepareToOpenWindow(const PromoCodeWindowContext& context) {
    _windowStateBehavior->ApplyState(WindowState::Default);
    _promoCodeInputField->SetTextWithoutNotify("");
    _promoCodeInputField->OnTyped(context.PromoCode);  // cuts a code that is too long for the field
    // Only remembers the request, because the window isn't open yet; OnWindowOpened carries it
    // out.
    _redeemWhenOpened = !context.PromoCode.empty();
    // Passes the current flag on, so the button stays disabled if an earlier request is still
    // running.
    SetLoading(_isLoading);
}

void RedeemPromoCodeWindowController::OnWindowOpened() {
    // Reading the flag also clears it, so a prepared code is started at most once.
    if (std::exchange(_redeemWhenOpened, false)) OnRedeemClicked();
}

void RedeemPromoCodeWindowController::OnInputChanged(const std::string& text) {
    // Setting the text with a notification would raise TextChanged and call this method again.
    _promoCodeInputField->SetTextWithoutNotify(FormatAsCode(text));
    // The result on display belongs to the previous text.
    _windowStateBehavior->ApplyState(WindowState::Default);
    SetLoading(_isLoading);
}

void RedeemPromoCodeWindowController::SetLoading(bool isLoading) {
    _isLoading = isLoading;
    Orvo::View::SetToggle(_loadingToggle, isLoading);
    bool isReady = !isLoading && !_promoCodeInputField->GetText().empty();
    Orvo::View::SetToggle(_buttonStateBehavior, isReady);
    _redeemButton->SetInteractable(isReady);
}

void RedeemPromoCodeWindowController::OnRedeemClicked() {
    // The disabled button isn't enough as a check, because OnWindowOpened calls this method
    // directly.
    if (!_isLoading && !_promoCodeInputField->GetText().empty()) Redeem(_promoCodeInputField->GetText());
}

// Throws only if the window is destroyed.
Engine::Task<> RedeemPromoCodeWindowController::Redeem(std::string code) {
    // Has to come before the wait, so that a second click is refused in the meantime.
    SetLoading(true);
    ValidateResponse response;
    // Without the service, the response keeps its default INVALID_CODE and the window shows
    // CodeNotValid.
    if (auto* codes = AGame::Service<PromoCodeManager>()) response = co_await codes->ValidateAndClaimCode(code);
    SetLoading(false);
    _attempts.push_back({code, response.Code == ResponseCode::SUCCESS ? 1 : 0});
    _windowStateBehavior->ApplyState(StateAfter(response.Code));
}

void RedeemPromoCodeWindowController::OnWindowClosing() {
    WindowController::OnWindowClosing();
    auto* analytics = AGame::Service<Orvo::Analytics::IAnalytics>();
    if (!analytics) return;
    LogEngagementAction(*analytics, "promo_code", "opened")
        .Result(Orvo::Saving::SaveSerializer::Global().Write(_attempts, Engine::JsonLayout::Compact));
}

void PromoCodeWindowContext::Describe(Engine::TypeBuilder<PromoCodeWindowContext>& type) { type.Field<&PromoCodeWindowContext::PromoCode>(); }

void PromoCodeAnalyticsEntry::Describe(Engine::TypeBuilder<PromoCodeAnalyticsEntry>& type) {
    type.Saved("code", &PromoCodeAnalyticsEntry::PromoCode);
    type.Saved("res", &PromoCodeAnalyticsEntry::Result);
}
void RedeemPromoCodeWindowController::Describe(Engine::TypeBuilder<RedeemPromoCodeWindowController>& type) {
    using Self = RedeemPromoCodeWindowController;
    type.Base<BaseWindowController>();
    type.Fields<&Self::_redeemButton, &Self::_promoCodeInputField, &Self::_buttonStateBehavior, &Self::_loadingToggle>();
    type.Field<&Self::_windowStateBehavior>().Shows<RedeemPromoCodeWindowController::WindowState>();
}

}  // namespace Entities::PromoCodes
