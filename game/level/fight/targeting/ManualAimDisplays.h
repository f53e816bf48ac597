#pragma once

#include "engine/math/Color.h"
#include "engine/tween/Tween.h"
#include "game/level/fight/units/IUnit.h"

namespace Engine {
class LineRenderer;
class SpriteRenderer;
}  // namespace Engine
namespace Orvo::DataStructures {
template <class T>
class AVariable;
}

namespace Entities::Level {

class IWeaponWithManualAim;
class IWeaponWithMagazine;

// Shows the line along which a weapon shoots while the player aims with a finger. Must be placed on the weapon or below it.
class ManualAimPreviewRenderer : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ManualAimPreviewRenderer>& type);

protected:
    void OnCreate() override;
    void OnLateFrame() override;

private:
    Engine::Ref<Engine::LineRenderer> _lineRenderer;
    Engine::Ref<IWeaponWithManualAim> _weaponWithManualAim;
    Engine::Ref<IWeaponWithMagazine> _weaponWithMagazine;
};

// Marks the target of a weapon for a short time after the player has changed how it chooses targets. Must be placed on the weapon or below it.
class WeaponTargetMarker : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<WeaponTargetMarker>& type);

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnLateFrame() override;

private:
    using Switch = Orvo::DataStructures::AVariable<bool>;
    void HandleTargetingModeChanged(Switch&);
    void ApplyColor();
    void Follow(IUnit* target);
    void ShowTarget(IUnit& target);
    void BeginHide();
    void HideMarker();
    Engine::Tween& ScaleTo(const Engine::Vector3& scale, float duration, Engine::Ease ease);

    Engine::Ref<Engine::Transform> _marker;
    std::vector<Engine::Ref<Engine::SpriteRenderer>> _tintedRenderers;
    Engine::Ref<Switch> _closestTargetingVariable;
    Engine::Color _priorityColor{1, 0.63f, 0.19f, 1};
    Engine::Color _closestColor{0.22f, 0.78f, 0.94f, 1};
    Engine::Vector3 _offset{0, 0.3f, 0};
    Engine::Vector3 _worldEulerAngles{0, 0, 0};
    float _targetLostGrace = 0.4f;  // seconds that the marker stays without a target, because weapons search between shots
    float _acquireScale = 1.6f;
    float _acquireDuration = 0.2f;
    float _showAfterToggleDuration = 1.5f;
    float _hideDuration = 0.15f;

    Engine::Ref<IWeaponWithManualAim> _weapon;
    UnitRef _shownTarget;
    bool _isShown = false;
    bool _isHiding = false;
    float _targetLostTime = 0;
    Engine::Vector3 _baseScale{1, 1, 1};
    double _visibleUntil = -std::numeric_limits<double>::infinity();
};

}  // namespace Entities::Level
