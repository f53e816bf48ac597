/*
 * Switches objects between named states. ApplyState stores the name and calls Show, which each
 * derived class implements: one applies a preset, one activates only the objects of the state, and
 * one sets each listed object as its entry says. OnCreate also calls Show, so the saved state is
 * visible from the beginning. All three use Find to get the item for a name.
 */
#include "framework/core/presentation/AMultiStateBehaviour.h"

#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"

namespace Orvo::StateControls {

// Returns the first item with this ID, or null. The pointer leads into items, so it is valid only
// until that list changes.
template <class Item>
static Item* Find(std::vector<Item>& items, const std::string& stateID, const Engine::Component& owner, const std::string& location) {
    if (items.empty() && stateID.empty()) return nullptr;  // code creates the states later
    auto found = std::ranges::find(items, stateID, &Item::StateID);
    if (found != items.end()) return &*found;
    Debug::LogError(fmt::format("[MultiStateBehaviour] No state with ID '{}' at {}", stateID, location), &owner);
    return nullptr;
}

void AMultiStateBehaviour::Describe(Engine::TypeBuilder<AMultiStateBehaviour>& type) {
    type.Field<&AMultiStateBehaviour::_currentState>();
    type.Check([](const AMultiStateBehaviour& states) {
        auto availableStates = states.GetAvailableStates();
        // An empty list isn't an error, since the states may be created by code.
        bool isWrong = !availableStates.empty() && std::ranges::find(availableStates, states.CurrentState()) == availableStates.end();
        return isWrong ? fmt::format("There is no state '{}'.", states.CurrentState()) : "";
    });
}

// Doesn't compare the old and new state, so applying the current state again refreshes the look.
bool AMultiStateBehaviour::ApplyState(std::string_view stateID) {
    _currentState = stateID;
    return Show(_currentState);
}

bool MultiStatePresetBehaviour::Show(const std::string& stateID) {
    StatePreset* preset = Find(StatePresets, stateID, *this, fmt::format("object '{}'", GetObject().Path()));
    if (preset) preset->Apply();
    return preset;
}

void StageObjectItem::Describe(Engine::TypeBuilder<StageObjectItem>& type) {
    type.Field("state", &StageObjectItem::StateID).FormerName("stateID");
    type.Field<&StageObjectItem::Targets>();
}

bool MultiStateStageObjectBehaviour::Show(const std::string& stateID) {
    StageObjectItem* stateItem = Find(StatePresets, stateID, *this, Name());
    // Leaves before anything is changed, so an unknown state keeps the objects as they are.
    if (!stateItem) return false;
    // Deactivates everything before activating, because an object may belong to several states.
    // With A = [x, y] and B = [y, z], showing B turns x, y and z off, then y and z on. In a single
    // pass, a later state could turn off an object that must stay on.
    for (const StageObjectItem& item : StatePresets) {
        for (const auto& target : item.Targets) {
            if (target) target->SetActive(false);
        }
    }
    for (const auto& target : stateItem->Targets) {
        if (target) target->SetActive(true);
    }
    return true;
}

void StageObjectActiveItem::Target::Describe(Engine::TypeBuilder<Target>& type) {
    type.Field<&Target::object>().FormerName("field");
    type.Field("active", &Target::isActive).FormerName("isToggled");
}
void StageObjectActiveItem::Describe(Engine::TypeBuilder<StageObjectActiveItem>& type) {
    type.Field("state", &StageObjectActiveItem::StateID).FormerName("stateID");
    type.Field<&StageObjectActiveItem::Targets>();
}

bool MultiStateStageObjectActiveBehaviour::Show(const std::string& stateID) {
    StageObjectActiveItem* item = Find(StatePresets, stateID, *this, Name());
    if (!item) return false;
    // Applied in list order, so the last entry wins if an object is listed twice. A null target
    // only causes a warning, and the state still counts as shown.
    for (const StageObjectActiveItem::Target& target : item->Targets) {
        if (target.object) target.object->SetActive(target.isActive);
        else Debug::LogWarning(fmt::format("[MultiStateBehaviour] Null target in state '{}'.", stateID), this);
    }
    return true;
}

static const Engine::Described<MultiStatePresetBehaviour, MultiStateStageObjectBehaviour, MultiStateStageObjectActiveBehaviour> described;

}  // namespace Orvo::StateControls
