/*
 * Runs a lucky draw from its start, by hand or automatic, to the reward, and shows the values of
 * the module between draws. PerformDraw asks for confirmation, draws in the module and plays the
 * wheel. The destructor of DrawInProgress then shows the reward, unlocks the controls and calls
 * Refresh, which may start the next automatic draw. _isDrawInProgress keeps draws from
 * overlapping, _skip ends the waits of a running draw, and _hasDeclined stops automatic draws
 * after the player refuses a purchase.
 */
#include "liveops/seasons/luckydraw/LuckyDrawController.h"

#include "engine/Log.h"
#include "engine/Time.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/economy/IShopping.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/displays/ClaimWindow.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/economy/displays/RewardInfo.h"
#include "framework/ui/widgets/timers/TimerViews.h"
#include "framework/ui/window/WindowManager.h"

namespace Entities::Seasonality {

using Orvo::Core::AGame;
using Orvo::Currencies::ICurrencyManager;
using Orvo::Currencies::IShopping;

static Engine::Task<> Wait(float seconds) { co_await Engine::Seconds(seconds); }

void LuckyDrawController::SetModule(LuckyDrawModule* module) {
    if (_module == module) return;
    // The listeners of the old module end before the new one is stored, so that one module at a
    // time can trigger a refresh. With null, Refresh returns early and the last values stay on the
    // view.
    _subscriptions.End();
    _module = module;
    _hasDeclined = false;
    if (_module) _subscriptions.Listen(_module->StateChanged, {this, &LuckyDrawController::OnModuleStateChanged});
    Refresh();
}

void LuckyDrawController::OnShow() {
    AViewBehaviour::OnShow();
    auto listen = [&](const Engine::Ref<Engine::Button>& button, auto method) {
        if (button) ListenWhileShown(button->Clicked, {this, method});
    };
    listen(_singleDrawButton, &LuckyDrawController::OnSingleClicked);
    listen(_multiDrawButton, &LuckyDrawController::OnMultiClicked);
    listen(_skipAnimationButton, &LuckyDrawController::OnSkipClicked);
    listen(_dropChancesButton, &LuckyDrawController::OnDropChancesClicked);
    auto* currencies = _autoDrawWhenAffordable ? AGame::Service<ICurrencyManager>() : nullptr;
    if (currencies) ListenWhileShown(currencies->SignalOnCurrencyChange(), {this, &LuckyDrawController::OnCurrencyChanged});
    Refresh();
}

// Skips the rest of the animation if the player leaves during a draw.
void LuckyDrawController::OnHide() {
    _skip.Set();
    AViewBehaviour::OnHide();
}

void LuckyDrawController::OnModuleStateChanged(Orvo::Seasonality::SeasonInstance*, Orvo::Seasonality::ASeasonModule&) {
    // An earlier refusal no longer blocks automatic draws once the state of the module has
    // changed.
    _hasDeclined = false;
    Refresh();
}

// Does nothing during a draw, because the module already contains the result, which the player shouldn't see yet.
void LuckyDrawController::Refresh() {
    if (!_module || !IsVisible() || _isDrawInProgress) return;
    std::vector<LuckyDrawEntry> entries = _module->GetAllRewardsDefinitions();
    _chances.clear();
    for (const LuckyDrawEntry& entry : entries) _chances.push_back(entry.Chance);
    if (_layoutController) {
        _layoutController->SetPossibleRewards(entries);
        _layoutController->SetInitState();
    }
    Orvo::View::SetNumber(_luckyPointsText, _module->CurrentLuckyPoints());
    Orvo::View::SetNumber(_luckyPointsTargetText, _module->LuckyPointsForGuaranteedReward());
    Orvo::View::SetNumber(_drawsToJackpotText, _module->DrawsToCertainJackpot());
    ShowJackpot(entries);
    Orvo::View::SetNumber(_totalDrawsText, _module->DrawCount());
    Orvo::View::SetNumber(_multiDrawAmountText, _module->MultiDrawAmount());
    if (_singleDrawCostDisplay) _singleDrawCostDisplay->SetAmount(_module->SingleDrawCostAmount());
    if (_multiDrawCostDisplay) _multiDrawCostDisplay->SetAmount(_module->MultiDrawCostAmount());
    Orvo::View::SetToggle(_isSingleDrawFreeToggle, _module->IsFreeDrawAvailable());
    if (_singleDrawFreeTimerView) _singleDrawFreeTimerView->SetTimerID(_module->FreeDrawCooldownTimerID());
    if (_dropChanceListDisplay) _dropChanceListDisplay->SetChances(_module->RewardsDefinition(), _chances);
    // The destructor of DrawInProgress calls Refresh, so automatic draws follow one another for as
    // long as CanAutoDrawSingle allows it.
    if (_autoDrawWhenAffordable) TryAutoDrawSingle();
}

void LuckyDrawController::ShowJackpot(const std::vector<LuckyDrawEntry>& entries) {
    if (!_jackpotDisplay) return;
    _jackpotDisplay->CleanDisplay();
    auto jackpot = std::ranges::find(entries, true, &LuckyDrawEntry::IsJackpot);
    if (jackpot != entries.end() && jackpot->RewardPreset) _jackpotDisplay->DisplayReward(*jackpot->RewardPreset);
}

void LuckyDrawController::OnDropChancesClicked() {
    if (!_dropChancesWindow || !_module) return;
    _dropChancesWindow->OpenWindow(Orvo::Rewards::DropChanceWindowContext{_module->RewardsDefinition(), _chances});
}

// Ends a draw in its destructor, so that the buttons work again and the reward is shown even after an error or if the view is destroyed.
struct LuckyDrawController::DrawInProgress {
    explicit DrawInProgress(LuckyDrawController& owner) : controller(&owner) {
        owner._isDrawInProgress = true;
        // Without a new _skip, a skip or hide from before this draw would end its waits at once.
        owner._skip = {};
    }
    ~DrawInProgress() {
        if (result) Engine::Guarded("Showing the reward of a lucky draw", [&] { result->Show(); });
        if (!controller) return;
        // Refresh returns early while this flag is set, so it must be cleared first.
        controller->_isDrawInProgress = false;
        Engine::Guarded("Unlocking the controls after a lucky draw", [&] {
            Orvo::View::SetToggle(controller->_isDrawInProgressToggle, false);
            controller->Refresh();
        });
    }

    // A reference that can be tested, because the view may be destroyed while the draw waits.
    Engine::Ref<LuckyDrawController> controller;
    std::optional<LuckyDraw> result;
};

Engine::Task<> LuckyDrawController::PerformDraw(bool single) {
    if (_isDrawInProgress || !_module) co_return;
    // Created before the first co_await, so that another click during the confirmation finds the
    // flag set and returns.
    DrawInProgress draw(*this);
    auto* currencies = AGame::Service<ICurrencyManager>();
    auto price = single ? _module->SingleDrawCostAmount() : _module->MultiDrawCostAmount();
    bool isFree = single && _module->IsFreeDrawAvailable();
    // Asks for confirmation just for a paid draw that the player can afford. Otherwise the draw
    // method of the module is called directly, and if it returns no result, nothing is played or
    // shown.
    if (!isFree && currencies && currencies->HasEnoughCurrency(price)) {
        // Stored before the return, because the Refresh in the destructor could otherwise start
        // another automatic draw and ask again.
        _hasDeclined = co_await IShopping::TryShowAndWaitConfirmAsync({price}) == Orvo::Currencies::PurchaseConfirmResult::Denied;
        if (_hasDeclined) co_return;
    }
    if (!_module) co_return;  // the season may have ended in the meantime
    draw.result = single ? _module->DrawSingle() : _module->DrawMultiple();
    if (draw.result) co_await ShowOnWheel(*draw.result);
}

// Plays the opening animation, the wheel and a delay in turn. Each wait can be skipped, and _skip
// stays set until the next draw, so one skip also ends the waits after it.
Engine::Task<> LuckyDrawController::ShowOnWheel(const LuckyDraw& draw) {
    Orvo::View::SetToggle(_isDrawInProgressToggle, true);
    if (_animationBeforeDrawing && co_await WaitSkippable(_animationBeforeDrawing->PlayAsync())) _animationBeforeDrawing->SetToEnd();
    if (_layoutController) {
        // The wheel starts with LockedBefore and takes the matching list of LockedAfter at each
        // reveal, so the locks don't give away later results. An index without a list leaves the
        // locks as they are.
        auto onRevealed = [this, locked = draw.LockedAfter](int index) {
            if (index < std::ssize(locked)) ShowLocks(locked[index]);
        };
        auto animation = _layoutController->PlayDrawAnimation(draw.Slots, draw.LockedBefore, std::move(onRevealed));
        if (co_await WaitSkippable(animation)) _layoutController->SkipAnimation();
    }
    co_await WaitSkippable(Wait(_claimDelayAfterAnimation));
    if (!_animationBeforeDrawing) co_return;
    // Puts the opening animation back to its start once the delay is over.
    _animationBeforeDrawing->Play();
    _animationBeforeDrawing->Rewind();
    _animationBeforeDrawing->Kill();
}

void LuckyDrawController::ShowLocks(const std::vector<int>& lockedSlots) {
    // Goes through all segments, so that old locks are removed too: with 5 segments and locks on 1
    // and 3, segments 0, 2 and 4 are unlocked.
    for (int i = 0; i < _layoutController->Segments().Count(); ++i) {
        if (auto* segment = _layoutController->SegmentAt(i)) segment->SetLocked(std::ranges::count(lockedSlots, i) > 0);
    }
}

// WhenAny gives the index of the task that ended first, so the result is true if that was the
// skip.
Engine::Task<bool> LuckyDrawController::WaitSkippable(Engine::Task<> task) { co_return co_await Engine::WhenAny({task, _skip.GetTask()}) == 1; }

bool LuckyDrawController::CanAutoDrawSingle() const {
    auto* currencies = AGame::Service<ICurrencyManager>();
    return !_isDrawInProgress && !_hasDeclined && IsVisible() && _module && currencies &&
           currencies->HasEnoughCurrency(_module->SingleDrawCostAmount());
}

void LuckyDrawController::TryAutoDrawSingle() {
    // Refresh and currency changes can both get here during the delay, so a second delay must not
    // start.
    if (!_isAutoDrawPending && CanAutoDrawSingle()) AutoDrawAfterDelay();
}

void LuckyDrawController::OnCurrencyChanged(Orvo::Currencies::CurrencyPocket& pocket, const Orvo::Currencies::CurrencyChange&) {
    // Other currencies don't affect the price. A change of the right one also lifts an earlier
    // refusal.
    if (!_module || &pocket.Definition() != _module->SingleDrawCostAmount().Definition()) return;
    _hasDeclined = false;
    TryAutoDrawSingle();
}

static bool IsClaimWindowOpened() {
    auto* windows = AGame::Service<Orvo::View::WindowManager>();
    return windows && std::ranges::any_of(windows->OpenedWindows(), [](const Orvo::View::WindowDetail* window) {
               return Engine::Is<Orvo::Rewards::ClaimWindowController>(window->GetWindowController());
           });
}

Engine::Task<> LuckyDrawController::AutoDrawAfterDelay() {
    _isAutoDrawPending = true;
    Orvo::View::SetToggle(_isDrawInProgressToggle, true);
    co_await WaitAutoDrawDelay();
    if (IsClaimWindowOpened()) {
        // An open claim window, for example from the previous draw, must be closed first. Then the
        // full delay starts again.
        co_await Engine::While([this] { return IsVisible() && IsClaimWindowOpened(); });
        co_await WaitAutoDrawDelay();
    }
    _isAutoDrawPending = false;
    // Checked again, because the currency, the module or the visibility may have changed during
    // the delay. If no draw starts, the toggle is turned off, unless a draw started by hand is
    // running, which turns it off itself.
    if (CanAutoDrawSingle()) PerformDraw(true);
    else if (!_isDrawInProgress) Orvo::View::SetToggle(_isDrawInProgressToggle, false);
}

Engine::Task<> LuckyDrawController::WaitAutoDrawDelay() {
    // Checks the time repeatedly instead of using Wait, so that hiding the view ends the delay
    // early. With a delay of 1.5 at time 10, it ends at 11.5.
    double end = Engine::Time::Now() + _autoDrawDelay;
    co_await Engine::While([this, end] { return IsVisible() && Engine::Time::Now() < end; });
}

void LuckyDrawController::Describe(Engine::TypeBuilder<LuckyDrawController>& type) {
    using Self = LuckyDrawController;
    type.Base<AViewBehaviour>();
    // A field with a string is registered under that string instead of its member name.
    type.Field("wheel", &Self::_layoutController).Needed();
    type.Field<&Self::_isDrawInProgressToggle>();
    type.Field<&Self::_claimDelayAfterAnimation>().AtLeast(0);
    type.Field<&Self::_animationBeforeDrawing>();
    type.Field("skipButton", &Self::_skipAnimationButton);
    type.Fields<&Self::_totalDrawsText, &Self::_luckyPointsText, &Self::_luckyPointsTargetText>();
    type.Fields<&Self::_drawsToJackpotText, &Self::_jackpotDisplay>();
    type.Field("singleButton", &Self::_singleDrawButton);
    type.Field("singleCostDisplay", &Self::_singleDrawCostDisplay);
    type.Field("isSingleFreeToggle", &Self::_isSingleDrawFreeToggle);
    type.Field("freeDrawTimer", &Self::_singleDrawFreeTimerView);
    type.Field("multiButton", &Self::_multiDrawButton);
    type.Field("multiAmountText", &Self::_multiDrawAmountText);
    type.Field("multiCostDisplay", &Self::_multiDrawCostDisplay);
    type.Field<&Self::_autoDrawWhenAffordable>();
    type.Field<&Self::_autoDrawDelay>().AtLeast(0);
    type.Fields<&Self::_dropChancesButton, &Self::_dropChancesWindow>();
    type.Field("dropChanceList", &Self::_dropChanceListDisplay);
}

}  // namespace Entities::Seasonality
