/*
 * Declares the views around trial cards: a window that offers cards to choose from, two season
 * components for the kept cards, and a button for use during a run. The season components are tied
 * to TrialCardModule by their base class, while the run button holds its own reference to the
 * module. In the choice window, a selected card passes from OnCardSelected to the asynchronous
 * Leave, whose task and cards are kept as fields.
 */
#pragma once

#include "engine/tween/Ease.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/window/WindowController.h"
#include "game/level/view/skills/SkillCards.h"
#include "game/level/view/ui/LevelView.h"
#include "liveops/challenges/TrialCardModule.h"
#include "liveops/seasons/SeasonComponents.h"

namespace Orvo::Seasonality {
// A forward declaration is enough, because the window holds the controller only through an
// Engine::Ref.
class SeasonController;
}

namespace Entities::Seasonality {

// Offers cards of the run that has just ended. The chosen card flies to _flyInTarget, where the player finds it later.
class TrialCardChoiceWindowController : public Orvo::View::WindowController<TrialCardChoiceContext> {
public:
    static void Describe(Engine::TypeBuilder<TrialCardChoiceWindowController>& type);

protected:
    void PrepareToOpenWindow(Context& context) override;
    void OnWindowClosed(bool onPreload) override;

private:
    void PopulateCards(const Level::SkillInstances& choices);
    void RefreshRerollState();
    // Returns cards that another video ad would show, or an empty list if there are none or no rerolls are left.
    Level::SkillInstances OtherCards() const;
    void OnRerollVideoWatched();
    void OnCardSelected(Level::SkillChoicePurchaseController& card);
    // Takes a Ref by value, where OnCardSelected takes a plain reference. A reference parameter of
    // a coroutine would dangle if the card were destroyed while the task is suspended.
    Engine::Task<> Leave(Engine::Ref<Level::SkillChoicePurchaseController> card);
    Level::SkillDisplay& CopyToFly(Level::SkillChoicePurchaseController& card);

    Orvo::CustomUI::DynamicStageObjectList<Level::SkillChoicePurchaseController> _cardDisplays;
    Engine::Ref<Orvo::Seasonality::SeasonController> _seasonController;
    Engine::Ref<Orvo::Adverts::VideoButton> _rerollVideoButton;
    Orvo::View::ToggleRef _rerollAvailableToggle;
    Orvo::View::TextRef _rerollCountText;
    Engine::Ref<Engine::Transform> _flyInTarget;
    Engine::Ref<Engine::Transform> _flyInRoot;
    // A SkillDisplay, not a SkillChoicePurchaseController like the offered cards, so the card that
    // flies is a separate object and can't be an entry of _cardDisplays.
    Engine::Ref<Level::SkillDisplay> _flyingCardPrefab;
    float _flyInDelay = 0.5f;
    float _flyInDuration = 0.6f;
    float _flyInEndScale = 0.3f;
    // InQuad squares the progress: after half of the time the card has covered a quarter of the
    // way, so it starts slowly and arrives at its highest speed.
    Engine::Ease _flyInEase = Engine::Ease::InQuad;

    bool _isClosing = false;
    int _rerollsUsed = 0;
    Level::SkillInstances _shown;
    Engine::Task<> _leave;
    Engine::Ref<Level::SkillDisplay> _flyingCard;
    Engine::Ref<Level::SkillChoicePurchaseController> _hiddenCard;
};

// Shows how many cards the player keeps, and a button that opens the collection.
class TrialCardButtonComponent : public Orvo::Seasonality::ASeasonModuleComponent<TrialCardModule> {
public:
    static void Describe(Engine::TypeBuilder<TrialCardButtonComponent>& type);
    void Refresh() override;

protected:
    void InitializeModule() override;
    void TerminateModule() override;

private:
    void OnOpenCollectionClicked();
    Engine::Ref<Engine::Button> _openCollectionButton;
    Engine::Ref<Orvo::View::WindowDefinition> _collectionWindow;
    Orvo::View::TextRef _cardCountText;
    Orvo::View::ToggleRef _hasCardsToggle;
};

// Has no hooks for starting or ending the module, unlike the button component above, so its texts,
// toggle and cards depend on Refresh being called.
class TrialCardCollectionListComponent : public Orvo::Seasonality::ASeasonModuleComponent<TrialCardModule> {
public:
    static void Describe(Engine::TypeBuilder<TrialCardCollectionListComponent>& type);
    void Refresh() override;

private:
    Orvo::CustomUI::DynamicStageObjectList<Level::SkillDisplay> _cardDisplays;
    Orvo::View::TextRef _ownedCardsText;
    Orvo::View::TextRef _maxCardsText;
    Orvo::View::ToggleRef _hasCardsToggle;
};

// A button that opens the collection during a run.
class CurrentRunTrialCardButtonView : public Level::ALevelViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<CurrentRunTrialCardButtonView>& type);

protected:
    void OnCreate() override;
    void OnRunInstanceLinked(Level::RunInstance& run) override;

private:
    void OnClicked();
    Engine::Ref<Engine::Button> _button;
    Engine::Ref<Orvo::View::WindowDefinition> _collectionWindow;
    Orvo::View::ToggleRef _enabledToggle;
    Engine::Ref<TrialCardModule> _cards;
};

}  // namespace Entities::Seasonality
