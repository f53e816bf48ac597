/*
 * Shows the trial cards in a window that offers them after a run, on a button with their number,
 * in the list of the collection and on a button during a run. The choice window gets its cards
 * from the context that AskForCard passes in. A reroll draws other cards from the module, saves
 * them and fills the same displays again. A selection stores the card at once, then Leave plays
 * the flight and closes the window with the result. The other views read the module, and the
 * button with the number also brings back a question that is still open.
 */
#include "engine/objects/Instantiate.h"
#include "engine/tween/Animate.h"
#include "engine/tween/Ease.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/events/Announce.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/window/WindowController.h"
#include "framework/ui/window/WindowDefinition.h"
#include "game/level/fight/run/SkillChoice.h"
#include "game/level/view/skills/SkillCards.h"
#include "game/level/view/ui/LevelView.h"
#include "liveops/challenges/ChallengeLevelContext.h"
#include "liveops/challenges/TrialCardModule.h"
#include "liveops/seasons/SeasonComponents.h"
#include "liveops/seasons/SeasonController.h"
#include "services/ads/buttons/VideoButton.h"

namespace Entities::Seasonality {

using Level::SkillChoicePurchaseController;
using Orvo::View::SetNumber;
using Orvo::View::SetText;
using Orvo::View::SetToggle;

// Offers cards of the run that has just ended. The chosen card flies to _flyInTarget, where the player finds it later.
class TrialCardChoiceWindowController : public Orvo::View::WindowController<TrialCardChoiceContext> {
public:
    static void Describe(Engine::TypeBuilder<TrialCardChoiceWindowController>& type);
    void HandleBackKeyPress() override {}  // the player must choose, because the next attempt replaces the offered cards

protected:
    void PrepareToOpenWindow(Context& context) override;
    void OnWindowClosed(bool onPreload) override;

private:
    void PopulateCards(const Level::SkillInstances& choices);
    void RefreshRerollState();
    // Returns the cards that the player gets for watching a video ad. Returns an empty list if there are no other cards or no rerolls are left.
    Level::SkillInstances OtherCards() const;
    void OnRerollVideoWatched();
    void OnCardSelected(Level::SkillChoicePurchaseController& card);
    Engine::Task<> Leave(Engine::Ref<Level::SkillChoicePurchaseController> card);
    Level::SkillDisplay& CopyToFly(Level::SkillChoicePurchaseController& card);

    Orvo::CustomUI::DynamicStageObjectList<Level::SkillChoicePurchaseController> _cardDisplays;
    Engine::Ref<Orvo::Seasonality::SeasonController> _seasonController;
    Engine::Ref<Orvo::Adverts::VideoButton> _rerollVideoButton;
    Orvo::View::ToggleRef _rerollAvailableToggle;
    Orvo::View::TextRef _rerollCountText;
    // Without this target or _flyingCardPrefab there is no flight, and the window closes right
    // after _flyInDelay.
    Engine::Ref<Engine::Transform> _flyInTarget;
    Engine::Ref<Engine::Transform> _flyInRoot;
    Engine::Ref<Level::SkillDisplay> _flyingCardPrefab;
    // The delay and the duration count in unscaled seconds, so a changed time scale doesn't affect
    // them. With the defaults, the window closes about 1.1 seconds after the selection.
    float _flyInDelay = 0.5f;
    float _flyInDuration = 0.6f;
    // A factor on the card's own scale, not an absolute scale: with 0.3, a card of scale 2 ends at
    // 0.6.
    float _flyInEndScale = 0.3f;
    Engine::Ease _flyInEase = Engine::Ease::InQuad;

    // Set by the first selection. Further selections and rerolls are then ignored until the window
    // is prepared again.
    bool _isClosing = false;
    // The cards on display now, which a reroll tries to avoid. Cards from before the last reroll
    // aren't remembered, so they can come back.
    Level::SkillInstances _shownSkills;
    // Kept so that OnWindowClosed can cancel Leave while it still waits.
    Engine::Task<> _leaving;
    Engine::Ref<Level::SkillDisplay> _flyingCard;
    Engine::Ref<Level::SkillChoicePurchaseController> _hiddenCard;
};

// Shows how many cards the player keeps, and a button that opens the collection.
class TrialCardButtonComponent : public Orvo::Seasonality::ASeasonModuleComponent<TrialCardModule> {
public:
    static void Describe(Engine::TypeBuilder<TrialCardButtonComponent>& type) {
        type.Base<ABaseSeasonModuleComponent>();
        type.Field<&TrialCardButtonComponent::_openCollectionButton>();
        type.Field<&TrialCardButtonComponent::_collectionWindow>().Needed();
        type.Fields<&TrialCardButtonComponent::_cardCountText, &TrialCardButtonComponent::_hasCardsToggle>();
    }
    void Refresh() override {
        ASeasonModuleComponent::Refresh();
        if (!Module()) return;
        auto count = Module()->StoredCards().size();
        // With 3 cards and a limit of 5 the text is 3/5, and without a limit it is just 3.
        SetText(_cardCountText, Module()->MaxStoredCards() > 0 ? fmt::format("{}/{}", count, Module()->MaxStoredCards()) : fmt::format("{}", count));
        SetToggle(_hasCardsToggle, count > 0);
    }

protected:
    // Asks the player to choose a card if the game was closed before the player had chosen one.
    void InitializeModule() override {
        ListenToClicks(_openCollectionButton, {this, &TrialCardButtonComponent::OnOpenCollectionClicked});
        // The task isn't awaited, so the setup doesn't wait for the player's answer. Without an
        // open question, no window appears.
        Module()->AskForCard();
    }

private:
    void OnOpenCollectionClicked() {
        if (Module() && _collectionWindow) _collectionWindow->OpenWindow(Module()->ParentSeason());
    }
    Engine::Ref<Engine::Button> _openCollectionButton;
    Engine::Ref<Orvo::View::WindowDefinition> _collectionWindow;
    Orvo::View::TextRef _cardCountText;
    Orvo::View::ToggleRef _hasCardsToggle;
};

// Lists the kept cards together with their number and the limit.
class TrialCardCollectionListComponent : public Orvo::Seasonality::ASeasonModuleComponent<TrialCardModule> {
public:
    static void Describe(Engine::TypeBuilder<TrialCardCollectionListComponent>& type) {
        type.Base<ABaseSeasonModuleComponent>();
        type.Fields<&TrialCardCollectionListComponent::_cardDisplays, &TrialCardCollectionListComponent::_ownedCardsText,
                    &TrialCardCollectionListComponent::_maxCardsText, &TrialCardCollectionListComponent::_hasCardsToggle>();
    }
    void Refresh() override {
        ASeasonModuleComponent::Refresh();
        // Without a parent for the displays, the texts and the toggle aren't updated either.
        if (!Module() || !_cardDisplays.Parent()) return;
        const auto& cards = Module()->StoredCards();
        SetNumber(_ownedCardsText, static_cast<int>(cards.size()));
        SetNumber(_maxCardsText, Module()->MaxStoredCards());
        SetToggle(_hasCardsToggle, !cards.empty());
        _cardDisplays.ShowAll(cards, &Level::SkillDisplay::SetSkill);
    }

private:
    Orvo::CustomUI::DynamicStageObjectList<Level::SkillDisplay> _cardDisplays;
    Orvo::View::TextRef _ownedCardsText;
    Orvo::View::TextRef _maxCardsText;
    Orvo::View::ToggleRef _hasCardsToggle;
};

// A button that opens the collection during a run.
class CurrentRunTrialCardButtonView : public Level::ALevelViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<CurrentRunTrialCardButtonView>& type) {
        type.Base<AViewBehaviour>();
        type.Field<&CurrentRunTrialCardButtonView::_button>().Needed();
        type.Field<&CurrentRunTrialCardButtonView::_collectionWindow>().Needed();
        type.Field<&CurrentRunTrialCardButtonView::_enabledToggle>();
    }

protected:
    void OnCreate() override {
        ALevelViewBehaviour::OnCreate();
        if (_button) _button->Clicked.AddListener({this, &CurrentRunTrialCardButtonView::OnClicked});
    }
    void OnRunInstanceLinked(Level::RunInstance& run) override {
        auto* level = ChallengeLevelContext::Of(&run);
        // Also replaces the module of an earlier run. If the run has no challenge context, no
        // season or no such module, _cards becomes null, which turns the toggle off and leaves
        // OnClicked without effect.
        _cards = level && level->Season() ? level->Season()->TryGetModule<TrialCardModule>() : nullptr;
        SetToggle(_enabledToggle, static_cast<bool>(_cards), true);
    }

private:
    void OnClicked() {
        if (_cards && _collectionWindow) _collectionWindow->OpenWindow(_cards->ParentSeason());
    }
    Engine::Ref<Engine::Button> _button;
    Engine::Ref<Orvo::View::WindowDefinition> _collectionWindow;
    Orvo::View::ToggleRef _enabledToggle;
    Engine::Ref<TrialCardModule> _cards;
};

void TrialCardChoiceWindowController::PrepareToOpenWindow(Context& context) {
    // A selection leaves this true. Without the reset, a window that opens again would ignore
    // selections and rerolls.
    _isClosing = false;
    // Sets null if there is no module, so that the season of an earlier opening doesn't stay.
    if (_seasonController) _seasonController->SetSeason(context.Module ? context.Module->ParentSeason() : nullptr);
    // Must come before RefreshRerollState, which compares the skills of the run with the
    // _shownSkills set here.
    PopulateCards(context.Choices);
    RefreshRerollState();
    if (_rerollVideoButton) ListenWhileOpen(_rerollVideoButton->SignalVideoWatched, {this, &TrialCardChoiceWindowController::OnRerollVideoWatched});
}

void TrialCardChoiceWindowController::PopulateCards(const Level::SkillInstances& choices) {
    _shownSkills = choices;
    // There may be fewer choices than in the last deal, so the number of active displays is set
    // before the loop takes one for each choice.
    _cardDisplays.UpdateActiveStates(static_cast<int>(choices.size()));
    for (int i = 0; i < std::ssize(choices); ++i) {
        SkillChoicePurchaseController& card = _cardDisplays[i];
        choices[i]->OverrideAdRequirement(false);
        // Sets the whole state again, because rerolls use the same displays and OnCardSelected
        // turns their interaction off.
        card.SetAvailable(true);
        card.SetVisible(true);
        card.SetSkill(choices[i]);
        card.SetClaimable(true);
        card.SetRevealedState(true, true);
        card.SetInteractable(true);
        ListenWhileOpen(card.SignalSkillPurchased, {this, &TrialCardChoiceWindowController::OnCardSelected});
    }
}

// Each call draws anew, so two calls can return different cards. Whether the list is empty doesn't
// depend on chance, so RefreshRerollState can use a draw just as a test. For example, if the run
// had four allowed skills that aren't stored and three are on display, a _choiceCount of 3 gives
// the fourth skill and two of the shown ones.
Level::SkillInstances TrialCardChoiceWindowController::OtherCards() const {
    const Context& context = CurrentContext();
    bool mayAsk = context.Module && context.Module->RerollsLeft() > 0;
    return mayAsk ? context.Module->PickRandomChoices(context.RunSkills, _shownSkills) : Level::SkillInstances();
}

void TrialCardChoiceWindowController::RefreshRerollState() {
    const auto& module = CurrentContext().Module;
    bool canReroll = !OtherCards().empty();
    SetToggle(_rerollAvailableToggle, canReroll, true);
    // Keeps the player from watching a video when there are no other cards to get for it.
    if (_rerollVideoButton) _rerollVideoButton->SetDisabled(!canReroll);
    if (module) SetText(_rerollCountText, fmt::format("{}/{}", module->RerollsLeft(), module->MaxRerollsPerRun()));
}

void TrialCardChoiceWindowController::OnRerollVideoWatched() {
    // The video may end after a card was selected. The displays must not change then, because the
    // selected card is about to fly. The cards are drawn only now, so the reroll count is checked
    // again too.
    auto otherCards = _isClosing ? Level::SkillInstances() : OtherCards();
    if (otherCards.empty()) return;
    // The module needs no check, because OtherCards returns an empty list without one. The new
    // cards go into the save data before they are shown, so a question that returns later offers
    // these cards and counts the reroll.
    CurrentContext().Module->Reroll(otherCards);
    PopulateCards(otherCards);
    // Comes last, because it needs the count that Reroll has raised and the _shownSkills that
    // PopulateCards has replaced.
    RefreshRerollState();
    Orvo::Core::Announce("Other trial cards were dealt", Level::EventSkillChoiceRerollUsed{.RerollType = Level::SkillChoiceRerollType::Ad});
}

// Stores the card before the animation starts, so that it can't be lost.
void TrialCardChoiceWindowController::OnCardSelected(SkillChoicePurchaseController& card) {
    for (SkillChoicePurchaseController& display : _cardDisplays.Items()) display.SetInteractable(false);
    // exchange returns the old value, so only the first selection gets past this line and no
    // second card is stored.
    if (std::exchange(_isClosing, true)) return;
    if (CurrentContext().Module && card.Skill()) CurrentContext().Module->TryStoreCard(*card.Skill());
    _leaving = Leave(&card);
}

Engine::Task<> TrialCardChoiceWindowController::Leave(Engine::Ref<SkillChoicePurchaseController> card) {
    // Takes the skill before the first wait, because the display may be gone afterwards. The
    // result then still holds the skill.
    TrialCardChoiceResult result{card->Skill()};
    co_await Engine::UnscaledSeconds(_flyInDelay);
    // If one of these is missing, only the flight is left out. The window still closes with the
    // result.
    if (_flyInTarget && _flyingCardPrefab && card) {
        Engine::Transform& flyingCard = CopyToFly(*card).GetTransform();
        // Moving and scaling run at the same time. The wait below lasts just as long, because
        // closing the window destroys the flying card.
        Engine::Move(flyingCard, _flyInTarget->Position(), _flyInDuration).SetEase(_flyInEase).SetUnscaled();
        Engine::Scale(flyingCard, flyingCard.LocalScale() * _flyInEndScale, _flyInDuration).SetEase(_flyInEase).SetUnscaled();
        co_await Engine::UnscaledSeconds(_flyInDuration);
    }
    // AskForCard waits for this result and clears the question when it arrives.
    CloseWindow(std::move(result));
}

Level::SkillDisplay& TrialCardChoiceWindowController::CopyToFly(SkillChoicePurchaseController& card) {
    Level::SkillDisplay& copy = Engine::Instantiate(*_flyingCardPrefab, &(_flyInRoot ? _flyInRoot->GetObject() : GetObject()));
    copy.SetSkill(card.Skill());
    // The copy starts where the original is, and the original is hidden right after, so the card
    // itself seems to take off.
    copy.GetTransform().SetPosition(card.GetTransform().Position());
    card.SetVisible(false);
    _hiddenCard = &card;
    _flyingCard = &copy;
    return copy;
}

void TrialCardChoiceWindowController::OnWindowClosed(bool onPreload) {
    WindowController::OnWindowClosed(onPreload);
    // The game can close the window before Leave has ended. Leave is cancelled first, so that it
    // doesn't go on with a card that is destroyed below.
    std::exchange(_leaving, {}).Cancel();
    if (_flyingCard) Engine::Destroy(&_flyingCard->GetObject());
    // CopyToFly has hidden this display, which stays part of the window, unlike the copy.
    if (_hiddenCard) _hiddenCard->SetVisible(true);
}

void TrialCardChoiceWindowController::Describe(Engine::TypeBuilder<TrialCardChoiceWindowController>& type) {
    using Self = TrialCardChoiceWindowController;
    type.Base<BaseWindowController>();
    type.Fields<&Self::_cardDisplays, &Self::_seasonController, &Self::_rerollVideoButton, &Self::_rerollAvailableToggle, &Self::_rerollCountText,
                &Self::_flyInTarget, &Self::_flyingCardPrefab, &Self::_flyInRoot, &Self::_flyInDelay, &Self::_flyInDuration, &Self::_flyInEndScale,
                &Self::_flyInEase>();
    type.Check([](const Self& window) {
        // Reports only a target without a prefab. No target just means no flight, and without a
        // _flyInRoot the copy is created under the window's own object.
        return window._flyInTarget && !window._flyingCardPrefab ? "No card flies to the flyInTarget. Set a flyingCardPrefab." : "";
    });
}

}  // namespace Entities::Seasonality
