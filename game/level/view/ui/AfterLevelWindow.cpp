/*
 * Fills the window after a level, reveals the reward, lets a video ad double it, and closes with a
 * result that can start another stage. PrepareToOpenWindow sets everything up from the context and
 * subscribes to the controls. Once the window is open, RevealReward waits for the stars and plays
 * the effect, whose completion shows the claim and then the buttons. A claim that still needs its
 * visuals waits in _rewardClaimResultContext, and whichever comes first takes it from there: the
 * end of the reveal, the doubling or the closing. The reveal, the countdown and the comparison run
 * as separate tasks, which closing cancels.
 */
#include "game/level/view/ui/AfterLevelWindow.h"

#include "engine/Time.h"
#include "engine/math/Random.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/LiftedCovers.h"
#include "engine/ui/Slider.h"
#include "framework/core/definitions/ICondition.h"
#include "framework/core/events/Announce.h"
#include "framework/core/localization/LocalizeStringEvent.h"
#include "framework/core/localization/TimeFormatter.h"
#include "framework/core/sound/ISoundManager.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/FormatHelper.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/displays/ClaimWindow.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "framework/economy/rewards/Grant.h"
#include "framework/economy/rewards/RewardUtils.h"
#include "game/common/Vibrator.h"
#include "game/level/fight/pace/AutoPlayManager.h"
#include "game/level/fight/run/LevelPlayHelper.h"
#include "game/level/fight/run/RunEvents.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/view/ui/AfterLevelParts.h"
#include "game/level/view/ui/OptionalWidgets.h"
#include "game/level/view/ui/SocialStats.h"
#include "services/ads/IAds.h"
#include "services/ads/WatchVideo.h"
#include "services/ads/buttons/VideoButton.h"
#include "services/ads/placements/MonetizationManager.h"

namespace Entities::Level {

using Orvo::Adverts::IAds;
using Orvo::Audio::ISoundManager;
using Orvo::Core::AGame;
namespace CurrencyRewardsExtensionMethods = Orvo::Rewards::CurrencyRewardsExtensionMethods;

// The order matters. ClearMarks also clears the decorator of the offer, so it must run before
// ShowDoublingOffer sets the new marks. ShowReward comes after that, so that the list to mark is
// already stored when the parts of the reward get their displays.
void AfterLevelWindowController::PrepareToOpenWindow(Context& context) {
    ShowResult(context);
    ClearMarks();
    ShowDoublingOffer(context);
    ShowReward(context.Reward);
    _rewardClaimResultContext = context.RewardClaimResultContext;
    if (_rewardSummaryRevealController) _rewardSummaryRevealController->SetInitialState();
    // With 2 achieved stars and 3 toggles, the toggles 0 and 1 go on and toggle 2 goes off. Each
    // toggle is set, so nothing stays from an earlier opening.
    for (std::size_t i = 0; i < _starsToggleState.size(); ++i) SetToggle(_starsToggleState[i], static_cast<int>(i) < context.AchievedStars);
    ShowNextStar(context);
    for (const auto& display : _dataDisplays) {
        if (display) display->Display(context.ExtraData);
    }
    ShowNextStage();
    // Fetched before ListenToControls, which subscribes to it. It may be null; then no countdown
    // runs.
    _autoPlayManager = AGame::Service<AutoPlayManager>();
    ListenToControls();
}

// The button needs an ads service and an amount of the soft currency in the doubled reward that
// isn't free. The marks need more: the ad placement must also grant a reward. Otherwise the
// decorator gets an empty list, which replaces the previous one.
void AfterLevelWindowController::ShowDoublingOffer(const Context& context) {
    auto coins = CurrencyRewardsExtensionMethods::TryExtractCurrencyRewardInstance(
        context.DoubleRewardForDisplay, Orvo::Currencies::CurrencyGlobalData::Instance()->SoftCurrency.Get());
    auto* ads = AGame::Service<IAds>();
    bool canDouble = coins && !coins->CurrencyAmount().IsFree() && ads;
    SetToggle(_toggleDoubleRewardButtonAvailable, canDouble, true);
    std::string placement = _doubleRewardAdPlacement ? _doubleRewardAdPlacement->UniqueID() : "";
    Orvo::Rewards::RewardList doubleable;
    if (canDouble && ads->GrantsRewardAt(placement)) doubleable = context.DoubleableRewardInstances;
    if (_doublingOfferDecorator) _doublingOfferDecorator->Mark(std::move(doubleable));
    if (_doubleRewardVideoButton) _doubleRewardVideoButton->LocationID = placement;
}

// The number of achieved stars is also the index of the next one. With the fractions 0.25, 0.5 and
// 0.75 and one star, element 1 is used and the text shows 50 percent. Without a stage or a
// campaign mode the list is empty, so the text is hidden, just as when all stars are achieved.
void AfterLevelWindowController::ShowNextStar(const Context& context) {
    AStageDefinition* stage = context.LevelContext ? context.LevelContext->StageDefinition() : nullptr;
    auto mode = stage ? context.LevelContext->CampaignMode() : std::nullopt;
    std::vector<float> healthFractions = mode ? stage->StarHealthFractions(*mode) : std::vector<float>();
    if (!_nextStarText) return;
    bool hasNextStar = context.AchievedStars < std::ssize(healthFractions);
    _nextStarText->GetObject().SetActive(hasNextStar);
    if (hasNextStar)
        _nextStarText->SetParameterValue("HEALTH",
                                         Orvo::Utils::FormatHelper::FormatPercent(std::round(healthFractions[context.AchievedStars] * 100)));
}

// All these subscriptions go into _subscriptionsWhileOpen, which OnWindowClosed ends. Since each
// opening subscribes again, a handler would otherwise run several times for one signal.
void AfterLevelWindowController::ListenToControls() {
    if (_rewardSummaryRevealController) {
        _subscriptionsWhileOpen.Listen(_rewardSummaryRevealController->EffectCompletedSignal, {this, &AfterLevelWindowController::OnRewardRevealed});
    }
    if (_doubleRewardVideoButton) {
        _subscriptionsWhileOpen.Listen(_doubleRewardVideoButton->SignalVideoWatched, {this, &AfterLevelWindowController::PerformDoubleReward});
    }
    if (_nextStageButton) _subscriptionsWhileOpen.Listen(_nextStageButton->Clicked, {this, &AfterLevelWindowController::OnNextStageButtonClicked});
    if (_autoPlayManager) {
        _subscriptionsWhileOpen.Listen(_autoPlayManager->AutoNextStageActiveChanged(),
                                       {this, &AfterLevelWindowController::OnAutoNextStageActiveChanged});
    }
    auto* currencies = AGame::Service<Orvo::Currencies::ICurrencyManager>();
    if (currencies) _subscriptionsWhileOpen.Listen(currencies->SignalOnCurrencyChange(), {this, &AfterLevelWindowController::OnWalletChanged});
}

void AfterLevelWindowController::ShowResult(Context& context) {
    bool isVictory = context.ResultType == RunResultType::Win;
    SetToggle(_victoryToggle, isVictory, true);
    ISoundManager::Play(isVictory ? _victorySound : _defeatSound);
    if (isVictory) Global::Vibrator::Vibrate({0, 80, 60, 120}, {0, 150, 0, 200});
    else Global::Vibrator::Vibrate({0, 150}, {0, 120});
    // Emptied first, because the comparison arrives later or not at all, and the text of an
    // earlier stage would stay visible until then.
    SetText(_betterThanOtherPlayersText, "");
    if (!isVictory || !context.LevelContext || !context.LevelContext->CampaignMode()) return;
    // Kept in a member so that closing the window can cancel it while the answer is still pending.
    _comparison = CompareWithOthers(context.LevelContext->CampaignStageIndex());
}

// A missing service or answer counts as 0. The percentage is cut, not rounded: 0.625 becomes 62,
// and 0.004 becomes 0, which leaves the text empty instead of telling the player about 0 percent.
Engine::Task<> AfterLevelWindowController::CompareWithOthers(int stageIndex) {
    auto* socialStats = AGame::Service<Social::ISocialStatsProvider>();
    auto betterThanFraction = socialStats ? co_await socialStats->GetBetterThanPercentageOfPlayersForWorld(stageIndex) : std::nullopt;
    int percent = static_cast<int>(100 * betterThanFraction.value_or(0));
    if (percent > 0) SetText(_betterThanOtherPlayersText, _betterThanOtherPlayersMessage.WithLocalizedParameter("PART", std::to_string(percent)));
}

// Returns whether the player can start the next stage after a victory, or the same stage after a defeat.
bool AfterLevelWindowController::CanContinue() {
    const ALevelContext* level = CurrentContext().LevelContext.get();
    // A missing level ends the method here, so the dereferences below and in ShowNextStage rely on
    // this check.
    if (!level || !Orvo::Conditions::ConditionExtensions::TryEvaluate(_nextStageButtonAvailableCondition)) return false;
    return CurrentContext().ResultType == RunResultType::Win ? LevelPlayHelper::CanPlayNextStage(*level) : LevelPlayHelper::CanPlayAgain(*level);
}

// Stores the shown state in _canContinue, so that OnWalletChanged can tell whether a change of the
// wallet matters.
void AfterLevelWindowController::ShowNextStage() {
    _canContinue = CanContinue();
    SetToggle(_nextStageAvailableToggle, _canContinue, true);
    if (_canContinue && _nextStageCostDisplay) {
        // LevelContext can't be null here, because CanContinue returns false without it.
        const ALevelContext& level = *CurrentContext().LevelContext;
        bool isVictory = CurrentContext().ResultType == RunResultType::Win;
        _nextStageCostDisplay->SetAmount(isVictory ? LevelPlayHelper::GetPlayCostForNextStage(level) : LevelPlayHelper::GetPlayCost(level));
    }
    // Zero seconds hide the slider and empty the text until a countdown really runs.
    ShowCountdown(0, 1);
}

// The old display is cleaned even if the new reward is null, so a level without a reward shows an
// empty place. Runs a second time when the reward is doubled.
void AfterLevelWindowController::ShowReward(const Orvo::Rewards::Reward& reward) {
    if (!_rewardDisplay) return;
    _rewardDisplay->CleanDisplay();
    if (reward) _rewardDisplay->SetRewardInstance(reward);
    SetToggle(_hasRewardToggle, Orvo::Rewards::RewardUtils::HasVisibleParts(reward));
}

void AfterLevelWindowController::ClearMarks() {
    if (_doublingOfferDecorator) _doublingOfferDecorator->Clear();
    if (_rewardMultiplierOverlayDecorator) _rewardMultiplierOverlayDecorator->Clear();
}

// Blocks input and hides the buttons until ShowButtons, which runs after the reveal.
void AfterLevelWindowController::OnWindowOpening() {
    SetInteractive(false);
    SetToggle(_buttonsToggle, false, true);
}

// With the default of 0.22 seconds, three stars delay the reward by 0.66 seconds, and no stars by
// nothing. The time is unscaled, so a changed game speed doesn't affect it. Without a reveal
// controller no completion signal comes, so the buttons are shown at once, and the claim visuals
// wait for the doubling or the closing.
Engine::Task<> AfterLevelWindowController::RevealReward() {
    if (!_rewardSummaryRevealController) co_return ShowButtons();
    co_await Engine::UnscaledSeconds(_secondsPerStar * static_cast<float>(CurrentContext().AchievedStars));
    _rewardSummaryRevealController->PlayRevealEffect(false);
}

// Runs after the first reveal and again after the one that PerformDoubleReward starts. The second
// time, the claim is the doubled part, and the window is usually interactive already, so
// ShowButtons is skipped and doesn't start another countdown.
void AfterLevelWindowController::OnRewardRevealed() {
    PerformVisualClaim();
    if (!Interactive()) ShowButtons();
}

// The player may still be touching the place of a button, because the window has opened during the battle.
void AfterLevelWindowController::ShowButtons() {
    SetInteractive(true);
    SetToggle(_buttonsToggle, true);
    Engine::LiftedCovers::AddArrival(GetObject());
    _countdown = CountDownToNextStage();
}

// The tasks are cancelled first, so that none of them resumes and changes a window that is closed.
// PerformVisualClaim still needs the context and the display; it covers a window that closes
// before the reveal has ended.
void AfterLevelWindowController::OnWindowClosed(bool onPreload) {
    std::exchange(_reveal, {}).Cancel();
    std::exchange(_countdown, {}).Cancel();
    std::exchange(_comparison, {}).Cancel();
    Global::Vibrator::Cancel();
    PerformVisualClaim();
    ClearMarks();
    _subscriptionsWhileOpen.End();
    _autoPlayManager = nullptr;
    // A preload closes the window without the player having seen it, so no ad may follow.
    if (auto* adverts = AGame::Service<Monetization::MonetizationManager>(); adverts && !onPreload)
        adverts->ShowInterstitialIfPossible("Interest_AfterLevel");
}

// Takes the claim out of the member before anything else, so each claim is shown at most once and
// a second call does nothing. The claim is also dropped when there is no display or no claimer.
void AfterLevelWindowController::PerformVisualClaim() {
    auto* claimer = AGame::Service<Orvo::Rewards::IGlobalRewardClaimer>();
    auto claimResult = std::exchange(_rewardClaimResultContext, nullptr);
    if (!_rewardDisplay || !claimer || !claimResult || claimResult->AlreadyVisuallyClaimed) return;
    claimer->PerformClaimVisuals(claimResult, {&_rewardDisplay->ParentTransform()->GetTransform()});
    if (CurrentContext().ResultType == RunResultType::Win) ISoundManager::Play(_claimSound);  // no festive sound after a defeat
}

// Shows the doubled reward only if it was claimed successfully.
void AfterLevelWindowController::PerformDoubleReward() {
    Context& context = CurrentContext();
    if (!context.DoubleRewardRemainderToClaim) return;
    if (context.DoubleRewardRemainderToClaim->IsClaimed()) return Debug::LogError("Attempted to claim already claimed double-reward!", this);
    // Must come before the new claim is stored below. If the reveal is still running, the claim of
    // the original reward is still waiting in the same member and would be overwritten without its
    // visuals.
    PerformVisualClaim();
    auto* claimer = AGame::Service<Orvo::Rewards::IGlobalRewardClaimer>();
    std::shared_ptr<Orvo::Rewards::ClaimResultContext> claimResult;
    Orvo::Rewards::Grant video(Orvo::Rewards::Grant::NewVideo());
    // Claims only the remainder, because the original reward has its own claim. Being silent, it
    // shows nothing yet; the visuals follow when the second reveal ends, or at the latest when the
    // window closes.
    if (!claimer || !claimer->TryClaimSilently(context.DoubleRewardRemainderToClaim, claimResult, true)) {
        return Debug::LogError("The doubled reward can't be claimed.", this);
    }
    _rewardClaimResultContext = std::move(claimResult);
    SetToggle(_toggleDoubleRewardButtonAvailable, false);
    // Removes the marks of the offer, which pointed at parts of the original reward. The marks for
    // the doubled parts are set before ShowReward, as when the window was prepared.
    ClearMarks();
    if (_rewardMultiplierOverlayDecorator) _rewardMultiplierOverlayDecorator->Mark(context.DoubledRewardInstances);
    ShowReward(context.DoubleRewardForDisplay);
    if (_rewardSummaryRevealController) _rewardSummaryRevealController->PlayRevealEffect(false);
    EventStageRewardsDoubled event;
    event.Reward = context.DoubleRewardRemainderToClaim;
    event.LevelContext = context.LevelContext;
    Orvo::Core::Announce("A reward was doubled", event);
}

void AfterLevelWindowController::OnNextStageButtonClicked() {
    // Cancelled before closing, so that the countdown can't close the window as well with its own
    // result.
    std::exchange(_countdown, {}).Cancel();
    CloseWindow(AfterLevelWindowResult{.StartNextStage = true});
}

// Updates the button for the next stage, because the player may buy or spend energy while the window is open.
void AfterLevelWindowController::OnWalletChanged(Orvo::Currencies::CurrencyPocket&, const Orvo::Currencies::CurrencyChange&) {
    // Most changes of the wallet don't alter the answer. Returning here keeps a running countdown
    // from starting again with each of them.
    if (CanContinue() == _canContinue) return;
    ShowNextStage();
    // While the window isn't interactive, the buttons are still hidden, and ShowButtons will start
    // the countdown itself.
    if (Interactive()) OnAutoNextStageActiveChanged();
}

// Begins again with the full delay. If auto play has been switched off, the new task ends at once,
// and the countdown stays hidden.
void AfterLevelWindowController::OnAutoNextStageActiveChanged() {
    std::exchange(_countdown, {}).Cancel();
    ShowCountdown(0, 1);
    _countdown = CountDownToNextStage();
}

// Starts the next stage when the countdown has ended. The countdown pauses during a video ad and while another window has the focus.
Engine::Task<> AfterLevelWindowController::CountDownToNextStage() {
    bool isVictory = CurrentContext().ResultType == RunResultType::Win;
    if (!isVictory || !_autoPlayManager || !_autoPlayManager->IsAutoNextStageActiveForCurrentRun() || !CanContinue()) co_return;
    float totalSeconds = _autoPlayManager->Settings().AfterLevelNextStageDelay;
    for (float remaining = totalSeconds; remaining > 0;) {
        ShowCountdown(remaining, remaining / totalSeconds);
        co_await Engine::NextFrame();
        // The frame is still awaited while paused; only the subtraction is left out, so the
        // countdown goes on from the same value.
        if (HasFocus() && !Orvo::Adverts::IsVideoRunning()) remaining -= static_cast<float>(Engine::Time::UnscaledDelta());
    }
    CloseWindow(AfterLevelWindowResult{.StartNextStage = true, .AutoNextStage = true});
}

// Rounds up, so 2.3 seconds show as 3, and the last second shows as 1 until the end. Both widgets
// are optional, and the text falls back to a digital format if no formatter is set.
void AfterLevelWindowController::ShowCountdown(float seconds, float fraction) const {
    if (_autoNextStageCountdownSlider) {
        _autoNextStageCountdownSlider->SetValue(fraction);
        _autoNextStageCountdownSlider->GetObject().SetActive(seconds > 0);
    }
    if (!_autoNextStageCountdownText) return;
    int wholeSeconds = static_cast<int>(std::ceil(seconds));
    Orvo::TimeSpan timeLeft = std::chrono::seconds(wholeSeconds);
    if (wholeSeconds == 0) _autoNextStageCountdownText->SetText("");
    else
        _autoNextStageCountdownText->SetText(_autoNextStageTimeFormatter ? _autoNextStageTimeFormatter->Format(timeLeft)
                                                                         : Orvo::Utils::DateTimeHelper::TimeSpanToIntervalDigital(timeLeft));
}

Orvo::Core::Param AfterLevelWindowController::DefaultContext() const {
    using Orvo::Rewards::CurrencyIntRewardInstance;
    // If the random amount is 300, the window shows 300, then 600 after doubling, and the
    // remainder to claim is another 300 in an instance of its own.
    auto coins = std::make_shared<CurrencyIntRewardInstance>(Orvo::Currencies::CurrencyGlobalData::Instance()->SoftCurrency.Get(),
                                                             100 * Engine::Random::Range(1, 10));
    auto doubled = std::make_shared<CurrencyIntRewardInstance>(coins->CurrencyAmount().Multiply(2));
    AfterLevelWindowContext context;
    context.ResultType = Engine::Random::Value() > 0.5f ? RunResultType::Win : RunResultType::Loss;
    context.Reward = coins;
    context.DoubleRewardForDisplay = doubled;
    context.DoubleRewardRemainderToClaim = coins->GetCopy();
    // Must hold the same instance as DoubleRewardForDisplay, since the marks are found by pointer.
    // LevelContext stays null, so the preview offers no next stage and shows no text about the
    // next star.
    context.DoubledRewardInstances = {doubled};
    context.RewardClaimResultContext = std::make_shared<Orvo::Rewards::ClaimResultContext>();
    context.AchievedStars = RunInstance::MAX_STARS;
    return context;
}

void AfterLevelWindowController::Describe(Engine::TypeBuilder<AfterLevelWindowController>& type) {
    using Self = AfterLevelWindowController;
    type.Base<BaseWindowController>();
    // Lists the parts that are set up from outside. The state of one opening, such as the pending
    // claim, the tasks and _canContinue, is left out.
    type.Fields<&Self::_victoryToggle, &Self::_rewardDisplay, &Self::_hasRewardToggle, &Self::_rewardMultiplierOverlayDecorator,
                &Self::_doublingOfferDecorator, &Self::_rewardSummaryRevealController, &Self::_toggleDoubleRewardButtonAvailable,
                &Self::_doubleRewardAdPlacement, &Self::_doubleRewardVideoButton, &Self::_betterThanOtherPlayersText, &Self::_dataDisplays,
                &Self::_starsToggleState, &Self::_secondsPerStar, &Self::_buttonsToggle, &Self::_autoNextStageCountdownText,
                &Self::_autoNextStageTimeFormatter, &Self::_autoNextStageCountdownSlider, &Self::_nextStageAvailableToggle, &Self::_nextStageButton,
                &Self::_nextStageCostDisplay, &Self::_nextStageButtonAvailableCondition>();
    type.Field<&Self::_claimSound>().Names("sound");
    type.Field<&Self::_defeatSound>().Names("sound");
    type.Field<&Self::_victorySound>().Names("sound");
    // The placeholder names must match the ones passed in CompareWithOthers and ShowNextStar.
    type.Field<&Self::_betterThanOtherPlayersMessage>().Placeholders({"PART"});
    type.Field<&Self::_nextStarText>().Placeholders({"HEALTH"});
}

}  // namespace Entities::Level
