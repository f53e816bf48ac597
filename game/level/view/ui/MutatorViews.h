#pragma once

#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/window/AInfoBubbleController.h"
#include "framework/ui/window/InfoBubbleButtons.h"
#include "game/level/draft/mutators/LevelMutatorManager.h"
#include "game/level/fight/attributes/ModifierValueDisplays.h"
#include "game/level/view/ui/OptionalWidgets.h"

namespace Entities::Level {

using MutatorBubbleData = Engine::Ref<ALevelMutator>;

// Shows the description of a mutator in an info bubble.
class MutatorInfoBubbleButton : public Orvo::InfoBubbles::BaseInfoBubbleButton<MutatorBubbleData> {};

class MutatorInfoBubbleController
    : public Orvo::InfoBubbles::AInfoBubbleController<Orvo::InfoBubbles::RuntimeInfoBubbleDefinition<MutatorBubbleData>> {
public:
    static void Describe(Engine::TypeBuilder<MutatorInfoBubbleController>& type);

protected:
    void SetDefinition(const Orvo::InfoBubbles::RuntimeInfoBubbleDefinition<MutatorBubbleData>& definition) override;

private:
    Orvo::VisualPresets::VisualSwitcherBundle _visualSwitcher;
    Engine::Ref<ModifierValueDisplay> _value;  // shows the value of the first bonus
};

class MutatorDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<MutatorDisplay>& type);
    void DisplayMutator(ALevelMutator& mutator);

private:
    Orvo::VisualPresets::VisualSwitcherBundle _visualSwitcher;
    Engine::Ref<MutatorInfoBubbleButton> _bubbleButton;
    Engine::Ref<ModifierTemplateValueDisplay> _value;  // shows the value of the first bonus
};

// Shows the mutators of a run, or of a challenge that the player has selected.
class MutatorListDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<MutatorListDisplay>& type);
    void DisplayMutators(const LevelMutatorManager::Mutators& mutators);

private:
    Orvo::CustomUI::DynamicStageObjectList<MutatorDisplay> _mutatorDisplayList;
    ToggleRef _anyMutatorsToggle;
};

// Shows the mutators of the current run.
class CurrentMutatorsController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<CurrentMutatorsController>& type);

protected:
    void OnShow() override;
    void OnHide() override { _manager = nullptr; }

private:
    void Refresh();

    Engine::Ref<MutatorListDisplay> _mutatorListDisplay;
    Engine::Ref<LevelMutatorManager> _manager;
};

}  // namespace Entities::Level
