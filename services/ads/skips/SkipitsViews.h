#pragma once

#include "framework/economy/Fwd.h"
#include "framework/ui/window/AInfoBubbleController.h"
#include "services/ads/buttons/VideoButton.h"
#include "services/ads/skips/SkipitsManager.h"

namespace Orvo::Skipits {

using CurrencyDisplays = std::vector<Engine::Ref<Currencies::CurrencyDisplay>>;

// Assigns one price to each display, and hides unused displays.
void ShowPrice(const CurrencyDisplays& displays, const std::vector<Currencies::CurrencyAmount>& price);

// The content of a bubble that lets the player choose between a video and a price.
class SkipitsBubbleDefinition : public Engine::Tracked, public InfoBubbles::IInfoBubbleDefinition {
public:
    SkipitsBubbleDefinition(SkipitsBubbleController* prefab, std::vector<Currencies::CurrencyAmount> price)
        : _prefab(prefab), _price(std::move(price)) {}
    const std::vector<Currencies::CurrencyAmount>& Price() const { return _price; }

    InfoBubbles::ABaseInfoBubbleController* Prefab() const override;
    bool HideAfterTime() const override { return false; }
    InfoBubbles::InfoBubbleCloseOnDeselectTiming CloseOnDeselect() const override {
        return InfoBubbles::InfoBubbleCloseOnDeselectTiming::OnPointerUp;
    }
    float ShowDuration() const override { return 1; }

private:
    Engine::Ref<SkipitsBubbleController> _prefab;
    std::vector<Currencies::CurrencyAmount> _price;
};

class SkipitsBubbleController : public InfoBubbles::AInfoBubbleController<SkipitsBubbleDefinition> {
public:
    static void Describe(Engine::TypeBuilder<SkipitsBubbleController>& type);
    // Returns Nothing if the bubble was closed without a choice.
    SkipResult Result() const { return _result; }

protected:
    void OnCreate() override;
    void SetDefinition(const SkipitsBubbleDefinition& definition) override;

private:
    void Choose(SkipResult result);
    void OnVideo() { Choose(SkipResult::Video); }
    void OnSkip() { Choose(SkipResult::Skip); }

    Engine::Ref<Engine::Button> _videoButton, _skipCurrencyButton;
    CurrencyDisplays _skipCurrencyDisplays;
    SkipResult _result = SkipResult::Nothing;
};

// A video button that can also be paid for with a token.
class VideoButtonWithSkip : public Adverts::VideoButton {
public:
    Utils::SafeSignal<> SignalVideoSkipped;  // dispatched before SignalVideoClosed

protected:
    void OnShow() override;
    bool IsTouchable() const override;  // also true if adverts are disabled, but skipping is possible
    void OnClick() override { Press(this); }

private:
    static Engine::Task<> Press(Engine::Ref<VideoButtonWithSkip> self);

    bool _isAsking = false;
};

}  // namespace Orvo::Skipits
