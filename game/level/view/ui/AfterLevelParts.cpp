/*
 * Provides small, independent components for the display of results after a level. The largest one
 * marks multiplied rewards: when a reward display is assigned, it creates an overlay for it, and
 * in each late frame it moves the overlay along with the display or removes it. The others pass
 * clicks on to a shared button, show a heading over active children, print a value from
 * AfterLevelDataBag, and describe a chest in an info bubble.
 */
#include "game/level/view/ui/AfterLevelParts.h"

#include "engine/objects/Instantiate.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/core/text/FormatHelper.h"
#include "framework/economy/displays/RewardDisplays.h"
#include "framework/economy/displays/RewardInfo.h"
#include "framework/economy/rewards/Chests.h"
#include "framework/ui/window/AInfoBubbleController.h"
#include "framework/ui/window/InfoBubbleButtons.h"
#include "game/level/view/ui/OptionalWidgets.h"

namespace Entities::Level {

void RewardMultiplierOverlayDecorator::OnEnable() {
    if (_rewardDisplay) _subscriptions.Listen(_rewardDisplay->OnDisplayAssignedEvent, {this, &RewardMultiplierOverlayDecorator::OnDisplayAssigned});
}

void RewardMultiplierOverlayDecorator::Clear() {
    for (const Overlay& overlay : _overlays) {
        if (overlay.object) Engine::Destroy(overlay.object.Get());
    }
    _overlays.clear();
    // The list of rewards goes too, so it has to be filled again after Clear and before the next
    // rewards are displayed.
    _multipliedRewards.clear();
}

void RewardMultiplierOverlayDecorator::OnDisplayAssigned(const Orvo::Rewards::Reward& reward, Orvo::Rewards::ABaseRewardInstanceDisplay& display) {
    // The decision falls when the display is assigned; a reward that joins the list later gets no
    // overlay until then. Rewards are compared by value, so each display of an equal reward is
    // marked.
    if (!_overlayPrefab || std::ranges::find(_multipliedRewards, reward) == _multipliedRewards.end()) return;
    Engine::StageObject& overlay = Engine::Instantiate(*_overlayPrefab, _overlayContainer ? _overlayContainer.Get() : &GetObject());
    // Places the overlay at once, so that it doesn't wait at its initial position for the next
    // late frame.
    MoveToTarget(_overlays.emplace_back(&overlay, &display.GetObject()));
}

void RewardMultiplierOverlayDecorator::OnLateFrame() {
    // The predicate also does the work: it moves an overlay that is still needed and destroys one
    // whose target is gone or inactive. A target that is merely hidden loses its overlay for good,
    // until a display is assigned again.
    std::erase_if(_overlays, [](const Overlay& overlay) {
        bool isNeeded = overlay.object && overlay.target && overlay.target->IsActiveInHierarchy();
        if (isNeeded) MoveToTarget(overlay);
        else if (overlay.object) Engine::Destroy(overlay.object.Get());
        return !isNeeded;
    });
}

// Copies position and size from the target, since the overlay is placed under a container or this
// object and doesn't inherit them from the target.
void RewardMultiplierOverlayDecorator::MoveToTarget(const Overlay& overlay) {
    Engine::Transform& mark = overlay.object->GetTransform();
    const Engine::Transform& target = overlay.target->GetTransform();
    Engine::Vector3 outer = overlay.object->Parent() ? overlay.object->Parent()->GetTransform().LossyScale() : Engine::Vector3(1);
    Engine::Vector3 scale = target.LossyScale();
    // Turns the target's world scale into a local one by dividing out the parent's. With a target
    // of 2 and a parent of 0.5, the local scale is 4, which appears as 2 again. A parent scale of
    // 0 gives 0 instead of a division by zero.
    for (int axis = 0; axis < 3; ++axis) scale[axis] = outer[axis] == 0 ? 0 : scale[axis] / outer[axis];
    mark.SetPosition(target.Position());
    mark.SetLocalScale(scale);
}

// Several buttons that click the same target button. They have no effect while the target button is disabled.
class MultiButton : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<MultiButton>& type) { type.Fields<&MultiButton::_groupedButtons, &MultiButton::_targetButton>(); }

protected:
    void OnCreate() override {
        for (const auto& button : _groupedButtons) {
            if (button) button->Clicked.AddListener({this, &MultiButton::OnClicked});
        }
    }

private:
    // Sends the target's signal directly, which bypasses the target's own handling of clicks. Its
    // state must therefore be checked here, or a disabled button would still act.
    void OnClicked() {
        if (IsActiveAndEnabled() && _targetButton && _targetButton->IsActiveAndEnabled() && _targetButton->IsInteractable())
            _targetButton->Clicked.Dispatch();
    }
    std::vector<Engine::Ref<Engine::Button>> _groupedButtons;
    Engine::Ref<Engine::Button> _targetButton;
};

// Shows a heading while at least one child of this object is active.
class HeadingOfChildren : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<HeadingOfChildren>& type) { type.Field<&HeadingOfChildren::_heading>().Needed(); }

protected:
    void OnFrame() override {
        // Counts direct children only. The heading must not be one of them, as it would then keep
        // itself visible.
        if (_heading) _heading->SetActive(std::ranges::any_of(GetObject().Children(), [](const auto& child) { return child->IsActive(); }));
    }

private:
    Engine::Ref<Engine::StageObject> _heading;
};

// Tries text, int and float in this order. Text is returned as it is and numbers are shortened by
// FormatLargeNumber. A value of another type counts as missing, but an empty text is still a
// value.
static std::optional<std::string> TextOf(const AfterLevelDataBag& data, AfterLevelDataKey* key) {
    if (auto* text = data.TryGet<std::string>(key)) return *text;
    if (auto* number = data.TryGet<int>(key)) return Orvo::Utils::FormatHelper::FormatLargeNumber(*number);
    if (auto* number = data.TryGet<float>(key)) return Orvo::Utils::FormatHelper::FormatLargeNumber(*number);
    return std::nullopt;
}

class AfterLevelDataTextDisplay : public AAfterLevelDataDisplay {
public:
    static void Describe(Engine::TypeBuilder<AfterLevelDataTextDisplay>& type) {
        type.Fields<&AfterLevelDataTextDisplay::_key, &AfterLevelDataTextDisplay::_text, &AfterLevelDataTextDisplay::_toggle>();
        type.Field<&AfterLevelDataTextDisplay::_format>().Placeholders({"0"});
    }
    void Display(const AfterLevelDataBag& data) override {
        // Without a value, the toggle goes off and the text keeps its last content.
        std::optional<std::string> value = TextOf(data, _key.Get());
        SetToggle(_toggle, value.has_value());
        // The format comes from data, so it is parsed when it is used. The value is already text
        // at this point: "Wave {0}" with "12" gives "Wave 12", but a number format such as {0:d}
        // would throw.
        if (value) SetText(_text, fmt::format(fmt::runtime(_format), *value));
    }

private:
    Engine::Ref<Engine::Text> _text;
    std::string _format = "{0}";
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _toggle;
};

// Shows the content of a chest in an info bubble.
class ChestContentInfoBubbleButton : public Orvo::InfoBubbles::BaseInfoBubbleButton<Orvo::Rewards::RewardsInfo> {
public:
    static void Describe(Engine::TypeBuilder<ChestContentInfoBubbleButton>& type) {
        BaseInfoBubbleButton::Describe(type);
        type.Field<&ChestContentInfoBubbleButton::_chestDefinition>();
    }

protected:
    Orvo::InfoBubbles::InfoBubbleDefinitionRef TryGetBubbleDefinition() override {
        if (!_chestDefinition) return nullptr;
        // Built anew for each request from the chest's reward generator, so the bubble follows the
        // assigned chest.
        Data = Orvo::Rewards::RewardsInfo{_chestDefinition->RewardGenerator()};
        return BaseInfoBubbleButton::TryGetBubbleDefinition();
    }

private:
    Engine::Ref<Orvo::Rewards::ChestDefinition> _chestDefinition;
};

void RewardMultiplierOverlayDecorator::Describe(Engine::TypeBuilder<RewardMultiplierOverlayDecorator>& type) {
    // The overlays and the list of multiplied rewards aren't listed, because they arise only while
    // running.
    type.Fields<&RewardMultiplierOverlayDecorator::_rewardDisplay, &RewardMultiplierOverlayDecorator::_overlayPrefab,
                &RewardMultiplierOverlayDecorator::_overlayContainer>();
}

}  // namespace Entities::Level
