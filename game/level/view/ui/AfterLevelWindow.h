#pragma once

#include "framework/core/localization/LocalizedString.h"
#include "framework/ui/window/WindowController.h"
#include "game/level/view/ui/AfterLevelAnswer.h"
#include "services/Fwd.h"

namespace Entities::Monetization {
class AdPlacementDefinition;
}  // namespace Entities::Monetization

namespace Entities::Level {

class AAfterLevelDataDisplay;
class AutoPlayManager;
class RewardMultiplierOverlayDecorator;

// Shows victory or defeat, the stars, then the reward, which flies to its counters, and then the buttons. In auto play, starts the next stage after a
// delay.
class AfterLevelWindowController : public Orvo::View::WindowController<AfterLevelWindowContext> {
public:
    static void Describe(Engine::TypeBuilder<AfterLevelWindowController>& type);

protected:
    void PrepareToOpenWindow(Context& context) override;
    void OnWindowOpening() override;
    void OnWindowOpened() override { _reveal = RevealReward(); }
    void OnWindowClosed(bool onPreload) override;
    Orvo::Core::Param DefaultContext() const override;  // sample data for a preview of the window

private:
    using Toggle = Engine::Ref<Orvo::StateControls::AToggleableBehaviour>;

    void ListenToControls();
    void ShowResult(Context& context);
    Engine::Task<> CompareWithOthers(int stageIndex);
    bool CanContinue();
    void ShowNextStage();
    // Shows the button for the video ad that doubles the reward, and marks the parts that it doubles.
    void ShowDoublingOffer(const Context& context);
    // Shows how much health the next star requires.
    void ShowNextStar(const Context& context);
    void ShowReward(const Orvo::Rewards::Reward& reward);
    void ClearMarks();
    Engine::Task<> RevealReward();
    void OnRewardRevealed();
    void ShowButtons();
    void PerformVisualClaim();
    void PerformDoubleReward();

    void OnNextStageButtonClicked();
    void OnWalletChanged(Orvo::Currencies::CurrencyPocket&, const Orvo::Currencies::CurrencyChange&);
    void OnAutoNextStageActiveChanged();
    Engine::Task<> CountDownToNextStage();
    void ShowCountdown(float seconds, float fraction) const;

    Toggle _victoryToggle;
    Engine::Ref<Orvo::Rewards::RewardInstanceDisplayController> _rewardDisplay;
    Toggle _hasRewardToggle;
    Engine::Ref<RewardMultiplierOverlayDecorator> _rewardMultiplierOverlayDecorator;
    Engine::Ref<RewardMultiplierOverlayDecorator> _doublingOfferDecorator;  // marks what the video ad will double
    Engine::Ref<Orvo::Rewards::RewardSummaryRevealController> _rewardSummaryRevealController;
    Toggle _toggleDoubleRewardButtonAvailable;
    Engine::Ref<Monetization::AdPlacementDefinition> _doubleRewardAdPlacement;
    Engine::Ref<Orvo::Adverts::VideoButton> _doubleRewardVideoButton;
    Engine::Ref<Engine::Text> _betterThanOtherPlayersText;
    Orvo::Localization::EngineLocalizedString _betterThanOtherPlayersMessage;
    std::vector<Engine::Ref<AAfterLevelDataDisplay>> _dataDisplays;  // each display shows the value that the run has stored under the display's key
    std::vector<Toggle> _starsToggleState;
    float _secondsPerStar = 0.22f;  // the reward appears after the stars
    Toggle _buttonsToggle;
    std::string _victorySound;
    std::string _defeatSound;
    std::string _claimSound;
    Engine::Ref<Engine::Text> _autoNextStageCountdownText;
    Engine::Ref<Orvo::Localization::ATimeFormatter> _autoNextStageTimeFormatter;
    Engine::Ref<Engine::Slider> _autoNextStageCountdownSlider;
    Toggle _nextStageAvailableToggle;
    Engine::Ref<Orvo::Localization::LocalizeStringEvent> _nextStarText;
    Engine::Ref<Engine::Button> _nextStageButton;
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _nextStageCostDisplay;
    std::shared_ptr<Orvo::Conditions::ICondition> _nextStageButtonAvailableCondition;

    std::shared_ptr<Orvo::Rewards::ClaimResultContext> _rewardClaimResultContext;  // claims whose animation hasn't been shown yet
    Engine::Ref<AutoPlayManager> _autoPlayManager;
    bool _canContinue = false;  // the value of CanContinue() that is shown
    Engine::Task<> _reveal;
    Engine::Task<> _countdown;
    Engine::Task<> _comparison;
    Engine::Subscriptions _subscriptionsWhileOpen;
};

}  // namespace Entities::Level
