#pragma once

#include "services/ads/skips/SkipitsViews.h"

namespace Orvo::Adverts {

// A film was paid for in place of being watched.
struct EventVideoPaidInstead : Core::IEvent {
    std::string LocationID;
    std::vector<Currencies::CurrencyAmount> Price;
};

// When something is offered.
enum class SkipEnabledType { Always = 0, Never = 1, OnAdsDisabled = 2 };

// Stands in front of a video button, and lets the player pay a price instead of watching.
class CurrencySkipVideoButton : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<CurrencySkipVideoButton>& type);
    Skipits::VideoWithSkipType CurrentSkipState() const;
    Utils::SafeSignal<> SignalVideoSkipped;

protected:
    void OnCreate() override;
    void OnShow() override;

private:
    bool IsOpen() const;
    void UpdateButton();
    void OnCurrencyChange(Currencies::CurrencyPocket&, const Currencies::CurrencyChange&) { UpdateButton(); }
    std::vector<Currencies::CurrencyPocket*> Pockets() const;
    void OnClick() { Press(); }
    Engine::Task<> Press();
    Engine::Task<> Pay();

    Engine::Ref<VideoButton> _videoButton;
    Engine::Ref<Engine::Button> _skipButton;
    Engine::Ref<StateControls::AMultiStateBehaviour> _videoSkipState;
    SkipEnabledType _skipEnabled = SkipEnabledType::Always;
    SkipEnabledType _showInsufficientSkipCurrency = SkipEnabledType::OnAdsDisabled;
    Skipits::CurrencyDisplays _currencyDisplays;
    std::vector<Currencies::CurrencyAmount> _skipPrices;  // all of them
};

}  // namespace Orvo::Adverts
