/*
 * Runs a button that gets a video's reward by payment, by a free skip or by the video itself.
 * CurrentSkipState is the single place where the options are weighed; UpdateButton displays its
 * result and Press acts on it. A press may first ask the player through a bubble or an offer, and
 * then ends in Pay or in the video. After a payment the signals go out before the button is
 * refreshed, because listeners update the usage limit that the refresh reads.
 */
#include "services/ads/skips/CurrencySkipVideoButton.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/events/Announce.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/deals/Deal.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "services/ads/IAds.h"

namespace Orvo::Adverts {

using Core::AGame;
using Skipits::SkipitsManager;
using Skipits::SkipResult;
using Skipits::VideoWithSkipType;

void CurrencySkipVideoButton::OnCreate() {
    AViewBehaviour::OnCreate();
    _skipButton->Clicked.AddListener({this, &CurrencySkipVideoButton::Press});
}

// Prices without a pocket are left out, so the list can be shorter than _skipPrices, and it is
// empty without a currency service.
std::vector<Currencies::CurrencyPocket*> CurrencySkipVideoButton::Pockets() const {
    std::vector<Currencies::CurrencyPocket*> pockets;
    auto* currencies = AGame::Service<Currencies::ICurrencyManager>();
    for (const auto& price : _skipPrices) {
        if (auto* pocket = currencies ? currencies->GetCurrencyPocket(price.Definition()) : nullptr) pockets.push_back(pocket);
    }
    return pockets;
}

// Listens to the things that CurrentSkipState depends on: the balances, the skip state and the
// video button. The final call covers changes that happened while the button was hidden.
void CurrencySkipVideoButton::OnShow() {
    AViewBehaviour::OnShow();
    for (auto* pocket : Pockets()) ListenWhileShown(pocket->SignalOnCurrencyChange, {this, &CurrencySkipVideoButton::UpdateButton});
    if (auto* skips = AGame::Service<SkipitsManager>()) ListenWhileShown(skips->SkipStateChanged(), {this, &CurrencySkipVideoButton::UpdateButton});
    ListenWhileShown(_videoButton->SignalStateUpdated, {this, &CurrencySkipVideoButton::UpdateButton});
    UpdateButton();
}

// Returns false if the placement's usage limit is reached. The limit applies to watched videos and to payments.
bool CurrencySkipVideoButton::CanBeUsed() const {
    // Without an ads service there is no limit to ask about, so the button stays usable. A missing
    // video button makes it unusable, and callers rely on that check before they read LocationID.
    auto* ads = AGame::Service<IAds>();
    return _videoButton && (!ads || ads->GrantsRewardAt(_videoButton->LocationID));
}

// The order decides. The usage limit beats everything, a reward already earned comes before any
// skip so that nobody pays for it, and a free skip comes before a price.
VideoWithSkipType CurrencySkipVideoButton::CurrentSkipState() const {
    if (!CanBeUsed()) return VideoWithSkipType::Disabled;
    auto* ads = AGame::Service<IAds>();
    if (ads && ads->HasReward(_videoButton->LocationID)) return VideoWithSkipType::Video;  // the video was already watched
    auto* skips = AGame::Service<SkipitsManager>();
    if (skips && skips->IsFreeSkipActive()) return VideoWithSkipType::Free;
    auto* currencies = AGame::Service<Currencies::ICurrencyManager>();
    bool isForced = ads && ads->ForceRemoveAds();
    auto applies = [&](SkipEnabledType type) { return type == SkipEnabledType::Always || (type == SkipEnabledType::OnAdsDisabled && isForced); };
    bool canPay = currencies && currencies->HasEnoughCurrencyTotal(_skipPrices);
    // With the default settings, a player who can't afford the price is not offered it and gets
    // Video. If adverts are forcibly removed, the same player is offered it and gets Skip, because
    // there is no video to fall back on. An empty price list is not offered at all.
    bool isOffered = !_skipPrices.empty() && applies(_skipEnabled) && (canPay || applies(_showInsufficientSkipCurrency));
    if (isForced) return isOffered ? VideoWithSkipType::Skip : VideoWithSkipType::Disabled;
    return isOffered ? VideoWithSkipType::Choice : VideoWithSkipType::Video;
}

void CurrencySkipVideoButton::UpdateButton() {
    Skipits::ShowPrice(_currencyDisplays, _skipPrices);
    VideoWithSkipType state = CurrentSkipState();
    _skipButton->SetInteractable(state != VideoWithSkipType::Disabled);
    if (_videoSkipState) _videoSkipState->ApplyState(state);  // may hide the button
}

Engine::Task<> CurrencySkipVideoButton::Press() {
    // Worked out again at the press instead of taken from the last display, so the action fits the
    // present balances and limits.
    VideoWithSkipType state = CurrentSkipState();
    SkipResult choice = state == VideoWithSkipType::Skip    ? SkipResult::Skip
                        : state == VideoWithSkipType::Video ? SkipResult::Video
                                                            : SkipResult::Nothing;
    // TrySkipForFree reports the skip to its listeners, and InvokeAdWatch then grants the reward
    // as if the video had been watched. Nothing is paid here, so Pay is not involved.
    if (state == VideoWithSkipType::Free && AGame::The<SkipitsManager>().TrySkipForFree(_videoButton->LocationID)) {
        _videoButton->InvokeAdWatch();
        co_return SignalVideoSkipped.Dispatch();
    }
    if (state == VideoWithSkipType::Choice) {
        // The sleep covers just the wait for the answer and ends with this block, before the
        // payment begins.
        Engine::SelectableSleep sleep(_skipButton.Get());
        choice = co_await SkipitsManager::AskWhich(_infoBubblePrefab.Get(), _bubbleTargetTransform ? *_bubbleTargetTransform : GetTransform(),
                                                   _skipPrices);
    }
    // A player who picked the video in the bubble goes straight to it, without a further offer.
    // The offer is reserved for the state in which no question was asked. A closed bubble leaves
    // Nothing, and then no branch runs.
    if (choice == SkipResult::Skip) co_await Pay(_skipPrices);
    else if (state == VideoWithSkipType::Video) co_await ShowOfferOrVideo();
    else if (choice == SkipResult::Video && _videoButton) _videoButton->ShowAd();
}

Engine::Task<> CurrencySkipVideoButton::ShowOfferOrVideo() {
    auto* ads = AGame::Service<IAds>();
    bool isEarned = ads && ads->HasReward(_videoButton->LocationID);  // if the video was already watched, there is nothing to pay for
    SkipVideoOfferResult offer;
    if (_skipVideoOfferController && !isEarned) {
        Engine::SelectableSleep sleep(_skipButton.Get());
        // The option with an empty price stands for the video. A button with a price passes two
        // options, and one without a price passes only the video.
        std::vector<SkipRequestContext> options{{_videoButton->LocationID, {}}};
        if (!_skipPrices.empty()) options.push_back({_videoButton->LocationID, _skipPrices});
        offer = co_await _skipVideoOfferController->TryShowOffer(std::move(options));
    }
    // An offer that was not shown, that ended without a selection or in which the video was
    // selected leads to the video. For a payment the price comes from the selection, which may
    // differ from _skipPrices.
    bool isPaid = offer.Shown && offer.SelectedSkipRequest && !offer.SelectedSkipRequest->IsVideo();
    if (isPaid) co_await Pay(offer.SelectedSkipRequest->RequiredCurrencies);
    else if (_videoButton) _videoButton->ShowAd();
}

// Grants the video's reward in the same step as the payment.
Engine::Task<> CurrencySkipVideoButton::Pay(std::vector<Currencies::CurrencyAmount> price) {
    // Copied before the wait, so that the signals after it name the location that was paid for.
    std::string location = _videoButton->LocationID;
    // The price is copied into the deal because the event below needs it again. IsOpen gives the
    // deal the usage limit to check, since time may have passed in the bubble or offer since Press
    // looked at it.
    Currencies::Deal deal{.Prices = price,
                          .IsOpen = [this] { return CanBeUsed(); },
                          .Give =
                              [this] {
                                  _videoButton->InvokeAdWatch();
                                  return true;
                              }};
    // Any other result ends here without a signal, so a failed or cancelled payment uses up
    // nothing of the limit.
    if (co_await Currencies::OfferDeal(*this, std::move(deal), _skipButton.Get()) != Currencies::DealResult::Done) co_return;
    // MonetizationManager registers the use when it receives this signal. It must therefore come
    // before UpdateButton, or the button would still show the old limit.
    if (auto* ads = AGame::Service<IAds>()) ads->RewardedVideoWatchSkippedSignal.Dispatch(location);
    Core::Announce("A video was skipped for currency", EventVideoPaidInstead{{}, location, price});
    SignalVideoSkipped.Dispatch();
    UpdateButton();
}

void CurrencySkipVideoButton::Describe(Engine::TypeBuilder<CurrencySkipVideoButton>& type) {
    using Self = CurrencySkipVideoButton;
    type.Base<AViewBehaviour>();
    // The video button and the skip button are used without a null check when this view is created
    // and shown, so both must be set.
    type.Field<&Self::_videoButton>().Needed();
    type.Field<&Self::_skipButton>().Needed();
    type.Fields<&Self::_skipEnabled, &Self::_showInsufficientSkipCurrency, &Self::_currencyDisplays, &Self::_skipPrices,
                &Self::_skipVideoOfferController, &Self::_infoBubblePrefab, &Self::_bubbleTargetTransform>();
    type.Field<&Self::_videoSkipState>().Shows<VideoWithSkipType>();
    // Only Always can lead to the Choice state, which needs the bubble. OnAdsDisabled applies only
    // when adverts are forcibly removed, and then the state is Skip, without a question.
    type.Check([](const Self& button) {
        bool canAsk = button._infoBubblePrefab || button._skipPrices.empty() || button._skipEnabled != SkipEnabledType::Always;
        return canAsk ? "" : "The player can't choose between the video and the price. Set an infoBubblePrefab.";
    });
}

}  // namespace Orvo::Adverts
