#pragma once

#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/window/WindowController.h"
#include "game/level/draft/skills/SkillDraft.h"
#include "game/level/view/skills/ChoiceCountdown.h"
#include "game/level/view/skills/ChoiceLock.h"
#include "game/level/view/skills/EliteReveal.h"
#include "game/level/view/skills/SkillCardFlights.h"

namespace Entities::Level {

class PlayerHealthBarDisplay;

// The window in which the player chooses skills from one or more rounds of cards, while the game is paused. Taken skills belong to the player
// immediately. All animations use real time.
class SkillChoiceWindowController : public Orvo::View::WindowController<SkillChoiceWindowContext> {
public:
    static void Describe(Engine::TypeBuilder<SkillChoiceWindowController>& type);
    void RefreshEnoughRerollToggle();

protected:
    void PrepareToOpenWindow(Context& context) override;
    void OnWindowOpened() override;
    void OnWindowClosing() override { _cardFlights.Start(_claimedCards); }
    void OnWindowClosed(bool onPreload) override;

private:
    using Toggle = Engine::Ref<Orvo::StateControls::AToggleableBehaviour>;

    void ShowCards();
    void OnSkillPurchased(SkillChoicePurchaseController& card);
    void OnEliteRevealed();
    void AddOnTop(SkillChoicePurchaseController& card);
    Engine::Task<> DealNextRound();
    void OnRerolled();
    void OnPurchaseFailed();
    void OnTakeAllPurchased();
    void CloseSoon();
    Engine::Task<> CloseAfterAMoment();

    // Returns what happens when the time for the choice has run out. The time is limited only while the choice is locked or auto play is active.
    ChoiceDeadline Deadline() const;
    float TimeToChoose() const;
    void ResetTime() { _countdown.Reset(TimeToChoose()); }
    void StartTime() { StartTime(Deadline(), TimeToChoose()); }
    void StartTime(ChoiceDeadline deadline, float seconds) {
        _countdown.Start(deadline, seconds, *this, {this, &SkillChoiceWindowController::OnTimeOver});
    }
    void OnTimeOver(ChoiceDeadline deadline);
    void OnLockOpened();
    void OnAutoPlayActiveChanged();
    void OnVideoOffered();
    void ShowWhetherTimeRuns() { SetToggle(_countdownToggle, Deadline() != ChoiceDeadline::None, true); }
    void TakeAutomatically();

    void SetInteractable(bool interactable);
    void ListenToControls();
    void ShowRound();
    void ShowSelectedSkills();
    // Returns the cards of this round that have a skill.
    std::vector<SkillChoicePurchaseController*> ShownCards();

    Orvo::CustomUI::DynamicStageObjectList<SkillChoicePurchaseController> _skillDisplays;
    Orvo::CustomUI::DynamicStageObjectList<SkillDisplay> _selectedSkillDisplays;
    Engine::Ref<SkillChoiceRerollController> _rerollController;
    Engine::Ref<Orvo::Tutorials::TutorialFlag> _skillChoiceTutorialFlag;
    Engine::Ref<Orvo::Currencies::PurchaseWithCurrencyButton> _takeAllButton;
    ChoiceCountdown _countdown;
    ChoiceLock _lock;
    EliteReveal _reveal;
    SkillCardFlights _cardFlights;
    Engine::Ref<PlayerHealthBarDisplay> _playerHealthBar;
    // Shows the damage type to which the run's enemies are most vulnerable.
    Engine::Ref<Orvo::VisualPresets::VisualPresetDisplay> _mostSignificantWeaknessView;
    Toggle _hasWeaknessToggle;
    Toggle _toggleInteractable;
    Toggle _countdownToggle;
    Engine::Ref<Engine::Text> _roundDisplayText;
    Engine::Ref<Engine::Text> _choiceCountDisplayText;
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _animationController;

    SkillDraft _draft;
    bool _closing = false;
    Engine::Task<> _next;  // starts the next round or closes the window
    SkillCardFlights::ClaimedCards _claimedCards;
    bool _claimedAll = false;
    Engine::Subscriptions _subscriptionsWhileOpen;
};

}  // namespace Entities::Level
