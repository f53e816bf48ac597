#pragma once

#include "engine/tasks/Task.h"
#include "engine/ui/Button.h"
#include "framework/economy/Fwd.h"
#include "framework/economy/currencies/CurrencyPocket.h"
#include "liveops/seasons/luckydraw/LuckyDrawLayoutController.h"
#include "liveops/seasons/luckydraw/LuckyDrawModule.h"

namespace Entities::Seasonality {

// Lets the player use the wheel of a lucky draw. Takes the price, shows the result on the wheel and then shows the reward.
class LuckyDrawController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<LuckyDrawController>& type);

    void SetModule(LuckyDrawModule* module);
    void Refresh();
    // Draws once if single is true, otherwise several times for one price. Does nothing if another draw is in progress.
    Engine::Task<> PerformDraw(bool single);
    bool IsDrawInProgress() const { return _isDrawInProgress; }

protected:
    void OnShow() override;
    void OnHide() override;

private:
    struct DrawInProgress;
    void OnSingleClicked() { PerformDraw(true); }
    void OnMultiClicked() { PerformDraw(false); }
    void OnSkipClicked() { _skip.Set(); }
    void OnDropChancesClicked();
    void OnModuleStateChanged(Orvo::Seasonality::SeasonInstance*, Orvo::Seasonality::ASeasonModule&);

    void ShowJackpot(const std::vector<LuckyDrawEntry>& entries);
    Engine::Task<> ShowOnWheel(const LuckyDraw& draw);
    void ShowLocks(const std::vector<int>& lockedSlots);
    // Returns true if the player skipped the task.
    Engine::Task<bool> WaitSkippable(Engine::Task<> task);

    bool CanAutoDrawSingle() const;
    void TryAutoDrawSingle();
    Engine::Task<> AutoDrawAfterDelay();
    Engine::Task<> WaitAutoDrawDelay();
    void OnCurrencyChanged(Orvo::Currencies::CurrencyPocket& pocket, const Orvo::Currencies::CurrencyChange&);

    Engine::Ref<LuckyDrawLayoutController> _layoutController;
    Orvo::View::ToggleRef _isDrawInProgressToggle;
    float _claimDelayAfterAnimation = 1;
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _animationBeforeDrawing;
    Engine::Ref<Engine::Button> _skipAnimationButton;
    Orvo::View::TextRef _totalDrawsText, _luckyPointsText, _luckyPointsTargetText;
    Orvo::View::TextRef _drawsToJackpotText;                                       // the number of draws after which the jackpot is certain
    Engine::Ref<Orvo::Rewards::RewardGeneratorDisplayController> _jackpotDisplay;  // the reward of the jackpot

    Engine::Ref<Engine::Button> _singleDrawButton;
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _singleDrawCostDisplay;
    Orvo::View::ToggleRef _isSingleDrawFreeToggle;
    Engine::Ref<Orvo::Timer::SimpleTimerView> _singleDrawFreeTimerView;
    Engine::Ref<Engine::Button> _multiDrawButton;
    Orvo::View::TextRef _multiDrawAmountText;
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _multiDrawCostDisplay;

    bool _autoDrawWhenAffordable = false;
    float _autoDrawDelay = 1.5f;

    Engine::Ref<Engine::Button> _dropChancesButton;
    Engine::Ref<Orvo::View::WindowDefinition> _dropChancesWindow;
    Engine::Ref<Orvo::Rewards::DropChanceListDisplay> _dropChanceListDisplay;

    Engine::Ref<LuckyDrawModule> _module;
    Orvo::Core::Subscriptions _subscriptions;  // listeners to _module
    std::vector<float> _chances;               // The chances of the next draw. Not updated during a draw, so that they don't reveal its result.
    bool _isDrawInProgress = false;
    bool _isAutoDrawPending = false;
    bool _hasDeclined = false;   // true after the player has declined the price, until the balance or the wheel changes
    Engine::Completion<> _skip;  // completed when the player skips the current draw
};

}  // namespace Entities::Seasonality
