#pragma once

#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/stats/Fwd.h"
#include "framework/ui/widgets/atomic/AtomicDisplays.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/window/InfoBubbleButtons.h"
#include "game/level/fight/towers/ATowerDefinition.h"
#include "game/level/fight/towers/TowerController.h"

// Displays of a tower's properties, inside and outside a run.
namespace Entities::Level {

class SkillDisplay;
class TowerCategoryDefinition;
class TowerLevelOverrides;
class UpgradeTowerSkillDefinition;

class TowerCategoryDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TowerCategoryDisplay>& type);
    void SetTowerCategory(TowerCategoryDefinition* category);

private:
    Engine::Ref<Orvo::CustomUI::ParentAtomicDisplay> _parentAtomicDisplay;
    Orvo::VisualPresets::VisualSwitcherBundle _visualSwitcherBundle;
};

// Shows a tower of the run with any number of child displays.
class TowerInstanceDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TowerInstanceDisplay>& type);
    void SetTower(TowerInstance* tower);

private:
    Engine::Ref<Orvo::CustomUI::ParentAtomicDisplay> _parentAtomicDisplay;
    Orvo::VisualPresets::VisualSwitcherBundle _visualSwitcherBundle;
    Engine::Ref<TowerCategoryDisplay> _towerCategoryDisplay;
};

// Shows the stats of a tower as words and rounded numbers: its action, range, cooldown and targeting.
class TowerStatsDisplay : public Orvo::CustomUI::AChildAtomicDisplay<TowerInstance> {
public:
    static void Describe(Engine::TypeBuilder<TowerStatsDisplay>& type);
    struct Action {
        std::string value;
        std::string label;
        bool isKnown = true;
    };
    // Describes what the tower does after each cooldown. The value includes all bonuses that apply now.
    static Action DescribeAction(const AttachmentConfig& config, const ATowerDefinition& tower);
    static std::string DescribeRange(float relativeRange);
    static std::string DescribeTargeting(const AttachmentConfig& config);

protected:
    void DisplayTargetType(TowerInstance& tower) override;

private:
    using Toggle = Engine::Ref<Orvo::StateControls::AToggleableBehaviour>;
    Toggle _towerRangeDisplayToggle;
    Engine::Ref<Engine::Text> _towerRangeText;
    Engine::Ref<Engine::Text> _itemPowerDisplay;
    Engine::Ref<Engine::Text> _targetingText;
    Toggle _towerActionDisplayToggle;
    Engine::Ref<Engine::Text> _towerActionValueText;
    Engine::Ref<Engine::Text> _towerActionLabelText;
    Toggle _towerCooldownDisplayToggle;
    Engine::Ref<Engine::Text> _towerCooldownText;
};

struct TowerInfoWindowContext {
    Engine::Ref<Level::TowerInstance> TowerInstance;
};

// Shows a skill that a level of the tower unlocks, and the skill that it replaces.
class SkillUnlockDisplay : public Engine::Component {
public:
    enum class State { NewSkill = 0, SkillReplacement = 1 };
    static void Describe(Engine::TypeBuilder<SkillUnlockDisplay>& type);
    void SetUnlockedSkill(UpgradeTowerSkillDefinition& newSkill, ATowerDefinition& tower);
    void SetSkillReplacement(UpgradeTowerSkillDefinition& replacedSkill, UpgradeTowerSkillDefinition& newSkill, ATowerDefinition& tower);

private:
    Engine::Ref<SkillDisplay> _previousSkillDisplay;
    Engine::Ref<SkillDisplay> _unlockedSkillDisplay;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _stateBehaviour;
};
using SkillUnlockList = Orvo::CustomUI::DynamicStageObjectList<SkillUnlockDisplay>;
// Lists the skills that a level of the tower unlocks. Skills that replace another one come first. The list is empty if perk is null.
void ShowSkillUnlocks(SkillUnlockList& list, const TowerLevelOverrides* perk, ATowerDefinition& tower);

struct TowerPerkInfoBubbleData {
    std::shared_ptr<TowerLevelOverrides> PerkData;
    Engine::Ref<ATowerDefinition> TowerDefinition;
};
class TowerPerkInfoBubbleButton : public Orvo::InfoBubbles::BaseInfoBubbleButton<TowerPerkInfoBubbleData> {};

// Shows what a level of a tower unlocks. A click shows the skills or the bonus.
class TowerPerkDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TowerPerkDisplay>& type);
    void SetPerk(ATowerDefinition& tower, const std::shared_ptr<TowerLevelOverrides>& perk, bool active);

private:
    Engine::Ref<Engine::Text> _levelText;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _activeToggle;
    Engine::Ref<TowerPerkInfoBubbleButton> _infoBubbleButton;
    Orvo::VisualPresets::VisualSwitcherBundle _visual;
};

}  // namespace Entities::Level
