/*
 * Turns a reward into display objects in a container and takes those objects back for reuse.
 * RewardInstanceDisplayController passes the reward to
 * MultiRewardInstanceDisplay::DisplayRewardInstance, which picks the first preset that supports
 * it, gets a display from that preset and fills it; the parts of a combined reward can go through
 * the same steps again. The preset stored in a display links it to its list of idle displays in
 * RewardDisplaysPool. While a view pass runs, the controller queues rewards and shows them at
 * LateUpdate.
 */
#include "framework/economy/displays/RewardDisplays.h"

#include "engine/objects/Instantiate.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/RectTransform.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/core/scene/TransformExtensions.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/Log.h"
#include "framework/economy/displays/RewardDefinitionDisplays.h"
#include "framework/ui/view/ViewPass.h"
#include "framework/ui/window/InfoBubbleButtons.h"

namespace Orvo::Rewards {

using Core::AGame;
using Engine::StageObject;

void ARewardDisplay::ReleaseToPool() {
    auto* pool = AGame::Service<RewardDisplaysPool>();
    if (!pool || !pool->ReleaseDisplay(*this)) Engine::Destroy(&GetObject());
}

void ARewardDisplay::ReleaseToPool(StageObject* container) {
    if (!container) return;
    // The displays are collected first, because releasing one can move it to the pool object and
    // so change the list of children that this loop walks through.
    std::vector<ARewardDisplay*> displays;
    for (const auto& child : container->Children()) {
        if (auto* display = child->GetComponent<ARewardDisplay>()) displays.push_back(display);
    }
    // The pool hands out the display that was added last, so releasing in reverse keeps the order
    // for the next use. Children A, B, C of one preset are stored as C, B, A, and TakeDisplay then
    // returns A, B, C.
    for (ARewardDisplay* display : displays | std::views::reverse) display->ReleaseToPool();
}

void ARewardDisplay::Clean(StageObject* container) {
    // Displays must leave the container before its children are destroyed, otherwise reusable
    // displays would be lost with the rest.
    ReleaseToPool(container);
    if (container) Core::TransformExtensions::DestroyChildren(*container);
}

void ABaseRewardInstanceDisplay::SetRewardInstance(const Reward& reward) {
    DisplayRewardInstance(reward);
    if (!reward) return;
    if (_isInstanceClaimedToggle) _isInstanceClaimedToggle->SetState(reward->IsClaimed());
    for (const auto& child : _childDisplays) {
        // A display that is listed among its own children would call itself without end, so it is
        // skipped.
        if (child && child != this && child->CanDisplay(*reward)) child->SetRewardInstance(reward);
    }
    OnDisplayChanged.Dispatch(*this);
}

void ABaseRewardInstanceDisplay::Describe(Engine::TypeBuilder<ABaseRewardInstanceDisplay>& type) {
    type.Base<ARewardDisplay>();
    type.Fields<&ABaseRewardInstanceDisplay::_isInstanceClaimedToggle, &ABaseRewardInstanceDisplay::_childDisplays>();
}

ARewardDisplay* RewardDisplayPreset::DisplayInPrefab() const { return _displayPrefab ? _displayPrefab->GetComponent<ARewardDisplay>() : nullptr; }

bool RewardDisplayPreset::CanDisplayRewardInstance(const IRewardInstance& reward) const {
    auto* display = Engine::As<ABaseRewardInstanceDisplay>(DisplayInPrefab());
    return display && display->CanDisplay(reward);
}

bool RewardDisplayPreset::CanDisplayRewardDefinition(const ARewardDefinition& definition) const {
    auto* display = Engine::As<ABaseRewardDefinitionDisplay>(DisplayInPrefab());
    return display && display->CanDisplay(definition);
}

ARewardDisplay* RewardDisplayPreset::GetDisplay(StageObject* parent) {
    auto* pool = Pooled ? AGame::Service<RewardDisplaysPool>() : nullptr;
    if (Pooled && !pool && AGame::HasInstance()) {
        Debug::LogError(Core::Log::I(this) + "RewardDisplaysPool not found while Pooled is set to true. New instance will be created");
    }
    ARewardDisplay* idle = pool ? pool->TakeDisplay(*this, parent) : nullptr;
    return idle ? idle : CreateDisplay(parent);
}

ARewardDisplay* RewardDisplayPreset::CreateDisplay(StageObject* parent) {
    const ARewardDisplay* original = DisplayInPrefab();
    if (!original) return nullptr;
    ARewardDisplay& display = Engine::Instantiate(*original, parent);
    // ReleaseDisplay finds the list of idle displays through this preset. Without it, the display
    // would be destroyed on release instead of reused.
    display.SetPreset(this);
    return &display;
}

RewardDisplayPresets RewardDisplayPreset::GetDisplayPresetsForNestedDisplays(const RewardDisplayPresets& list) const {
    if (_displayListModification == DisplayListModificationType::Unmodified) return list;
    if (_displayListModification == DisplayListModificationType::Replace) return _replaceByDisplayPresets;
    // Works on a copy, so the list of the caller stays as it is. With the list A, B, C, removing B
    // and adding C and D gives A, C, D. Added presets go to the end, so the existing ones keep
    // precedence when several support the same reward.
    RewardDisplayPresets nested = list;
    for (const auto& removed : _removeDisplayPresets) {
        auto found = std::ranges::find(nested, removed);
        if (found != nested.end()) nested.erase(found);
    }
    for (const auto& added : _addDisplayPresets) {
        if (std::ranges::find(nested, added) == nested.end()) nested.push_back(added);
    }
    return nested;
}

void RewardDisplayPreset::Describe(Engine::TypeBuilder<RewardDisplayPreset>& type) {
    using Self = RewardDisplayPreset;
    type.Fields<&Self::_displayPrefab, &Self::_displayListModification, &Self::Pooled, &Self::InitInstances>();
    type.Field<&Self::MaxPoolSize>().FormerName("maxPooledInstances");
    type.Fields<&Self::_replaceByDisplayPresets, &Self::_addDisplayPresets, &Self::_removeDisplayPresets>();
}

void AvailableRewardDisplays::Describe(Engine::TypeBuilder<AvailableRewardDisplays>& type) { type.Field<&AvailableRewardDisplays::Displays>(); }

void RewardDisplaysPool::OnStart() {
    for (const auto& preset : _rewardDisplayPresets) {
        // The smaller limit counts: InitInstances 4 and MaxPoolSize 8 create 4 displays, 10 and 8
        // create 8. ReleaseDisplay refuses displays beyond MaxPoolSize and its result isn't used
        // here, so any surplus would stay active under the pool object.
        for (int i = 0; preset && preset->Pooled && i < std::min(preset->InitInstances, preset->MaxPoolSize); ++i) {
            if (ARewardDisplay* display = preset->CreateDisplay(&GetObject())) ReleaseDisplay(*display);
        }
    }
}

bool RewardDisplaysPool::ReleaseDisplay(ARewardDisplay& display) {
    const RewardDisplayPreset* preset = display.Preset();
    if (!preset || !preset->Pooled) return false;
    auto& idle = _pools[preset->Id()];
    // Drops references to destroyed displays, which would take up room, and the display itself, so
    // that releasing it twice doesn't store it twice. With two entries, one object could be handed
    // out to two containers.
    std::erase_if(idle, [&](const auto& candidate) { return !candidate || candidate == &display; });
    if (std::ssize(idle) >= preset->MaxPoolSize) return false;
    idle.emplace_back(&display);
    display.GetObject().SetActive(false);
    display.GetObject().SetParent(&GetObject(), false);
    return true;
}

// Restores the anchors, the size and the pose of the template, because a layout group may have changed them.
static void PlaceAsIn(const Engine::Transform& original, Engine::Transform& transform) {
    auto* element = Engine::As<Engine::RectTransform>(&transform);
    if (auto* originalElement = element ? Engine::As<const Engine::RectTransform>(&original) : nullptr) {
        element->SetPivot(originalElement->Pivot());
        element->SetPlace(originalElement->AnchorMin(), originalElement->AnchorMax(), originalElement->SizeDelta());
    }
    transform.SetLocalPose(original);
}

ARewardDisplay* RewardDisplaysPool::TakeDisplay(const RewardDisplayPreset& preset, StageObject* parent) {
    auto& idle = _pools[preset.Id()];
    while (!idle.empty()) {
        ARewardDisplay* display = idle.back().Get();
        idle.pop_back();
        if (!display) {
            Debug::LogError("[RewardDisplaysPool] Pooled object contained reference to destroyed object");
            continue;
        }
        display->GetObject().SetParent(parent, false);
        PlaceAsIn(preset.DisplayInPrefab()->GetTransform(), display->GetTransform());
        // Activated last, so code that runs on activation finds the display in its new container
        // and with the pose of the template.
        display->GetObject().SetActive(true);
        return display;
    }
    return nullptr;
}

void RewardDisplaysPool::Describe(Engine::TypeBuilder<RewardDisplaysPool>& type) {
    type.Base<ABaseServiceManager>();
    type.Field<&RewardDisplaysPool::_rewardDisplayPresets>();
}

// The first preset that supports the reward decides. A combined reward without such a preset is
// split up in the same container, so coins and a card become two displays side by side. If the
// template is a MultiRewardInstanceDisplay without a container of its own, the reward is split up
// too, but with the nested presets. Otherwise it gets a display.
bool MultiRewardInstanceDisplay::DisplayRewardInstance(const Reward& reward, StageObject& container, const RewardDisplayPresets& displays,
                                                       const DisplayAssigned& onDisplayAssigned) {
    if (!reward || Engine::Is<IHiddenRewardInstance>(reward.get())) return false;
    auto* multiReward = Engine::As<MultiRewardInstance>(reward.get());
    auto showParts = [&](StageObject& parent, const RewardDisplayPresets& presets) {
        bool areShown = true;
        // The loop runs over a copy of the list, so it stays valid if a callback changes the
        // rewards. The operator &= has no short circuit, so later parts are still tried after one
        // has failed.
        for (const Reward& part : RewardList(multiReward->Rewards())) areShown &= DisplayRewardInstance(part, parent, presets, onDisplayAssigned);
        return areShown;
    };
    auto preset = std::ranges::find_if(displays, [&](const auto& preset) { return preset && preset->CanDisplayRewardInstance(*reward); });
    if (preset == displays.end()) {
        if (multiReward) return showParts(container, displays);
        Debug::LogWarning(
            fmt::format("[MultiRewardInstanceDisplay] RewardInstanceDisplay not found in AvailableDisplays for '{}'", Engine::Type::NameOf(*reward)));
        return false;
    }
    auto* layout = multiReward ? Engine::As<MultiRewardInstanceDisplay>((*preset)->DisplayInPrefab()) : nullptr;
    RewardDisplayPresets nested = (*preset)->GetDisplayPresetsForNestedDisplays(displays);
    // No display is created for the combined reward itself in this case, so onDisplayAssigned
    // isn't called for it.
    if (layout && !layout->_customParentTransform) return showParts(container, nested);

    auto* display = Engine::As<ABaseRewardInstanceDisplay>((*preset)->GetDisplay(&container));
    // From here on, this is the new instance and no longer the template, so the parts are placed
    // in the container of the instance.
    layout = Engine::As<MultiRewardInstanceDisplay>(display);
    // The parts come first, so that listeners of OnDisplayChanged and onDisplayAssigned find them
    // already in place.
    if (layout && multiReward) showParts(*layout->_customParentTransform, nested);
    display->SetRewardInstance(reward);
    onDisplayAssigned(reward, *display);
    return true;
}

void MultiRewardInstanceDisplay::ReleaseToPool() {
    // Empties the inner container first, so the parts can return to their own pools and don't show
    // up again when this display is reused. The call after it names the base class, because an
    // unqualified call would run this override again without end.
    ARewardDisplay::ReleaseToPool(_customParentTransform.Get());
    ABaseRewardInstanceDisplay::ReleaseToPool();
}

void MultiRewardInstanceDisplay::Describe(Engine::TypeBuilder<MultiRewardInstanceDisplay>& type) {
    type.Base<ABaseRewardInstanceDisplay>();
    type.Field<&MultiRewardInstanceDisplay::_customParentTransform>();
}

void ShowReward(const Engine::Ref<ARewardInstanceDisplayController>& display, const Reward& reward) {
    if (!display) return;
    display->CleanDisplay();
    if (reward) display->SetRewardInstance(reward);
}

void RewardInstanceDisplayController::SetRewardInstance(const Reward& reward) {
    if (!_parentTransform || !_availableDisplays) return;
    if (View::ViewPass::IsRunning()) {
        _waiting.push_back(reward);
        if (_waiting.size() == 1) ShowWaiting();
        return;
    }
    auto notify = [this](const Reward& part, ABaseRewardInstanceDisplay& display) { OnDisplayAssignedEvent.Dispatch(part, display); };
    MultiRewardInstanceDisplay::DisplayRewardInstance(reward, *_parentTransform, _availableDisplays->Displays, notify);
}

Engine::Task<> RewardInstanceDisplayController::ShowWaiting() {
    co_await Engine::Next(Engine::FramePhase::LateUpdate);
    // The queue is emptied before the loop. If a pass is running again by now, SetRewardInstance
    // can queue the reward anew, find a size of 1 and start another wait.
    for (const Reward& reward : std::exchange(_waiting, {})) SetRewardInstance(reward);
}

void RewardInstanceDisplayController::Hide() {
    // Otherwise, rewards queued earlier in the frame would still appear after hiding. Unlike
    // CleanDisplay, this method keeps the children of the container that aren't displays.
    _waiting.clear();
    ARewardDisplay::ReleaseToPool(ParentTransform());
}

void RewardInstanceDisplayController::CleanDisplay() {
    _waiting.clear();
    ARewardDisplay::Clean(ParentTransform());
}

void RewardInstanceDisplayController::Describe(Engine::TypeBuilder<RewardInstanceDisplayController>& type) {
    type.Field<&RewardInstanceDisplayController::_availableDisplays>().Needed();
    type.Field<&RewardInstanceDisplayController::_parentTransform>().Needed();
}

void AListRewardInstanceDisplayController::SetRewardInstance(const Reward& reward) {
    if (TryDisplayReward(reward)) return;
    Debug::LogWarning(fmt::format("{}DisplayReward - unable to display any reward. Type received: {}", Core::Log::I(this),
                                  reward ? Engine::Type::NameOf(*reward) : "null"));
}

bool AListRewardInstanceDisplayController::TryDisplayReward(const Reward& reward) {
    auto* multiReward = Engine::As<MultiRewardInstance>(reward.get());
    if (!multiReward) return false;
    bool areShown = true;
    for (std::size_t i = 0; i < multiReward->Rewards().size(); ++i) {
        const Reward& part = multiReward->Rewards()[i];
        // After a failure the loop goes on. If the second of three parts can't be shown, index 1
        // is logged, the third is still tried and the result is false.
        if (TryDisplayReward(part)) continue;
        areShown = false;
        Debug::LogWarning(fmt::format("{}DisplayReward - unable to display additional reward on index {} type {}", Core::Log::I(this), i,
                                      part ? Engine::Type::NameOf(*part) : "null"));
    }
    return areShown;
}

void RewardInstanceButtonDisplay::OnShow() {
    ABaseRewardInstanceDisplay::OnShow();
    if (_button) ListenWhileShown(_button->Clicked, {this, &RewardInstanceButtonDisplay::OnClicked});
}

void RewardInstanceButtonDisplay::OnClicked() {
    // The parent is stored before the event, because a listener may release or destroy this
    // display and so change its parent. The steps after the event use only this reference and no
    // member, and they check it for null in case the parent is gone too.
    Engine::Ref<Engine::StageObject> card = GetObject().Parent();
    SendGameEvent(REWARD_DISPLAY_CLICKED_EVENT, _currentRewardInstance);
    auto* infoButton = card && card->IsActiveInHierarchy() ? card->GetComponent<InfoBubbles::AInfoBubbleButton>() : nullptr;
    if (infoButton) infoButton->TryShowBubble();
}

void RewardInstanceButtonDisplay::Describe(Engine::TypeBuilder<RewardInstanceButtonDisplay>& type) {
    type.Base<ABaseRewardInstanceDisplay>();
    type.Field<&RewardInstanceButtonDisplay::_button>();
}

}  // namespace Orvo::Rewards
