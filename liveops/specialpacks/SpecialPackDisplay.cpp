/*
 * Shows the active special pack in the shop and on a button, and closes the pack's window once no
 * pack is active. All three views ask SpecialPacksManager for the current state whenever it sends
 * Changed. The shop display also tries to start an offer when it refreshes, so showing it can
 * change what the other views see. The price before the discount is calculated by OriginalPrice,
 * and PriceTextLike writes it in the style of the store's own price text.
 */
#include "liveops/specialpacks/SpecialPackDisplay.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/FormatHelper.h"
#include "framework/economy/displays/RewardDisplays.h"
#include "framework/ui/widgets/timers/TimerViews.h"
#include "services/purchasing/display/IAPPurchaseDisplay.h"

namespace Orvo::SpecialOffers {

using Core::AGame;
using DataStructures::Decimal;

Decimal OriginalPrice(Decimal price, int percentDiscount) {
    // For example, 4.99 with 50 percent off gives 9.98, which rounds to 10 and, less 0.01, becomes
    // 9.99. The divisor is at least 1, so a discount of 100 can't divide by zero.
    Decimal fullPrice = Decimal::FromMillionths(price.Millionths() * 100 / std::max(100 - percentDiscount, 1)).Round(0);
    // Rounding can end below the real price: 1.20 with 10 percent off gives 1.33, then 1, then
    // 0.99. The maximum returns 1.20 in that case.
    return std::max(price, fullPrice - Decimal::FromMillionths(Decimal::One / 100));
}

std::string PriceTextLike(const Purchasing::ProductMetadata& product, Decimal amount) {
    static constexpr const char* Digits = "0123456789";
    const std::string& text = product.LocalizedPriceString;
    std::size_t first = text.find_first_of(Digits), last = text.find_last_of(Digits);
    if (first == std::string::npos) return fmt::format("{} {}", amount.ToString(2), product.IsoCurrencyCode);
    // Two final digits after a non-digit count as cents. In "4,99 €" the comma is at last - 2, so
    // an amount of 9.99 becomes "9,99 €". "¥500" and "¥1,000" have no separator there, so 999.99
    // is rounded to 1000 and written without cents.
    bool hasCents = last - first >= 3 && !std::isdigit(static_cast<unsigned char>(text[last - 2]));
    std::string number = hasCents ? amount.Round(2).ToString(2) : amount.Round(0).ToString();
    if (hasCents) number[number.size() - 3] = text[last - 2];
    return text.substr(0, first) + number + text.substr(last + 1);
}

void ShopSpecialOfferDisplay::OnShow() {
    AViewBehaviour::OnShow();
    if (auto* packs = AGame::Service<SpecialPacksManager>()) ListenWhileShown(packs->Changed, {this, &ShopSpecialOfferDisplay::Refresh});
    if (auto* store = AGame::Service<Purchasing::IPurchasingManager>())
        ListenWhileShown(store->OnStateChange(), {this, &ShopSpecialOfferDisplay::Refresh});
    if (_timer) _timer->SetTimerID(SpecialPacksManager::TimerID);
    if (_cooldownTimer) _cooldownTimer->SetTimerID(SpecialPacksManager::CooldownTimerID);
    AGame::AddEOFCallback({this, &ShopSpecialOfferDisplay::Refresh});  // views can't be added while others are being shown
}

void ShopSpecialOfferDisplay::Refresh() {
    // The callback at the end of the frame, requested in OnShow, can arrive after the view was
    // hidden again.
    if (!IsVisible()) return;
    auto* packs = AGame::Service<SpecialPacksManager>();
    if (packs && packs->TryStartOffer()) return;  // the start has sent Changed, which has refreshed this view
    auto pack = packs ? packs->ActiveOffer() : nullptr;
    View::SetToggle(_activeToggle, pack != nullptr);
    View::SetToggle(_cooldownToggle, packs && !pack && packs->IsResting());
    if (!pack) return;
    Show(*pack);
    // Runs on each refresh that finds a pack, not just once per opening of the shop.
    packs->RegisterShown();
    int timesBought = packs->GetNumTimesBought(pack->OfferID);
    std::array count{Localization::LocalizedString::Value(timesBought)};
    View::SetText(_timesBought, timesBought > 0 ? _timesBoughtText.GetLocalizedString(count) : "");
}

void ShopSpecialOfferDisplay::Show(const SpecialOfferRewardPack& pack) {
    View::SetText(_name, pack.Name);
    std::array percent{Localization::LocalizedString::Value(pack.PercentDiscount)};
    View::SetText(_discount, _discountText.IsEmpty() ? "-" + Orvo::Utils::FormatHelper::FormatPercent(pack.PercentDiscount)
                                                     : _discountText.GetLocalizedString(percent));
    ShowReward(_reward, pack.RewardInstance);
    if (_purchase) _purchase->SetProductID(pack.OfferID);
    auto* store = AGame::Service<Purchasing::IPurchasingManager>();
    auto product = store ? store->GetProduct(pack.OfferID) : nullptr;
    // The product can be missing at first. OnShow listens to the state of the store, so a later
    // refresh can fill in the price.
    View::SetToggle(_originalPriceToggle, product && pack.PercentDiscount > 0);
    if (product)
        View::SetText(_originalPrice, PriceTextLike(product->Metadata, OriginalPrice(product->Metadata.LocalizedPrice, pack.PercentDiscount)));
}

void SpecialPackButton::OnCreate() {
    AViewBehaviour::OnCreate();
    if (_openWindowButton) _openWindowButton->Clicked.AddListener({this, &SpecialPackButton::OnClicked});
}

void SpecialPackButton::OnShow() {
    AViewBehaviour::OnShow();
    if (auto* packs = AGame::Service<SpecialPacksManager>()) ListenWhileShown(packs->Changed, {this, &SpecialPackButton::Refresh});
    if (_timer) _timer->SetTimerID(SpecialPacksManager::TimerID);
    Refresh();
}

void SpecialPackButton::Refresh() {
    auto* packs = AGame::Service<SpecialPacksManager>();
    // Only reads the state; unlike the shop display, the button doesn't try to start an offer.
    View::SetToggle(_isVisibleToggle, packs && packs->ActiveOffer());
}

void SpecialPackButton::OnClicked() {
    if (auto* packs = AGame::Service<SpecialPacksManager>()) packs->ShowActiveOffer();
}

void SpecialPackWindowController::OnWindowOpening() {
    if (auto* packs = AGame::Service<SpecialPacksManager>()) ListenWhileOpen(packs->Changed, {this, &SpecialPackWindowController::OnPacksChanged});
}

void SpecialPackWindowController::OnPacksChanged() {
    auto* packs = AGame::Service<SpecialPacksManager>();
    // Changed doesn't tell what happened, so the state is checked again. If another pack is active
    // by now, the window stays open.
    if (!packs || !packs->ActiveOffer()) CloseWindow();
}

void SpecialPackButton::Describe(Engine::TypeBuilder<SpecialPackButton>& type) {
    type.Base<AViewBehaviour>();
    type.Fields<&SpecialPackButton::_isVisibleToggle, &SpecialPackButton::_openWindowButton, &SpecialPackButton::_timer>();
}
void ShopSpecialOfferDisplay::Describe(Engine::TypeBuilder<ShopSpecialOfferDisplay>& type) {
    using Self = ShopSpecialOfferDisplay;
    type.Base<AViewBehaviour>();
    type.Fields<&Self::_activeToggle, &Self::_cooldownToggle, &Self::_name, &Self::_discount, &Self::_timesBought, &Self::_originalPrice,
                &Self::_originalPriceToggle, &Self::_reward, &Self::_purchase, &Self::_timer, &Self::_cooldownTimer>();
    // Both texts are filled with a single value, so 0 is their only placeholder.
    type.Field<&Self::_timesBoughtText>().Placeholders({"0"});
    type.Field<&Self::_discountText>().Placeholders({"0"});
}
static const Engine::Described<SpecialPackWindowController> window;

}  // namespace Orvo::SpecialOffers
