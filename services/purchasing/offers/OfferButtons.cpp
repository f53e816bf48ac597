/*
 * Sells offers through buttons and shows a window of offers for currencies the player lacks. The
 * exchange button chooses an offer, draws and shows its reward, and later grants that same reward
 * for the price stored with it. If the player can't pay, it asks BaseOfferManager to show offers
 * for the difference. The window puts each of them on a card that holds both kinds of button and
 * activates the fitting one. A finished exchange is announced as an event, which the analytics
 * module logs, and a sale on a card closes the window.
 */
#include "services/purchasing/offers/OfferButtons.h"

#include "engine/content/AssetReview.h"
#include "engine/math/Random.h"
#include "engine/types/Type.h"
#include "engine/ui/LiftedCovers.h"
#include "framework/core/events/Announce.h"
#include "framework/economy/IShopping.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/deals/Deal.h"
#include "framework/economy/displays/RewardDisplays.h"
#include "framework/economy/displays/RewardGeneratorDisplays.h"
#include "framework/economy/rewards/DrawInAdvance.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/economy/rewards/PayScale.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/window/WindowController.h"
#include "services/analytics/AAnalyticsModule.h"

namespace Orvo::Offers {

using Core::AGame;
using Currencies::CurrencyAmount;

static void Show(const Engine::Ref<Rewards::ARewardInstanceDisplayController>& display, const Rewards::Reward& reward) {
    if (!display) return;
    // Cleaning comes first, so a null reward leaves the display empty instead of showing the
    // previous one.
    display->CleanDisplay();
    if (reward) display->SetRewardInstance(reward);
}

static void Show(const Engine::Ref<Rewards::RewardGeneratorDisplayController>& display, const AOfferDefinition* offer) {
    if (!display) return;
    display->CleanDisplay();
    // Shows the preset and not a drawn reward, so this display doesn't depend on the seed.
    if (offer) display->DisplayReward(Rewards::GeneratorRecord(offer->RewardPreset()));
}

// Shows the reward of a product, and sells it for real money.
class IAPOfferPurchaseButton : public Purchasing::IAPPurchaseButton {
public:
    static void Describe(Engine::TypeBuilder<IAPOfferPurchaseButton>& type) {
        type.Base<IAPPurchaseButton>();
        type.Field<&IAPOfferPurchaseButton::_rewardDisplay>().FormerName("rewardInstanceDisplay");
        type.Field<&IAPOfferPurchaseButton::_rewardDefinitionDisplay>();
    }

protected:
    void Show(const Purchasing::ProductTexts& texts) override {
        IAPPurchaseButton::Show(texts);
        auto* offers = AGame::Service<BaseOfferManager>();
        if (!offers) return;  // the game is still loading
        RewardSource source{GetProductID(), Rewards::RewardSeeds::Of(GetProductID()), Rewards::PayScale::PayOfNight()};
        // If product, seed and pay are all unchanged, the displays already show the right reward
        // and are left alone.
        if (source == _shown) return;
        // The return for a missing manager comes before this line, so a later call still fills the
        // displays once the manager exists.
        _shown = source;
        const auto* offer = offers->GetRealCurrencyOffer(GetProductID());
        // The namespace is needed because the member function Show hides the free functions of
        // that name. A product without an offer passes null, which empties both displays.
        Offers::Show(_rewardDisplay, offer ? Engine::Random::Separately([offer] { return offer->CreateReward(); }) : nullptr);
        Offers::Show(_rewardDefinitionDisplay, offer);
    }

private:
    // The values that determine the reward of a product.
    struct RewardSource {
        std::string productID;
        int seed = 0;
        CurrencyAmount payOfNight;  // the player's earnings per night
        // Compares all fields, so a field added here also triggers a new draw when it changes.
        bool operator==(const RewardSource&) const = default;
    };

    Engine::Ref<Rewards::ARewardInstanceDisplayController> _rewardDisplay;
    Engine::Ref<Rewards::RewardGeneratorDisplayController> _rewardDefinitionDisplay;  // shows all possible results if the reward is random
    RewardSource _shown;
};

void VCOfferExchangeButton::OnCreate() {
    AViewBehaviour::OnCreate();
    // Stores the button that was found on the same object, so that UpdateOffer and BuyOffer can
    // use _button directly.
    _button = GetButton();
    if (_button) _button->Clicked.AddListener({this, &VCOfferExchangeButton::OnClicked});
}

void VCOfferExchangeButton::OnShow() {
    AViewBehaviour::OnShow();
    UpdateOffer();
    // Must follow UpdateOffer, which sets _price and so determines the pocket. Only a button with
    // a larger offer listens, because a change in the player's balance can make it switch.
    auto* pocket = _offer && !_largerOfferID.empty() ? Currencies::ICurrencyManager::PocketOf(_price.Definition()) : nullptr;
    if (pocket) ListenWhileShown(pocket->SignalOnCurrencyChange, {this, &VCOfferExchangeButton::UpdateOffer});
}

// Returns the larger offer if the player can pay for it.
const VirtualCurrencyOfferDefinition* VCOfferExchangeButton::ChooseOffer() const {
    auto* offers = AGame::Service<BaseOfferManager>();
    auto* currencies = AGame::Service<Currencies::ICurrencyManager>();
    // After SetOffer there is no ID, so the offer that was passed in stays.
    if (!offers || _exchangeOfferID.empty()) return _offer;
    const auto* larger = _largerOfferID.empty() ? nullptr : offers->GetVirtualCurrencyOffer(_largerOfferID);
    // If the larger offer costs 500, a player with 450 gets the usual one, and with 500 the larger
    // one. The usual one is also the fallback if the larger ID is unknown or there is no currency
    // manager.
    return larger && currencies && currencies->HasEnoughCurrency(larger->GetPrice()) ? larger : offers->GetVirtualCurrencyOffer(_exchangeOfferID);
}

void VCOfferExchangeButton::SetOffer(const VirtualCurrencyOfferDefinition* offer) {
    _exchangeOfferID.clear();
    _offer = offer;
    // Must be cleared here. UpdateOffer will find the same _offer before and after its choice, see
    // no change, and would keep the reward of the offer shown earlier.
    _reward = nullptr;
    // A hidden button needs no update now, because OnShow does it.
    if (IsVisible()) UpdateOffer();
}

void VCOfferExchangeButton::UpdateOffer() {
    // ChooseOffer runs before the exchange stores its result, so it can still return the current
    // _offer.
    const auto* previousOffer = std::exchange(_offer, ChooseOffer());
    // There is no previous offer on the first update, so only a switch from one offer to another
    // counts as an arrival.
    if (_button && previousOffer && _offer != previousOffer) Engine::LiftedCovers::AddArrival(_button->GetObject());
    auto pay = Rewards::PayScale::PayOfNight();
    // The exchange stands on the left so that it always runs. On the right it would be skipped
    // whenever the offer changed, and _payOfNight would keep an old value.
    if (std::exchange(_payOfNight, pay) != pay || _offer != previousOffer) _reward = nullptr;
    if (_offer && !_reward) {
        _reward = _offer->CreateReward();
        // The price is taken together with the reward and then kept, so the player pays what was
        // shown even if GetPrice would now return something else.
        _price = _offer->GetPrice();
    }
    // An offer whose reward is null can't be clicked.
    if (_button) _button->SetInteractable(_reward != nullptr);
    Show(_rewardDisplay, _reward);
    Show(_rewardDefinitionDisplay, _offer);
    if (!_offer) return;
    if (_priceDisplay) _priceDisplay->SetAmount(_price);
    View::SetToggle(_freeToggle, _price.IsFree());
}

Engine::Task<> VCOfferExchangeButton::BuyOffer() {
    if (!_offer || !_reward) co_return;
    auto& currencies = AGame::The<Currencies::ICurrencyManager>();
    // These copies are needed because UpdateOffer can replace _offer, _price and _reward while the
    // deal is awaited, for example when the balance changes.
    std::string id = _offer->OfferID();
    CurrencyAmount price = _price;
    Rewards::Reward reward = _reward;
    if (!currencies.HasEnoughCurrency(price)) {
        auto* offers = AGame::Service<BaseOfferManager>();
        // With a price of 100 and 30 in the pocket, offers are sought for 70.
        double missing = price.ExactValue() - currencies.GetCurrencyPocket(price.Definition())->Value();
        // Stops only if a window was opened. Otherwise the purchase goes on to OfferDeal.
        if (offers && offers->DisplayOffer({price.CopyWithValue(missing)})) co_return;
    }

    Rewards::ClaimMetaData metaData = std::make_shared<Rewards::FlyInClaimMetaData>(&GetTransform());
    if (_openClaimWindow) {
        auto inWindow = std::make_shared<Rewards::OpenWindowClaimMetaData>();
        inWindow->ClaimWindowOverride = _claimWindowDefinition;
        metaData = std::move(inWindow);
    }
    // Captures by reference, which works because the locals live in the coroutine until it ends.
    // The function must not be kept beyond that.
    auto give = [&] {
        auto* claimer = AGame::Service<Rewards::IGlobalRewardClaimer>();
        if (!claimer || !claimer->TryClaim(reward, metaData)) return false;
        // Runs only after a successful claim, so a failed one leaves the seed as it was.
        Rewards::RewardSeeds::Advance(id);
        return true;
    };
    // Any other result keeps _reward, so the next attempt is for the same one.
    if (co_await Currencies::OfferDeal(*this, {.Prices = {price}, .Give = give}, _button) != Currencies::DealResult::Done) co_return;
    // Drops the reward only if it is still the one just sold, as an update during the deal may
    // already have drawn another. Clearing it makes UpdateOffer draw the next one.
    if (_reward == reward) _reward = nullptr;
    UpdateOffer();
    Core::Announce("Currency was exchanged", OfferConsumedEvent{{}, id, price, reward});
    // Comes last because a listener may close the window that holds this button, as
    // SingleOfferCard brings about through Sold.
    OnOfferConsumed.Dispatch();
}

// Shows one offer in a SingleOfferWindowController, with a button that sells it for real money or virtual currency.
class SingleOfferCard : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SingleOfferCard>& type) {
        type.Field<&SingleOfferCard::_exchange>().Needed();
        type.Field<&SingleOfferCard::_purchase>().Needed();
        type.Fields<&SingleOfferCard::_missing, &SingleOfferCard::_tooLittle>();
    }

    void Show(const CurrencyAmount& missing, const AOfferDefinition& offer) {
        // Null means that the offer is for real money. This one test decides which of the two
        // buttons is active.
        auto* exchange = Engine::As<const VirtualCurrencyOfferDefinition>(&offer);
        if (_missing) _missing->SetAmount(missing);
        // If 70 are missing and the offer grants 50, the hint appears. Closest picks such an offer
        // only if it found none that is enough.
        if (_tooLittle) _tooLittle->SetActive(offer.AmountOf(missing.Definition()) < missing.Value());
        if (_exchange) {
            _exchange->GetObject().SetActive(exchange);
            _exchange->SetOffer(exchange);
        }
        if (_purchase) {
            _purchase->GetObject().SetActive(!exchange);
            _purchase->SetProductID(exchange ? "" : offer.OfferID());
        }
    }

    Engine::Signal<> Sold;

protected:
    void OnCreate() override {
        Component::OnCreate();
        if (_exchange) _exchange->OnOfferConsumed.AddListener({&Sold, &Engine::Signal<>::Dispatch});
        if (_purchase) _purchase->OnPurchaseResult.AddListener({this, &SingleOfferCard::OnResult});
    }

private:
    void OnResult(const Purchasing::StoreProduct&, bool isPurchased, Purchasing::PurchaseFailureReason) {
        // A failed purchase is not passed on, so the window stays open for another try.
        if (isPurchased) Sold.Dispatch();
    }

    Engine::Ref<Currencies::CurrencyDisplay> _missing;
    Engine::Ref<VCOfferExchangeButton> _exchange;
    Engine::Ref<IAPOfferPurchaseButton> _purchase;
    Engine::Ref<Engine::StageObject> _tooLittle;  // visible if the offer contains less than the missing amount
};

// Shows offers for missing currencies. Closes after a purchase.
class SingleOfferWindowController : public View::WindowController<NeededOffers> {
public:
    static void Describe(Engine::TypeBuilder<SingleOfferWindowController>& type) {
        type.Base<BaseWindowController>();
        type.Fields<&SingleOfferWindowController::_cards, &SingleOfferWindowController::_shopButton>();
    }

protected:
    void OnCreate() override {
        WindowController::OnCreate();
        if (_shopButton) _shopButton->Clicked.AddListener({this, &SingleOfferWindowController::GoToShop});
    }

    void PrepareToOpenWindow(const NeededOffers& needed) override {
        // With several missing currencies, the shop button uses the first one.
        _currency = needed.Missing.empty() ? nullptr : needed.Missing.front().Definition();
        int count = static_cast<int>(needed.Offers.size());
        _cards.UpdateActiveStates(count);
        for (int i = 0; i < count; ++i) {
            _cards[i].Sold.AddListener({this, &SingleOfferWindowController::OnSold});
            _cards[i].Show(needed.Missing[i], *needed.Offers[i]);
        }
    }

private:
    void OnSold() { CloseWindow(); }
    void GoToShop() {
        // The callback runs on closing, so it captures its own copy of the currency instead of
        // reading the window's field.
        CloseWindow({}, [currency = _currency](const View::WindowReturnData&) { Currencies::IShopping::TryOpenShop(currency.Get()); });
    }

    CustomUI::DynamicStageObjectList<SingleOfferCard> _cards;
    Engine::Ref<Engine::Button> _shopButton;  // opens the shop, where the currency may also be earned
    Engine::Ref<Currencies::ABaseCurrencyDefinition> _currency;
};

namespace {

class ExchangeAnalyticsModule : public Analytics::AAnalyticsModule {
protected:
    void RegisterListeners() override {
        // One exchange is logged twice under the same offer ID: the reward as earned and the price
        // as spent.
        On<OfferConsumedEvent>([this](const OfferConsumedEvent& event) {
            LogEconomyEarn(Analytics(), "exchange", Analytics::ClaimMethod::Currency).SourceId(event.OfferID).ParamReward(event.Reward);
            LogEconomySpend(Analytics(), "exchange").SinkId(event.OfferID).ParamAmounts(std::vector{event.Price});
        });
    }
};

}  // namespace

void VCOfferExchangeButton::Describe(Engine::TypeBuilder<VCOfferExchangeButton>& type) {
    using Self = VCOfferExchangeButton;
    type.Base<AViewBehaviour>();
    type.Fields<&Self::_button>();
    type.Field<&Self::_exchangeOfferID>().Names("exchange");
    type.Field<&Self::_largerOfferID>().Names("exchange");
    type.Field<&Self::_priceDisplay>().FormerName("priceCurrencyDisplay").Needed("Players don't see what they pay. Set a CurrencyDisplay.");
    type.Field<&Self::_freeToggle>();
    type.Field<&Self::_rewardDisplay>().FormerName("rewardInstanceDisplay");
    type.Fields<&Self::_rewardDefinitionDisplay, &Self::_openClaimWindow, &Self::_claimWindowDefinition>();
}
static const Engine::Reviewed<VCOfferExchangeButton> reviewed([](const VCOfferExchangeButton& view, Engine::AssetReview& review) {
    // Asks GetButton and not the field, so a button on the same object is accepted as well.
    if (!view.GetButton()) review.ReportMissing(view, typeid(Engine::Button));
});

static const Engine::Described<ExchangeAnalyticsModule> analytics;

}  // namespace Orvo::Offers
