/*
 * Shows mutators as a list of entries and, for a single one, in an info bubble.
 * CurrentMutatorsController passes the manager's active mutators to MutatorListDisplay on show and
 * after each update signal. The list gives each mutator that has visuals to a MutatorDisplay,
 * which also stores it as the data of its bubble button. Entries read their value from the
 * modifier templates, while the bubble reads it from the modifiers obtained through the manager.
 */
#include "game/level/view/ui/MutatorViews.h"

#include "engine/types/Type.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/window/AInfoBubbleController.h"
#include "game/level/draft/mutators/LevelMutators.h"

namespace Entities::Level {

// Fills the bubble from the mutator in its definition. A value appears only for a ModifierMutator
// that returns at least one modifier.
class MutatorInfoBubbleController
    : public Orvo::InfoBubbles::AInfoBubbleController<Orvo::InfoBubbles::RuntimeInfoBubbleDefinition<MutatorBubbleData>> {
public:
    static void Describe(Engine::TypeBuilder<MutatorInfoBubbleController>& type) {
        type.Base<ABaseInfoBubbleController>().Field("visualSwitcher", &MutatorInfoBubbleController::_visualSwitcher);
        type.Field<&MutatorInfoBubbleController::_value>();
    }

protected:
    void SetDefinition(const Orvo::InfoBubbles::RuntimeInfoBubbleDefinition<MutatorBubbleData>& definition) override {
        const MutatorBubbleData& mutator = definition.Data();
        if (!mutator) return;
        _visualSwitcher.ApplyPresets(mutator->GetVisuals());
        auto* manager = Orvo::Core::AGame::Service<LevelMutatorManager>();
        auto* bonuses = Engine::As<ModifierMutator>(mutator.Get());
        // Another kind of mutator or a missing manager gives an empty list, which hides the value
        // below instead of needing a case of its own.
        auto activeModifiers = bonuses && manager ? bonuses->GetModifiers(*manager) : Orvo::Modifiers::ModifierList();
        if (_value) _value->GetObject().SetActive(!activeModifiers.empty());
        // The check for an empty list is needed here too, because front() is undefined on an empty
        // list.
        if (_value && !activeModifiers.empty()) _value->SetValue(*activeModifiers.front());
    }

private:
    Orvo::VisualPresets::VisualSwitcherBundle _visualSwitcher;
    Engine::Ref<ModifierValueDisplay> _value;  // shows the value of the first bonus
};

void MutatorDisplay::DisplayMutator(ALevelMutator& mutator) {
    _visualSwitcher.ApplyPresets(mutator.GetVisuals());
    if (_bubbleButton) _bubbleButton->Data = &mutator;
    auto* bonuses = Engine::As<ModifierMutator>(&mutator);
    // The first template may itself be null, so both the list and its first element are checked
    // before the value is shown.
    bool hasValue = bonuses && !bonuses->ModifierTemplates().empty() && bonuses->ModifierTemplates().front();
    // Sets the state in both directions, so an entry that showed a value before doesn't keep it
    // for a mutator without one.
    if (_value) _value->GetObject().SetActive(hasValue);
    if (_value && hasValue) _value->SetValue(*bonuses->ModifierTemplates().front());
}

// Returns false for a mutator without a name and an icon. Such a mutator completes the rule of another one, which describes both.
static bool HasVisuals(const ALevelMutator& mutator) {
    return std::ranges::any_of(mutator.GetVisuals(), [](const auto* visuals) { return visuals && !visuals->EnumeratePresets().empty(); });
}

void MutatorListDisplay::DisplayMutators(const LevelMutatorManager::Mutators& mutators) {
    int count = 0;
    for (const auto& mutator : mutators) {
        // The count rises only for mutators that are shown, so the entries have no gaps: a
        // visible, a hidden and another visible mutator fill entries 0 and 1 and give a count of
        // 2.
        if (mutator && HasVisuals(*mutator)) _mutatorDisplayList[count++].DisplayMutator(*mutator);
    }
    // Runs after the loop because it needs the final count, which decides how many entries stay
    // active when the list gets shorter.
    _mutatorDisplayList.UpdateActiveStates(count);
    SetToggle(_anyMutatorsToggle, count > 0);
}

// Shows the mutators of the current run.
class CurrentMutatorsController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<CurrentMutatorsController>& type) {
        type.Base<AViewBehaviour>().Field("mutatorListDisplay", &CurrentMutatorsController::_mutatorListDisplay);
    }

protected:
    void OnShow() override {
        _manager = Orvo::Core::AGame::Service<LevelMutatorManager>();
        if (!_manager) return;
        ListenWhileShown(_manager->ModifiersUpdatedSignal(), {this, &CurrentMutatorsController::Refresh});
        // The signal only reports later changes, so the list is filled once here.
        Refresh();
    }
    void OnHide() override { _manager = nullptr; }

private:
    void Refresh() {
        // Uses _manager without a check. OnShow calls this and adds the listener only after it has
        // found a manager, and the listener lasts only while the view is shown.
        if (_mutatorListDisplay) _mutatorListDisplay->DisplayMutators(_manager->ActiveMutators());
    }

    Engine::Ref<MutatorListDisplay> _mutatorListDisplay;
    Engine::Ref<LevelMutatorManager> _manager;
};

void MutatorDisplay::Describe(Engine::TypeBuilder<MutatorDisplay>& type) {
    type.Fields<&MutatorDisplay::_visualSwitcher, &MutatorDisplay::_bubbleButton, &MutatorDisplay::_value>();
}
void MutatorListDisplay::Describe(Engine::TypeBuilder<MutatorListDisplay>& type) {
    type.Fields<&MutatorListDisplay::_mutatorDisplayList, &MutatorListDisplay::_anyMutatorsToggle>();
}
// MutatorInfoBubbleButton declares no Describe of its own, so this static object is what names the
// type to Engine::Described.
static const Engine::Described<MutatorInfoBubbleButton> described;

}  // namespace Entities::Level
