#include "game/meta/buildings/TalentModule.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/stats/modifiers/IModifierTemplate.h"
#include "framework/stats/modifiers/ModifierManager.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/meta/buildings/UpgradingModule.h"

namespace Entities::Buildings {

using Orvo::Core::AGame;
using Orvo::Currencies::ICurrencyManager;
using Orvo::Localization::LocalizedString;

// Returns the entry for the level, or null if there is none. Levels start at 1.
template <class T>
static std::shared_ptr<T> AtLevel(const std::vector<std::shared_ptr<T>>& list, int level) {
    return level >= 1 && level <= std::ssize(list) ? list[level - 1] : nullptr;
}

ITalentWithModifier::Modifiers ModifierTalentDefinition::GetModifiersForLevel(int talentLevel, int) const {
    return _modifier ? Modifiers{_modifier->GetModifier(UniqueID(), talentLevel)} : Modifiers();
}
void ModifierTalentDefinition::PopulateParams(LocalizedString& text, int level) const {
    if (_modifier) _modifier->PopulateParams(text, level);
}

// Adds a different modifier at each level of the talent. The modifiers grow with the level of the building.
class BuildingLevelScalingTalentDefinition : public ASkinTalentDefinition, public ITalentWithModifier {
public:
    static void Describe(Engine::TypeBuilder<BuildingLevelScalingTalentDefinition>& type) {
        type.Base<ASkinTalentDefinition>();
        type.Field<&BuildingLevelScalingTalentDefinition::_modifiersPerLevel>().Needed();
    }
    Modifiers GetModifiersForLevel(int talentLevel, int buildingLevel) const override {
        if (auto modifier = ModifierTemplate(talentLevel)) return {modifier->GetModifier(UniqueID(), buildingLevel)};
        Debug::LogError(fmt::format("Modifier for talent level {} is not set for talent {}", talentLevel, UniqueID()));
        return {};
    }
    void PopulateParams(LocalizedString& text, int level) const override {
        if (auto modifier = ModifierTemplate(level)) modifier->PopulateParams(text, 1);
    }
    int HighestLevel() const override { return static_cast<int>(_modifiersPerLevel.size()); }
    // Returns null if there is no modifier for this level of the talent.
    std::shared_ptr<Orvo::Modifiers::ILevelableModifierTemplate> ModifierTemplate(int talentLevel) const {
        return AtLevel(_modifiersPerLevel, talentLevel);
    }

private:
    std::vector<std::shared_ptr<Orvo::Modifiers::ILevelableModifierTemplate>> _modifiersPerLevel;
};

std::shared_ptr<Level::IModBehaviourInstance> ModBehaviourTalentDefinition::GetModBehaviourInstance(int level) {
    if (auto rule = AtLevel(_modsPerLevel, level)) return rule->GenerateInstance(*this);
    Debug::LogError(fmt::format("ModBehaviour for level {} is not set for talent {}", level, UniqueID()));
    return nullptr;
}
void ModBehaviourTalentDefinition::PopulateParams(LocalizedString& text, int level) const {
    if (auto rule = AtLevel(_modsPerLevel, level)) rule->PopulateParams(text, level);
}

int TalentModuleData::GetLevel(const ASkinTalentDefinition& talent) const {
    auto found = _talentLevels.find(talent.SaveID());
    return found == _talentLevels.end() ? 1 : found->second;
}
void TalentModuleData::SetLevel(const ASkinTalentDefinition& talent, int level) {
    _talentLevels[talent.SaveID()] = level;
    SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
}

ABuildingModule::ModuleTypes TalentModule::GetOptionalDependencies() const { return {typeid(UpgradingModule)}; }

void TalentModule::Initialize(BuildingDefinition& building) {
    ABuildingModule::Initialize(building);
    _data = &building.GetOrCreateDataModule<TalentModuleData>();
    if (auto* upgrading = TryGetModule<UpgradingModule>()) _subscriptions.Listen(upgrading->LevelChanged, {this, &TalentModule::OnLevelChanged});
    ListenToPrices(_upgradeCost, {this, &TalentModule::UpdateNotification});
    _subscriptions.Listen(Level::CurrentLevel::Loaded(), {this, &TalentModule::OnLevelLoaded});
    _subscriptions.Listen(Level::CurrentLevel::Unloaded(), {this, &TalentModule::OnLevelUnloaded});
    Orvo::Modifiers::ModifierManager::AddAccountProvider(*this, _subscriptions);
    UpdateModifiers();
    UpdateNotification();
}

void TalentModule::Terminate() {
    OnLevelUnloaded();
    _activeRules.clear();
    _data = nullptr;
    ABuildingModule::Terminate();
}

int TalentModule::BuildingLevel() const { return UpgradingModule::LevelOf(OwnerBuilding()); }
int TalentModule::EffectiveLevel() const { return UpgradingModule::LevelOf(OwnerBuilding(), 1); }

std::vector<ASkinTalentDefinition*> TalentModule::GetActiveTalents() const {
    std::vector<ASkinTalentDefinition*> active;
    for (const TalentUnlockEntry& entry : _talents) {
        ASkinTalentDefinition* talent = entry.TalentDefinition.Get();
        if (talent && (entry.UnlockAtLevel <= EffectiveLevel() || IsTrained(*talent))) active.push_back(talent);
    }
    return active;
}

IModifierOwnerModule::Modifiers TalentModule::GetModifiersForLevel(int buildingLevel) {
    Modifiers modifiers;
    for (const ASkinTalentDefinition* talent : GetActiveTalents()) {
        auto* bonus = Engine::As<const ITalentWithModifier>(talent);
        if (!bonus) continue;
        for (const auto& modifier : bonus->GetModifiersForLevel(GetTalentLevel(*talent), buildingLevel)) modifiers.push_back(modifier->GetCopy(this));
    }
    return modifiers;
}

IModifierOwnerModule::Templates TalentModule::ModifierTemplates() const {
    Templates templates;
    for (const ASkinTalentDefinition* talent : GetActiveTalents()) {
        auto* scaling = Engine::As<const BuildingLevelScalingTalentDefinition>(talent);
        if (auto modifier = scaling ? scaling->ModifierTemplate(GetTalentLevel(*talent)) : nullptr) templates.push_back(modifier);
    }
    return templates;
}

// Replaces the rules that the talents add to battles. Unchanged rules stay active in a running battle. New rules start with the next battle.
void TalentModule::UpdateModifiers() {
    std::vector<ActiveRule> previousRules = std::exchange(_activeRules, {});
    for (ASkinTalentDefinition* talent : GetActiveTalents()) {
        auto* rule = Engine::As<ModBehaviourTalentDefinition>(talent);
        if (!rule) continue;
        int level = GetTalentLevel(*talent);
        auto same = std::ranges::find_if(
            previousRules, [&](const ActiveRule& previous) { return previous.Level == level && previous.Instance->Definition() == rule; });
        if (same != previousRules.end()) {
            _activeRules.push_back(*same);
            previousRules.erase(same);
        } else if (auto instance = rule->GetModBehaviourInstance(level)) {
            _activeRules.push_back({level, std::move(instance)});
        }
    }
    RemoveRules(previousRules);
    _modifiersUpdated.Dispatch(*this);
}

void TalentModule::OnLevelLoaded() {
    auto* behaviours = AGame::Service<Level::ModBehaviourManager>();
    for (const ActiveRule& rule : std::vector(_activeRules)) {
        if (behaviours) behaviours->Add(rule.Instance, *this);
    }
}
void TalentModule::RemoveRules(std::vector<ActiveRule> rules) const {
    auto* behaviours = AGame::Service<Level::ModBehaviourManager>();
    for (const ActiveRule& rule : rules) {
        if (behaviours && rule.Instance->Definition()) behaviours->Remove(*rule.Instance->Definition(), *this);
    }
}

void TalentModule::OnLevelChanged() {
    UpdateModifiers();
    UpdateNotification();
    StateChanged.Dispatch();
}

void TalentModule::UpdateNotification() {
    bool canUpgrade = std::ranges::any_of(GetActiveTalents(), [this](const auto* talent) { return HasEnoughForUpgrade(*talent); });
    if (std::exchange(_isNotificationEnabled, canUpgrade) != canUpgrade) NotificationStateChanged.Dispatch();
    if (_notificationHolder) _notificationHolder->SetOwnNotificationEnabled(_isNotificationEnabled);
}

std::optional<CurrencyAmount> TalentModule::TryGetUpgradeCost(const ASkinTalentDefinition& talent) const {
    int level = GetTalentLevel(talent);
    return level >= 1 && level < MaxTalentLevel() ? std::optional(_upgradeCost[level - 1]) : std::nullopt;
}

bool TalentModule::HasEnoughForUpgrade(const ASkinTalentDefinition& talent) const {
    auto* currencies = AGame::Service<ICurrencyManager>();
    auto cost = TryGetUpgradeCost(talent);
    return cost && currencies && currencies->HasEnoughCurrency(*cost);
}

bool TalentModule::TryUpgradeTalent(const ASkinTalentDefinition& talent) {
    auto refuse = [](const std::string& reason) {
        Debug::LogWarning(reason);
        return false;
    };
    if (IsTalentMaxLevel(talent)) return refuse("Talent " + talent.UniqueID() + " is already at max level.");
    auto cost = TryGetUpgradeCost(talent);
    if (!cost) return refuse(fmt::format("No upgrade cost defined for talent {} at level {}.", talent.UniqueID(), GetTalentLevel(talent)));
    auto upgrade = [&] { return SetTalentLevel(&talent, GetTalentLevel(talent) + 1), true; };
    return (_data && TryPay({*cost}, upgrade)) || refuse("Not enough currency to upgrade talent " + talent.UniqueID() + ".");
}

void TalentModule::SetTalentLevel(const ASkinTalentDefinition* talent, int level) {
    if (!talent) return Debug::LogWarning("Cannot set talent level: talent is null.");
    if (level < 0) return Debug::LogWarning("Cannot set talent level: level cannot be negative (talent: " + talent->UniqueID() + ")");
    if (!_data) return;
    _data->SetLevel(*talent, level);
    OnLevelChanged();
}

void ASkinTalentDefinition::Describe(Engine::TypeBuilder<ASkinTalentDefinition>& type) {
    type.Base<SavedDefinition>();
    type.Field("visual", &ASkinTalentDefinition::_visuals).FormerName("visuals");
}
void ModifierTalentDefinition::Describe(Engine::TypeBuilder<ModifierTalentDefinition>& type) {
    type.Base<ASkinTalentDefinition>();
    type.Field<&ModifierTalentDefinition::_modifier>().Needed();
}
void ModBehaviourTalentDefinition::Describe(Engine::TypeBuilder<ModBehaviourTalentDefinition>& type) {
    type.Base<ASkinTalentDefinition>();
    type.Field<&ModBehaviourTalentDefinition::_modsPerLevel>().Needed();
}
void TalentUnlockEntry::Describe(Engine::TypeBuilder<TalentUnlockEntry>& type) {
    type.Both("talent", &TalentUnlockEntry::TalentDefinition).field.Needed();
    type.Both<&TalentUnlockEntry::UnlockAtLevel>();
}
void TalentModuleData::Describe(Engine::TypeBuilder<TalentModuleData>& type) {
    type.SaveName("TalentModuleData").Base<ABuildingDataModule>();
    type.Saved<&TalentModuleData::_talentLevels>().AtLeast(0);
}
void TalentModule::Describe(Engine::TypeBuilder<TalentModule>& type) {
    type.SaveName("TalentBuildingModule").Base<ABuildingModule>();
    type.Both<&TalentModule::_talents, &TalentModule::_upgradeCost>();
    type.Field<&TalentModule::_notificationHolder>();
}
static const Engine::Described<BuildingTalentDefinitionTranslator> described;

}  // namespace Entities::Buildings
