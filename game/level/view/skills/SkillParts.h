#pragma once

#include "framework/ui/tutorials/TutorialWaitUntils.h"
#include "framework/ui/widgets/atomic/AtomicDisplays.h"
#include "framework/ui/window/AInfoBubbleController.h"
#include "framework/ui/window/InfoBubbleButtons.h"
#include "game/level/view/skills/SkillDisplay.h"

namespace Orvo::Attributes {
class AttributeDisplay;
}

// Small components that show skills or wait for them.
namespace Entities::Level {

using SkillBubbleData = std::shared_ptr<ASkillInstance>;

// Shows the description of a skill when it is touched.
class SkillInfoBubbleButton : public Orvo::InfoBubbles::BaseInfoBubbleButton<SkillBubbleData> {
public:
    static void Describe(Engine::TypeBuilder<SkillInfoBubbleButton>& type);

protected:
    Orvo::InfoBubbles::InfoBubbleDefinitionRef TryGetBubbleDefinition() override;

private:
    Engine::Ref<SkillDisplay> _display;
};

class SkillInfoBubbleController : public Orvo::InfoBubbles::AInfoBubbleController<Orvo::InfoBubbles::RuntimeInfoBubbleDefinition<SkillBubbleData>> {
public:
    static void Describe(Engine::TypeBuilder<SkillInfoBubbleController>& type);

protected:
    void SetDefinition(const Orvo::InfoBubbles::RuntimeInfoBubbleDefinition<SkillBubbleData>& definition) override;

private:
    Engine::Ref<SkillDisplay> _display;
};

// Marks skills of towers that can't attack flying enemies.
class TowerSkillCantAttackFlyingDisplay : public Orvo::CustomUI::AChildAtomicDisplay<ASkillInstance> {
public:
    static void Describe(Engine::TypeBuilder<TowerSkillCantAttackFlyingDisplay>& type);

protected:
    void DisplayTargetType(ASkillInstance& skill) override;

private:
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _cantAttackFlyingToggle;
};

// Shows how many times the run already has this skill.
class OwnedSkillDisplay : public Orvo::CustomUI::AChildAtomicDisplay<ASkillInstance> {
public:
    static void Describe(Engine::TypeBuilder<OwnedSkillDisplay>& type);

protected:
    void DisplayTargetType(ASkillInstance& skill) override;

private:
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _isOwnedToggle;
    Engine::Ref<Orvo::Localization::LocalizeStringEvent> _count;  // its text contains {COUNT}
};

// Shows what a card for a new tower offers: the tower's upgrade level and its first attribute.
class NewTowerDisplay : public Orvo::CustomUI::AChildAtomicDisplay<ASkillInstance> {
public:
    static void Describe(Engine::TypeBuilder<NewTowerDisplay>& type);

protected:
    void DisplayTargetType(ASkillInstance& skill) override;

private:
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _isNewTowerToggle;
    Engine::Ref<Orvo::Localization::LocalizeStringEvent> _level;  // its text contains {LEVEL}
    Engine::Ref<Orvo::Attributes::AttributeDisplay> _firstAttribute;
};

class TutorialWaitUntilSkillChosen : public Orvo::Tutorials::ABaseWaitUntil {
protected:
    void Begin() override;
};

}  // namespace Entities::Level
