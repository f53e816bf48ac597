/*
 * Contains two windows that ask for a rating, and a button that leads straight to the store. The
 * window with stars keeps the chosen number and the offered reward while it is open, then hands
 * both to RateAppManager when it finishes. The simple window reports a yes to the manager and
 * tells its own listeners about either answer through signals. In both windows each way out runs
 * through Finish, which acts once per opening, and PrepareToOpenWindow makes it ready again.
 */
#include "engine/content/AssetReview.h"
#include "engine/ui/Button.h"
#include "framework/core/events/Announce.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/economy/displays/RewardDisplays.h"
#include "framework/ui/window/WindowController.h"
#include "services/rating/RateAppManager.h"

namespace Entities::RateApp {

using Engine::Button;
using Orvo::Core::AGame;
using Orvo::RateApp::RateAppManager;
using Orvo::StateControls::AToggleableBehaviour;

// Asks for a rating in stars, and shows the reward for the first answer.
class WindowRateAppWithReward : public Orvo::View::WindowController<> {
public:
    static void Describe(Engine::TypeBuilder<WindowRateAppWithReward>& type) {
        using Self = WindowRateAppWithReward;
        type.Base<BaseWindowController>();
        type.Field<&Self::_stars>().Needed();
        type.Field<&Self::_confirmButton>().Needed();
        type.Field<&Self::_confirmButtonState>().Needed();
        type.Field<&Self::_rewardDisplay>().Needed();
        type.Field<&Self::_isRewardAvailable>().Needed();
        type.Field<&Self::_declineButtons>();
    }

protected:
    void OnCreate() override {
        WindowController::OnCreate();
        for (std::size_t i = 0; i < _stars.size(); ++i) {
            // The index is captured by value, so each star keeps its own number. Index 0 stands
            // for one star, hence the added 1.
            _stars[i]->GetComponent<Button>()->Clicked.AddListener({this, [this, i] { Choose(static_cast<int>(i) + 1); }});
        }
        // Reads the rating at the time of the click, so the last chosen star counts.
        _confirmButton->Clicked.AddListener({this, [this] { Finish(_rating); }});
        for (const auto& button : _declineButtons) button->Clicked.AddListener({this, [this] { Finish(std::nullopt); }});
    }
    void PrepareToOpenWindow() override {
        auto* manager = AGame::Service<RateAppManager>();
        // Clears the choice of a previous opening, which also switches the confirm button's state
        // off until a star is chosen.
        Choose(0);
        _isFinished = false;
        _reward = manager->GenerateReward();
        _isRewardAvailable->SetState(_reward != nullptr, true);
        // Cleaned even if there is no new reward. Otherwise, the one from an earlier opening could
        // stay visible.
        _rewardDisplay->CleanDisplay();
        if (_reward) _rewardDisplay->SetRewardInstance(_reward);
        manager->PrepareRateFlow();
    }
    // Counts as declining, so the manager still announces a result and restarts the cooldown.
    void HandleBackKeyPress() override { Finish(std::nullopt); }

private:
    void Choose(int rating) {
        _rating = rating;
        // Lights the chosen star and those before it: a rating of 3 switches on indices 0 to 2 and
        // switches off the rest.
        for (std::size_t i = 0; i < _stars.size(); ++i) _stars[i]->SetState(static_cast<int>(i) < rating);
        _confirmButtonState->SetState(rating > 0);
    }
    void Finish(std::optional<int> rating) {
        // Returns on a second click or a back key press while the window is closing, so one
        // opening gives one answer.
        if (std::exchange(_isFinished, true)) return;
        auto* manager = AGame::Service<RateAppManager>();
        manager->CompleteRateFlow(rating);
        // May pass null if no reward was available, which TryClaimReward ignores. The display's
        // transform is where flying currencies start.
        manager->TryClaimReward(_reward, &_rewardDisplay->GetTransform());
        CloseWindow(rating.value_or(0));
    }

    std::vector<Engine::Ref<AToggleableBehaviour>> _stars;  // each is part of a button
    Engine::Ref<Button> _confirmButton;
    Engine::Ref<AToggleableBehaviour> _confirmButtonState;
    std::vector<Engine::Ref<Button>> _declineButtons;
    Engine::Ref<Orvo::Rewards::RewardInstanceDisplayController> _rewardDisplay;
    Engine::Ref<AToggleableBehaviour> _isRewardAvailable;
    int _rating = 0;
    bool _isFinished = false;
    Orvo::Rewards::Reward _reward;
};

// Asks a question without stars. A yes delays the next question. A ManualRateAppButton on the same button opens the store.
class RateAppSimpleController : public Orvo::View::WindowController<> {
public:
    static void Describe(Engine::TypeBuilder<RateAppSimpleController>& type) {
        type.Base<BaseWindowController>();
        type.Fields<&RateAppSimpleController::_confirmButton, &RateAppSimpleController::_declineButtons>();
    }
    Engine::Signal<> RatingCompleted, RatingPostponed;

protected:
    void OnCreate() override {
        WindowController::OnCreate();
        // Neither this button nor the decline buttons are marked as needed in Describe, so empty
        // references are skipped.
        if (_confirmButton) _confirmButton->Clicked.AddListener({this, [this] { Finish(true); }});
        for (const auto& button : _declineButtons) {
            if (button) button->Clicked.AddListener({this, [this] { Finish(false); }});
        }
    }
    void PrepareToOpenWindow() override {
        _isFinished = false;
        // Doesn't count as one of the questions for stars, whose number is limited.
        Orvo::Core::Announce("The question for a rating was shown", Orvo::RateApp::EventRateAppShown());
    }

private:
    void Finish(bool isCompleted) {
        if (std::exchange(_isFinished, true)) return;
        // A listener of the signals below may destroy this window. The reference then tests as
        // null, and CloseWindow isn't called on a dead object.
        Engine::Ref<RateAppSimpleController> self(this);
        auto* manager = AGame::Service<RateAppManager>();
        // Passing no rating leaves UserRatedApp unchanged, so the question can return after the
        // cooldown. A no skips this call and doesn't restart the cooldown.
        if (isCompleted && manager) manager->CompleteRateFlow(std::nullopt);  // delays the next question
        (isCompleted ? RatingCompleted : RatingPostponed).Dispatch();
        if (self) CloseWindow(isCompleted);
    }

    Engine::Ref<Button> _confirmButton;
    std::vector<Engine::Ref<Button>> _declineButtons;
    bool _isFinished = false;
};

// Lets the player open the store page at any time.
class ManualRateAppButton : public Engine::Component {
protected:
    void OnCreate() override {
        auto openStore = [] {
            // Looked up on each click instead of once at creation, so the button also works if the
            // service appears later, and does nothing without it.
            if (auto* manager = AGame::Service<RateAppManager>()) manager->OpenStoreListing();
        };
        if (auto* button = GetComponent<Button>()) button->Clicked.AddListener({this, openStore});
    }
};
static const Engine::Described<ManualRateAppButton> described;
static const Engine::NeedsComponent<ManualRateAppButton, Button> rateNeedsButton;

}  // namespace Entities::RateApp
