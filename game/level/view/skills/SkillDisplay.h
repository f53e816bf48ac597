#pragma once

#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/ui/Fwd.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "game/level/fight/run/ASkillDefinition.h"
#include "game/level/view/ui/TowerOfBonus.h"

namespace Entities::Level {

class ISkillAction;
class SkillTierProgressView;

// Shows the value of one bonus at a level.
class LevelableModifierValueDisplay : public Engine::Component, public TowerOfBonus {
public:
    static void Describe(Engine::TypeBuilder<LevelableModifierValueDisplay>& type);
    void SetValue(const Orvo::Modifiers::ILevelableModifierTemplate& bonus, int level);
    // Returns true if the bonus has an effect at this level, or if the display can say from which level on it has one.
    bool CanShow(const Orvo::Modifiers::ILevelableModifierTemplate& bonus, int level) const;

private:
    Engine::Ref<Orvo::Localization::LocalizeStringEvent> _laterText;  // "from level {LEVEL}", shown instead of a bonus that begins later
    Engine::Ref<Engine::Text> _totalValue;
    Engine::Ref<Engine::Text> _incrementValue;
    Engine::Ref<Engine::Text> _nextLevelValue;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _growsToggle;  // on if the next level increases the value
    Engine::Ref<Orvo::VisualPresets::VisualPresetDisplay> _visualPresetDisplay;
};

// Shows the effect of an instant skill.
class SkillActionValueDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SkillActionValueDisplay>& type);
    void SetValue(const ISkillAction& action);

private:
    Engine::Ref<Engine::Text> _value;
    Engine::Ref<Orvo::VisualPresets::VisualPresetDisplay> _visualPresetDisplay;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _toggleHasValue;
};

// The front of a skill's card. Used wherever a skill is shown.
class SkillDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SkillDisplay>& type);
    const std::shared_ptr<ASkillInstance>& Skill() const { return _skill; }
    void SetSkill(std::shared_ptr<ASkillInstance> skill);

private:
    void ShowModifiers();
    void ShowActions();
    void UpdateSkillTierProgress();

    Orvo::VisualPresets::VisualSwitcherBundle _visual;
    std::vector<Engine::Ref<Orvo::Localization::LocalizeStringEvent>> _paramLocalizeStrings;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _skillVariantDisplay;
    Engine::Ref<LevelableModifierValueDisplay> _iconModifierDisplay;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _hasComplexDescToggle;
    Engine::Ref<Orvo::VisualPresets::VisualPresetDisplay> _complexDescVisualPresetDisplay;
    Orvo::CustomUI::DynamicStageObjectList<LevelableModifierValueDisplay> _modifierValueDisplays;
    Orvo::CustomUI::DynamicStageObjectList<SkillActionValueDisplay> _skillActionValueDisplays;
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _showTween;
    Engine::Ref<SkillTierProgressView> _skillTierProgressView;
    Engine::Ref<Orvo::CustomUI::ParentAtomicDisplay> _atomicDisplay;
    std::shared_ptr<ASkillInstance> _skill;
};

// A point in the display of a skill tier's progress. Each point is a skill that the tier requires. Its state shows whether the player has this skill,
// would get it with the displayed card, or doesn't have it.
class SkillTierPointView : public Engine::Component {
public:
    enum class State { Locked = 0, Unlocked = 1, PendingUnlock = 2 };
    static void Describe(Engine::TypeBuilder<SkillTierPointView>& type);
    void SetState(State state);
    void AnimateNewPointAdded();

private:
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _multiStateBehaviour;
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _newPointAdded;
};

// Shows a tower's progress towards its next epic skill.
class SkillTierProgressView : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SkillTierProgressView>& type);
    void SetAllTiersComplete(bool complete);
    void SetTier(int tierNumber, int tierCount);
    // Shows the progress of the tier. If animate is true, animates only the points that the last call didn't show.
    void SetPoints(int unlockedPoints, int totalPoints, bool isPendingUnlock, bool animate);
    void ResetAnimationState() { _shownPoints = -1; }
    void ShowNothing();

private:
    Orvo::CustomUI::DynamicStageObjectList<SkillTierPointView> _points;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _isVisibleToggle;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _allTiersComplete;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _tierNumberToggle;
    Engine::Ref<Engine::Text> _tierNumber;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _tierVisual;
    bool _showEmptyPoints = true;
    int _shownPoints = -1;
};

}  // namespace Entities::Level
