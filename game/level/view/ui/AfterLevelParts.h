#pragma once

#include "engine/objects/StageObject.h"
#include "framework/economy/Fwd.h"
#include "game/level/fight/run/AfterLevelData.h"

// Components of the window after a level.
namespace Entities::Level {

// Marks the multiplied parts of a shown reward. The marks follow the parts when they move.
class RewardMultiplierOverlayDecorator : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<RewardMultiplierOverlayDecorator>& type);
    // Sets the parts of the reward that get a mark. multiplied must contain the same instances as the shown reward, because the marks are found by
    // pointer.
    void Mark(Orvo::Rewards::RewardList multiplied) { _multipliedRewards = std::move(multiplied); }
    void Clear();

protected:
    void OnEnable() override;
    void OnDisable() override { _subscriptions.End(); }
    void OnLateFrame() override;
    void OnDestroy() override { Clear(); }

private:
    struct Overlay {
        Engine::Ref<Engine::StageObject> object;
        Engine::Ref<Engine::StageObject> target;
    };
    void OnDisplayAssigned(const Orvo::Rewards::Reward& reward, Orvo::Rewards::ABaseRewardInstanceDisplay& display);
    static void MoveToTarget(const Overlay& overlay);

    Engine::Ref<Orvo::Rewards::RewardInstanceDisplayController> _rewardDisplay;
    Engine::Ref<Engine::StageObject> _overlayPrefab;
    Engine::Ref<Engine::StageObject> _overlayContainer;
    Orvo::Rewards::RewardList _multipliedRewards;
    std::vector<Overlay> _overlays;
    Engine::Subscriptions _subscriptions;
};

// Shows a value that a rule of the run has stored under a key.
class AAfterLevelDataDisplay : public Engine::Component {
public:
    AfterLevelDataKey* Key() const { return _key.Get(); }
    virtual void Display(const AfterLevelDataBag& data) = 0;

protected:
    Engine::Ref<AfterLevelDataKey> _key;
};

}  // namespace Entities::Level
