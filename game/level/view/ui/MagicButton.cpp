/*
 * Runs a button that offers a choice of skills during one wave of a run, and the window that sells
 * it. Initialize settles the wave, OnWaveStarted shows the button in it, and a click starts
 * OfferChoice, which picks a card, pauses the battle and waits for the window. The window accepts
 * a watched ad or a purchase, opens the skill choice and closes with the result. The controller
 * writes that result into the run's MagicButtonResult, which Initialize reads when the run is
 * restored.
 */
#include "game/level/view/ui/MagicButton.h"

#include "engine/math/Random.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/events/Announce.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/stats/unlockables/IRequirement.h"
#include "framework/ui/window/WindowManager.h"
#include "game/level/draft/skills/SkillManager.h"
#include "game/level/fight/flow/LevelStateController.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/view/skills/SkillDisplay.h"
#include "game/level/view/ui/OptionalWidgets.h"
#include "services/ads/buttons/VideoButton.h"

namespace Entities::Level {

using Orvo::Core::AGame;
using Orvo::Currencies::CurrencyAmount;

// Without a TakenCount no offer is free. With a FreeCount of 2, the offers made at counts 0 and 1
// are free, and the one at count 2 is not.
bool MagicButtonConfig::IsFree() const { return TakenCount && TakenCount->GetValue() < FreeCount; }

void MagicButtonController::OnCreate() {
    AViewBehaviour::OnCreate();
    if (_button) _button->Clicked.AddListener({this, &MagicButtonController::OnClicked});
}

void MagicButtonController::Reset() {
    _runSubscriptions.End();
    _run = nullptr;
    _visit = {};
    Show(false);
}

void MagicButtonController::Show(bool isVisible) {
    if (_button) _button->GetObject().SetActive(isVisible);
}

void MagicButtonController::Initialize(RunInstance& run, const std::optional<TraderVisit>& before) {
    // Clears the previous run before the checks, so that each early return leaves the button
    // hidden, without a listener and with nothing on sale.
    Reset();
    if (!_config || !_config->Enabled || !Orvo::Conditions::ConditionExtensions::TryEvaluate(_config->Requirement)) return;
    if (run.LevelContext().IsChallenge()) return;
    // A saved decision replaces the random one even if its wave is -1, so a restart gives no
    // second chance. If the roll fails, the wave keeps its default of -1.
    if (before) _visit = *before;
    else if (Engine::Random::Value() <= _config->ChanceToDisplay)
        _visit.Wave = Engine::Random::Range(_config->MinWaveToSpawnIn, _config->MaxWaveToSpawnIn);
    if (_visit.Ware && !_visit.Ware->IsValid()) _visit.Ware = nullptr;
    // In a run that was restored after a restart, the button may have appeared already. It appears again if it wasn't used.
    bool hasAppeared = !run.MagicButtonResult.empty();
    // The text ends with the number of the last reported result. "MagicButton:4:0" means shown but
    // not used, so the button is due again in the run's current wave; an ending of ":1" or ":2"
    // means the offer was taken, and -1 rules the button out.
    if (hasAppeared) _visit.Wave = run.MagicButtonResult.ends_with(":0") ? run.WaveIndex() : -1;
    if (_visit.Wave < 0) return;
    _run = run.shared_from_this();
    _runSubscriptions.Listen(run.WaveStarted(), {this, &MagicButtonController::OnWaveStarted});
}

void MagicButtonController::OnWaveStarted(int waveIndex) {
    if (waveIndex != _visit.Wave) return;
    // Records the appearance as soon as the button is shown, so a restart before any click still
    // finds it in MagicButtonResult.
    Report(MagicButtonType::NotUsed);
    _showing = ShowWhileEnemiesRemain();
}

static ALevelState* LevelState() {
    LevelStateController* states = CurrentLevel::States();
    return states ? states->CurrentState() : nullptr;
}

// A missing level state counts as more to fight, so it doesn't hide the button.
static bool HasMoreToFight() { return !LevelState() || LevelState()->HasMoreToFight(); }

Engine::Task<> MagicButtonController::ShowWhileEnemiesRemain() {
    Show(true);
    co_await Engine::While(&HasMoreToFight);
    Show(false);
}

// Needs a linked run. The wave listener is only added once _run is set, and OfferChoice checks
// _run before it calls this.
void MagicButtonController::Report(MagicButtonType result) {
    _run->MagicButtonResult = fmt::format("MagicButton:{}:{}", _visit.Wave, static_cast<int>(result));
}

// Sells nothing while the battle is suspended, because it may be lost, and then the player couldn't use the card.
void MagicButtonController::OnClicked() {
    bool isSuspended = LevelState() && LevelState()->IsSuspended();
    // An offer that is still waiting for its window blocks further clicks, so there is one window
    // at a time.
    if (!isSuspended && _run && _window && _offer.IsDone()) _offer = OfferChoice();
}

std::shared_ptr<ASkillInstance> MagicButtonController::FindCardForSale() {
    auto* skills = AGame::Service<SkillManager>();
    SkillChoiceType type = _config->SkillChoiceType;
    // Keeps the card the player has already seen as long as it can still be offered. Without a
    // skill manager, the stored card is returned as it is, possibly null.
    if (!skills || (_visit.Ware && skills->CanOffer(_visit.Ware, skills->GetSkillGenerationParams(type)))) return _visit.Ware;
    _visit.Ware = skills->FindCardForSale(type);
    skills->Choices().PromisedChanged.Dispatch();  // saves the card, so that a restart doesn't replace it
    return _visit.Ware;
}

// Pauses the battle while the window is open. If the window can't be opened, the battle continues.
Engine::Task<> MagicButtonController::OfferChoice() {
    std::shared_ptr<ASkillInstance> cardForSale = FindCardForSale();
    // A null card means that nothing is left to sell only if the skill manager exists. Without the
    // manager, the window opens without a card.
    if (!cardForSale && AGame::IsServiceRegistered<SkillManager>())
        co_return Show(false);  // hides the button, because the player already has all cards
    Orvo::View::WindowReturnData answer;
    {
        auto* time = AGame::Service<TimeScaleManager>();
        // The pause belongs to this block, so it ends both when the window has closed and on the
        // early return.
        TimeScaleManager::Pause pause = time ? TimeScaleManager::Pause(*time) : TimeScaleManager::Pause();
        Orvo::View::WindowDetail* window = _window->OpenWindow(MagicButtonWindowContext{_config, cardForSale});
        if (!window) co_return;
        answer = co_await window->WaitForClosed();
    }
    auto* result = answer.TryCastResult<MagicButtonType>();
    // The run is checked again because Reset may have cleared it during the wait. Closing the
    // window without a result leaves the button visible, so the player can come back to the offer.
    if (!result || !_run) co_return;
    Report(*result);
    Show(false);
}

void MagicButtonWindow::OnCreate() {
    WindowController::OnCreate();
    if (_videoButton) {
        // Blocks the purchase while the video plays, so the player can't pay for an offer the ad
        // is about to grant. When the video closes, the purchase is possible again unless the
        // offer has been accepted.
        _videoButton->SignalVideoStarted.AddListener({this, [this] { SetCanBuy(false); }});
        _videoButton->SignalVideoWatched.AddListener({this, [this] { Accept(MagicButtonType::Ad); }});
        _videoButton->SignalVideoClosed.AddListener({this, [this](bool) { SetCanBuy(!_isAccepted); }});
    }
    if (_currencyButton) _currencyButton->SignalOnPurchaseSuccess.AddListener({this, &MagicButtonWindow::OnPurchased});
}

void MagicButtonWindow::PrepareToOpenWindow(Context& context) {
    const MagicButtonConfig& config = *context.Config;
    _isAccepted = false;
    SetCanBuy(true);
    if (_videoButton) _videoButton->LocationID = config.AdPlacement;
    SetToggle(_isPurchaseWithCurrencyAvailable, config.CurrencyCost.IsToggled, true);
    if (_currencyButton && config.CurrencyCost.IsToggled) {
        const CurrencyAmount& price = config.CurrencyCost.Value();
        // A free offer still goes through the currency button, at a price of 0. The price keeps
        // its currency definition, without which ShowWhetherPlayerCanPay would return early.
        _currencyButton->SetPurchaseCost(config.IsFree() ? CurrencyAmount(price.Definition(), 0) : price);
        ShowWhetherPlayerCanPay();
    }
    SetToggle(_isFree, config.IsFree(), true);
    if (_ware) _ware->GetObject().SetActive(context.Ware != nullptr);
    if (_ware && context.Ware) _ware->SetSkill(context.Ware);
}

void MagicButtonWindow::ShowWhetherPlayerCanPay() {
    auto* currencies = AGame::Service<Orvo::Currencies::ICurrencyManager>();
    if (!currencies || !_currencyButton || !_currencyButton->PurchaseCost().Definition()) return;
    SetToggle(_hasEnoughCurrency, currencies->HasEnoughCurrency(_currencyButton->PurchaseCost()), true);
}

void MagicButtonWindow::OnPurchased() {
    const CurrencyAmount& cost = _currencyButton->PurchaseCost();
    // Must run before Accept, which sets _isAccepted. Free offers and repeated purchases are not
    // announced as payments.
    if (!_isAccepted && !cost.IsFree()) Orvo::Core::Announce("The trader was paid", EventCardsPaid{.Placement = "magic_button", .Cost = cost});
    Accept(MagicButtonType::Currency);
}

// Opens only one choice, even if the player pays again while the window closes.
void MagicButtonWindow::Accept(MagicButtonType result) {
    auto* skills = AGame::Service<SkillManager>();
    // Sets the flag and reads its old value in one step, so a second call returns here.
    if (std::exchange(_isAccepted, true) || !skills) return;
    SkillChoiceWindowContext choice;
    choice.SkillChoiceType = CurrentContext().Config->SkillChoiceType;
    choice.ChoicesPerRound = choice.SkillChoiceType == SkillChoiceType::EliteReveal ? 3 : 1;
    // The card shown in the window is promised to the choice, so the player gets to see what was
    // advertised.
    choice.PromisedSkill = CurrentContext().Ware;
    // Ads, payments and free offers all pass through here, so each of them uses up one of the free
    // offers.
    if (const auto& count = CurrentContext().Config->TakenCount) count->SetValue(count->GetValue() + 1, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    skills->OpenSkillChoiceWindow(choice, "1", false);
    SetCanBuy(false);
    // Hands the result to OfferChoice, which is waiting for the window to close and then records
    // it and hides the button.
    CloseWindow(result);
}

void MagicButtonWindow::SetCanBuy(bool canBuy) {
    if (_currencyButton && _currencyButton->PurchaseButton()) _currencyButton->PurchaseButton()->SetInteractable(canBuy);
}

void MagicButtonConfig::Describe(Engine::TypeBuilder<MagicButtonConfig>& type) {
    using Self = MagicButtonConfig;
    type.Both("Enabled", &Self::Enabled);
    type.Both("SkillChoiceType", &Self::SkillChoiceType);
    // Some names differ from their members, as DisplayChance does from ChanceToDisplay. Change a
    // string here only together with the data that uses it.
    type.Both("DisplayChance", &Self::ChanceToDisplay).Between(0, 1);
    type.Both("MinSpawnWave", &Self::MinWaveToSpawnIn);
    type.Both("MaxSpawnWave", &Self::MaxWaveToSpawnIn);
    type.Both("Requirement", &Self::Requirement);
    type.Both("AdPlacement", &Self::AdPlacement).field.Names("ad placement");
    type.Both("CurrencyCost", &Self::CurrencyCost);
    type.Fields<&Self::TakenCount, &Self::FreeCount>();
}
void TraderVisit::Describe(Engine::TypeBuilder<TraderVisit>& type) { type.Saved<&TraderVisit::Wave, &TraderVisit::Ware>(); }
void MagicButtonController::Describe(Engine::TypeBuilder<MagicButtonController>& type) {
    type.Base<AViewBehaviour>();
    type.Field("magicButtonConfig", &MagicButtonController::_config);
    type.Field("magicButtonWindow", &MagicButtonController::_window);
    type.Field<&MagicButtonController::_button>();
}
void MagicButtonWindow::Describe(Engine::TypeBuilder<MagicButtonWindow>& type) {
    using Self = MagicButtonWindow;
    type.Base<BaseWindowController>();
    type.Fields<&Self::_videoButton, &Self::_currencyButton, &Self::_isPurchaseWithCurrencyAvailable, &Self::_isFree, &Self::_hasEnoughCurrency,
                &Self::_ware>();
}

}  // namespace Entities::Level
