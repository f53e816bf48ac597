#pragma once

#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/window/InfoBubbleButtons.h"
#include "game/level/draft/mutators/LevelMutatorManager.h"
#include "game/level/fight/attributes/ModifierValueDisplays.h"
#include "game/level/view/ui/OptionalWidgets.h"

namespace Entities::Level {

using MutatorBubbleData = Engine::Ref<ALevelMutator>;

// Shows the description of a mutator in an info bubble.
class MutatorInfoBubbleButton : public Orvo::InfoBubbles::BaseInfoBubbleButton<MutatorBubbleData> {};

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

}  // namespace Entities::Level
