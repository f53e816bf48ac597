/*
 * Runs the window in which the player picks skill cards, in rounds or by turning over an elite's
 * cards one by one. PrepareToOpenWindow resets the state and deals the cards, and OnWindowOpened
 * lets the player act. A pick goes through OnSkillPurchased, which adds the skill to the run at
 * once and then deals another round, reveals further or closes. A countdown can pick or close in
 * the player's place. Normal endings pass through CloseWindowWithDelay, whose _closing flag stops
 * further picks, rounds and countdowns.
 */
#include "game/level/skills/ui/SkillChoiceWindow.h"

#include "engine/Time.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "framework/core/localization/TimeFormatter.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/IShopping.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/ui/tutorials/TutorialFlag.h"
#include "game/level/feedback/HealthBars.h"
#include "game/level/hit_modifiers/DamageTypeDefinition.h"
#include "game/level/lifecycle/LevelManager.h"
#include "game/level/lifecycle/LevelSceneHandler.h"
#include "game/level/pace/AutoPlayManager.h"
#include "game/level/run/RunInstance.h"
#include "game/level/skills/SkillConfig.h"
#include "game/level/units/EnemyDefinition.h"
#include "game/level/units/PlayerController.h"
#include "game/startup/Vibrator.h"
#include "services/ads/RewardedVideoButton.h"

namespace Entities::Level {

using Orvo::Core::AGame;

namespace {

constexpr float CloseDelay = 0.5f;
constexpr const char* RevealLocation = "elite_skill_reveal_unlock";
constexpr const char* CardLocation = "LegendarySkillCard";

void Set(const Engine::Ref<Orvo::StateControls::AToggleableBehaviour>& toggle, bool state, bool immediate = false) {
    if (toggle) toggle->SetState(state, immediate);
}

// Adds a listener or takes it back.
template <class Signal, class... Listener>
void Follow(Signal& signal, bool listen, Listener... listener) {
    // Both branches build the listener from the same parts, so that the one taken back equals the
    // one added.
    if (listen) signal.AddListener({listener...});
    else signal.RemoveListener({listener...});
}

}  // namespace

SkillManager& SkillChoiceWindowController::Skills() const { return *Engine::Ref<SkillManager>(AGame::Service<SkillManager>()); }

void SkillChoiceWindowController::RefreshEnoughRerollToggle() {
    if (_rerollController) _rerollController->RefreshEnoughRerollToggle();
}

void SkillChoiceWindowController::PrepareToOpenWindow(Context& context) {
    // The list is the only record of which cards were taken last time, so they are made visible
    // again before it is emptied.
    for (const auto& claimed : _claimedCards) {
        if (claimed.Card) claimed.Card->SetVisible(true);
    }
    _claimedCards.clear();
    _selectedSkills.clear();
    _claimedAll = _closing = _isCountdownPaused = _isAwaitingAdUnlock = false;
    _currentRoundIndex = _numChoicesMadeWithinRound = 0;
    // Set early, because the toggles, the countdown text and the choice of countdown below all
    // read it.
    _isAdLocked = context.RequireVideoAd;

    // The displays must be there before ListenToControls goes through them, or their purchases
    // would go unheard.
    _skillDisplays.TryFindAndIncludeExistingObjects();
    _skillDisplays.UpdateActiveStates(context.SkillOptionCount);
    ListenToControls(true);
    ShowRound();
    ShowSelectedSkills();
    // Nothing can be pressed until OnWindowOpened. This also holds the countdown, which shares the
    // switch.
    SetInteractable(false);

    LevelSceneHandler* scene = LevelManager::CurrentScene();
    if (_playerHealthBar && scene && scene->PlayerController()) _playerHealthBar->Initialize(*scene->PlayerController());

    // Raised before the cards are generated. It starts at -1, so the first choice of a run is
    // generated with index 0.
    Skills().IncrementSkillChoiceIndex();
    // May find no skills and begin to close the window while it is still being prepared.
    // OnWindowOpened and CloseAfter both allow for that.
    GenerateNewSkills(Skills().GetSkillGenerationParams(context.SkillChoiceType));
    RunInstance* run = LevelManager::CurrentRun();
    if (_rerollController) _rerollController->Initialize(run, _skillChoiceTutorialFlag.Get(), context.SkillChoiceType);
    std::optional<AccumulatedAffinity> weakness = run ? run->MostSignificantWeakness() : std::nullopt;
    Set(_hasWeaknessToggle, weakness.has_value(), true);
    if (weakness && _mostSignificantWeaknessView) _mostSignificantWeaknessView->ApplyPresets(&weakness->DamageType->Visual());

    SkillConfig& config = *Skills().Config();
    if (_takeAllButton) _takeAllButton->SetPurchaseCost(config.EliteSkillChoiceTakeAllCost);
    Set(_isRevealingSkillChoiceToggle, IsReveal(), true);
    if (_revealingSkillChoiceState && IsReveal()) _revealingSkillChoiceState->ApplyState(RevealingSkillChoiceState::FirstReveal);
    const auto& unlockCost = config.EliteSkillChoiceUnlockForCurrencyCost;
    // The way to pay with currency is shown only when the choice is locked and the config has a
    // price for it.
    Set(_additionalUnlockCostToggle, _isAdLocked && unlockCost.IsToggled, true);
    if (_unlockWithCurrencyButton && unlockCost.IsToggled) _unlockWithCurrencyButton->SetPurchaseCost(unlockCost.Value());
    if (_videoAdUnlockButton) _videoAdUnlockButton->LocationID = config.EliteSkillChoiceUnlockForAdPlacement;
    Set(_videoAdLockOverlayToggle, _isAdLocked, true);
    if (_isAdLocked) Global::Vibrator::VibratePeek();

    // Without the service, the countdown keeps the value it had.
    if (auto* autoPlay = AGame::Service<AutoPlayManager>()) _defaultCountdown = autoPlay->CountdownTime();
    RefreshCountdownDisplays();
    ResetCountdownDisplay();
}

void SkillChoiceWindowController::OnWindowOpened() {
    WindowController::OnWindowOpened();
    // A window that was given no cards is already on its way out and must not become interactable.
    if (_closing) return;
    SetInteractable(true);
    TryStartCountdown();
}

void SkillChoiceWindowController::OnWindowClosing() {
    WindowController::OnWindowClosing();
    // Fly takes its cards by value, so the flights have their own list and don't depend on
    // _claimedCards afterwards.
    _cardFlights.Start(_claimedCards);
}

void SkillChoiceWindowController::OnWindowClosed(bool onPreload) {
    WindowController::OnWindowClosed(onPreload);
    CancelCountdown();
    std::exchange(_close, {}).Cancel();  // others may have closed it first
    _isAwaitingAdUnlock = false;
    ListenToControls(false);
}

// Called with true when the window is prepared and with false once it is closed. The two must stay
// paired, since controls that outlive one opening would otherwise report each press twice at the
// next.
void SkillChoiceWindowController::ListenToControls(bool listen) {
    for (SkillChoicePurchaseController& card : _skillDisplays.Items())
        Follow(card.SignalSkillPurchased, listen, this, &SkillChoiceWindowController::OnSkillPurchased);
    if (_rerollController) {
        Follow(_rerollController->SignalRerolled, listen, this, &SkillChoiceWindowController::OnRerolled);
        Follow(_rerollController->SignalRerollFailed, listen, this, &SkillChoiceWindowController::OnRerollFailed);
        Follow(_rerollController->SignalVideoStarted, listen, this, &SkillChoiceWindowController::OnVideoStarted);
        Follow(_rerollController->SignalVideoClosed, listen, this, &SkillChoiceWindowController::OnVideoClosed);
        // The reroll controller is initialized anew at every opening, so it is torn down only when
        // the listeners go.
        if (!listen) _rerollController->Teardown();
    }
    if (_takeAllButton) {
        Follow(_takeAllButton->SignalOnPurchaseSuccess, listen, this, &SkillChoiceWindowController::OnTakeAllPurchased);
        Follow(_takeAllButton->SignalOnPurchaseFailed, listen, this, &SkillChoiceWindowController::OnRerollFailed);
    }
    if (_videoAdUnlockButton) {
        Follow(_videoAdUnlockButton->SignalVideoStarted, listen, this, &SkillChoiceWindowController::OnUnlockVideoStarted);
        Follow(_videoAdUnlockButton->SignalVideoClosed, listen, this, &SkillChoiceWindowController::OnUnlockVideoClosed);
    }
    if (_unlockWithCurrencyButton) {
        Follow(_unlockWithCurrencyButton->SignalOnPurchaseSuccess, listen, this, &SkillChoiceWindowController::OnUnlockedByCurrency);
        Follow(_unlockWithCurrencyButton->SignalOnPurchaseFailed, listen, this, &SkillChoiceWindowController::OnUnlockByCurrencyFailed);
    }
    if (auto* autoPlay = AGame::Service<AutoPlayManager>())
        Follow(autoPlay->AutoPlayActiveChanged(), listen, this, &SkillChoiceWindowController::OnAutoPlayActiveChanged);
}

// What is shown

void SkillChoiceWindowController::SetInteractable(bool interactable) {
    // A player who can't press anything doesn't lose time: the countdown stands still until the
    // controls are back.
    _isCountdownPaused = !interactable;
    for (SkillChoicePurchaseController& card : _skillDisplays.Items()) card.SetInteractable(interactable);
    if (_rerollController) _rerollController->SetInteractable(interactable);
    if (_takeAllButton && _takeAllButton->PurchaseButton()) _takeAllButton->PurchaseButton()->SetInteractable(interactable);
    Set(_toggleInteractable, interactable);
}

void SkillChoiceWindowController::ShowRound() {
    const SkillChoiceWindowContext& context = CurrentContext();
    // Rounds are shown counting from one, picks from zero: the first of 3 rounds with 2 picks each
    // reads 1/3 and 0/2.
    if (_roundDisplayText) _roundDisplayText->SetText(fmt::format("{}/{}", _currentRoundIndex + 1, context.RoundCount));
    if (_choiceCountDisplayText) _choiceCountDisplayText->SetText(fmt::format("{}/{}", _numChoicesMadeWithinRound, context.ChoicesPerRound));
}

void SkillChoiceWindowController::ShowSelectedSkills() {
    if (!_selectedSkillDisplays.Parent()) return;
    _selectedSkillDisplays.UpdateActiveStates(static_cast<int>(_selectedSkills.size()));
    for (int i = 0; i < std::ssize(_selectedSkills); ++i) {
        // Displays that already show the right skill are left alone, so a new pick sets only its
        // own.
        if (_selectedSkillDisplays[i].Skill() != _selectedSkills[i]) _selectedSkillDisplays[i].SetSkill(_selectedSkills[i]);
    }
}

// Card i belongs to generated skill i. The shorter of the two lists sets the end: with 3 displays
// and 2 skills, the third card is left out even if it still holds an old skill.
std::vector<SkillChoicePurchaseController*> SkillChoiceWindowController::ShownCards() {
    std::vector<SkillChoicePurchaseController*> cards;
    for (std::size_t i = 0; i < _currentGeneratedSkills.size() && static_cast<int>(i) < _skillDisplays.Count(); ++i) {
        if (_skillDisplays[static_cast<int>(i)].Skill()) cards.push_back(&_skillDisplays[static_cast<int>(i)]);
    }
    return cards;
}

void SkillChoiceWindowController::GenerateNewSkills(const SkillGenerationParams& params) {
    int count = CurrentContext().SkillOptionCount;
    _currentGeneratedSkills = Skills().GenerateChoiceBundle(count, params);
    // The first reveal has index 0 and none before it, hence false.
    if (IsReveal()) _isCurrentRevealFree = Skills().IsEliteRevealFree(0, false);
    for (int i = 0; i < count; ++i) {
        SkillChoicePurchaseController& card = _skillDisplays[i];
        bool isPart = i < std::ssize(_currentGeneratedSkills);
        // A bundle can be smaller than the number of options. The cards left over are made
        // unavailable and keep no place in the choice.
        card.SetAvailable(isPart);
        if (!isPart) continue;
        const auto& skill = _currentGeneratedSkills[i];
        // A reveal that isn't free has to be paid for with an ad. All cards get the same answer,
        // because the player may turn over whichever he likes first.
        if (IsReveal()) skill->OverrideAdRequirement(!_isCurrentRevealFree);
        card.SetVisible(true);
        card.SetSkill(skill);
        card.SetClaimable(true);
        // Cards of a reveal start face down, all others face up.
        card.SetRevealedState(!IsReveal(), true);
        card.SetAdLocationId(IsReveal() ? RevealLocation : CardLocation);
    }
    if (!IsReveal() && std::ranges::any_of(_currentGeneratedSkills, &ASkillInstance::RequiresAd)) Global::Vibrator::VibratePeek();
    if (!_currentGeneratedSkills.empty()) return;
    Debug::LogWarning("No skills were generated for skill choice.", this);
    // With nothing to pick, no purchase would ever end the choice, so it closes by itself.
    CloseWindowWithDelay(CloseDelay);
}

// Taking cards

bool SkillChoiceWindowController::IsClaimed(const std::shared_ptr<ASkillInstance>& skill) const {
    // Compares the shared instances, not their content: two cards with equal skills count as
    // different.
    return std::ranges::find(_claimedCards, skill, &SkillCardFlights::ClaimedCard::Skill) != _claimedCards.end();
}

void SkillChoiceWindowController::Claim(SkillChoicePurchaseController& card) {
    std::shared_ptr<ASkillInstance> skill = card.Skill();
    _claimedCards.push_back({skill, &card});
    // The skill takes effect in the run now, not when the window closes. Closing early therefore
    // loses none of the picks.
    Skills().AddSkill(skill, true);
}

void SkillChoiceWindowController::OnSkillPurchased(SkillChoicePurchaseController& card) {
    // Drops a second press on the same card and presses during the closing delay, so no skill is
    // added twice.
    if (_closing || !card.Skill() || IsClaimed(card.Skill())) return;
    Claim(card);
    _selectedSkills.push_back(card.Skill());
    ++_numChoicesMadeWithinRound;
    ShowSelectedSkills();
    ShowRound();
    if (IsReveal()) return OnEliteRevealed();

    // Fewer cards than picks must not leave a round without an end: with 2 picks per round but 1
    // card generated, one pick completes it.
    int possible = std::min(CurrentContext().ChoicesPerRound, static_cast<int>(_currentGeneratedSkills.size()));
    if (_numChoicesMadeWithinRound < possible) return;
    // With 2 rounds, index 0 leads to another and index 1 closes the window.
    if (_currentRoundIndex < CurrentContext().RoundCount - 1) StartNextRound();
    else CloseWindowWithDelay(CloseDelay);
}

void SkillChoiceWindowController::OnEliteRevealed() {
    // The number of picks made is also the index of the next reveal: after the first pick, index 1
    // is asked about.
    int picks = _numChoicesMadeWithinRound;
    Skills().RecordEliteReveal();
    bool isNextFree = Skills().IsEliteRevealFree(picks, _isCurrentRevealFree);
    bool canReveal = Skills().CanRevealNextSkill(picks, _isCurrentRevealFree, isNextFree) && picks < std::ssize(_currentGeneratedSkills);
    // Overwritten only now, because both questions above need to know whether the reveal just made
    // was free.
    _isCurrentRevealFree = isNextFree;
    // The bonus is the last pick of the round, when it is free. With 3 picks per round it comes
    // after the second, and the window turns that card over by itself.
    bool isBonus = canReveal && isNextFree && picks == CurrentContext().ChoicesPerRound - 1;

    RevealingSkillChoiceState state = RevealingSkillChoiceState::AllRevealed;
    if (canReveal) {
        state = isBonus ? RevealingSkillChoiceState::BonusAutoReveal
                        : isNextFree ? RevealingSkillChoiceState::BonusManualReveal : RevealingSkillChoiceState::OptionalReveal;
    }
    if (_revealingSkillChoiceState) _revealingSkillChoiceState->ApplyState(state);

    for (SkillChoicePurchaseController* card : ShownCards()) {
        if (IsSelected(card->Skill())) {
            card->SetInteractable(false);
            continue;
        }
        // The remaining cards need an ad only if another reveal is allowed and it isn't free. The
        // card's display is refreshed after the skill has changed, since it shows this
        // requirement.
        card->Skill()->OverrideAdRequirement(canReveal && !isNextFree);
        card->RefreshRequireAd();
        if (!canReveal) card->SetClaimable(false);
    }
    if (isBonus) {
        for (SkillChoicePurchaseController* card : ShownCards()) {
            if (IsClaimed(card->Skill())) continue;
            card->ClaimSkill();
            Claim(*card);
            break;
        }
    }
    // Without auto play the window stays open for the player, even when nothing is left to reveal;
    // then only the countdown ends.
    if (!IsAutoPlayActive()) return canReveal ? void() : CancelCountdown();
    CancelCountdown();
    // Auto play goes on only to a reveal that is free and wasn't just made as a bonus. In every
    // other case it closes the window, so it never watches an ad.
    if (canReveal && isNextFree && !isBonus) return TryStartCountdown();
    CloseEliteReveal(_countdown.get_token());
}

Engine::Task<> SkillChoiceWindowController::StartNextRound() {
    SetInteractable(false);
    if (_rerollController) _rerollController->RefreshAvailability();
    // Both change before the first wait. ChooseAutomatically compares the round after each pick
    // and must see at once that its cards are no longer the ones on offer.
    _numChoicesMadeWithinRound = 0;
    ++_currentRoundIndex;
    co_await Engine::UnscaledSeconds(0.5);
    // The window may have begun to close during the wait, so this is asked after each of the two.
    if (_closing) co_return;
    Skills().IncrementSkillChoiceIndex();
    // Later rounds use the parameters of a level-up, whatever type of choice opened the window.
    GenerateNewSkills(Skills().GetSkillGenerationParams(SkillChoiceType::DefaultOnLevelUp));
    ShowRound();
    SetInteractable(false);
    co_await Engine::UnscaledSeconds(0.5);
    if (_closing) co_return;
    SetInteractable(true);
    ResetCountdownDisplay();
    TryStartCountdown();
}

void SkillChoiceWindowController::OnRerolled() {
    if (_closing) return;
    ResetCountdownDisplay();
    // The choice index isn't raised, since new cards after a reroll still belong to the same
    // choice.
    GenerateNewSkills(Skills().GetRerollSkillGenerationParams(CurrentContext().SkillChoiceType));
    if (_countdown.stop_possible()) TryStartCountdown();
    if (!_rerollController) return;
    _rerollController->RefreshEnoughRerollToggle();
    _rerollController->RefreshAvailability();
}

void SkillChoiceWindowController::OnRerollFailed() {
    if (_animationController) _animationController->Play();
}

void SkillChoiceWindowController::OnTakeAllPurchased() {
    for (SkillChoicePurchaseController* card : ShownCards()) {
        // Cards already picked one by one are in the run and must not be added again.
        if (IsClaimed(card->Skill())) continue;
        card->ClaimSkill();
        Claim(*card);
    }
    _claimedAll = true;
    CloseWindowWithDelay(CloseDelay);
}

void SkillChoiceWindowController::CloseWindowWithDelay(float delay) {
    // The first call wins. Several paths can lead here, such as the last pick and the countdown,
    // and only one closing may run.
    if (std::exchange(_closing, true)) return;
    SetInteractable(false);
    // Kept, so that OnWindowClosed can cancel it when something else closes the window during the
    // delay.
    _close = CloseAfter(delay);
}

// A window that is still opening refuses to close.
Engine::Task<> SkillChoiceWindowController::CloseAfter(float delay) {
    co_await Engine::UnscaledSeconds(delay);
    if (State() == WindowState::Opening) co_await Engine::While([this] { return State() == WindowState::Opening; });
    // The flight time goes out with the result, so that the skill manager can hold back the next
    // choice until the cards have landed.
    CloseWindow(SkillChoiceWindowResult{_selectedSkills, _claimedAll, _cardFlights.GetDuration(_claimedCards)});
}

// The lock

void SkillChoiceWindowController::OnUnlockVideoStarted() {
    // The countdown stands still while the video plays and its display is hidden.
    _isAwaitingAdUnlock = true;
    RefreshCountdownDisplays();
}

void SkillChoiceWindowController::OnUnlockVideoClosed(bool watched) {
    _isAwaitingAdUnlock = false;
    if (watched) UnlockSkillChoice();
    else RefreshCountdownDisplays();
}

void SkillChoiceWindowController::OnUnlockedByCurrency() { UnlockSkillChoice(); }

void SkillChoiceWindowController::OnUnlockByCurrencyFailed() {
    Orvo::Currencies::IShopping::TryOpenShop(_unlockWithCurrencyButton->PurchaseCost().Definition());
}

void SkillChoiceWindowController::UnlockSkillChoice() {
    // Cleared first, because everything below reads it: the countdown now takes the normal length,
    // and it starts only with auto play. Without auto play the player has all the time he wants.
    _isAdLocked = false;
    CancelCountdown();
    ResetCountdownDisplay();
    RefreshCountdownDisplays();
    Set(_videoAdLockOverlayToggle, false);
    TryStartCountdown();
}

// The countdown

bool SkillChoiceWindowController::IsAutoPlayActive() const {
    auto* autoPlay = AGame::Service<AutoPlayManager>();
    return autoPlay && autoPlay->IsAutoPlayActiveForCurrentRun();
}

// A fresh source is in place before the old one is asked to stop, so a token taken afterwards
// belongs to the next countdown and isn't stopped already.
void SkillChoiceWindowController::CancelCountdown() { std::exchange(_countdown, {}).request_stop(); }

void SkillChoiceWindowController::TryStartCountdown() {
    CancelCountdown();
    // Only a locked choice or auto play puts a limit on time. The old countdown is cancelled
    // first, so two never run side by side.
    if (_isAdLocked || IsAutoPlayActive()) Countdown(_countdown.get_token());
}

Engine::Task<> SkillChoiceWindowController::Countdown(std::stop_token token) {
    // Read once, at the start. A change of lock or auto play has to start a new countdown to get
    // the other length.
    float duration = _isAdLocked ? _adUnlockCountdownDuration : _defaultCountdown;
    for (float left = duration; left > 0 && !_closing;) {
        // Time runs only while the window has focus, can be used and isn't waiting for a video.
        // Otherwise the loop idles from frame to frame and later goes on from the same value.
        if (!_isCountdownPaused && !_isAwaitingAdUnlock && HasFocus()) {
            left = std::max(0.f, left - static_cast<float>(Engine::Time::UnscaledDelta()));
            // Rounded up, so zero appears only at the very end: with 2.3 of 5 seconds left the
            // text says 3 and the slider stands at 0.46.
            ShowCountdown(std::ceil(left), left / duration);
        }
        co_await Engine::NextFrame();
    }
    if (_closing) co_return;
    // A choice that is still locked when time runs out is given up. An unlocked one is made by
    // auto play, if that is still on.
    if (!_isAdLocked && IsAutoPlayActive()) ChooseAutomatically();
    else CloseWindowWithDelay(CloseDelay);
}

void SkillChoiceWindowController::ShowCountdown(float seconds, float part) {
    auto time = Orvo::ToTimeSpan(std::chrono::duration<double>(seconds));
    int whole = static_cast<int>(seconds);
    // Without a formatter, 75 seconds become 00:01:15: no whole hour, 75 / 60 gives 1 minute, and
    // 75 % 60 leaves 15 seconds.
    std::string text = _timeFormatter ? _timeFormatter->Format(time) : fmt::format("{:02}:{:02}:{:02}", whole / 3600, whole / 60 % 60, whole % 60);
    if (_remainingTimeToPickText) _remainingTimeToPickText->SetText(text);
    if (_remainingTimeLockOverlayText) _remainingTimeLockOverlayText->SetText(text);
    if (_countdownSlider) _countdownSlider->SetNormalizedValue(part);
}

void SkillChoiceWindowController::ResetCountdownDisplay() { ShowCountdown(_isAdLocked ? _adUnlockCountdownDuration : _defaultCountdown, 1); }

void SkillChoiceWindowController::RefreshCountdownDisplays() {
    // The two displays exclude each other, as one needs the lock and the other its absence.
    Set(_adUnlockCountdownToggle, _isAdLocked && !_isAwaitingAdUnlock, true);
    Set(_autoPlayCountdownToggle, !_isAdLocked && IsAutoPlayActive(), true);
}

void SkillChoiceWindowController::OnAutoPlayActiveChanged() {
    CancelCountdown();
    RefreshCountdownDisplays();
    if (!IsAutoPlayActive()) return ResetCountdownDisplay();
    // The service is there, or auto play wouldn't be active. Its time is read again because it may
    // differ from what it was when the window was prepared.
    _defaultCountdown = AGame::Service<AutoPlayManager>()->CountdownTime();
    TryStartCountdown();
}

// What the game takes by itself costs nothing.
void SkillChoiceWindowController::ChooseAutomatically() {
    if (IsReveal()) return TryAutoClaimNextEliteReveal();
    // Remembered because a pick can complete the round and move on to the next. The loop must stop
    // then, or it would go on choosing from cards of another round.
    int round = _currentRoundIndex;
    for (int picks = CurrentContext().ChoicesPerRound - _numChoicesMadeWithinRound; picks > 0 && !_closing && round == _currentRoundIndex; --picks) {
        SkillInstances open;
        // Built anew for each pick, so that what was just claimed isn't offered again.
        std::ranges::copy_if(_currentGeneratedSkills, std::back_inserter(open), [this](const auto& skill) { return !IsClaimed(skill); });
        std::shared_ptr<ASkillInstance> choice = AGame::Service<AutoPlayManager>()->GetAutoChoiceSkill(open);
        std::vector<SkillChoicePurchaseController*> cards = ShownCards();
        // No choice matches no card, which ends the loop below.
        auto card = std::ranges::find_if(cards, [&](auto* one) { return choice && one->Skill() == choice; });
        if (card == cards.end()) break;
        (*card)->ClaimSkill();
        OnSkillPurchased(**card);
    }
    // Nothing that it may take: the level must go on all the same.
    if (_numChoicesMadeWithinRound == 0 && round == _currentRoundIndex) CloseWindowWithDelay(CloseDelay);
}

// Takes one card at most. OnSkillPurchased leads to OnEliteRevealed, which starts a new countdown
// if the next reveal is free, and that one comes back here.
void SkillChoiceWindowController::TryAutoClaimNextEliteReveal() {
    for (SkillChoicePurchaseController* card : ShownCards()) {
        // Cards that need an ad are left alone. If no others remain, the window closes.
        if (IsClaimed(card->Skill()) || card->Skill()->RequiresAd()) continue;
        card->ClaimSkill();
        return OnSkillPurchased(*card);
    }
    CloseWindowWithDelay(CloseDelay);
}

Engine::Task<> SkillChoiceWindowController::CloseEliteReveal(std::stop_token token) {
    // CloseDelay comes on top, so the revealed cards stay in view for the configured time plus
    // half a second.
    co_await Engine::UnscaledSeconds(AGame::Service<AutoPlayManager>()->Settings().EliteRevealCloseDelay);
    CloseWindowWithDelay(CloseDelay);
}

// One word gives both the field's name as text and the member: cardFlights becomes "cardFlights"
// and _cardFlights. Renaming a member therefore also changes the name under which it is described.
#define WINDOW(name) type.Field(#name, &SkillChoiceWindowController::_##name);
void SkillChoiceWindowController::Describe(Engine::TypeBuilder<SkillChoiceWindowController>& type) {
    type.Base<BaseWindowController>();
    WINDOW(rerollController)
    WINDOW(skillDisplays) WINDOW(selectedSkillDisplays) WINDOW(playerHealthBar) WINDOW(remainingTimeToPickText) WINDOW(timeFormatter)
    WINDOW(adUnlockCountdownToggle) WINDOW(countdownSlider) WINDOW(toggleInteractable) WINDOW(videoAdLockOverlayToggle)
    WINDOW(remainingTimeLockOverlayText) WINDOW(adUnlockCountdownDuration) WINDOW(additionalUnlockCostToggle) WINDOW(unlockWithCurrencyButton)
                WINDOW(videoAdUnlockButton) type.Field("takeAllButton", &SkillChoiceWindowController::_takeAllButton)
                    .FormerName("adTakeAllButton");
    WINDOW(isRevealingSkillChoiceToggle)
    WINDOW(revealingSkillChoiceState) WINDOW(roundDisplayText) WINDOW(choiceCountDisplayText) WINDOW(skillChoiceTutorialFlag)
    WINDOW(mostSignificantWeaknessView) WINDOW(hasWeaknessToggle) WINDOW(autoPlayCountdownToggle) WINDOW(animationController) WINDOW(cardFlights)
}
#undef WINDOW
static const Engine::Described<SkillChoiceWindowController> described;

}  // namespace Entities::Level
