/*
 * Runs the drafting of skills as a window controller whose mode comes from its context: an elite
 * reveal is told apart from the other choices by the context's SkillChoiceType. Progress is kept
 * in the round index, the number of choices made within the round, and the lists of generated,
 * selected and claimed skills. A countdown runs beside this as a task that is cancelled through a
 * stop source and paused through a plain flag, so the two are independent. Closing after a delay
 * is a task of its own, held next to a closing flag.
 */
#pragma once

#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/window/WindowController.h"
#include "game/level/skills/SkillManager.h"
#include "game/level/skills/ui/SkillCardFlights.h"

namespace Engine {
class Slider;
}
namespace Orvo::Localization {
class ATimeFormatter;
}

namespace Entities::Level {

class AutoPlayManager;
class PlayerHealthBarDisplay;

// The numbers are written out and run from 0 to 4 without a gap. A state put in between shifts
// those after it, so whatever refers to a state by its number has to change along with it.
enum class RevealingSkillChoiceState { FirstReveal = 0, OptionalReveal = 1, BonusManualReveal = 2, BonusAutoReveal = 3, AllRevealed = 4 };

// Where the player drafts skills: one or more rounds of cards, while time stands still. What he takes is his at once.
// Everything here runs on real time.
class SkillChoiceWindowController : public Orvo::View::WindowController<SkillChoiceWindowContext> {
public:
    static void Describe(Engine::TypeBuilder<SkillChoiceWindowController>& type);
    void RefreshEnoughRerollToggle();

protected:
    void PrepareToOpenWindow(Context& context) override;
    void OnWindowOpened() override;
    void OnWindowClosing() override;
    void OnWindowClosed(bool onPreload) override;

private:
    using Toggle = Engine::Ref<Orvo::StateControls::AToggleableBehaviour>;
    using Listen = void (*)(BaseWindowController&, bool);

    void GenerateNewSkills(const SkillGenerationParams& params);
    void OnSkillPurchased(SkillChoicePurchaseController& card);
    void Claim(SkillChoicePurchaseController& card);
    void OnEliteRevealed();
    Engine::Task<> StartNextRound();
    void OnRerolled();
    void OnRerollFailed();
    void OnTakeAllPurchased();
    void CloseWindowWithDelay(float delay);
    Engine::Task<> CloseAfter(float delay);

    // A choice may be locked until the player has watched a video or paid.
    void OnUnlockVideoStarted();
    // Takes the outcome of the video into account by parameter, unlike OnVideoClosed, which drops
    // it and merely ends the pause.
    void OnUnlockVideoClosed(bool watched);
    void OnUnlockedByCurrency();
    void OnUnlockByCurrencyFailed();
    void UnlockSkillChoice();

    // Runs while the choice is locked, and while the game plays itself.
    void TryStartCountdown();
    // The token is taken by value and so is copied into the coroutine's frame. It stays tied to
    // the stop source it came from, even after _countdown has been given a new one.
    Engine::Task<> Countdown(std::stop_token token);
    void CancelCountdown();
    void ShowCountdown(float seconds, float part);
    void ResetCountdownDisplay();
    void RefreshCountdownDisplays();
    // Sets the flag and leaves the stop source alone, so a video holds the countdown up without
    // cancelling it.
    void OnVideoStarted() { _isCountdownPaused = true; }
    // The argument is ignored: the pause ends whichever value arrives.
    void OnVideoClosed(bool) { _isCountdownPaused = false; }
    void OnAutoPlayActiveChanged();
    bool IsAutoPlayActive() const;
    void ChooseAutomatically();
    void TryAutoClaimNextEliteReveal();
    Engine::Task<> CloseEliteReveal(std::stop_token token);

    void SetInteractable(bool interactable);
    void ListenToControls(bool listen);
    void ShowRound();
    void ShowSelectedSkills();
    // Asks the context on each call instead of keeping a copy, so it may only be called while the
    // window has a current context.
    bool IsReveal() const { return CurrentContext().SkillChoiceType == SkillChoiceType::EliteReveal; }
    // Compares pointers, not contents: a second instance of the same skill does not count as
    // selected. With nothing selected yet, the search ends at once and gives false.
    bool IsSelected(const std::shared_ptr<ASkillInstance>& skill) const { return std::ranges::find(_selectedSkills, skill) != _selectedSkills.end(); }
    bool IsClaimed(const std::shared_ptr<ASkillInstance>& skill) const;
    // The cards of this round, each with its skill.
    std::vector<SkillChoicePurchaseController*> ShownCards();
    SkillManager& Skills() const;

    Engine::Ref<SkillChoiceRerollController> _rerollController;
    Orvo::CustomUI::DynamicStageObjectList<SkillChoicePurchaseController> _skillDisplays;
    Orvo::CustomUI::DynamicStageObjectList<SkillDisplay> _selectedSkillDisplays;
    Engine::Ref<Orvo::Tutorials::TutorialFlag> _skillChoiceTutorialFlag;
    Engine::Ref<PlayerHealthBarDisplay> _playerHealthBar;
    Engine::Ref<Orvo::VisualPresets::VisualPresetDisplay> _mostSignificantWeaknessView;  // of the run's enemies
    Toggle _hasWeaknessToggle;
    Engine::Ref<Engine::Text> _remainingTimeToPickText;
    Engine::Ref<Orvo::Localization::ATimeFormatter> _timeFormatter;
    Toggle _adUnlockCountdownToggle;
    Engine::Ref<Engine::Slider> _countdownSlider;
    Toggle _toggleInteractable;
    Toggle _videoAdLockOverlayToggle;
    Engine::Ref<Engine::Text> _remainingTimeLockOverlayText;
    // Separate from _defaultCountdown, although both start at 5; changing one leaves the other as
    // it is.
    float _adUnlockCountdownDuration = 5;
    Toggle _additionalUnlockCostToggle;
    Engine::Ref<Orvo::Currencies::PurchaseWithCurrencyButton> _unlockWithCurrencyButton;
    Engine::Ref<Orvo::Ads::RewardedVideoButton> _videoAdUnlockButton;
    Engine::Ref<Orvo::Currencies::PurchaseWithCurrencyButton> _takeAllButton;
    Toggle _isRevealingSkillChoiceToggle;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _revealingSkillChoiceState;
    Engine::Ref<Engine::Text> _roundDisplayText;
    Engine::Ref<Engine::Text> _choiceCountDisplayText;
    Toggle _autoPlayCountdownToggle;
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _animationController;
    SkillCardFlights _cardFlights;

    bool _closing = false;
    Engine::Task<> _close;
    // A flag, not a counter: after two starts, a single close already ends the pause.
    bool _isCountdownPaused = false;
    bool _isAwaitingAdUnlock = false;
    bool _isAdLocked = false;
    float _defaultCountdown = 5;
    int _currentRoundIndex = 0;
    int _numChoicesMadeWithinRound = 0;
    SkillInstances _selectedSkills;
    SkillCardFlights::ClaimedCards _claimedCards;
    bool _claimedAll = false;
    bool _isCurrentRevealFree = false;
    SkillInstances _currentGeneratedSkills;
    // A stop source cannot be reset once a stop was requested, and tokens taken from it afterwards
    // are stopped from the start. Each new countdown after a cancelled one therefore needs a fresh
    // source assigned here.
    std::stop_source _countdown;
};

}  // namespace Entities::Level
