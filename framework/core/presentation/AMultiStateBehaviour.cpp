#include "framework/core/presentation/AMultiStateBehaviour.h"

#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"

namespace Orvo::StateControls {

namespace {

template <class Item>
std::vector<std::string> IDsOf(const std::vector<Item>& items) {
    std::vector<std::string> ids;
    for (const Item& item : items) ids.push_back(item.StateID);
    return ids;
}

template <class Item>
Item* Find(std::vector<Item>& items, const std::string& stateID, const Engine::Component& owner, const std::string& location) {
    if (items.empty() && stateID.empty()) return nullptr;  // code creates the states later
    auto found = std::ranges::find(items, stateID, &Item::StateID);
    if (found != items.end()) return &*found;
    Debug::LogError(fmt::format("[MultiStateBehaviour] No state with ID '{}' at {}", stateID, location), &owner);
    return nullptr;
}

}  // namespace

void AMultiStateBehaviour::Describe(Engine::TypeBuilder<AMultiStateBehaviour>& type) {
    type.Field<&AMultiStateBehaviour::_currentState>();
    type.Check([](const AMultiStateBehaviour& states) {
        auto availableStates = states.GetAvailableStates();
        bool isWrong = !availableStates.empty() && std::ranges::find(availableStates, states.CurrentState()) == availableStates.end();
        return isWrong ? fmt::format("There is no state '{}'.", states.CurrentState()) : "";
    });
}

bool AMultiStateBehaviour::ApplyState(std::string_view stateID) {
    _currentState = stateID;
    return Show(_currentState);
}

void MultiStatePresetBehaviour::Describe(Engine::TypeBuilder<MultiStatePresetBehaviour>& type) {
    type.Base<AMultiStateBehaviour>();
    type.Field("states", &MultiStatePresetBehaviour::StatePresets).FormerName("statePresets").Needed();
}

std::vector<std::string> MultiStatePresetBehaviour::GetAvailableStates() const { return IDsOf(StatePresets); }

bool MultiStatePresetBehaviour::Show(const std::string& stateID) {
    StatePreset* preset = Find(StatePresets, stateID, *this, fmt::format("object '{}'", GetObject().Path()));
    if (preset) preset->Apply();
    return preset;
}

void MultiStateStageObjectBehaviour::StageObjectItem::Describe(Engine::TypeBuilder<StageObjectItem>& type) {
    type.Field("state", &StageObjectItem::StateID).FormerName("stateID");
    type.Field<&StageObjectItem::Targets>();
}
void MultiStateStageObjectBehaviour::Describe(Engine::TypeBuilder<MultiStateStageObjectBehaviour>& type) {
    type.Base<AMultiStateBehaviour>();
    type.Field("states", &MultiStateStageObjectBehaviour::StatePresets).FormerName("statePresets").Needed();
}

std::vector<std::string> MultiStateStageObjectBehaviour::GetAvailableStates() const { return IDsOf(StatePresets); }

bool MultiStateStageObjectBehaviour::Show(const std::string& stateID) {
    StageObjectItem* stateItem = Find(StatePresets, stateID, *this, Name());
    if (!stateItem) return false;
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

void MultiStateStageObjectActiveBehaviour::Target::Describe(Engine::TypeBuilder<Target>& type) {
    type.Field<&Target::object>().FormerName("field");
    type.Field("active", &Target::isActive).FormerName("isToggled");
}
void MultiStateStageObjectActiveBehaviour::StageObjectActiveItem::Describe(Engine::TypeBuilder<StageObjectActiveItem>& type) {
    type.Field("state", &StageObjectActiveItem::StateID).FormerName("stateID");
    type.Field<&StageObjectActiveItem::Targets>();
}
void MultiStateStageObjectActiveBehaviour::Describe(Engine::TypeBuilder<MultiStateStageObjectActiveBehaviour>& type) {
    type.Base<AMultiStateBehaviour>();
    type.Field("states", &MultiStateStageObjectActiveBehaviour::StatePresets).FormerName("statePresets").Needed();
}

std::vector<std::string> MultiStateStageObjectActiveBehaviour::GetAvailableStates() const { return IDsOf(StatePresets); }

bool MultiStateStageObjectActiveBehaviour::Show(const std::string& stateID) {
    StageObjectActiveItem* item = Find(StatePresets, stateID, *this, Name());
    if (!item) return false;
    for (const Target& target : item->Targets) {
        if (target.object) target.object->SetActive(target.isActive);
        else Debug::LogWarning(fmt::format("[MultiStateBehaviour] Null target in state '{}'.", stateID), this);
    }
    return true;
}

}  // namespace Orvo::StateControls
