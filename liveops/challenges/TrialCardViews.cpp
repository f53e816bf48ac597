#include "liveops/challenges/TrialCardViews.h"

#include "engine/objects/Instantiate.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/ui/window/WindowDefinition.h"
#include "liveops/challenges/ChallengeLevelContext.h"
#include "liveops/seasons/SeasonController.h"
#include "services/ads/buttons/VideoButton.h"

namespace Entities::Seasonality {

using Orvo::View::SetNumber;
using Orvo::View::SetText;
using Orvo::View::SetToggle;
using Level::SkillChoicePurchaseController;

// Choice window

void TrialCardChoiceWindowController::PrepareToOpenWindow(Context& context) {
    _isClosing = false;
    _rerollsUsed = 0;
    if (_seasonController) _seasonController->SetSeason(context.Module ? context.Module->ParentSeason() : nullptr);
    _cardDisplays.TryFindAndIncludeExistingObjects();
    PopulateCards(context.Choices);
    RefreshRerollState();
    if (_rerollVideoButton) _rerollVideoButton->SignalVideoWatched.AddListener({this, &TrialCardChoiceWindowController::OnRerollVideoWatched});
}

void TrialCardChoiceWindowController::PopulateCards(const Level::SkillInstances& choices) {
    _shown = choices;
    _cardDisplays.UpdateActiveStates(static_cast<int>(choices.size()));
    for (int i = 0; i < std::ssize(choices); ++i) {
        SkillChoicePurchaseController& card = _cardDisplays[i];
        choices[i]->OverrideAdRequirement(false);
        card.SetAvailable(true);
        card.SetVisible(true);
        card.SetSkill(choices[i]);
        card.SetClaimable(true);
        card.SetRevealedState(true, true);
        card.SetInteractable(true);
        card.SignalSkillPurchased.AddListener({this, &TrialCardChoiceWindowController::OnCardSelected});
    }
}

Level::SkillInstances TrialCardChoiceWindowController::OtherCards() const {
    const Context& context = CurrentContext();
    bool mayAsk = context.Module && _rerollsUsed < context.Module->MaxRerollsPerRun();
    return mayAsk ? context.Module->PickRandomChoices(context.RunSkills, _shown) : Level::SkillInstances();
}

void TrialCardChoiceWindowController::RefreshRerollState() {
    int all = CurrentContext().Module ? CurrentContext().Module->MaxRerollsPerRun() : 0;
    SetToggle(_rerollAvailableToggle, !OtherCards().empty(), true);
    SetText(_rerollCountText, fmt::format("{}/{}", std::max(all - _rerollsUsed, 0), all));
}

void TrialCardChoiceWindowController::OnRerollVideoWatched() {
    auto others = _isClosing ? Level::SkillInstances() : OtherCards();
    if (others.empty()) return;
    ++_rerollsUsed;
    PopulateCards(others);
    RefreshRerollState();
}

// Stores the card before the animation starts, so that it can't be lost.
void TrialCardChoiceWindowController::OnCardSelected(SkillChoicePurchaseController& card) {
    for (SkillChoicePurchaseController& any : _cardDisplays.Items()) any.SetInteractable(false);
    if (std::exchange(_isClosing, true)) return;
    if (CurrentContext().Module && card.Skill()) CurrentContext().Module->TryStoreCard(*card.Skill());
    _leave = Leave(&card);
}

Engine::Task<> TrialCardChoiceWindowController::Leave(Engine::Ref<SkillChoicePurchaseController> card) {
    TrialCardChoiceResult result{card->Skill()};
    co_await Engine::UnscaledSeconds(_flyInDelay);
    if (_flyInTarget && _flyingCardPrefab && card) {
        Engine::Transform& flying = CopyToFly(*card).GetTransform();
        Engine::Move(flying, _flyInTarget->Position(), _flyInDuration).SetEase(_flyInEase).SetUnscaled();
        Engine::Scale(flying, flying.LocalScale() * _flyInEndScale, _flyInDuration).SetEase(_flyInEase).SetUnscaled();
        co_await Engine::UnscaledSeconds(_flyInDuration);
    }
    CloseWindow(std::move(result));
}

Level::SkillDisplay& TrialCardChoiceWindowController::CopyToFly(SkillChoicePurchaseController& card) {
    Level::SkillDisplay& copy = Engine::Instantiate(*_flyingCardPrefab, &(_flyInRoot ? _flyInRoot->GetObject() : GetObject()));
    copy.SetSkill(card.Skill());
    copy.GetTransform().SetPosition(card.GetTransform().Position());
    card.SetVisible(false);
    _hiddenCard = &card;
    _flyingCard = &copy;
    return copy;
}

void TrialCardChoiceWindowController::OnWindowClosed(bool onPreload) {
    WindowController::OnWindowClosed(onPreload);
    std::exchange(_leave, {}).Cancel();
    if (_flyingCard) Engine::Destroy(&_flyingCard->GetObject());
    if (_hiddenCard) _hiddenCard->SetVisible(true);
    if (_rerollVideoButton) _rerollVideoButton->SignalVideoWatched.RemoveListener({this, &TrialCardChoiceWindowController::OnRerollVideoWatched});
    for (SkillChoicePurchaseController& card : _cardDisplays.Items()) {
        card.SignalSkillPurchased.RemoveListener({this, &TrialCardChoiceWindowController::OnCardSelected});
    }
}

// Collection

void TrialCardButtonComponent::InitializeModule() {
    if (_openCollectionButton) _openCollectionButton->Clicked.AddListener({this, &TrialCardButtonComponent::OnOpenCollectionClicked});
}
void TrialCardButtonComponent::TerminateModule() {
    if (_openCollectionButton) _openCollectionButton->Clicked.RemoveListener({this, &TrialCardButtonComponent::OnOpenCollectionClicked});
}
void TrialCardButtonComponent::OnOpenCollectionClicked() {
    if (Module() && _collectionWindow) _collectionWindow->OpenWindow(Module()->ParentSeason());
}
void TrialCardButtonComponent::Refresh() {
    ASeasonModuleComponent::Refresh();
    if (!Module()) return;
    auto count = Module()->StoredCards().size();
    SetText(_cardCountText, Module()->MaxStoredCards() > 0 ? fmt::format("{}/{}", count, Module()->MaxStoredCards()) : fmt::format("{}", count));
    SetToggle(_hasCardsToggle, count > 0);
}

void TrialCardCollectionListComponent::Refresh() {
    ASeasonModuleComponent::Refresh();
    if (!Module() || !_cardDisplays.Parent()) return;
    const auto& cards = Module()->StoredCards();
    SetNumber(_ownedCardsText, static_cast<int>(cards.size()));
    SetNumber(_maxCardsText, Module()->MaxStoredCards());
    SetToggle(_hasCardsToggle, !cards.empty());
    _cardDisplays.UpdateActiveStates(static_cast<int>(cards.size()));
    for (int i = 0; i < std::ssize(cards); ++i) _cardDisplays[i].SetSkill(cards[i]);
}

void CurrentRunTrialCardButtonView::OnCreate() {
    ALevelViewBehaviour::OnCreate();
    if (_button) _button->Clicked.AddListener({this, &CurrentRunTrialCardButtonView::OnClicked});
}
void CurrentRunTrialCardButtonView::OnRunInstanceLinked(Level::RunInstance& run) {
    auto* level = ChallengeLevelContext::Of(&run);
    _cards = level && level->Season() ? level->Season()->TryGetModule<TrialCardModule>() : nullptr;
    SetToggle(_enabledToggle, static_cast<bool>(_cards), true);
}
void CurrentRunTrialCardButtonView::OnClicked() {
    if (_cards && _collectionWindow) _collectionWindow->OpenWindow(_cards->ParentSeason());
}

void TrialCardChoiceWindowController::Describe(Engine::TypeBuilder<TrialCardChoiceWindowController>& type) {
    using Self = TrialCardChoiceWindowController;
    type.Base<BaseWindowController>();
    type.Fields<&Self::_cardDisplays, &Self::_seasonController, &Self::_rerollVideoButton, &Self::_rerollAvailableToggle, &Self::_rerollCountText,
                &Self::_flyInTarget, &Self::_flyingCardPrefab, &Self::_flyInRoot, &Self::_flyInDelay, &Self::_flyInDuration, &Self::_flyInEndScale,
                &Self::_flyInEase>();
}
void TrialCardButtonComponent::Describe(Engine::TypeBuilder<TrialCardButtonComponent>& type) {
    type.Base<ABaseSeasonModuleComponent>();
    type.Fields<&TrialCardButtonComponent::_openCollectionButton, &TrialCardButtonComponent::_collectionWindow,
                &TrialCardButtonComponent::_cardCountText, &TrialCardButtonComponent::_hasCardsToggle>();
}
void TrialCardCollectionListComponent::Describe(Engine::TypeBuilder<TrialCardCollectionListComponent>& type) {
    type.Base<ABaseSeasonModuleComponent>();
    type.Fields<&TrialCardCollectionListComponent::_cardDisplays, &TrialCardCollectionListComponent::_ownedCardsText,
                &TrialCardCollectionListComponent::_maxCardsText, &TrialCardCollectionListComponent::_hasCardsToggle>();
}
void CurrentRunTrialCardButtonView::Describe(Engine::TypeBuilder<CurrentRunTrialCardButtonView>& type) {
    type.Base<AViewBehaviour>();
    type.Fields<&CurrentRunTrialCardButtonView::_button, &CurrentRunTrialCardButtonView::_collectionWindow,
                &CurrentRunTrialCardButtonView::_enabledToggle>();
}

}  // namespace Entities::Seasonality
