/*
 * Runs the cards of a skill choice and the buttons that deal new ones. On a card, a free claim, a
 * payment, a watched video and a spent skip all lead to OnPurchaseSuccessful, which sells the card
 * once, tells its listeners and locks it. The reroll controller compares the counters of the run
 * with the limits in the config: free rerolls are used up first, then paid ones, while videos have
 * a button and a limit of their own. Each reroll raises its counter before NotifyReroll tells the
 * others. Nearly all widgets are optional, so one code serves different layouts.
 */
#include "game/level/view/skills/SkillCards.h"

#include "engine/input/EventSystem.h"
#include "engine/input/Input.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "framework/core/definitions/ICondition.h"
#include "framework/core/events/Announce.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/IShopping.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/deals/Deal.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/ui/tutorials/TutorialFlag.h"
#include "framework/ui/tutorials/TutorialsManager.h"
#include "game/level/draft/skills/SkillConfig.h"
#include "game/level/draft/skills/SkillManager.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/towers/PlayerVariables.h"
#include "game/level/view/ui/OptionalWidgets.h"
#include "services/ads/IAds.h"
#include "services/ads/buttons/VideoButton.h"
#include "services/ads/skips/SkipitsManager.h"

namespace Entities::Level {

using Orvo::Adverts::IAds;
using Orvo::Core::AGame;
using Orvo::Currencies::CurrencyAmount;
using Orvo::Currencies::CurrencyGlobalData;
using Orvo::Skipits::SkipitsManager;

void SkillChoicePurchaseController::OnCreate() {
    AViewBehaviour::OnCreate();
    if (_mainButton) _mainButton->Clicked.AddListener({this, &SkillChoicePurchaseController::OnMainButtonClicked});
    if (_purchaseButton) _purchaseButton->SignalOnPurchaseSuccess.AddListener({this, &SkillChoicePurchaseController::OnPurchaseSuccessful});
    if (_videoButton) _videoButton->SignalVideoWatched.AddListener({this, &SkillChoicePurchaseController::OnVideoWatched});
    if (_purchaseWithSkipButton) _purchaseWithSkipButton->Clicked.AddListener({this, &SkillChoicePurchaseController::OnSkipitPurchaseClicked});
}

void SkillChoicePurchaseController::OnShow() {
    if (_skipitPurchaseDisplay) _skipitPurchaseDisplay->SetAmount(CurrencyAmount(CurrencyGlobalData::Instance()->SkipIts.Get(), 1));
    // Skips can be won or spent elsewhere while the card is shown, so the card follows their
    // changes.
    if (auto* skips = AGame::Service<SkipitsManager>())
        ListenWhileShown(skips->SkipStateChanged(), {this, &SkillChoicePurchaseController::UpdateSkipItAvailability});
    UpdateSkipItAvailability();
    // Taps only matter for closing the ad overlay, so nothing is watched on cards without one.
    if (_adConfirmOverlayToggle) _taps = WatchTaps();
}

// Cards are reused, so this clears what the previous skill left behind. A null skill is allowed
// and is shown as free.
void SkillChoicePurchaseController::SetSkill(std::shared_ptr<ASkillInstance> skill) {
    _skill = std::move(skill);
    _isSold = false;
    if (_skillDisplay) _skillDisplay->SetSkill(_skill);
    CurrencyAmount price = _skill ? _skill->GetPrice() : CurrencyAmount();
    // A skill without a defined price costs nothing.
    bool isFree = !price.IsDefined() || price.IsFree();
    if (_purchaseButton) _purchaseButton->SetPurchaseCost(price);
    if (_purchaseState) _purchaseState->ApplyState(isFree ? SkillChoicePurchaseState::Free : SkillChoicePurchaseState::Purchasable);
    RefreshRequireAd();
    UpdateSkipItAvailability();
}

void SkillChoicePurchaseController::SetRevealedState(bool revealed, bool instant) { SetToggle(_revealedStateToggle, revealed, instant); }
void SkillChoicePurchaseController::SetVisible(bool visible) { SetToggle(_visibilityToggle, visible, true); }
void SkillChoicePurchaseController::SetAvailable(bool available) { SetToggle(_availabilityToggle, available); }

void SkillChoicePurchaseController::SetClaimable(bool claimable) {
    SetInteractable(claimable);
    SetToggle(_claimableToggle, claimable);
}

void SkillChoicePurchaseController::SetInteractable(bool interactable) {
    // A sold card stays locked, even if the whole choice is made interactable again.
    interactable = interactable && !_isSold;
    if (_mainButton) _mainButton->SetInteractable(interactable);
    if (_purchaseButton && _purchaseButton->PurchaseButton()) _purchaseButton->PurchaseButton()->SetInteractable(interactable);
}

void SkillChoicePurchaseController::RefreshRequireAd() {
    SetToggle(_requireAdToggle, _skill && _skill->RequiresAd());
    // Closes the overlay without animation, so that a new skill doesn't start with the question
    // asked for the last one.
    ShowAdOverlay(false, true);
}

void SkillChoicePurchaseController::SetAdLocationId(const std::string& locationID) {
    if (_videoButton) _videoButton->LocationID = locationID;
}

void SkillChoicePurchaseController::ShowAdOverlay(bool visible, bool instant) { SetToggle(_adConfirmOverlayToggle, visible, instant); }

void SkillChoicePurchaseController::OnMainButtonClicked() {
    if (!_skill || _isSold) return;
    if (!_skill->RequiresAd()) {
        CurrencyAmount price = _skill->GetPrice();
        bool isFree = !price.IsDefined() || price.IsFree() || !_purchaseButton;
        // A priced card passes the click on to the purchase button, which handles the payment. The
        // result comes back through SignalOnPurchaseSuccess.
        return isFree ? OnPurchaseSuccessful() : _purchaseButton->PurchaseButton()->Click();
    }
    auto* skips = AGame::Service<SkipitsManager>();
    // With a free skip active there is nothing to confirm, so the overlay is left out.
    if (skips && skips->IsFreeSkipActive()) return OnSkipitPurchaseClicked();
    ShowAdOverlay(true, false);
    SignalVideoOffered.Dispatch();
    Engine::EventSystem::Select(&GetObject());
}

void SkillChoicePurchaseController::OnSkipitPurchaseClicked() {
    auto* skips = _skill && !_isSold ? AGame::Service<SkipitsManager>() : nullptr;
    if (!skips) return;
    // A skip stands in for the video and is therefore booked under the same location. If none can
    // be spent, the shop for skips opens instead and the card stays unsold.
    if (skips->TryToSpendSkipit(_videoButton ? _videoButton->LocationID : "", 1)) OnPurchaseSuccessful();
    else Orvo::Currencies::IShopping::TryOpenShop(CurrencyGlobalData::Instance()->SkipIts.Get());
}

void SkillChoicePurchaseController::OnVideoWatched() {
    // The card may show another skill by the time the video ends, and only one that needs an ad
    // can be claimed this way.
    if (_skill && _skill->RequiresAd()) OnPurchaseSuccessful();
}

void SkillChoicePurchaseController::OnPurchaseSuccessful() {
    if (_isSold) return;
    // Set before the listeners are called, so a second success signal or a click during the
    // dispatch can't sell the card again.
    _isSold = true;
    SignalSkillPurchased.Dispatch(*this);
    ClaimSkill();
}

void SkillChoicePurchaseController::ClaimSkill() {
    _isSold = true;
    SetInteractable(false);
    ShowAdOverlay(false, false);
    // A card without this toggle counts as face up.
    bool isFaceDown = _revealedStateToggle && !_revealedStateToggle->State();
    if (isFaceDown) SetRevealedState(true, false);
    // A card that was face down gets half a second to turn over before it is marked as sold.
    // ShowSold isn't awaited, so the card is locked at once in both cases.
    ShowSold(isFaceDown ? 0.5f : 0, _skill);
}

// Marks the card as sold after delay seconds, unless it shows another skill by then.
Engine::Task<> SkillChoicePurchaseController::ShowSold(float delay, std::shared_ptr<ASkillInstance> skill) {
    // Real time, because the level may be paused during the choice.
    if (delay > 0) co_await Engine::UnscaledSeconds(delay);
    if (_purchaseState && _isSold && _skill == skill) _purchaseState->ApplyState(SkillChoicePurchaseState::Sold);
}

// Checks the input once per frame, for as long as the task lives. Only the start of a press
// counts: a button held for three frames gives one tap.
Engine::Task<> SkillChoicePurchaseController::WatchTaps() {
    bool wasHeld = false;
    for (;;) {
        bool isHeld = Engine::Input::IsMouseHeld();
        if (isHeld && !wasHeld) HandleTapAnywhere(Engine::Input::MousePosition());
        wasHeld = isHeld;
        for (const Engine::Touch& touch : Engine::Input::Touches()) {
            if (touch.phase == Engine::TouchPhase::Began) HandleTapAnywhere(touch.position);
        }
        co_await Engine::NextFrame();
    }
}

void SkillChoicePurchaseController::HandleTapAnywhere(const Engine::Vector2& position) {
    // The toggle needs no null check, because OnShow starts the watch only if it exists.
    if (!_adConfirmOverlayToggle->State()) return;
    std::vector<Engine::StageObject*> hits = Engine::EventSystem::RaycastAll(position);
    // The first hit is the topmost object. A tap on this card, including its video button, keeps
    // the overlay open, and a tap on anything else or on nothing closes it.
    if (hits.empty() || !hits.front()->IsUnder(GetObject())) ShowAdOverlay(false, false);
}

void SkillChoicePurchaseController::UpdateSkipItAvailability() {
    auto* skips = AGame::Service<SkipitsManager>();
    SetToggle(_skipitsEnabledToggle, skips && skips->SkipitsEnabled());
    for (const auto& states : _skipitStates) {
        // Without the skip service the states stay as they are, and only the toggle above is
        // switched off.
        if (states && skips) states->ApplyState(skips->CurrentSkipAvailable());
    }
}

SkillChoiceRerollController::~SkillChoiceRerollController() = default;

// Returns null without a skill manager. Initialize checks this once, and the methods that need the
// config build on _isActive.
static SkillConfig* Config() {
    auto* skills = AGame::Service<SkillManager>();
    return skills ? skills->Config() : nullptr;
}

void SkillChoiceRerollController::Initialize(RunInstance* run, Orvo::Tutorials::TutorialFlag* tutorial, SkillChoiceType choiceType) {
    _run = run;
    _tutorial = tutorial;
    _choiceType = choiceType;
    // Rerolls need a run to count them in and a config with their limits. Cards that are revealed
    // one by one can't be exchanged.
    _isActive =
        _run && Config() && choiceType != SkillChoiceType::EliteReveal && Orvo::Conditions::ConditionExtensions::TryEvaluate(_rerollActiveCondition);
    if (_freeRerollButton) _subscriptions.Listen(_freeRerollButton->Clicked, {this, &SkillChoiceRerollController::OnFreeRerollClicked});
    // A change of currency only affects what the player can afford, so the counters and limits
    // aren't refreshed here.
    if (auto* currencies = AGame::Service<Orvo::Currencies::ICurrencyManager>())
        _subscriptions.Listen(currencies->SignalOnCurrencyChange(), {this, &SkillChoiceRerollController::RefreshEnoughRerollToggle});
    if (_adRerollButton) {
        // The video signals are passed on, so the owner can react to the ad without knowing the
        // button.
        _subscriptions.Listen(_adRerollButton->SignalVideoStarted, {&SignalVideoStarted, &Engine::Signal<>::Dispatch});
        _subscriptions.Listen(_adRerollButton->SignalVideoClosed, {&SignalVideoClosed, &Engine::Signal<bool>::Dispatch});
        _subscriptions.Listen(_adRerollButton->SignalVideoWatched, {this, &SkillChoiceRerollController::OnRerollAdWatched});
    }
    RefreshAvailability();
}

bool SkillChoiceRerollController::IsLimitReached() const {
    // With 3 paid rerolls per run, the limit is reached once the counter is 3. Without a limit the
    // counter only affects the price.
    return Config()->HasCurrencyRerollLimit() && _run->CurrencyRerollCount >= Config()->CurrencyRerollsPerRun;
}

bool SkillChoiceRerollController::SellsRerolls() const {
    return _isActive && IsUsualChoice() && !IsLimitReached() && Orvo::Conditions::ConditionExtensions::TryEvaluate(_paidRerollCondition);
}

int SkillChoiceRerollController::FreeRerollsLeft() const {
    PlayerVariables* player = CurrentLevel::Variables();
    // Adds the player's bonus to the config's number and subtracts what was used: 1 + 2 - 1 leaves
    // 2. Without player variables the bonus is 0.
    return Config()->FreeRerollsPerRun + (player ? player->FreeReroll().CurrentValue() : 0) - _run->FreeRerollCount;
}

bool SkillChoiceRerollController::IsTutorialCompleted() const {
    // A missing tutorial or tutorial manager counts as completed, or rerolls would stay blocked
    // for good.
    return !_tutorial || !AGame::IsServiceRegistered<Orvo::Tutorials::TutorialsManager>() || _tutorial->IsCompleted();
}

bool SkillChoiceRerollController::IsNextFree() const { return IsTutorialCompleted() && IsUsualChoice() && FreeRerollsLeft() > 0; }

void SkillChoiceRerollController::RefreshAvailability() {
    SetToggle(_rerollActiveToggle, _isActive, true);
    if (!_isActive) return;
    auto show = [](const Engine::Ref<Engine::Text>& text, int number) {
        if (text) text->SetText(std::to_string(number));
    };
    const SkillConfig& config = *Config();
    // Without its button a free reroll can't be used, so it doesn't hold back the video offer
    // below.
    bool hasFree = _freeRerollButton && IsNextFree();
    SetToggle(_toggleFreeRerollAvailable, hasFree, true);
    show(_freeRerollsRemainingText, FreeRerollsLeft());

    for (const auto& price : {_rerollCurrencyDisplay, _priceBesideOffer}) {
        if (price) price->SetAmount(GetRerollCurrencyCost());
    }
    SetToggle(_toggleCurrencyRerollLimited, config.HasCurrencyRerollLimit(), true);
    show(_currencyRerollsRemainingText, config.CurrencyRerollsPerRun - _run->CurrencyRerollCount);
    SetToggle(_toggleCurrencyRerollAvailable, SellsRerolls(), true);

    int videosLeft = config.AdRerollsPerRun - _run->AdRerollCount;
    // Videos are offered only after the free rerolls are used up, so nobody watches an ad for
    // something that is still free.
    bool hasVideo = IsTutorialCompleted() && !hasFree && videosLeft > 0 && _adRerollButton && AGame::IsServiceRegistered<IAds>();
    SetToggle(_toggleAdRerollAvailable, hasVideo, true);
    show(_adRerollsRemainingText, videosLeft);
    // Comes last and also updates the reroll button.
    RefreshEnoughRerollToggle();
}

// Offers more of the currency only if the next reroll costs some.
void SkillChoiceRerollController::RefreshEnoughRerollToggle() {
    if (!_isActive) return;
    auto* skills = AGame::Service<SkillManager>();
    bool isNextPaid = IsTutorialCompleted() && SellsRerolls() && !IsNextFree();
    SetToggle(_isLowOnRerollsToggle, isNextPaid && skills && skills->IsLowOnRerolls(GetRerollCurrencyCost()), true);
    // The button reads the state of the toggle set above, so this order matters.
    RefreshRerollButton();
}

// Updates the reroll button. While the player can't pay for new cards, it is disabled, or hidden if the missing currency is offered in its place.
void SkillChoiceRerollController::RefreshRerollButton() {
    if (!_freeRerollButton || !_isActive) return;
    auto* currencies = AGame::Service<Orvo::Currencies::ICurrencyManager>();
    // Without a currency manager the balance is unknown and the button stays usable.
    bool canReroll = !currencies || IsNextFree() || currencies->HasEnoughCurrency(GetRerollCurrencyCost());
    bool isOffered = _isLowOnRerollsToggle && _isLowOnRerollsToggle->State();
    _freeRerollButton->SetInteractable(_isInteractable && canReroll);
    // If the price is 2 and the player has 1, the button disappears while the offer is shown.
    // Without an offer it stays visible but disabled. A free reroll always shows it.
    _freeRerollButton->GetObject().SetActive(IsNextFree() || (SellsRerolls() && (canReroll || !isOffered)));
}

CurrencyAmount SkillChoiceRerollController::GetRerollCurrencyCost() const {
    // Only paid rerolls count towards the price; free ones and videos don't change it.
    return {CurrencyGlobalData::Instance()->Reroll.Get(), static_cast<double>(Config()->GetCurrencyRerollCost(_run ? _run->CurrencyRerollCount : 0))};
}

void SkillChoiceRerollController::SetInteractable(bool interactable) {
    // Remembered, because later refreshes need it and the click and video handlers check it too.
    _isInteractable = interactable;
    RefreshRerollButton();
    auto* video = _adRerollButton ? _adRerollButton->GetComponent<Engine::Button>() : nullptr;
    // The video button sleeps while this object is held. Releasing it ends the sleep without
    // touching other reasons the button may have for being disabled.
    _filmSleep = interactable || !video ? nullptr : std::make_unique<Engine::SelectableSleep>(video);
}

void SkillChoiceRerollController::OnFreeRerollClicked() {
    if (!_run || !_isInteractable) return;
    // Free rerolls go first, so the player never pays while one is left.
    if (IsNextFree()) {
        ++_run->FreeRerollCount;
        return NotifyReroll(SkillChoiceRerollType::Free);
    }
    if (!SellsRerolls()) return;
    // Must be read before the purchase, because give raises the counter that the price depends on.
    // The event then reports what was really paid.
    CurrencyAmount price = GetRerollCurrencyCost();
    // The counter rises only as part of the purchase, so a failed one leaves the limit and the
    // next price unchanged.
    auto give = [this] { return ++_run->CurrencyRerollCount, true; };
    if (!Orvo::Currencies::TryBuy({price}, give)) return SignalRerollFailed.Dispatch();
    NotifyReroll(SkillChoiceRerollType::Currency, price);
}

void SkillChoiceRerollController::OnRerollAdWatched() {
    if (!_run || !_isInteractable) return;
    // The limit is checked again here, because the counter may have changed since the button was
    // shown.
    if (_run->AdRerollCount >= Config()->AdRerollsPerRun) return Debug::LogWarning("No ad rerolls left for this run.", this);
    ++_run->AdRerollCount;
    NotifyReroll(SkillChoiceRerollType::Ad);
}

void SkillChoiceRerollController::NotifyReroll(SkillChoiceRerollType type, const CurrencyAmount& cost) {
    // The listeners run first, with the counter already raised. The event is announced after them.
    SignalRerolled.Dispatch();
    auto* skills = AGame::Service<SkillManager>();
    int choice = skills ? skills->SkillChoiceIndex() : 0;
    Orvo::Core::Announce("Other cards were dealt", EventSkillChoiceRerollUsed{.RerollType = type, .SkillChoiceIndex = choice, .Cost = cost});
}

void SkillChoicePurchaseController::Describe(Engine::TypeBuilder<SkillChoicePurchaseController>& type) {
    using Self = SkillChoicePurchaseController;
    type.Base<AViewBehaviour>();
    type.Fields<&Self::_skillDisplay, &Self::_mainButton, &Self::_purchaseButton, &Self::_availabilityToggle, &Self::_claimableToggle>();
    type.Field<&Self::_adConfirmOverlayToggle>().FormerName("adWatchOverlayToggle");
    type.Fields<&Self::_videoButton, &Self::_skipitStates, &Self::_skipitPurchaseDisplay, &Self::_purchaseWithSkipButton,
                &Self::_skipitsEnabledToggle, &Self::_requireAdToggle, &Self::_revealedStateToggle, &Self::_visibilityToggle>();
    // Ties the states of the widget to the values of the enum that SetSkill and ShowSold apply.
    type.Field<&Self::_purchaseState>().Shows<SkillChoicePurchaseState>();
}

// Registers the widgets and the two conditions. The run, the tutorial and the type of choice are
// given to Initialize instead.
void SkillChoiceRerollController::Describe(Engine::TypeBuilder<SkillChoiceRerollController>& type) {
    using Self = SkillChoiceRerollController;
    type.Fields<&Self::_rerollActiveCondition, &Self::_rerollActiveToggle, &Self::_freeRerollButton, &Self::_freeRerollsRemainingText,
                &Self::_toggleFreeRerollAvailable, &Self::_rerollCurrencyDisplay, &Self::_priceBesideOffer, &Self::_toggleCurrencyRerollLimited,
                &Self::_currencyRerollsRemainingText, &Self::_toggleCurrencyRerollAvailable, &Self::_adRerollButton, &Self::_adRerollsRemainingText,
                &Self::_toggleAdRerollAvailable, &Self::_isLowOnRerollsToggle, &Self::_paidRerollCondition>();
}

}  // namespace Entities::Level
