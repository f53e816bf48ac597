/*
 * Fills the widgets that present a tower: its visuals, category, tier and stats, and the skills or
 * bonus that a level unlocks. TowerInstanceDisplay::SetTower hands the instance to a parent
 * display, whose child displays here take it in DisplayTargetType. One of these children remembers
 * the tower and opens a window on a click, and the controller of that window passes the tower to a
 * TowerInstanceDisplay of its own. Stat values go through Total, so they contain the current
 * modifiers. For perks, SetPerk stores perk and tower in a button, and the info bubble controller
 * reads that data to fill the skill list.
 */
#include "game/level/view/ui/TowerInfo.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/localization/ABaseNumberFormatterDefinition.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/stats/attributes/AttributeDisplay.h"
#include "framework/ui/window/AInfoBubbleController.h"
#include "framework/ui/window/WindowController.h"
#include "framework/ui/window/WindowDefinition.h"
#include "game/level/draft/skills/SkillKinds.h"
#include "game/level/fight/attributes/GlobalAttributes.h"
#include "game/level/fight/targeting/ManualAimTargetResolver.h"
#include "game/level/fight/targeting/TargetResolvers.h"
#include "game/level/fight/towers/TowerCategories.h"
#include "game/level/fight/towers/configs/BeamWeaponConfigs.h"
#include "game/level/fight/towers/configs/UtilityConfigs.h"
#include "game/level/fight/towers/progression/TowerLevelOverrides.h"
#include "game/level/fight/towers/progression/TowerUpgradeTrack.h"
#include "game/level/view/skills/SkillDisplay.h"
#include "game/level/view/ui/OptionalWidgets.h"
#include "game/level/view/ui/TowerBonuses.h"
#include "game/level/view/ui/TowerPower.h"

namespace Entities::Level {

// Prefixes the term with the group of this screen, so Text("Damage") looks up "TowerInfo/Damage".
// A new word for these displays needs a term in that group.
static std::string Text(std::string_view term) { return Orvo::Localization::EngineLocalizedString(fmt::format("TowerInfo/{}", term)); }

// Passes the category on even if it is null, so that the parent display learns that there is
// nothing to show. The visuals need a category and stay as they were without one.
void TowerCategoryDisplay::SetTowerCategory(TowerCategoryDefinition* category) {
    if (_parentAtomicDisplay) _parentAtomicDisplay->DisplayObject(category);
    if (category) _visualSwitcherBundle.ApplyPresets(&category->Visual());
}

// Forwards a null tower to the parent display too, then stops, because visuals and category come
// from the definition. The visuals depend on the tier, so SetTower has to be called again after a
// tier change to update them here.
void TowerInstanceDisplay::SetTower(TowerInstance* tower) {
    if (_parentAtomicDisplay) _parentAtomicDisplay->DisplayObject(tower);
    if (!tower || !tower->Definition()) return;
    _visualSwitcherBundle.ApplyPresets(tower->Definition()->GetVisuals(tower->Tier()));
    if (_towerCategoryDisplay) _towerCategoryDisplay->SetTowerCategory(tower->Definition()->Category());
}

class TowerTierDisplay : public Orvo::CustomUI::AChildAtomicDisplay<TowerInstance> {
public:
    static void Describe(Engine::TypeBuilder<TowerTierDisplay>& type) {
        type.Base<AViewBehaviour>();
        type.Fields<&TowerTierDisplay::_tierText, &TowerTierDisplay::_prefix, &TowerTierDisplay::_isMaxLevelToggle,
                    &TowerTierDisplay::_showsTierToggle>();
    }

protected:
    void DisplayTargetType(TowerInstance& tower) override {
        // With the prefix "T" and tier 3 the text is "T3". The tier is shown as stored, without an
        // offset.
        SetText(_tierText, fmt::format("{}{}", _prefix, tower.Tier()));
        SetToggle(_isMaxLevelToggle, tower.IsMaxTier());
        auto* categories = TowerCategoryDefinitionTranslator::Instance();
        // Without the category definitions the hero category can't be recognized, so the tier is
        // then shown.
        SetToggle(_showsTierToggle, !categories || tower.Definition()->Category() != categories->HeroTower());
    }

private:
    Engine::Ref<Engine::Text> _tierText;
    std::string _prefix;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _isMaxLevelToggle;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _showsTierToggle;  // off for the hero's own weapons, because only towers have floors
};

// Includes all bonuses and uses the format of the attribute, so that all windows show the same value.
static std::string Total(const AttributeDefinition* attribute, const ATowerDefinition& tower, AttributeValue value) {
    // Replaces the base value from the config with the modified one before formatting. The tower
    // is passed along so that modifiers can depend on it.
    value = WithCurrentModifiers(attribute, &tower, value);
    const auto* formatter = attribute ? attribute->DefaultFormatter() : nullptr;
    // The generic lambda is instantiated for each number type that AttributeValue can hold, so the
    // number reaches the formatter in its own type. The formatter is null if there is no
    // attribute.
    return std::visit([&](auto number) { return Orvo::Localization::FormatNumber(number, formatter); }, value);
}

// Tries the config types from top to bottom and returns at the first match, so a config that
// matched several types would get the upper one. Each branch pairs the config's base value with
// the attribute whose modifiers apply to it. A new kind of attachment needs a branch here to
// appear in the stats.
TowerStatsDisplay::Action TowerStatsDisplay::DescribeAction(const AttachmentConfig& config, const ATowerDefinition& tower) {
    using Stats = GlobalAttributes;
    if (auto* coins = Engine::As<const CoinAttachmentConfig>(&config)) return {Total(Stats::CoinGain(), tower, coins->CoinGain), Text("CoinsGained")};
    if (auto* shield = Engine::As<const ShieldAttachmentConfig>(&config))
        return {Total(Stats::ShieldGain(), tower, shield->ShieldGain), Text("ShieldAmount")};
    if (auto* heal = Engine::As<const HealAttachmentConfig>(&config))
        return {Total(Stats::HealthGain(), tower, heal->HealPercentage), Text("HealAmount")};
    if (auto* boost = Engine::As<const BoostAbilityRefillAttachmentConfig>(&config))
        return {Total(Stats::BurstGain(), tower, boost->TimeRefill), Text("BoostRefill")};
    if (auto* weapon = Engine::As<const WeaponConfig>(&config)) return {Total(Stats::Damage(), tower, weapon->Damage()), Text("Damage")};
    // The value stays empty here. DisplayTargetType uses isKnown to switch off the action element,
    // so this label is only a fallback for other callers.
    return {.label = Text("Value"), .isKnown = false};
}

// Both limits belong to the upper word: 0.34 is "Close", 0.35 is already "Medium", and 0.65 is
// "Far".
std::string TowerStatsDisplay::DescribeRange(float relativeRange) {
    if (relativeRange < 0.35f) return Text("Close");
    return relativeRange < 0.65f ? Text("Medium") : Text("Far");
}

std::string TowerStatsDisplay::DescribeTargeting(const AttachmentConfig& config) {
    using Laser = DirectionalLaserWeaponConfig;
    auto* laser = Engine::As<const Laser>(&config);
    // Static and sweeping lasers are named by their movement, before the target resolver is
    // considered. Lasers of another type go on to the checks below.
    if (laser && laser->LaserType == Laser::Type::Static) return Text("StraightLine");
    if (laser && laser->LaserType == Laser::Type::Sweeping) return Text("Sweeping");
    auto* aiming = Engine::As<const ITargetingTowerConfig>(&config);
    // A config that has no targeting interface has no resolver to describe, so the player is
    // named.
    if (!aiming) return Text("You");
    const ITargetResolver* resolver = aiming->TargetResolver().get();
    // Describes how the weapon chooses targets while the player doesn't aim. If the player can switch the targeting mode, describes the current one.
    if (auto* manual = Engine::As<const ManualAimTargetResolver>(resolver)) resolver = manual->Fallback();
    if (auto* toggled = Engine::As<const ToggledTargetResolver>(resolver)) resolver = toggled->Active();
    if (Engine::Is<const ClosestEnemyResolver>(resolver)) return Text("Closest");
    if (Engine::Is<const ClosestPriorityEnemyResolver>(resolver)) return Text("ClosestPriority");
    if (Engine::Is<const StrongestEnemyResolver>(resolver)) return Text("Strongest");
    if (Engine::Is<const WeakestEnemyResolver>(resolver)) return Text("Weakest");
    if (Engine::Is<const FurthestEnemyResolver>(resolver)) return Text("Furthest");
    // Two resolvers share one word, since the text doesn't tell whether the random choice is
    // narrowed to enemies with an effect.
    if (Engine::Is<const RandomEnemyResolver>(resolver) || Engine::Is<const RandomEnemyWithEffectResolver>(resolver)) return Text("Random");
    if (Engine::Is<const DistributeEnemyResolver>(resolver)) return Text("Unique");
    // A resolver without a word of its own gives an empty text. Add new resolvers to the checks
    // above to have them named.
    return Engine::Is<const PlayerTargetResolver>(resolver) ? Text("You") : "";
}

// Refreshes every stat from the config of the tower's current tier. Without a config, action and
// cooldown are switched off, while the power is still computed, because TowerPower has a fixed
// number for towers without a weapon.
void TowerStatsDisplay::DisplayTargetType(TowerInstance& tower) {
    AttachmentConfig* config = tower.Definition()->TryGetAttachmentConfig(tower.Tier());
    // If there is no config, value and label are empty, so the SetText calls below clear what the
    // previous tower left there.
    Action action = config ? DescribeAction(*config, *tower.Definition()) : Action{.isKnown = false};
    SetToggle(_towerActionDisplayToggle, action.isKnown);
    SetText(_towerActionValueText, action.value);
    SetText(_towerActionLabelText, action.label);
    // The range belongs to a separate interface that not every attachment implements. The pointer
    // serves as the toggle state and also guards the text.
    auto* ranged = Engine::As<IWeaponWithRangeConfig>(config);
    SetToggle(_towerRangeDisplayToggle, ranged);
    if (ranged) SetText(_towerRangeText, DescribeRange(ranged->WeaponRelativeRange()));
    SetToggle(_towerCooldownDisplayToggle, config);
    // The cooldown passes through Total like the action value, so cooldown modifiers are included
    // in the displayed number.
    if (config) SetText(_towerCooldownText, Total(GlobalAttributes::Cooldown(), *tower.Definition(), config->Cooldown()));
    if (config) SetText(_targetingText, DescribeTargeting(*config));
    SetNumber(_itemPowerDisplay, TowerPower(*tower.Definition(), tower.Tier()));
}

// Works in two steps: DisplayTargetType stores the tower that was displayed last, and a later
// click opens the info window for it. Clicks before the first tower arrives do nothing.
class OpenTowerInfoWindow : public Orvo::CustomUI::AChildAtomicDisplay<TowerInstance> {
public:
    static void Describe(Engine::TypeBuilder<OpenTowerInfoWindow>& type) {
        type.Base<AViewBehaviour>();
        // _tower isn't listed with the fields, because DisplayTargetType fills it while the game
        // runs.
        type.Fields<&OpenTowerInfoWindow::_towerInfoWindow, &OpenTowerInfoWindow::_button>();
    }

protected:
    void OnCreate() override {
        // The override replaces the base method, so the base part of the setup runs only through
        // this call.
        AChildAtomicDisplay::OnCreate();
        if (_button) _button->Clicked.AddListener({this, &OpenTowerInfoWindow::OnClicked});
    }
    void DisplayTargetType(TowerInstance& tower) override { _tower = &tower; }

private:
    void OnClicked() {
        if (_tower && _towerInfoWindow) _towerInfoWindow->OpenWindow(TowerInfoWindowContext{_tower});
    }
    Engine::Ref<Orvo::View::WindowDefinition> _towerInfoWindow;
    Engine::Ref<Engine::Button> _button;
    Engine::Ref<TowerInstance> _tower;
};

class TowerInfoWindowController : public Orvo::View::WindowController<TowerInfoWindowContext> {
public:
    static void Describe(Engine::TypeBuilder<TowerInfoWindowController>& type) {
        type.Base<BaseWindowController>();
        type.Field<&TowerInfoWindowController::_towerInstanceDisplay>();
    }

protected:
    void PrepareToOpenWindow(Context& context) override {
        // Runs before the window opens, so the displays are filled when it appears. A null tower
        // in the context is accepted, because SetTower handles it.
        if (_towerInstanceDisplay) _towerInstanceDisplay->SetTower(context.TowerInstance.Get());
    }

private:
    Engine::Ref<TowerInstanceDisplay> _towerInstanceDisplay;
};

// Shows the attributes of a tower at its current level.
class TowerStatsWindowController : public Orvo::View::WindowController<ATowerDefinition> {
public:
    static void Describe(Engine::TypeBuilder<TowerStatsWindowController>& type) {
        type.Base<BaseWindowController>();
        type.Field<&TowerStatsWindowController::_attributes>();
    }

protected:
    void PrepareToOpenWindow(Context& tower) override {
        const auto& attributes = tower.DisplayedAttributes();
        // Sets the number of active rows to the number of attributes first. Row i then belongs to
        // attribute i, and rows from a tower with more attributes don't stay visible.
        _attributes.UpdateActiveStates(static_cast<int>(attributes.size()));
        for (std::size_t i = 0; i < attributes.size(); ++i) {
            if (attributes[i]) _attributes[static_cast<int>(i)].SetValue(*attributes[i], tower, tower.CurrentLoadoutLevel());
        }
    }

private:
    Orvo::CustomUI::DynamicStageObjectList<Orvo::Attributes::AttributeDisplay> _attributes;
};

void SkillUnlockDisplay::SetUnlockedSkill(UpgradeTowerSkillDefinition& newSkill, ATowerDefinition& tower) {
    // The instance is generated for this tower, since the same skill definition is turned into an
    // instance relative to the tower that offers it.
    if (_unlockedSkillDisplay) _unlockedSkillDisplay->SetSkill(newSkill.TryGenerateSkillInstance(&tower));
    if (_stateBehaviour) _stateBehaviour->ApplyState(State::NewSkill);
}

void SkillUnlockDisplay::SetSkillReplacement(UpgradeTowerSkillDefinition& replacedSkill, UpgradeTowerSkillDefinition& newSkill,
                                             ATowerDefinition& tower) {
    if (_previousSkillDisplay) _previousSkillDisplay->SetSkill(replacedSkill.TryGenerateSkillInstance(&tower));
    // Fills the display of the new skill, but also applies State::NewSkill. The state for a
    // replacement therefore has to be applied after this call, or the row would look like a plain
    // unlock.
    SetUnlockedSkill(newSkill, tower);
    if (_stateBehaviour) _stateBehaviour->ApplyState(State::SkillReplacement);
}

void ShowSkillUnlocks(SkillUnlockList& list, const TowerLevelOverrides* perk, ATowerDefinition& tower) {
    // Clears the rows of the previously shown perk before the null check, which is why a null perk
    // leaves an empty list.
    list.DeactivateAll();
    if (!perk) return;
    int count = 0;
    // Takes the next row and makes it visible, which is needed after DeactivateAll. Call it only
    // when there is a skill to show, because each call uses up a row.
    auto nextDisplay = [&]() -> SkillUnlockDisplay& {
        SkillUnlockDisplay& row = list[count++];
        row.GetObject().SetActive(true);
        return row;
    };
    for (const auto& replacement : perk->SkillReplacements) {
        // Entries that aren't tower upgrade skills are skipped without leaving a gap. With two
        // replacements, the first of which is skipped, and one unlock, the second replacement gets
        // row 0 and the unlock gets row 1.
        auto* originalSkill = Engine::As<UpgradeTowerSkillDefinition>(replacement.OriginalSkill);
        auto* newSkill = Engine::As<UpgradeTowerSkillDefinition>(replacement.NewSkill);
        if (originalSkill && newSkill) nextDisplay().SetSkillReplacement(*originalSkill, *newSkill, tower);
    }
    for (const auto& unlock : perk->SkillChoiceUnlocks) {
        if (auto* skill = Engine::As<UpgradeTowerSkillDefinition>(unlock)) nextDisplay().SetUnlockedSkill(*skill, tower);
    }
}

class TowerPerkInfoBubbleController
    : public Orvo::InfoBubbles::AInfoBubbleController<Orvo::InfoBubbles::RuntimeInfoBubbleDefinition<TowerPerkInfoBubbleData>> {
public:
    static void Describe(Engine::TypeBuilder<TowerPerkInfoBubbleController>& type) {
        type.Base<ABaseInfoBubbleController>();
        using Self = TowerPerkInfoBubbleController;
        type.Fields<&Self::_skillUnlocksList, &Self::_bonus, &Self::_visual>();
    }

protected:
    void SetDefinition(const Orvo::InfoBubbles::RuntimeInfoBubbleDefinition<TowerPerkInfoBubbleData>& definition) override {
        // Both references in the data must be set. SetPerk ensures this: it returns early on a
        // null perk and takes the tower by reference.
        const TowerLevelOverrides& perk = *definition.Data().PerkData;
        ATowerDefinition& tower = *definition.Data().TowerDefinition;
        ShowSkillUnlocks(_skillUnlocksList, &perk, tower);
        if (_bonus) _bonus->SetActive(perk.SkillChoiceUnlocks.empty() && perk.SkillReplacements.empty());
        // Prefers the description of the upgrade step, because it shows how much this level adds to the previous one. The description of the perk shows a
        // percentage of the base value.
        const TowerUpgradeStepPreset* step = tower.UpgradeTrack() ? tower.UpgradeTrack()->GetStepForLevel(perk.Level) : nullptr;
        Orvo::VisualPresets::VisualPresetDefinedBundle visual = step ? step->GetVisualFor(tower, perk.Level) : perk.Visual;
        _visual.ApplyPresets(&visual);
    }

private:
    SkillUnlockList _skillUnlocksList;
    Engine::Ref<Engine::StageObject> _bonus;  // shown if the level unlocks a bonus instead of a skill
    Orvo::VisualPresets::VisualSwitcherBundle _visual;
};

void TowerPerkDisplay::SetPerk(ATowerDefinition& tower, const std::shared_ptr<TowerLevelOverrides>& perk, bool active) {
    // A null perk leaves the whole display untouched, including the data that the button already
    // holds.
    if (!perk) return;
    SetNumber(_levelText, perk->Level);
    SetToggle(_activeToggle, active);
    _visual.ApplyPresets(&perk->Visual);
    // The data holds a shared pointer to the perk, so the perk stays alive as long as the button
    // keeps it. The bubble is filled from this data, not from the widgets above.
    if (_infoBubbleButton) _infoBubbleButton->Data = TowerPerkInfoBubbleData{perk, &tower};
}

// This and the following Describe methods list the private widget fields of the classes in the
// header. Keep each list in step with its class when a field is added or renamed.
void TowerCategoryDisplay::Describe(Engine::TypeBuilder<TowerCategoryDisplay>& type) {
    type.Fields<&TowerCategoryDisplay::_parentAtomicDisplay, &TowerCategoryDisplay::_visualSwitcherBundle>();
}
void TowerInstanceDisplay::Describe(Engine::TypeBuilder<TowerInstanceDisplay>& type) {
    type.Fields<&TowerInstanceDisplay::_parentAtomicDisplay, &TowerInstanceDisplay::_visualSwitcherBundle,
                &TowerInstanceDisplay::_towerCategoryDisplay>();
}
void TowerStatsDisplay::Describe(Engine::TypeBuilder<TowerStatsDisplay>& type) {
    using Self = TowerStatsDisplay;
    type.Base<AViewBehaviour>();
    type.Fields<&Self::_towerRangeDisplayToggle, &Self::_towerRangeText, &Self::_itemPowerDisplay, &Self::_targetingText,
                &Self::_towerActionDisplayToggle, &Self::_towerActionValueText, &Self::_towerActionLabelText, &Self::_towerCooldownDisplayToggle,
                &Self::_towerCooldownText>();
}
void SkillUnlockDisplay::Describe(Engine::TypeBuilder<SkillUnlockDisplay>& type) {
    type.Fields<&SkillUnlockDisplay::_previousSkillDisplay, &SkillUnlockDisplay::_unlockedSkillDisplay, &SkillUnlockDisplay::_stateBehaviour>();
}
void TowerPerkDisplay::Describe(Engine::TypeBuilder<TowerPerkDisplay>& type) {
    type.Fields<&TowerPerkDisplay::_levelText, &TowerPerkDisplay::_activeToggle, &TowerPerkDisplay::_infoBubbleButton, &TowerPerkDisplay::_visual>();
}
// Nothing in this file reads this object. It exists to instantiate Described for
// TowerPerkInfoBubbleButton, which has an empty body and declares no Describe method of its own.
static const Engine::Described<TowerPerkInfoBubbleButton> described;

}  // namespace Entities::Level
