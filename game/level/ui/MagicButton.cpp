/*
 * Offers the player an extra choice of skills in some runs, for a watched video or for currency.
 * The controller draws in Initialize whether and at which wave its button appears; a click pauses
 * the battle and opens the window. Accept opens the skill choice and closes the window with the
 * kind of use as its result. The controller then writes that into the run and hides the button.
 */
#include "game/level/ui/MagicButton.h"

#include "engine/math/Random.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/economy/IShopping.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/stats/unlockables/IRequirement.h"
#include "framework/ui/window/WindowManager.h"
#include "game/level/skills/SkillManager.h"
#include "game/level/ui/OptionalWidgets.h"
#include "services/ads/RewardedVideoButton.h"

namespace Entities::Level {

using Orvo::Core::AGame;

// The button

void MagicButtonController::OnCreate() {
    AViewBehaviour::OnCreate();
    if (_button) _button->Clicked.AddListener({this, &MagicButtonController::OnClicked});
}

void MagicButtonController::OnDestroy() {
    Forget();
    AViewBehaviour::OnDestroy();
}

void MagicButtonController::Forget() {
    if (_run) _run->WaveStarted().RemoveListener({this, &MagicButtonController::OnWaveStarted});
    _run = nullptr;
    if (_button) _button->GetObject().SetActive(false);
}

void MagicButtonController::Initialize(RunInstance& run) {
    // Comes first, so that the button is hidden and the old run's listener removed even when the
    // new run gets no offer.
    Forget();
    if (!_config || !_config->Enabled || !Orvo::Conditions::ConditionExtensions::TryEvaluate(_config->Requirement)) return;
    // With a chance of 0.3, draws above 0.3 end here, so about three runs in ten go on.
    if (run.LevelContext().IsChallenge() || Engine::Random::Value() > _config->ChanceToDisplay) return;
    _displayWave = Engine::Random::Range(_config->MinWaveToSpawnIn, _config->MaxWaveToSpawnIn);
    _run = run.shared_from_this();
    run.WaveStarted().AddListener({this, &MagicButtonController::OnWaveStarted});
}

void MagicButtonController::OnWaveStarted(int waveIndex) {
    if (waveIndex != _displayWave) return;
    // Written as soon as the button appears, so that a run in which he ignores it has a result
    // too. A later choice overwrites it.
    Report(MagicButtonType::NotUsed);
    if (_button) _button->GetObject().SetActive(true);
}

// Needs a run. A display wave of 7 gives "MagicButton:7:" and then the number of the use, even if
// he clicks some waves later.
void MagicButtonController::Report(MagicButtonType use) {
    _run->MagicButtonResult = fmt::format("MagicButton:{}:{}", _displayWave, static_cast<int>(use));
}

void MagicButtonController::OnClicked() {
    // The task is kept in _offer, and while it waits for the window further clicks do nothing.
    if (_run && _window && _offer.IsDone()) _offer = OfferChoice();
}

// The battle waits for the window, and goes on when none comes.
Engine::Task<> MagicButtonController::OfferChoice() {
    Orvo::View::WindowReturnData answer;
    {
        auto* time = AGame::Service<TimeScaleManager>();
        // Lives until the end of the block, on the early return too, so the battle is held no
        // longer than the window is open.
        TimeScaleManager::Pause pause = time ? TimeScaleManager::Pause(*time) : TimeScaleManager::Pause();
        Orvo::View::WindowDetail* window = _window->OpenWindow(MagicButtonWindowContext{_config});
        if (!window) co_return;
        answer = co_await window->WaitForClosed();
    }
    auto* use = answer.TryCastResult<MagicButtonType>();
    // A window closed without a choice leaves the button in place for another try. The run may
    // have been forgotten during the wait, so it is tested again.
    if (!use || !_run) co_return;
    Report(*use);
    if (_button) _button->GetObject().SetActive(false);
}

// Its window

void MagicButtonWindow::OnCreate() {
    WindowController::OnCreate();
    if (_videoButton) _videoButton->SignalVideoWatched.AddListener({this, &MagicButtonWindow::OnVideoWatched});
    if (!_currencyButton) return;
    _currencyButton->SignalOnPurchaseSuccess.AddListener({this, &MagicButtonWindow::OnPurchased});
    _currencyButton->SignalOnPurchaseFailed.AddListener({this, &MagicButtonWindow::OnPurchaseFailed});
}

void MagicButtonWindow::PrepareToOpenWindow(Context& context) {
    // Not null when the controller opens the window: Initialize sets a run only if there is a
    // config, and OnClicked needs a run.
    const MagicButtonConfig& config = *context.Config;
    // A flag left from an earlier choice would block the next one.
    _isAccepted = false;
    if (_videoButton) _videoButton->LocationID = config.AdPlacement;
    SetToggle(_isPurchaseWithCurrencyAvailable, config.CurrencyCost.IsToggled, true);
    if (_currencyButton && config.CurrencyCost.IsToggled) _currencyButton->SetPurchaseCost(config.CurrencyCost.Value());
}

// One choice, however often he pays while the window leaves.
void MagicButtonWindow::Accept(MagicButtonType use) {
    auto* skills = AGame::Service<SkillManager>();
    // The exchange sets the flag and returns the old value, so a second call leaves before another
    // skill choice opens.
    if (std::exchange(_isAccepted, true) || !skills) return;
    SkillChoiceWindowContext choice;
    choice.SkillChoiceType = CurrentContext().Config->SkillChoiceType;
    choice.ChoicesPerRound = choice.SkillChoiceType == SkillChoiceType::EliteReveal ? 3 : 1;
    // Opened before this window closes, so while OfferChoice still pauses the battle.
    skills->OpenSkillChoiceWindow(choice, "1", false);
    // The flag stops a second choice but not a second payment, so the button is blocked as well.
    if (_currencyButton && _currencyButton->PurchaseButton()) _currencyButton->PurchaseButton()->SetInteractable(false);
    CloseWindow(use);
}

void MagicButtonWindow::OnPurchaseFailed() { Orvo::Currencies::IShopping::TryOpenShop(_currencyButton->PurchaseCost().Definition()); }

// The registered names stand apart from the members' names: ChanceToDisplay goes by DisplayChance,
// and MinWaveToSpawnIn by MinSpawnWave.
void MagicButtonConfig::Describe(Engine::TypeBuilder<MagicButtonConfig>& type) {
    type.Both("Enabled", &MagicButtonConfig::Enabled);
    type.Both("SkillChoiceType", &MagicButtonConfig::SkillChoiceType);
    type.Both("DisplayChance", &MagicButtonConfig::ChanceToDisplay);
    type.Both("MinSpawnWave", &MagicButtonConfig::MinWaveToSpawnIn);
    type.Both("MaxSpawnWave", &MagicButtonConfig::MaxWaveToSpawnIn);
    type.Both("Requirement", &MagicButtonConfig::Requirement);
    type.Both("AdPlacement", &MagicButtonConfig::AdPlacement);
    type.Both("CurrencyCost", &MagicButtonConfig::CurrencyCost);
}
void MagicButtonController::Describe(Engine::TypeBuilder<MagicButtonController>& type) {
    type.Base<AViewBehaviour>();
    type.Field("magicButtonConfig", &MagicButtonController::_config);
    type.Field("magicButtonWindow", &MagicButtonController::_window);
    type.Field("button", &MagicButtonController::_button);
}
void MagicButtonWindow::Describe(Engine::TypeBuilder<MagicButtonWindow>& type) {
    type.Base<BaseWindowController>();
    type.Field("videoButton", &MagicButtonWindow::_videoButton);
    type.Field("currencyButton", &MagicButtonWindow::_currencyButton);
    type.Field("isPurchaseWithCurrencyAvailable", &MagicButtonWindow::_isPurchaseWithCurrencyAvailable);
}
static const Engine::Described<MagicButtonConfig> config;
static const Engine::Described<MagicButtonController> button;
static const Engine::Described<MagicButtonWindow> window;

}  // namespace Entities::Level
