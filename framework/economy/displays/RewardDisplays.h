#pragma once

#include "engine/tasks/Task.h"
#include "framework/core/Fwd.h"
#include "framework/core/definitions/EnhancedDataSheet.h"
#include "framework/core/game/AServiceManager.h"
#include "framework/economy/rewards/RewardDefinitions.h"
#include "framework/ui/view/AViewBehaviour.h"

// Displays of rewards. Designers list presets, each with a template for some types of rewards. The first preset that supports a reward is used, so
// list specific presets before general ones.
namespace Orvo::Rewards {

class RewardDisplayPreset;
using RewardDisplayPresets = std::vector<Engine::Ref<RewardDisplayPreset>>;

// The base of the components that show a reward or a reward definition.
class ARewardDisplay : public View::AViewBehaviour {
public:
    RewardDisplayPreset* Preset() const { return _preset.Get(); }  // null if the display was placed in a scene by hand
    void SetPreset(RewardDisplayPreset* preset) { _preset = preset; }
    Engine::Signal<ARewardDisplay&> OnDisplayChanged;  // sent whenever the displayed content changes

    // Returns the display to the pool, or destroys it if it isn't pooled or the pool is full or missing.
    virtual void ReleaseToPool();
    // Calls ReleaseToPool for all displays that are direct children of the container.
    static void ReleaseToPool(Engine::StageObject* container);
    // Calls ReleaseToPool for all displays that are direct children of the container, and destroys all its other children.
    static void Clean(Engine::StageObject* container);

private:
    Engine::Ref<RewardDisplayPreset> _preset;
};

// Shows a reward. A subclass defines which types of rewards it supports:
//
//     class SkinRewardDisplay : public ABaseRewardInstanceDisplay {
//         bool CanDisplay(const IRewardInstance& reward) const override { return Engine::Is<const SkinReward>(&reward); }
//         void DisplayRewardInstance(const Reward& reward) override { … }
class ABaseRewardInstanceDisplay : public ARewardDisplay {
public:
    static void Describe(Engine::TypeBuilder<ABaseRewardInstanceDisplay>& type);

    virtual bool CanDisplay(const IRewardInstance& reward) const = 0;
    void SetRewardInstance(const Reward& reward);

protected:
    virtual void DisplayRewardInstance(const Reward& reward) = 0;

private:
    Engine::Ref<StateControls::AToggleableBehaviour> _isInstanceClaimedToggle;
    std::vector<Engine::Ref<ABaseRewardInstanceDisplay>> _childDisplays;  // further displays for the same reward; only those that support it show it
};

// Defines which presets are used for the parts of a combined reward: the same list as for the reward itself, another list, or the same list with
// changes.
enum class DisplayListModificationType { Unmodified = 0, Replace = 1, AddAndRemove = 2 };

// Defines a template and the rewards that it can show. Frequently used displays can be pooled.
class RewardDisplayPreset : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<RewardDisplayPreset>& type);

    bool Pooled = false;
    int InitInstances = 4;
    int MaxPoolSize = 8;

    bool CanDisplayRewardInstance(const IRewardInstance& reward) const;
    virtual bool CanDisplayRewardDefinition(const ARewardDefinition& definition) const;

    // Returns the display component of the template itself, for example to read its settings. To show a reward, call GetDisplay, which returns an
    // instance.
    ARewardDisplay* DisplayInPrefab() const;
    // Returns a display from the pool or a new one. Returns null if the template has no display.
    ARewardDisplay* GetDisplay(Engine::StageObject* parent);
    ARewardDisplay* CreateDisplay(Engine::StageObject* parent);
    RewardDisplayPresets GetDisplayPresetsForNestedDisplays(const RewardDisplayPresets& list) const;

private:
    Engine::Ref<Engine::StageObject> _displayPrefab;
    DisplayListModificationType _displayListModification = DisplayListModificationType::Unmodified;
    RewardDisplayPresets _replaceByDisplayPresets, _addDisplayPresets, _removeDisplayPresets;
};

class AvailableRewardDisplays : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<AvailableRewardDisplays>& type);
    RewardDisplayPresets Displays;
};

// Keeps unused displays for later use. If no scene contains a pool, every display is created from its template.
class RewardDisplaysPool : public Core::AServiceManager<RewardDisplaysPool> {
public:
    static void Describe(Engine::TypeBuilder<RewardDisplaysPool>& type);

    // Removes an unused display from the pool and places it in `parent`. Returns null if the pool has no unused display for the preset.
    ARewardDisplay* TakeDisplay(const RewardDisplayPreset& preset, Engine::StageObject* parent);
    // Returns a display to the pool. Returns false if displays of its preset aren't pooled or the pool is full.
    bool ReleaseDisplay(ARewardDisplay& display);

protected:
    void OnStart() override;

private:
    RewardDisplayPresets _rewardDisplayPresets;  // presets for which displays are created in advance, when this component starts
    std::unordered_map<Engine::ObjectId, std::vector<Engine::Ref<ARewardDisplay>>> _pools;
};

// Shows the parts of a combined reward in a container of their own (_customParentTransform). Without this container, the parts are shown directly
// among the other rewards.
class MultiRewardInstanceDisplay : public ABaseRewardInstanceDisplay {
public:
    using DisplayAssigned = Engine::Action<Reward, ABaseRewardInstanceDisplay&>;
    static void Describe(Engine::TypeBuilder<MultiRewardInstanceDisplay>& type);

    bool CanDisplay(const IRewardInstance& reward) const override { return Engine::Is<const MultiRewardInstance>(&reward); }
    void ReleaseToPool() override;

    // Creates displays for a reward and all its parts. Returns false if any part can't be shown; the other parts are still shown. Parts in the
    // separate container of a MultiRewardInstanceDisplay don't affect the result.
    static bool DisplayRewardInstance(const Reward& reward, Engine::StageObject& container, const RewardDisplayPresets& displays,
                                      const DisplayAssigned& onDisplayAssigned = {});

protected:
    void DisplayRewardInstance(const Reward&) override {}

private:
    Engine::Ref<Engine::StageObject> _customParentTransform;
};

// The base of the components that show one reward after another.
class ARewardInstanceDisplayController : public Engine::Component {
public:
    virtual void SetRewardInstance(const Reward& reward) = 0;
    virtual void Hide() = 0;
    virtual void CleanDisplay() = 0;
};

// Shows a reward instead of those that the display has shown so far. The display and the reward can be null.
void ShowReward(const Engine::Ref<ARewardInstanceDisplayController>& display, const Reward& reward);

// Creates the displays for a reward and adds them to the existing ones; CleanDisplay removes them. If SetRewardInstance is called while a parent view
// shows or hides its children (see ViewPass), the displays are created at the end of that frame.
class RewardInstanceDisplayController : public ARewardInstanceDisplayController {
public:
    static void Describe(Engine::TypeBuilder<RewardInstanceDisplayController>& type);

    void SetRewardInstance(const Reward& reward) override;
    void Hide() override;
    void CleanDisplay() override;
    Engine::StageObject* ParentTransform() const { return _parentTransform.Get(); }

    Engine::Signal<Reward, ABaseRewardInstanceDisplay&> OnDisplayAssignedEvent;

protected:
    void OnDestroy() override { CleanDisplay(); }

private:
    Engine::Task<> ShowWaiting();

    Engine::Ref<AvailableRewardDisplays> _availableDisplays;
    Engine::Ref<Engine::StageObject> _parentTransform;
    RewardList _waiting;
};

// Shows rewards in slots that are placed by designers.
class AListRewardInstanceDisplayController : public ARewardInstanceDisplayController {
public:
    void SetRewardInstance(const Reward& reward) override;

protected:
    // Shows the reward. Returns false if that isn't possible. This base function supports only combined rewards: it calls the override of the
    // subclass for each part.
    virtual bool TryDisplayReward(const Reward& reward);
};

// Sends the event "RewardDisplayClicked" with the tapped reward to the parent views. If the parent object is still active afterwards and has an info
// bubble button, opens its bubble.
class RewardInstanceButtonDisplay : public ABaseRewardInstanceDisplay {
public:
    static constexpr std::string_view REWARD_DISPLAY_CLICKED_EVENT = "RewardDisplayClicked";
    static void Describe(Engine::TypeBuilder<RewardInstanceButtonDisplay>& type);

    bool CanDisplay(const IRewardInstance&) const override { return true; }

protected:
    void DisplayRewardInstance(const Reward& reward) override { _currentRewardInstance = reward; }
    void OnShow() override;

private:
    void OnClicked();

    Engine::Ref<Engine::Button> _button;
    Reward _currentRewardInstance;
};

}  // namespace Orvo::Rewards
