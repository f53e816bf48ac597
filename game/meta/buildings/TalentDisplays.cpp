#include "game/meta/buildings/TalentDisplays.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/game/AGame.h"
#include "framework/core/localization/LocalizeStringEvent.h"
#include "framework/core/sound/ISoundManager.h"
#include "framework/economy/IShopping.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/ui/window/WindowController.h"
#include "framework/ui/window/WindowDefinition.h"

namespace Entities::Buildings {

using Orvo::View::SetNumber;
using Orvo::View::SetToggle;

void TalentDisplay::DisplayTalent(const TalentViewData& data) {
    SetNumber(_levelText, data.CurrentLevel);
    SetNumber(_unlockedAtLevelText, data.BuildingLevelToUnlock);
    SetToggle(_isUnlockedToggle, data.IsUnlocked);
    SetToggle(_isUpgradeAvailableToggle, data.IsUnlocked && data.CurrentLevel < data.MaxLevel);
    SetToggle(_hasEnoughCurrencyToggle, data.HasEnoughCurrency);
    if (!data.Talent) return;
    _visuals.ApplyPresets(&data.Talent->Visuals());
    for (const auto& label : _paramLocalizeStrings) {
        if (label) data.Talent->PopulateParams(label->StringReference(), data.CurrentLevel);
    }
}

void TalentButtonController::OnCreate() {
    if (_upgradeTalentButton) _upgradeTalentButton->Clicked.AddListener({this, &TalentButtonController::OnUpgradeClicked});
}
void TalentButtonController::SetData(TalentViewData data) {
    _data = std::move(data);
    if (_talentDisplay) _talentDisplay->DisplayTalent(_data);
}
void TalentButtonController::OnUpgradeClicked() {
    if (Talent()) _clicked.Dispatch(*this);
}

// Shows all talents of a module. A tap on one opens its window.
class TalentListDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TalentListDisplay>& type) {
        using Display = TalentListDisplay;
        type.Field<&Display::_displayList>();
        type.Field<&Display::_talentUpgradeWindowDefinition>().Needed();
    }
    void SetTalentModule(TalentModule& module) { _module = &module; }
    void SetTalentDefinitions(const std::vector<TalentViewData>& talents) {
        _displayList.UpdateActiveStates(static_cast<int>(talents.size()));
        for (int i = 0; i < std::ssize(talents); ++i) _displayList[i].SetData(talents[i]);
    }

protected:
    void OnCreate() override { _displayList.OnButtonClicked.AddListener({this, &TalentListDisplay::OnTalentClicked}); }

private:
    void OnTalentClicked(TalentButtonController& button) {
        if (_talentUpgradeWindowDefinition) _talentUpgradeWindowDefinition->OpenWindow(TalentUpgradeWindowContext{button.Talent(), _module});
    }

    Orvo::CustomUI::DynamicButtonList<TalentButtonController> _displayList;
    Engine::Ref<Orvo::View::WindowDefinition> _talentUpgradeWindowDefinition;
    Engine::Ref<TalentModule> _module;
};

class TalentModuleDisplay : public ARefreshingModuleDisplay<TalentModule> {
public:
    static void Describe(Engine::TypeBuilder<TalentModuleDisplay>& type) {
        using Display = TalentModuleDisplay;
        DescribeModuleDisplay(type);
        type.Field<&Display::_talentListDisplay>().Needed();
    }

protected:
    // Shows the module. Refreshes when the player's balance changes, because the list marks the talents for which the player can pay.
    void DisplayModule(TalentModule& module) override {
        auto* currencies = Orvo::Core::AGame::Service<Orvo::Currencies::ICurrencyManager>();
        if (currencies) _subscriptions.Listen(currencies->SignalOnCurrencyChange(), {this, &TalentModuleDisplay::Refresh});
        ARefreshingModuleDisplay::DisplayModule(module);
    }
    void Refresh() override {
        TalentModule* module = Module();
        if (!_talentListDisplay || !module) return;
        std::vector<TalentViewData> talents;
        for (const TalentUnlockEntry& entry : module->TalentEntries()) {
            if (!entry.TalentDefinition) continue;
            const ASkinTalentDefinition& talent = *entry.TalentDefinition;
            bool isUnlocked = module->BuildingLevel() >= entry.UnlockAtLevel || module->IsTrained(talent);
            talents.push_back({entry.TalentDefinition, entry.UnlockAtLevel, isUnlocked, module->GetTalentLevel(talent), module->MaxTalentLevel(),
                               module->HasEnoughForUpgrade(talent)});
        }
        _talentListDisplay->SetTalentModule(*module);
        _talentListDisplay->SetTalentDefinitions(talents);
    }

private:
    Engine::Ref<TalentListDisplay> _talentListDisplay;
};

class TalentUpgradeWindowController : public Orvo::View::WindowController<TalentUpgradeWindowContext> {
public:
    static void Describe(Engine::TypeBuilder<TalentUpgradeWindowController>& type) {
        using Display = TalentUpgradeWindowController;
        type.Base<BaseWindowController>();
        type.Fields<&Display::_currentLevelTalentDisplay, &Display::_nextLevelTalentDisplay, &Display::_upgradeCostDisplay,
                    &Display::_upgradeButton>();
        type.Field<&Display::_learnedSound>().Names("sound");
    }

protected:
    void OnCreate() override {
        WindowController::OnCreate();
        if (_upgradeButton) _upgradeButton->Clicked.AddListener({this, &TalentUpgradeWindowController::OnUpgradeClicked});
    }
    void PrepareToOpenWindow(Context& context) override {
        if (!context.CurrentTalent || !context.TalentModule) return;
        const TalentModule& module = *context.TalentModule;
        const ASkinTalentDefinition& talent = *context.CurrentTalent;
        TalentViewData data{
            context.CurrentTalent, 1, true, module.GetTalentLevel(talent), module.MaxTalentLevel(), module.HasEnoughForUpgrade(talent)};
        if (_currentLevelTalentDisplay) _currentLevelTalentDisplay->DisplayTalent(data);
        ++data.CurrentLevel;
        data.HasEnoughCurrency = false;
        if (_nextLevelTalentDisplay) _nextLevelTalentDisplay->DisplayTalent(data);
        auto cost = module.TryGetUpgradeCost(talent);
        if (cost && _upgradeCostDisplay) _upgradeCostDisplay->SetAmount(*cost);
    }

private:
    void OnUpgradeClicked() {
        const TalentUpgradeWindowContext& context = CurrentContext();
        if (!context.CurrentTalent) return Debug::LogError("Current talent is null, cannot upgrade.", this);
        if (!context.TalentModule) return Debug::LogError("TalentModule not found, cannot upgrade talent.", this);
        auto cost = context.TalentModule->TryGetUpgradeCost(*context.CurrentTalent);
        if (cost && !context.TalentModule->HasEnoughForUpgrade(*context.CurrentTalent))
            Orvo::Currencies::IShopping::TryOpenShopForMissing({&*cost, 1});
        if (!context.TalentModule->TryUpgradeTalent(*context.CurrentTalent)) return;
        Orvo::Audio::ISoundManager::Play(_learnedSound);
        CloseWindow();
    }

    Engine::Ref<TalentDisplay> _currentLevelTalentDisplay;
    Engine::Ref<TalentDisplay> _nextLevelTalentDisplay;
    std::string _learnedSound;
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _upgradeCostDisplay;
    Engine::Ref<Engine::Button> _upgradeButton;
};

void TalentDisplay::Describe(Engine::TypeBuilder<TalentDisplay>& type) {
    using Display = TalentDisplay;
    type.Fields<&Display::_visuals, &Display::_levelText, &Display::_unlockedAtLevelText, &Display::_paramLocalizeStrings,
                &Display::_isUnlockedToggle, &Display::_isUpgradeAvailableToggle, &Display::_hasEnoughCurrencyToggle>();
}
void TalentButtonController::Describe(Engine::TypeBuilder<TalentButtonController>& type) {
    using Display = TalentButtonController;
    type.Fields<&Display::_talentDisplay, &Display::_upgradeTalentButton>();
}

}  // namespace Entities::Buildings
