#pragma once

#include "framework/ui/tutorials/TutorialParts.h"
#include "framework/ui/widgets/atomic/AtomicDisplays.h"
#include "framework/ui/window/AInfoBubbleController.h"
#include "framework/ui/window/InfoBubbleButtons.h"
#include "game/level/view/skills/SkillDisplay.h"

namespace Orvo::Attributes {
class AttributeDisplay;
}

// Smaller things that show skills, or wait for them.
namespace Entities::Level {

using SkillBubbleData = std::shared_ptr<ASkillInstance>;

// Touched, a skill explains itself.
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

// Marks skills of towers that can't reach what flies.
class TowerSkillCantAttackFlyingDisplay : public Orvo::CustomUI::AChildAtomicDisplay<ASkillInstance> {
public:
    static void Describe(Engine::TypeBuilder<TowerSkillCantAttackFlyingDisplay>& type);

protected:
    void DisplayTargetType(ASkillInstance& skill) override;

private:
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _cantAttackFlyingToggle;
};

// Says how often the run has this skill already.
class OwnedSkillDisplay : public Orvo::CustomUI::AChildAtomicDisplay<ASkillInstance> {
public:
    static void Describe(Engine::TypeBuilder<OwnedSkillDisplay>& type);

protected:
    void DisplayTargetType(ASkillInstance& skill) override;

private:
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _isOwnedToggle;
    Engine::Ref<Orvo::Localization::LocalizeStringEvent> _count;  // its text names the {COUNT}
};

// What a card for a new tower brings: how far the player has improved it, and what it does first of all.
class NewTowerDisplay : public Orvo::CustomUI::AChildAtomicDisplay<ASkillInstance> {
public:
    static void Describe(Engine::TypeBuilder<NewTowerDisplay>& type);

protected:
    void DisplayTargetType(ASkillInstance& skill) override;

private:
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _isNewTowerToggle;
    Engine::Ref<Orvo::Localization::LocalizeStringEvent> _level;  // its text names the {LEVEL}
    Engine::Ref<Orvo::Attributes::AttributeDisplay> _firstAttribute;
};

class TutorialWaitUntilSkillChosen : public Orvo::Tutorials::ATutorialWaitUntil {
public:
    void RegisterCallback(Engine::Action<> callback) override;
    void Cancel() override;

private:
    void OnSkillsChanged() { _callback(); }
    Engine::Action<> _callback;
};

}  // namespace Entities::Level
