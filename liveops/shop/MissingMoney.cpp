/*
 * Finds the offer that best covers a lack of currency, and shows it in a window. FindOfferFor
 * ranks the offers by the amount that AmountIn counts, and the window uses the same count to tell
 * whether the offer is enough. The window closes after a purchase, or on the way to the shop.
 */
#include "liveops/shop/MissingMoney.h"

#include "engine/math/Random.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/economy/IShopping.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "liveops/offers/OfferDisplay.h"

namespace Entities::Shop {

using Orvo::Currencies::CurrencyAmount;
using Orvo::UniversalOffers::ABaseOfferDefinitionProvider;
using Orvo::UniversalOffers::IBaseOffer;

static int AmountIn(const IBaseOffer& offer, const Orvo::Currencies::ABaseCurrencyDefinition* currency) {
    auto reward = Engine::Random::Separately([&] { return offer.GenerateFullReward(); });
    int sum = 0;
    // Adds up all parts, because a reward may contain the same currency more than once.
    for (const CurrencyAmount& part : Orvo::Rewards::CurrencyRewardsExtensionMethods::CollectCurrencyRewards(reward))
        sum += part.Definition() == currency ? part.Value() : 0;
    return sum;
}

ABaseOfferDefinitionProvider* FindOfferFor(const CurrencyAmount& missing, const MerchantsOffers& offers) {
    ABaseOfferDefinitionProvider* best = nullptr;
    std::pair<int, double> highestValue;
    for (const auto& provider : offers) {
        const IBaseOffer* offer = provider ? provider->GetCurrentBaseOffer() : nullptr;
        // An offer that is missing, unavailable or without a price counts as 0 and is skipped
        // below.
        int amount = offer && offer->IsAvailable() && !offer->Prices().empty() ? AmountIn(*offer, missing.Definition()) : 0;
        if (amount < 1) continue;
        // Pairs compare the amount first, then the negated price. If 100 are missing, 80 for 1,
        // 150 for 5 and 500 for 3 become (80, -1), (100, -5) and (100, -3), so the last one wins.
        // Just the first price counts.
        std::pair value(std::min(amount, missing.Value()), -offer->Prices().front().ExactValue());
        // On a tie, the earlier offer stays. The check of best lets the first candidate through
        // even if its value is below the initial (0, 0).
        if (best && value <= highestValue) continue;
        best = provider.Get();
        highestValue = value;
    }
    return best;
}

void MissingMoneyWindow::OnCreate() {
    WindowController::OnCreate();
    if (_shopButton) _shopButton->Clicked.AddListener({this, &MissingMoneyWindow::GoToShop});
    if (_card) _card->PurchasedSignal.AddListener({this, &MissingMoneyWindow::OnPurchased});
}

void MissingMoneyWindow::PrepareToOpenWindow(const MissingMoney& missing) {
    if (_missing) _missing->SetAmount(missing.Amount);
    if (_offer) _offer->SetDefinition(missing.Offer.Get());
    const IBaseOffer* offer = missing.Offer ? missing.Offer->GetCurrentBaseOffer() : nullptr;
    if (_tooLittle) _tooLittle->SetActive(offer && AmountIn(*offer, missing.Amount.Definition()) < missing.Amount.Value());
}

void MissingMoneyWindow::GoToShop() {
    // Takes the currency out of the context before closing, so that the callback needs neither the
    // window nor its context.
    Engine::Ref<Orvo::Currencies::ABaseCurrencyDefinition> currency(CurrentContext().Amount.Definition());
    CloseWindow({}, [currency](const Orvo::View::WindowReturnData&) { Orvo::Currencies::IShopping::TryOpenShop(currency.Get()); });
}

void MissingMoneyWindow::Describe(Engine::TypeBuilder<MissingMoneyWindow>& type) {
    using Self = MissingMoneyWindow;
    type.Base<BaseWindowController>();
    type.Fields<&Self::_missing, &Self::_offer, &Self::_card, &Self::_tooLittle, &Self::_shopButton>();
}

}  // namespace Entities::Shop
