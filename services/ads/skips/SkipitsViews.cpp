/*
 * Turns the player's taps into a choice between a video and a token, and shows which of them is
 * possible. The button awaits SkipitsManager::TryToSkip and then starts the video, grants the
 * reward or does nothing. The bubble records the tapped choice before it hides, so its result can
 * be read once it has closed. The offer window, the display and the button follow SkipStateChanged
 * and ask the manager again on each dispatch.
 */
#include "services/ads/skips/SkipitsViews.h"

#include "engine/input/RepeatedTaps.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScreenRect.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/ui/window/WindowController.h"
#include "services/ads/IAds.h"
#include "services/ads/WatchVideo.h"

namespace Orvo::Skipits {

using Core::AGame;

// Prices are matched to displays by index, and an empty entry still uses up its index. With three
// displays and two prices, the third display is hidden; if the first entry is empty, the first
// price appears nowhere.
void ShowPrice(const CurrencyDisplays& displays, const std::vector<Currencies::CurrencyAmount>& price) {
    for (std::size_t i = 0; i < displays.size(); ++i) {
        if (!displays[i]) continue;
        displays[i]->GetObject().SetActive(i < price.size());
        if (i < price.size()) displays[i]->SetAmount(price[i]);
    }
}

// The bubble with the choice

InfoBubbles::ABaseInfoBubbleController* SkipitsBubbleDefinition::Prefab() const { return _prefab.Get(); }

void SkipitsBubbleController::OnCreate() {
    AInfoBubbleController::OnCreate();
    _videoButton->Clicked.AddListener({this, &SkipitsBubbleController::OnVideo});
    _skipCurrencyButton->Clicked.AddListener({this, &SkipitsBubbleController::OnSkip});
}

void SkipitsBubbleController::SetDefinition(const SkipitsBubbleDefinition& definition) {
    // Clears the choice made for an earlier definition, so that a bubble closed without a tap
    // reports Nothing.
    _result = SkipResult::Nothing;
    ShowPrice(_skipCurrencyDisplays, definition.Price());
}

void SkipitsBubbleController::Choose(SkipResult result) {
    // A tap while the bubble isn't visible must not replace a choice already made.
    if (!IsVisible()) return;
    _result = result;
    HideBubble();
}

// The window that sells tokens

// Sells tokens. Closes when the player has enough of them. The button that buys them never appears where the player has touched the screen to open the
// window.
class SkipitsOfferWindow : public View::WindowController<> {
public:
    static void Describe(Engine::TypeBuilder<SkipitsOfferWindow>& type) {
        type.Base<BaseWindowController>();
        type.Fields<&SkipitsOfferWindow::_panel, &SkipitsOfferWindow::_buyButton>();
    }

protected:
    void PrepareToOpenWindow() override {
        if (!_panel || !_buyButton) return;
        // Undoes the shift from an earlier opening, because the button is measured at its usual
        // place.
        _panel->SetAnchoredPosition({0, 0});
        Engine::Rect button = Engine::ScreenRect(*_buyButton);
        std::optional<Engine::Vector2> touched = Engine::LastTapPosition();
        if (!touched || !button.Contains(*touched)) return;
        float pixelsPerUnit = button.size.y / _buyButton->Size().y;
        // Puts the button's top edge one button height below the touch. For a button from 300 to
        // 400 pixels that is 50 units high, a touch at 350 gives -(50 + 100) / 2 = -75 units, so
        // the top edge moves from 400 to 250.
        _panel->SetAnchoredPosition({0, -(button.Max().y - touched->y + button.size.y) / pixelsPerUnit});
    }

    void OnWindowOpened() override {
        WindowController::OnWindowOpened();
        if (auto* skips = AGame::Service<SkipitsManager>()) skips->SkipStateChanged().AddListener({this, &SkipitsOfferWindow::OnSkipStateChanged});
    }

private:
    void OnSkipStateChanged() {
        auto* skips = AGame::Service<SkipitsManager>();
        if (!skips || !skips->HasEnoughCurrency()) return;
        // The window must not be closed a second time while its closing animation runs.
        skips->SkipStateChanged().RemoveListener({this, &SkipitsOfferWindow::OnSkipStateChanged});
        CloseWindow(true);
    }

    Engine::Ref<Engine::RectTransform> _panel;
    Engine::Ref<Engine::RectTransform> _buyButton;
};

// State of a token

// Shows whether and how the player can skip the video that an action costs.
class AdvertDisplayWithSkip : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<AdvertDisplayWithSkip>& type) {
        type.Base<AViewBehaviour>();
        type.Field<&AdvertDisplayWithSkip::_skipitState>().Needed().Shows<VideoWithSkipType>();
    }

protected:
    void OnShow() override {
        AViewBehaviour::OnShow();
        if (auto* skips = AGame::Service<SkipitsManager>()) ListenWhileShown(skips->SkipStateChanged(), {this, &AdvertDisplayWithSkip::UpdateState});
        // The signal reports only later changes, so the present state is applied here.
        UpdateState();
    }

private:
    void UpdateState() {
        auto* skips = AGame::Service<SkipitsManager>();
        _skipitState->ApplyState(skips ? skips->CurrentSkipAvailable() : VideoWithSkipType::Video);
    }

    Engine::Ref<StateControls::AMultiStateBehaviour> _skipitState;  // its states are named after VideoWithSkipType
};

// The button

void VideoButtonWithSkip::OnShow() {
    VideoButton::OnShow();
    if (auto* skips = AGame::Service<SkipitsManager>()) ListenWhileShown(skips->SkipStateChanged(), {this, &VideoButtonWithSkip::UpdateState});
}

bool VideoButtonWithSkip::IsTouchable() const {
    auto* skips = AGame::Service<SkipitsManager>();
    // A token or a free skip can replace a missing video, but CanBeUsed must hold on that path
    // too.
    return VideoButton::IsTouchable() || (CanBeUsed() && skips && skips->CurrentSkipAvailable() != VideoWithSkipType::Disabled);
}

// Static, with a reference instead of this, because the button may be destroyed while the question
// is open. The location is copied for the same reason: it is needed to keep the reward afterwards.
Engine::Task<> VideoButtonWithSkip::Press(Engine::Ref<VideoButtonWithSkip> self) {
    // The exchange tests and sets the flag in one step, so a second tap during the question ends
    // here. While a video is running, the flag isn't touched.
    if (Adverts::IsVideoRunning() || std::exchange(self->_isAsking, true)) co_return;
    std::string location = self->LocationID;
    SkipResult result = co_await SkipitsManager::TryToSkip(location, &self->GetTransform());
    if (!self) {
        // The token is already spent, so the reward is kept.
        if (auto* ads = AGame::Service<Adverts::IAds>(); ads && result == SkipResult::Skip) ads->KeepReward(location);
        co_return;
    }
    self->_isAsking = false;
    // The qualified call bypasses the override of OnClick, which would ask the player again.
    if (result == SkipResult::Video) co_return self->VideoButton::OnClick();
    if (result != SkipResult::Skip) co_return;
    self->SignalVideoSkipped.Dispatch();
    // A listener of the signal may have destroyed the button, so the reference is tested again.
    if (self) self->InvokeAdWatch();
}

// Animation

// Plays an animation when a token is spent.
class SkipitsOverlayAnimationController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SkipitsOverlayAnimationController>& type) {
        type.Field<&SkipitsOverlayAnimationController::_animationController>().Needed();
    }

protected:
    void OnCreate() override {
        Component::OnCreate();
        // The manager may be registered after this component is created, so listening starts when
        // it is available.
        AGame::WhenService<SkipitsManager>().Then({this, &SkipitsOverlayAnimationController::ListenTo});
    }

private:
    void ListenTo(SkipitsManager& skips) {
        skips.OnAdSkipped.AddListener({this, [this](const std::string&, bool isFree) {
                                           if (!isFree) _animationController->Play();
                                       }});
    }

    Engine::Ref<Tweening::ATweenAnimationPlayer> _animationController;
};

void SkipitsBubbleController::Describe(Engine::TypeBuilder<SkipitsBubbleController>& type) {
    type.Base<ABaseInfoBubbleController>();
    type.Field<&SkipitsBubbleController::_videoButton>().Needed();
    type.Field<&SkipitsBubbleController::_skipCurrencyButton>().Needed();
    type.Field<&SkipitsBubbleController::_skipCurrencyDisplays>();
}

static const Engine::Described<VideoButtonWithSkip> described;

}  // namespace Orvo::Skipits
