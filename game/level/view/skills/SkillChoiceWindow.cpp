/*
 * Runs the window in which the player picks skills from dealt cards over one or more rounds.
 * PrepareToOpenWindow fills the window with the controls off, and OnWindowOpened turns them on and
 * starts the time. Picks by the player and by automatic play both go through OnSkillPurchased,
 * which records them in _draft and then continues the reveal, deals the next round or closes. The
 * countdown ends in OnTimeOver. _next holds the running task, either the deal of a round or the
 * delayed close, and _closing keeps late signals from changing the choice once the close has
 * begun.
 */
#include "game/level/view/skills/SkillChoiceWindow.h"

#include "engine/tasks/FrameWaits.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "engine/ui/LiftedCovers.h"
#include "engine/ui/Text.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/core/scene/SceneComponentExtensions.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/ui/prerendering/PrerenderManager.h"
#include "framework/ui/tutorials/TutorialFlag.h"
#include "framework/ui/window/ClickLimiter.h"
#include "game/common/Vibrator.h"
#include "game/level/draft/skills/SkillConfig.h"
#include "game/level/fight/hit_modifiers/DamageTypeDefinition.h"
#include "game/level/fight/pace/AutoPlayManager.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/fight/units/PlayerController.h"
#include "game/level/view/feedback/HealthBars.h"

namespace Entities::Level {

using Orvo::Core::AGame;

namespace {

// In seconds. It serves as the pause before and after a deal between rounds, as the delay before
// closing and as the longest time for which touches are ignored.
constexpr double Moment = 0.5;
constexpr const char* RevealLocation = "elite_skill_reveal_unlock";
constexpr const char* CardLocation = "LegendarySkillCard";

SkillManager& Skills() { return *AGame::Service<SkillManager>(); }
AutoPlayManager* AutoPlay() { return AGame::Service<AutoPlayManager>(); }
// Deals the cards one after the other with a short delay.
void Deal(Engine::Transform& card, int index) {
    constexpr float Pause = 0.08f, Length = 0.3f;
    // The same card can be dealt again while its last animation still runs, for example after a
    // quick reroll. Two animations would then fight over the scale.
    Engine::Tweens::KillTarget(&card);
    card.SetLocalScale({0, 0, 1});
    // Card 0 starts at once and card 2 after 0.16 s, so a deal of three cards ends after 0.46 s.
    Engine::Scale(card, {1, 1, 1}, Length).SetDelay(Pause * static_cast<float>(index)).SetEase(Engine::Ease::OutBack).SetUnscaled();
}

// Ignores touches for `duration` seconds, because cards can appear while the player is tapping in the battle. After a purchase, the time only has to
// cover a double touch on the price.
void IgnoreTouches(double duration) {
    using Orvo::View::ClickLimiter;
    ClickLimiter* cover = ClickLimiter::CreateNew();
    if (cover) Orvo::Core::SceneComponentExtensions::InvokeAfterTimeRealtime(*cover, {cover, &ClickLimiter::DestroySelf}, duration);
}

// A missing manager counts as inactive, so callers may use AutoPlay() without a null check once
// this has returned true.
bool IsAutoPlayActive() { return AutoPlay() && AutoPlay()->IsAutoPlayActiveForCurrentRun(); }

}  // namespace

void SkillChoiceWindowController::RefreshEnoughRerollToggle() {
    if (_rerollController) _rerollController->RefreshEnoughRerollToggle();
}

void SkillChoiceWindowController::PrepareToOpenWindow(Context& context) {
    // Cards taken during the last opening are used again for this one, so they are made visible
    // before the list that names them is cleared.
    for (const auto& claimed : _claimedCards) {
        if (claimed.Card) claimed.Card->SetVisible(true);
    }
    _claimedCards.clear();
    _claimedAll = _closing = false;

    const SkillConfig& config = *Skills().Config();
    _lock.Initialize(context.RequireVideoAd, config, {this, &SkillChoiceWindowController::OnLockOpened});
    _reveal.Initialize(context.SkillChoiceType == SkillChoiceType::EliteReveal);
    if (_takeAllButton) _takeAllButton->SetPurchaseCost(config.EliteSkillChoiceTakeAllCost);
    // Sets the number of cards before ListenToControls subscribes to them and before ShowCards
    // accesses them by index.
    _skillDisplays.UpdateActiveStates(context.SkillOptionCount);
    ListenToControls();
    // The controls stay off, and the countdown paused, until OnWindowOpened.
    SetInteractable(false);
    // ShowRound, ShowSelectedSkills and ShowCards all read the draft, so it has to begin before
    // them.
    _draft.Begin(context);
    ShowRound();
    ShowSelectedSkills();
    ShowCards();
    PlayerController* hero = CurrentLevel::Get<PlayerController>();
    if (_playerHealthBar && hero) _playerHealthBar->Initialize(*hero);
    RunInstance* run = CurrentLevel::Run();
    if (_rerollController) _rerollController->Initialize(run, _skillChoiceTutorialFlag.Get(), context.SkillChoiceType);
    std::optional<AccumulatedAffinity> weakness = run ? run->MostSignificantWeakness() : std::nullopt;
    SetToggle(_hasWeaknessToggle, weakness.has_value(), true);
    if (weakness && _mostSignificantWeaknessView) _mostSignificantWeaknessView->ApplyPresets(&weakness->DamageType->Visual());
    ShowWhetherTimeRuns();
    ResetTime();
}

void SkillChoiceWindowController::OnWindowOpened() {
    // ShowCards may already have begun to close the window during preparation, if no cards were
    // dealt. The controls must then stay off.
    if (_closing) return;
    // With a promised skill touches are ignored for 0.25 s, otherwise for 0.5 s.
    IgnoreTouches(CurrentContext().PromisedSkill ? Moment / 2 : Moment);
    SetInteractable(true);
    StartTime();
}

// Cancels the task that would start the next round. It may still be running if other code closes the window.
void SkillChoiceWindowController::OnWindowClosed(bool onPreload) {
    _countdown.Cancel();
    // Empties the member before the task is cancelled, so _next no longer refers to a task that is
    // being stopped.
    std::exchange(_next, {}).Cancel();
    _subscriptionsWhileOpen.End();
    if (_rerollController) _rerollController->Teardown();
    _lock.Terminate();
}

// Call this once per opening. OnWindowClosed ends the subscriptions; a second call before that
// would run the handlers twice for one signal.
void SkillChoiceWindowController::ListenToControls() {
    for (SkillChoicePurchaseController& card : _skillDisplays.Items()) {
        _subscriptionsWhileOpen.Listen(card.SignalSkillPurchased, {this, &SkillChoiceWindowController::OnSkillPurchased});
        _subscriptionsWhileOpen.Listen(card.SignalVideoOffered, {this, &SkillChoiceWindowController::OnVideoOffered});
    }
    if (_rerollController) {
        _subscriptionsWhileOpen.Listen(_rerollController->SignalRerolled, {this, &SkillChoiceWindowController::OnRerolled});
        _subscriptionsWhileOpen.Listen(_rerollController->SignalRerollFailed, {this, &SkillChoiceWindowController::OnPurchaseFailed});
    }
    if (_takeAllButton) {
        _subscriptionsWhileOpen.Listen(_takeAllButton->SignalOnPurchaseSuccess, {this, &SkillChoiceWindowController::OnTakeAllPurchased});
        _subscriptionsWhileOpen.Listen(_takeAllButton->SignalOnPurchaseFailed, {this, &SkillChoiceWindowController::OnPurchaseFailed});
    }
    if (AutoPlay())
        _subscriptionsWhileOpen.Listen(AutoPlay()->AutoPlayActiveChanged(), {this, &SkillChoiceWindowController::OnAutoPlayActiveChanged});
}

void SkillChoiceWindowController::SetInteractable(bool interactable) {
    // The countdown follows the controls, so no time is lost while the player can't choose.
    _countdown.SetPaused(!interactable);
    for (SkillChoicePurchaseController& card : _skillDisplays.Items()) card.SetInteractable(interactable);
    if (_rerollController) _rerollController->SetInteractable(interactable);
    if (_takeAllButton && _takeAllButton->PurchaseButton()) _takeAllButton->PurchaseButton()->SetInteractable(interactable);
    _lock.SetInteractable(interactable);
    SetToggle(_toggleInteractable, interactable);
}

void SkillChoiceWindowController::ShowRound() {
    const SkillChoiceWindowContext& context = CurrentContext();
    // Rounds count from zero in the draft, so round 0 of 3 is shown as "1/3". The picks below are
    // a plain count and start at "0/2" if two are allowed.
    SetText(_roundDisplayText, fmt::format("{}/{}", _draft.Round() + 1, context.RoundCount));
    SetText(_choiceCountDisplayText, fmt::format("{}/{}", _draft.SelectedInRound(), context.ChoicesPerRound));
}

void SkillChoiceWindowController::ShowSelectedSkills() {
    if (!_selectedSkillDisplays.Parent()) return;
    const SkillInstances& selected = _draft.Selected();
    _selectedSkillDisplays.UpdateActiveStates(static_cast<int>(selected.size()));
    for (int i = 0; i < std::ssize(selected); ++i) {
        // Sets only displays whose skill differs, so a new pick doesn't set the earlier ones
        // again.
        if (_selectedSkillDisplays[i].Skill() != selected[i]) _selectedSkillDisplays[i].SetSkill(selected[i]);
    }
}

std::vector<SkillChoicePurchaseController*> SkillChoiceWindowController::ShownCards() {
    std::vector<SkillChoicePurchaseController*> cards;
    // There can be fewer dealt cards than displays. The displays beyond them may still hold a
    // skill from an earlier deal and must not be returned.
    for (int i = 0; i < std::min<int>(std::ssize(_draft.Cards()), _skillDisplays.Count()); ++i) {
        if (_skillDisplays[i].Skill()) cards.push_back(&_skillDisplays[i]);
    }
    return cards;
}

void SkillChoiceWindowController::ShowCards() {
    int count = CurrentContext().SkillOptionCount;
    const SkillInstances& skills = _draft.Cards();
    bool isFaceDown = _reveal.IsRevealing();
    // Picks that already exist in this round mean that the reveal was under way, so it continues
    // with the saved free state instead of starting over.
    if (isFaceDown && _draft.SelectedInRound() > 0) _reveal.Resume(CurrentContext().Dealt.IsRevealFree);
    else if (isFaceDown) _reveal.Begin(Skills());
    for (int i = 0; i < count; ++i) {
        SkillChoicePurchaseController& card = _skillDisplays[i];
        // If three options are expected but only two skills were dealt, the third card is marked
        // as not available and keeps its old content.
        bool isPart = i < std::ssize(skills);
        card.SetAvailable(isPart);
        if (!isPart) continue;
        const auto& skill = skills[i];
        // While the cards are face down, the price belongs to the next reveal and not to the
        // skill, so all of them get the same requirement. It is set before SetSkill passes the
        // skill to the card.
        if (isFaceDown) skill->OverrideAdRequirement(!_reveal.IsNextFree());
        card.SetVisible(true);
        card.SetSkill(skill);
        card.SetClaimable(true);
        card.SetRevealedState(!isFaceDown, true);
        card.SetAdLocationId(isFaceDown ? RevealLocation : CardLocation);
        Deal(card.GetTransform(), i);
    }
    // Hides the button if there are fewer cards than usual, because its price is for the usual number of cards.
    if (_takeAllButton && !isFaceDown) _takeAllButton->GetObject().SetActive(std::ssize(skills) == count);
    Orvo::Render::PrerenderManager::Prepare(GetObject());
    // Only for open cards, since a vibration would otherwise tell something about cards that are
    // still face down.
    if (!isFaceDown && std::ranges::any_of(skills, &ASkillInstance::RequiresAd)) Global::Vibrator::VibratePeek();
    if (!skills.empty()) return;
    Debug::LogWarning("No skills were generated for skill choice.", this);
    CloseSoon();
}

void SkillChoiceWindowController::OnSkillPurchased(SkillChoicePurchaseController& card) {
    std::shared_ptr<ASkillInstance> skill = card.Skill();
    // Ignores picks after closing has begun and a second signal for the same skill, which would
    // otherwise count twice.
    if (_closing || !skill || _draft.IsTaken(skill)) return;
    _claimedCards.push_back({skill, &card});
    _draft.Select(skill);
    ShowSelectedSkills();
    ShowRound();
    // A reveal has its own rules for going on, so the checks for remaining picks and rounds below
    // are skipped.
    if (_reveal.IsRevealing()) return OnEliteRevealed();
    if (_draft.RemainingSelections() > 0) return;
    if (_draft.HasNextRound()) _next = DealNextRound();
    else CloseSoon();
}

// Takes a card beyond the player's own pick, without the steps that follow in OnSkillPurchased.
// The caller must make sure that the skill isn't taken yet.
void SkillChoiceWindowController::AddOnTop(SkillChoicePurchaseController& card) {
    card.ClaimSkill();
    _claimedCards.push_back({card.Skill(), &card});
    _draft.Add(card.Skill());
}

void SkillChoiceWindowController::OnEliteRevealed() {
    // With one card taken and two left, turnedCards is 1 and cards is 3.
    int turnedCards = _draft.SelectedInRound(), cards = turnedCards + static_cast<int>(_draft.RemainingCards().size());
    RevealingSkillChoiceState next = _reveal.Advance(Skills(), turnedCards, cards, CurrentContext().ChoicesPerRound);
    bool canReveal = next != RevealingSkillChoiceState::AllRevealed;
    for (SkillChoicePurchaseController* card : ShownCards()) {
        if (_draft.IsTaken(card->Skill())) {
            card->SetInteractable(false);
            continue;
        }
        // Once nothing more can be revealed, the requirement is lifted from the cards that are
        // left. RefreshRequireAd then has to update the card, because the skill was changed behind
        // it.
        card->Skill()->OverrideAdRequirement(canReveal && !_reveal.IsNextFree());
        card->RefreshRequireAd();
        if (!canReveal) card->SetClaimable(false);
    }
    // The bonus goes to the first card in display order that isn't taken, and to one card only.
    if (next == RevealingSkillChoiceState::BonusAutoReveal) {
        for (SkillChoicePurchaseController* card : ShownCards()) {
            if (_draft.IsTaken(card->Skill())) continue;
            AddOnTop(*card);
            break;
        }
    }
    // After an automatic bonus no reveal is left for the player, so it is saved like the end of
    // the reveal.
    _draft.SaveNextReveal(canReveal && next != RevealingSkillChoiceState::BonusAutoReveal, _reveal.IsNextFree());
    if (!canReveal || IsAutoPlayActive()) _countdown.Cancel();
    if (!IsAutoPlayActive()) return;
    // A manual bonus gives automatic play a new countdown for another card. In the other cases the
    // time only leads to closing, through ChoiceDeadline::Leave.
    if (next == RevealingSkillChoiceState::BonusManualReveal) StartTime();
    else StartTime(ChoiceDeadline::Leave, AutoPlay()->Settings().EliteRevealCloseDelay);
}

Engine::Task<> SkillChoiceWindowController::DealNextRound() {
    SetInteractable(false);
    if (_rerollController) _rerollController->RefreshAvailability();
    // The draft moves on before the first wait, while the cards follow after it. The changed round
    // number also ends the loop in TakeAutomatically.
    _draft.GoToNextRound();
    co_await Engine::UnscaledSeconds(Moment);
    _draft.DealRound();
    ShowCards();
    ResetTime();
    Engine::LiftedCovers::AddArrival(GetObject());  // a finger that is already down must not take one of the new cards
    ShowRound();
    // ShowCards closes the window if the round has no cards. Going on would turn the controls back
    // on.
    if (_closing) co_return;
    SetInteractable(false);
    co_await Engine::UnscaledSeconds(Moment);
    SetInteractable(true);
    StartTime();
}

void SkillChoiceWindowController::OnRerolled() {
    if (_closing) return;
    ResetTime();
    _draft.DealOtherCards();
    ShowCards();
    // ShowCards may have begun to close the window, and the time must not start again then.
    if (!_closing) StartTime();
    // Needs no null check, because the signal that leads here comes from this controller.
    _rerollController->RefreshAvailability();
}

void SkillChoiceWindowController::OnPurchaseFailed() {
    if (_animationController) _animationController->Play();
}

void SkillChoiceWindowController::OnTakeAllPurchased() {
    for (SkillChoicePurchaseController* card : ShownCards()) {
        if (!_draft.IsTaken(card->Skill())) AddOnTop(*card);
    }
    _claimedAll = true;
    CloseSoon();
}

void SkillChoiceWindowController::CloseSoon() {
    // Only the first call has an effect. Another one would replace the waiting task in _next and
    // delay the close.
    if (std::exchange(_closing, true)) return;
    SetInteractable(false);
    _countdown.Cancel();
    _next = CloseAfterAMoment();
}

// Waits until the window is open, because an opening window can't be closed.
Engine::Task<> SkillChoiceWindowController::CloseAfterAMoment() {
    co_await Engine::UnscaledSeconds(Moment);
    if (State() == WindowState::Opening) co_await Engine::While([this] { return State() == WindowState::Opening; });
    // The result is built after the wait, so it holds the selection and the claimed cards as they
    // are at that moment.
    CloseWindow(SkillChoiceWindowResult{_draft.Selected(), _claimedAll, _cardFlights.GetDuration(_claimedCards)});
}

ChoiceDeadline SkillChoiceWindowController::Deadline() const {
    // The lock comes first: while it is closed, the end of the time closes the window even if
    // automatic play is active.
    return _lock.IsLocked() ? ChoiceDeadline::Unlock : IsAutoPlayActive() ? ChoiceDeadline::Choose : ChoiceDeadline::None;
}

float SkillChoiceWindowController::TimeToChoose() const {
    constexpr float WithoutAutoPlay = 5;
    return _lock.IsLocked() ? _lock.Duration() : AutoPlay() ? AutoPlay()->CountdownTime() : WithoutAutoPlay;
}

void SkillChoiceWindowController::OnTimeOver(ChoiceDeadline deadline) {
    // Unlock and Leave both close the window without taking a card.
    if (deadline == ChoiceDeadline::Choose) TakeAutomatically();
    else CloseSoon();
}

// Stops the time of automatic play, because the player is choosing.
void SkillChoiceWindowController::OnVideoOffered() {
    _countdown.Cancel();
    SetToggle(_countdownToggle, false);
}

void SkillChoiceWindowController::OnLockOpened() {
    Skills().Choices().UnlockOpenChoice();
    // Opening the lock changes both the deadline and its length, so the display and the time are
    // set up again.
    ShowWhetherTimeRuns();
    ResetTime();
    StartTime();
}

void SkillChoiceWindowController::OnAutoPlayActiveChanged() {
    ShowWhetherTimeRuns();
    ResetTime();
    StartTime();
}

// Takes only cards that need no video ad. If there is none, closes the window, so that the level continues.
void SkillChoiceWindowController::TakeAutomatically() {
    int round = _draft.Round(), takenCount = 0;
    // A reveal takes one card per countdown, because OnEliteRevealed decides after it whether
    // another may follow.
    int maxCount = _reveal.IsRevealing() ? 1 : _draft.RemainingSelections();
    for (; takenCount < maxCount && !_closing && round == _draft.Round(); ++takenCount) {
        // The cards are collected anew for each pick, since the last one may have changed which
        // are taken or need an ad.
        std::vector<SkillChoicePurchaseController*> cards = ShownCards();
        std::erase_if(cards, [&](auto* card) { return _draft.IsTaken(card->Skill()) || card->Skill()->RequiresAd(); });
        auto chosen = cards.begin();
        // Face-down cards are taken in display order. For open cards automatic play chooses the
        // skill, and if its choice isn't among them, chosen is the end and the loop stops.
        if (!_reveal.IsRevealing()) {
            SkillInstances open;
            for (auto* card : cards) open.push_back(card->Skill());
            chosen = std::ranges::find(cards, AutoPlay()->GetAutoChoiceSkill(open), &SkillChoicePurchaseController::Skill);
        }
        if (chosen == cards.end()) break;
        (*chosen)->ClaimSkill();
        // Goes the same way as a pick by the player, so this call may deal the next round or close
        // the window. The loop condition checks for both.
        OnSkillPurchased(**chosen);
    }
    if (takenCount == 0) CloseSoon();
}

void SkillChoiceWindowController::Describe(Engine::TypeBuilder<SkillChoiceWindowController>& type) {
    using Self = SkillChoiceWindowController;
    // _draft, _claimedCards, _claimedAll and _closing aren't registered here. They belong to one
    // opening, and PrepareToOpenWindow sets them afresh.
    type.Base<BaseWindowController>();
    type.Fields<&Self::_skillDisplays, &Self::_selectedSkillDisplays, &Self::_rerollController, &Self::_skillChoiceTutorialFlag>();
    type.Field<&Self::_takeAllButton>().FormerName("adTakeAllButton");
    type.Fields<&Self::_countdown, &Self::_lock, &Self::_reveal, &Self::_cardFlights, &Self::_playerHealthBar, &Self::_mostSignificantWeaknessView,
                &Self::_countdownToggle, &Self::_hasWeaknessToggle, &Self::_toggleInteractable, &Self::_roundDisplayText,
                &Self::_choiceCountDisplayText, &Self::_animationController>();
}

}  // namespace Entities::Level
