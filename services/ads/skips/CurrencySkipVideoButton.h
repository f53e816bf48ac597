#pragma once

#include "services/ads/skips/SkipitsViews.h"

namespace Orvo::Adverts {

// Dispatched when the player has paid instead of watching a video.
struct EventVideoPaidInstead : Core::IEvent {
    std::string LocationID;
    std::vector<Currencies::CurrencyAmount> Price;
};

// A way to get the reward of a video: watching it, or paying a price.
struct SkipRequestContext {
    std::string LocationID;
    std::vector<Currencies::CurrencyAmount> RequiredCurrencies;  // empty if the player watches the video instead of paying
    bool IsVideo() const { return RequiredCurrencies.empty(); }
};

struct SkipVideoOfferResult {
    bool Shown = false;
    std::optional<SkipRequestContext> SelectedSkipRequest;
};

// Shows the player an offer before a video starts. A game derives its own from this.
class ASkipVideoOfferController {
public:
    virtual ~ASkipVideoOfferController() = default;
    // options are the ways in which the player can get the reward at this button. The offer may select one of them, or name another price.
    virtual Engine::Task<SkipVideoOfferResult> TryShowOffer(std::vector<SkipRequestContext> options) = 0;
};

// Defines when a setting of CurrencySkipVideoButton applies: always, never, or only if adverts are disabled.
enum class SkipEnabledType { Always = 0, Never = 1, OnAdsDisabled = 2 };

// Lets the player pay instead of watching the video of a VideoButton.
class CurrencySkipVideoButton : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<CurrencySkipVideoButton>& type);
    Skipits::VideoWithSkipType CurrentSkipState() const;
    Utils::SafeSignal<> SignalVideoSkipped;

protected:
    void OnCreate() override;
    void OnShow() override;

private:
    bool CanBeUsed() const;
    void UpdateButton();
    std::vector<Currencies::CurrencyPocket*> Pockets() const;
    Engine::Task<> Press();
    Engine::Task<> ShowOfferOrVideo();
    Engine::Task<> Pay(std::vector<Currencies::CurrencyAmount> price);

    Engine::Ref<VideoButton> _videoButton;
    Engine::Ref<Engine::Button> _skipButton;
    Engine::Ref<StateControls::AMultiStateBehaviour> _videoSkipState;
    SkipEnabledType _skipEnabled = SkipEnabledType::Always;
    SkipEnabledType _showInsufficientSkipCurrency = SkipEnabledType::OnAdsDisabled;
    Skipits::CurrencyDisplays _currencyDisplays;
    std::vector<Currencies::CurrencyAmount> _skipPrices;  // the price for skipping the video, which may consist of several currencies
    std::shared_ptr<ASkipVideoOfferController> _skipVideoOfferController;
    Engine::Ref<Skipits::SkipitsBubbleController> _infoBubblePrefab;  // the choice between the video and the price
    Engine::Ref<Engine::Transform> _bubbleTargetTransform;            // the bubble is shown beside this element; null: beside this button
};

}  // namespace Orvo::Adverts
