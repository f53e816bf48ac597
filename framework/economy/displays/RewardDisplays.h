#pragma once

#include "engine/tasks/Task.h"
#include "framework/core/definitions/EnhancedDataSheet.h"
#include "framework/core/game/AServiceManager.h"
#include "framework/economy/rewards/RewardDefinitions.h"
#include "framework/ui/view/AViewBehaviour.h"

namespace Engine {
class Button;
}
namespace Orvo::StateControls {
class AToggleableBehaviour;
}

// How rewards are shown. Designers list presets, each with a template that knows some kinds of rewards; the first that can show
// one does, so special ones come before general ones.
namespace Orvo::Rewards {

class RewardDisplayPreset;
using RewardDisplayPresets = std::vector<Engine::Ref<RewardDisplayPreset>>;

// What stands on a template: shows a reward, or a definition of one.
class ARewardDisplay : public View::AViewBehaviour {
public:
    RewardDisplayPreset* Preset() const { return _preset.Get(); }  // none for one that was placed by hand
    void SetPreset(RewardDisplayPreset* preset) { _preset = preset; }
    Engine::Signal<ARewardDisplay&> OnDisplayChanged;  // after each change of what it shows

    // Where there is room for it, it waits there for its next use.
    virtual void ReleaseToPool();
    // All that stand directly under a container.
    static void ReleaseToPool(Engine::StageObject* container);
    // The same, and whatever else stands there is destroyed.
    static void Clean(Engine::StageObject* container);

private:
    Engine::Ref<RewardDisplayPreset> _preset;
};

// Shows a reward. A kind of its own says which it knows:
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
    std::vector<Engine::Ref<ABaseRewardInstanceDisplay>> _childDisplays;  // show the same, where they can
};

// How displays inside a display are chosen.
enum class DisplayListModificationType { Unmodified = 0, Replace = 1, AddAndRemove = 2 };

// A template and when it is used. Displays that come and go often are pooled.
class RewardDisplayPreset : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<RewardDisplayPreset>& type);

    bool Pooled = false;
    int InitInstances = 4;
    int MaxPoolSize = 8;

    bool CanDisplayRewardInstance(const IRewardInstance& reward) const;
    virtual bool CanDisplayRewardDefinition(const ARewardDefinition& definition) const;

    // That of the template itself: for asking, not for showing.
    ARewardDisplay* DisplayInPrefab() const;
    // From the pool or a new one; none where the template has no display.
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

// Keeps displays that nobody uses just now. Stands in a scene; without one, each display is made anew.
class RewardDisplaysPool : public Core::AServiceManager<RewardDisplaysPool> {
public:
    static void Describe(Engine::TypeBuilder<RewardDisplaysPool>& type);

    // None when none is idle.
    ARewardDisplay* TakeDisplay(const RewardDisplayPreset& preset, Engine::StageObject* parent);
    // False when there is no room.
    bool ReleaseDisplay(ARewardDisplay& display);

protected:
    void OnStart() override;

private:
    RewardDisplayPresets _rewardDisplayPresets;  // filled ahead
    std::unordered_map<Engine::ObjectId, std::vector<Engine::Ref<ARewardDisplay>>> _pools;
};

// Lays out the parts of several rewards in one: in a container of its own, or where it would stand itself.
class MultiRewardInstanceDisplay : public ABaseRewardInstanceDisplay {
public:
    using DisplayAssigned = Engine::Action<Reward, ABaseRewardInstanceDisplay&>;
    static void Describe(Engine::TypeBuilder<MultiRewardInstanceDisplay>& type);

    bool CanDisplay(const IRewardInstance& reward) const override { return Engine::Is<const MultiRewardInstance>(&reward); }
    void ReleaseToPool() override;

    // Adds displays for a reward and all its parts. False when a part can't be shown; the others are all the same.
    static bool DisplayRewardInstance(const Reward& reward, Engine::StageObject& container, const RewardDisplayPresets& displays,
                                      const DisplayAssigned& onDisplayAssigned = {});

protected:
    void DisplayRewardInstance(const Reward&) override {}

private:
    Engine::Ref<Engine::StageObject> _customParentTransform;
};

// Whatever shows one reward after another.
class ARewardInstanceDisplayController : public Engine::Component {
public:
    virtual void SetRewardInstance(const Reward& reward) = 0;
    virtual void Hide() = 0;
    virtual void CleanDisplay() = 0;
};

// Creates the displays that a reward needs. It adds them to those that are there; CleanDisplay takes them away. Asked while a view comes up,
// it does so at the end of that frame.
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

// The same for places that designers have set out.
class AListRewardInstanceDisplayController : public ARewardInstanceDisplayController {
public:
    void SetRewardInstance(const Reward& reward) override;

protected:
    // False for what it can't show. The base goes through the parts of several in one.
    virtual bool TryDisplayReward(const Reward& reward);
};

// Tells the views above it, as the event "RewardDisplayClicked", which reward was touched. Where they show nothing else then, its card
// explains itself, if it can.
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
