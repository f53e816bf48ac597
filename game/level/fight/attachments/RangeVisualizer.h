#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Ref.h"
#include "framework/core/Fwd.h"
#include "game/level/fight/targeting/CombatUtility.h"
#include "game/level/fight/targeting/ITargetResolver.h"

namespace Entities::Level {

// Shows the range of a weapon on the ground for a few seconds.
class RangeVisualizer : public Engine::Component {
public:
    static constexpr float AUTO_HIDE_DELAY = 3;
    static constexpr float RANGE_CHANGE_DURATION = 0.35f;
    static void Describe(Engine::TypeBuilder<RangeVisualizer>& type);

    bool IsActive() const;
    void SetActive(bool active);
    void SetRoot(const Engine::Vector3& root) { _root = root; }
    // Shows this range. Returns true if a different range was shown before, and false if it is the same or the first one.
    bool SetRange(float minRange, float maxRange, bool animate);
    void SetRangeType(WeaponRangeAreaType rangeType);

protected:
    void OnStart() override;
    void OnFrame() override;
    void OnLateFrame() override;

private:
    void UpdateVisual();

    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _activeToggle;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _rangeTypeSwitcher;
    Engine::Ref<Engine::Transform> _rangeDisc;
    Engine::Ref<Engine::Transform> _rangeRect;
    Engine::Ref<Engine::Transform> _rangeRectMin;
    Engine::Ref<Engine::Transform> _rangeRectMax;
    Engine::Ref<Engine::Transform> _rangeRectFill;
    WeaponRangeAreaType _rangeType = WeaponRangeAreaType::Radius;
    std::optional<Engine::Vector3> _root;
    std::optional<Engine::Vector2> _range;  // least and greatest range that are shown now
    Engine::Vector2 _from{0, 0};            // range at the start of the animation from one range to another; _goal is the range at its end
    Engine::Vector2 _goal{0, 0};
    float _changeTime = RANGE_CHANGE_DURATION;
    float _timeLeft = 0;
};

}  // namespace Entities::Level
