#include "game/meta/buildings/BuildingModuleDisplays.h"

#include "engine/draw/world/ParticleSystem.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/game/AGame.h"
#include "framework/core/localization/TimeFormatter.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/stats/features/LockedDisplayView.h"
#include "framework/stats/modifiers/IModifierTemplate.h"
#include "framework/stats/modifiers/ModifierManager.h"
#include "framework/ui/widgets/timers/TimerViews.h"
#include "framework/ui/window/WindowReturnData.h"
#include "game/common/ViewExtensions.h"
#include "game/level/fight/attributes/ModifierConstraints.h"
#include "game/level/fight/attributes/StatOwners.h"
#include "game/level/fight/run/GameplayGlobalData.h"
#include "game/level/fight/units/HeroOnPaper.h"
#include "game/level/view/skills/SkillDisplay.h"
#include "game/meta/buildings/TalentModule.h"

namespace Entities::Buildings {

using Orvo::View::SetNumber;
using Orvo::View::SetText;
using Orvo::View::SetToggle;

static std::string FormatTime(const Engine::Ref<Orvo::Localization::ATimeFormatter>& formatter, Orvo::TimeSpan time) {
    return formatter ? formatter->Format(time) : Orvo::ToText(time);
}

// Construction

void ConstructionModuleDisplay::OnShow() {
    if (_constructionButton) ListenWhileShown(_constructionButton->Clicked, {this, &ConstructionModuleDisplay::OnClicked});
}

void ConstructionModuleDisplay::Refresh() {
    const ConstructionModule* module = Module();
    if (!module) return;
    if (_constructionState) _constructionState->ApplyState(module->CurrentState());
    if (_constructionTimer && module->CurrentState() == ConstructionState::UnderConstruction) _constructionTimer->SetTimerID(module->TimerId());
    _costDisplay.Show(module->ConstructionCost());
    SetText(_constructionDurationText, FormatTime(_timeFormatter, module->ConstructionDuration()));
    if (_lockedDisplayView && module->CurrentState() == ConstructionState::Locked) {
        _lockedDisplayView->SetLockedWithCondition(module->UnlockRequirement());
    }
}

void ConstructionModuleDisplay::OnClicked() {
    if (Module() && Module()->CurrentState() == ConstructionState::ReadyForConstruction) Construct();
}
Engine::Task<> ConstructionModuleDisplay::Construct() {
    if (co_await Module()->TryStartConstruction(true)) SendGameEvent(Orvo::View::CloseWindowEvent::EventName, Orvo::View::CloseWindowEvent{false});
}

// Levels

void BuildingUpgradeDisplay::OnCreate() {
    ARefreshingModuleDisplay::OnCreate();
    if (_upgradeButton) _upgradeButton->Clicked.AddListener({this, &BuildingUpgradeDisplay::Upgrade});
    if (_skipUpgradeButton) _skipUpgradeButton->Clicked.AddListener({this, &BuildingUpgradeDisplay::OnSkipClicked});
}

void BuildingUpgradeDisplay::RequireCurrencies(bool isVisible) const {
    auto* shell = _registerRequiredCurrencies ? Orvo::Core::AGame::Service<Global::ViewExtensions>() : nullptr;
    if (!shell) return;
    shell->RemoveFromRequiredCurrencies(*this);
    auto entry = isVisible && Module() ? Module()->GetNextUpgradeEntry() : std::nullopt;
    if (!entry) return;
    Global::ViewExtensions::Currencies currencies;
    for (const auto& cost : entry->Costs) currencies.push_back(cost.Definition());
    shell->AddToRequiredCurrencies(currencies, *this);
}

// Shows the module. Refreshes when its notification changes, because the notification shows whether the player can pay for the upgrade.
void BuildingUpgradeDisplay::DisplayModule(UpgradingModule& module) {
    _subscriptions.Listen(module.NotificationStateChanged, {this, &BuildingUpgradeDisplay::Refresh});
    ARefreshingModuleDisplay::DisplayModule(module);
}

BuildingUpgradeDisplay::UpgradingState BuildingUpgradeDisplay::FindState() const {
    if (Module()->IsMaxLevel()) return UpgradingState::MaxLevel;
    if (Module()->IsUpgradeInProgress()) return UpgradingState::Upgrading;
    return Module()->IsNextLevelUpgradeAvailable() ? UpgradingState::Available : UpgradingState::Locked;
}

void BuildingUpgradeDisplay::Refresh() {
    const UpgradingModule* module = Module();
    if (!module) return;
    SetNumber(_level, module->CurrentLevel());
    if (_upgradingState) _upgradingState->ApplyState(FindState());
    SetToggle(_hasEnoughCurrencyForUpgradeToggle, module->CanUpgrade());
    if (_upgradeTimer) _upgradeTimer->SetTimerID(module->UpgradeTimerID());
    RequireCurrencies(IsVisible());
    auto entry = module->GetNextUpgradeEntry();
    if (!entry) return;
    SetText(_upgradeDurationText, FormatTime(_timeFormatter, entry->BuildTime));
    _upgradeCostDisplay.Show(entry->Costs);
    SetNumber(_stageUnlockText, entry->UnlockInStageIndex + 1);
    SetToggle(_isBreakthroughToggle, entry->IsBreakout);
}

Engine::Task<> BuildingUpgradeDisplay::Upgrade() {
    if (!Module() || !co_await Module()->TryStartUpgrade(true)) co_return;
    if (_upgradeAnimation) _upgradeAnimation->Play();
    if (!_upgradeParticles) co_return;
    _upgradeParticles->Stop();
    _upgradeParticles->Play();
}
void BuildingUpgradeDisplay::OnSkipClicked() {
    if (Module()) Module()->TrySkipUpgrade();
}

void SkipUpgradeDisplay::OnShow() {
    if (_skipButton) ListenWhileShown(_skipButton->Clicked, {this, &SkipUpgradeDisplay::Skip});
}
void SkipUpgradeDisplay::DisplayModule(UpgradingModule& module) {
    CurrencyAmount cost = module.CurrentSkipCost();
    if (_skipCostDisplay) _skipCostDisplay->SetAmount(cost);
    Orvo::View::SetToggle(_isFreeToggle, cost.IsFree());
}
// Updates the price, because it falls each minute.
void SkipUpgradeDisplay::OnFrame() {
    if (Module() && _skipCostDisplay && _skipCostDisplay->CurrentAmount() != Module()->CurrentSkipCost()) DisplayModule(*Module());
}
// Asks the player to confirm, then finishes the upgrade.
Engine::Task<> SkipUpgradeDisplay::Skip() {
    if (!Module() || !co_await Module()->TrySkipUpgrade() || !_closeWindow) co_return;
    SendGameEvent(Orvo::View::CloseWindowEvent::EventName, Orvo::View::CloseWindowEvent{false});
}

// Modifiers

void BuildingModifiersDisplay::DisplayBuilding(BuildingDefinition& building) {
    if (auto* upgrading = building.TryGetBuildingModule<UpgradingModule>())
        _subscriptions.Listen(upgrading->StateChanged, {this, &BuildingModifiersDisplay::Refresh});
    if (auto* talents = building.TryGetBuildingModule<TalentModule>())
        _subscriptions.Listen(talents->StateChanged, {this, &BuildingModifiersDisplay::Refresh});
    Refresh();
}
void BuildingModifiersDisplay::Refresh() {
    if (!Building()) return;
    IModifierOwnerModule::Templates bonuses;
    for (auto* owner : Building()->GetModulesOfType<IModifierOwnerModule>()) {
        for (const auto& bonus : owner->ModifierTemplates()) bonuses.push_back(bonus);
    }
    auto* upgrading = Building()->TryGetBuildingModule<UpgradingModule>();
    SetToggle(_hasNextLevelToggle, upgrading && !upgrading->IsMaxLevel());
    _rows.UpdateActiveStates(static_cast<int>(bonuses.size()));
    for (int i = 0; i < std::ssize(bonuses); ++i) {
        if (bonuses[i]) _rows[i].SetValue(*bonuses[i], UpgradingModule::LevelOf(Building(), 1));
    }
}

void BuildingUpgradeHealthChangeDisplay::DisplayBuilding(BuildingDefinition& building) {
    if (auto* upgrading = building.TryGetBuildingModule<UpgradingModule>())
        _subscriptions.Listen(upgrading->LevelChanged, {this, &BuildingUpgradeHealthChangeDisplay::Refresh});
    Refresh();
}

void BuildingUpgradeHealthChangeDisplay::Refresh() {
    auto* manager = Orvo::Core::AGame::Service<Orvo::Modifiers::ModifierManager>();
    if (!manager || !Building()) return;
    Level::HeroOnPaper hero;
    manager->AddReceiver(hero);
    float before = hero.MaxHealth();
    // Calculates the health at the next level. The modifiers of the next level replace the current ones, because they have the same IDs.
    for (auto* owner : Building()->GetModulesOfType<IModifierOwnerModule>()) {
        for (const auto& modifier : owner->GetNextLevelModifiers()) modifier->TryApplyTo(hero);
    }
    auto change = std::lround(hero.MaxHealth() - before);
    manager->RemoveReceiver(hero);
    SetText(_healthIncrement, fmt::format("{:+}", change));
    SetToggle(_hasChange, change != 0);
}

void ConstructionModuleDisplay::Describe(Engine::TypeBuilder<ConstructionModuleDisplay>& type) {
    using Display = ConstructionModuleDisplay;
    DescribeModuleDisplay(type);
    type.Fields<&Display::_constructionButton, &Display::_constructionTimer, &Display::_costDisplay, &Display::_constructionDurationText,
                &Display::_timeFormatter, &Display::_lockedDisplayView>();
    type.Field<&Display::_constructionState>().Shows<ConstructionState>();
}
void BuildingUpgradeDisplay::Describe(Engine::TypeBuilder<BuildingUpgradeDisplay>& type) {
    using Display = BuildingUpgradeDisplay;
    DescribeModuleDisplay(type);
    type.Fields<&Display::_level, &Display::_upgradeDurationText, &Display::_timeFormatter, &Display::_upgradeButton, &Display::_skipUpgradeButton,
                &Display::_upgradeCostDisplay, &Display::_upgradeTimer, &Display::_stageUnlockText, &Display::_hasEnoughCurrencyForUpgradeToggle,
                &Display::_isBreakthroughToggle, &Display::_upgradeAnimation, &Display::_upgradeParticles, &Display::_registerRequiredCurrencies>();
    type.Field<&Display::_upgradingState>().Shows<BuildingUpgradeDisplay::UpgradingState>();
}
void SkipUpgradeDisplay::Describe(Engine::TypeBuilder<SkipUpgradeDisplay>& type) {
    using Display = SkipUpgradeDisplay;
    DescribeModuleDisplay(type);
    type.Fields<&Display::_skipButton, &Display::_skipCostDisplay, &Display::_isFreeToggle, &Display::_closeWindow>();
}
void BuildingModifiersDisplay::Describe(Engine::TypeBuilder<BuildingModifiersDisplay>& type) {
    using Display = BuildingModifiersDisplay;
    type.Base<AViewBehaviour>();
    type.Fields<&Display::_rows, &Display::_hasNextLevelToggle>();
}
void BuildingUpgradeHealthChangeDisplay::Describe(Engine::TypeBuilder<BuildingUpgradeHealthChangeDisplay>& type) {
    using Display = BuildingUpgradeHealthChangeDisplay;
    type.Base<AViewBehaviour>();
    type.Fields<&Display::_healthIncrement, &Display::_hasChange>();
}

}  // namespace Entities::Buildings
