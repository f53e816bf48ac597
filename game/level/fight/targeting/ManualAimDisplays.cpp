/*
 * Draws two aids for weapons with manual aim: a line from the muzzle, and a marker on the current
 * target. Both components look for their weapon above them once, in OnCreate, and then read its
 * state in every late frame. The marker is driven by a switch variable: a change opens a time
 * window, OnLateFrame shows and moves the marker within it, and afterwards the marker shrinks and
 * is deactivated. Its animations share the component as their tween target, so starting one ends
 * the other.
 */
#include "engine/Time.h"
#include "engine/draw/SpriteRenderer.h"
#include "engine/draw/world/Lines.h"
#include "engine/math/Color.h"
#include "engine/tween/Animate.h"
#include "engine/tween/Tween.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/saving/variables/AVariable.h"
#include "game/level/fight/attachments/AAttachmentController.h"
#include "game/level/fight/run/Battlefield.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/units/IUnit.h"

namespace Entities::Level {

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
    // The same weapon as _weaponWithManualAim, or null, which counts as not reloading.
    Engine::Ref<IWeaponWithMagazine> _weaponWithMagazine;
};

// Marks the target of a weapon for a short time after the player has changed how it chooses targets. Must be placed on the weapon or below it.
class WeaponTargetMarker : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<WeaponTargetMarker>& type);

protected:
    void OnCreate() override;
    void OnEnable() override { ApplyColor(); }
    void OnDisable() override { HideMarker(); }
    void OnLateFrame() override;

private:
    using Switch = Orvo::DataStructures::AVariable<bool>;
    void HandleTargetingModeChanged();
    void ApplyColor();
    void UpdateTarget(IUnit* target);
    void ShowTarget(IUnit& target);
    void BeginHide();
    void HideMarker();
    Engine::Tween& ScaleTo(const Engine::Vector3& scale, float duration, Engine::Ease ease);

    Engine::Ref<Engine::Transform> _marker;
    std::vector<Engine::Ref<Engine::SpriteRenderer>> _tintedRenderers;
    // True selects _closestColor. False or a missing variable selects _priorityColor.
    Engine::Ref<Switch> _closestTargetingVariable;
    Engine::Color _priorityColor{1, 0.63f, 0.19f, 1};
    Engine::Color _closestColor{0.22f, 0.78f, 0.94f, 1};
    Engine::Vector3 _offset{0, 0.3f, 0};
    Engine::Vector3 _worldEulerAngles{0, 0, 0};
    float _targetLostGrace = 0.4f;  // seconds that the marker stays without a target, because weapons search between shots
    // The marker appears at this multiple of its normal size and shrinks to it within
    // _acquireDuration.
    float _acquireScale = 1.6f;
    float _acquireDuration = 0.2f;
    // Unscaled seconds, counted again from the start at each change of the switch.
    float _showAfterToggleDuration = 1.5f;
    float _hideDuration = 0.15f;

    Engine::Ref<IWeaponWithManualAim> _weapon;
    // The unit that the marker follows, which can differ from the weapon's target during the grace
    // time.
    UnitRef _shownTarget;
    bool _isShown = false;
    // While this is true, _isShown is true as well, so the marker keeps following its target as it
    // shrinks.
    bool _isHiding = false;
    float _targetLostTime = 0;
    // The scale that the marker was given in the scene. ShowTarget returns to it, because hiding
    // leaves the marker at another scale.
    Engine::Vector3 _baseScale{1, 1, 1};
    // Minus infinity means that the window has already passed, so nothing is shown before the
    // first change of the switch.
    double _visibleUntil = -std::numeric_limits<double>::infinity();
};

void ManualAimPreviewRenderer::OnCreate() {
    _weaponWithManualAim = GetObject().GetComponentInParent<IWeaponWithManualAim>(true);
    _weaponWithMagazine = Engine::As<IWeaponWithMagazine>(_weaponWithManualAim.Get());
}

void ManualAimPreviewRenderer::OnLateFrame() {
    IWeaponWithManualAim* weapon = _weaponWithManualAim.Get();
    if (!weapon || !_lineRenderer) return;
    bool isReloading = _weaponWithMagazine && _weaponWithMagazine->IsReloading();
    // Set in both directions each frame, so the line disappears as soon as a reload starts and
    // returns after it.
    _lineRenderer->SetEnabled(weapon->IsReadyToShowAimPreview() && !isReloading);
    if (!_lineRenderer->IsEnabled()) return;
    Engine::Transform* muzzle = weapon->ShootOrigin();
    const Battlefield* field = CurrentLevel::Battlefield();
    if (!muzzle) Debug::LogError(fmt::format("Weapon with manual aim {} has no shoot origin assigned.", Name()), this);
    if (!muzzle || !field) return;
    _lineRenderer->Points.resize(2);
    _lineRenderer->Points[0] = muzzle->Position();
    // Twice the arena size makes the line reach beyond the arena from a muzzle inside it: 40 units
    // for a size of 20.
    _lineRenderer->Points[1] = muzzle->Position() + muzzle->Forward() * (2 * field->ArenaSize);
}

void WeaponTargetMarker::OnCreate() {
    _weapon = GetObject().GetComponentInParent<IWeaponWithManualAim>(true);
    if (!_weapon) Debug::LogError(fmt::format("[WeaponTargetMarker] No IWeaponWithManualAim above {}, the marker stays hidden.", Name()), this);
    if (_closestTargetingVariable) _closestTargetingVariable->OnChangedEvent.Add({this, &WeaponTargetMarker::HandleTargetingModeChanged});
    if (!_marker) return;
    // Must be read before the first ShowTarget, which changes the scale.
    _baseScale = _marker->LocalScale();
    _marker->GetObject().SetActive(false);
}

void WeaponTargetMarker::ApplyColor() {
    const Engine::Color& color = _closestTargetingVariable && _closestTargetingVariable->GetValue() ? _closestColor : _priorityColor;
    for (const auto& renderer : _tintedRenderers) {
        // Replaces only the colour and keeps each renderer's own transparency.
        if (renderer) renderer->SetColor(color.WithAlpha(renderer->GetColor().a));
    }
}

void WeaponTargetMarker::HandleTargetingModeChanged() {
    // A change while the component is disabled needs no work, because OnEnable applies the colour
    // again.
    if (!IsActiveAndEnabled()) return;
    ApplyColor();
    // Unscaled time keeps the length of the window independent of the game speed.
    _visibleUntil = Engine::Time::UnscaledNow() + _showAfterToggleDuration;
    // Clears the shown target, so that UpdateTarget shows it again with the full animation even if
    // it is the same unit. This also stops a running hide, whose end would otherwise remove the
    // marker inside the new window.
    if (_isShown) HideMarker();
}

void WeaponTargetMarker::OnLateFrame() {
    if (!_weapon || !_marker) return;
    IUnit* target = _weapon->Target();
    // A target of the kind AimTarget isn't marked, even while the window is open.
    if ((target && target->Kind() == UnitKind::AimTarget) || Engine::Time::UnscaledNow() > _visibleUntil) {
        // Without the check of _isHiding, each frame would restart the shrinking and it would
        // never finish.
        if (_isShown && !_isHiding) BeginHide();
    } else {
        UpdateTarget(target);
    }
    // UpdateTarget may have just hidden the marker and cleared _shownTarget.
    if (!_isShown) return;
    // The grace time doesn't apply to a dead or vanished unit: its marker disappears at once,
    // without animation.
    if (!_shownTarget || !_shownTarget->IsAlive()) return HideMarker();
    _marker->SetPosition(_shownTarget->Position() + _offset);
    _marker->SetRotation(Engine::FromEuler(_worldEulerAngles));
}

void WeaponTargetMarker::UpdateTarget(IUnit* target) {
    if (target && target->IsAlive()) {
        _targetLostTime = 0;
        // Only a new target starts the animation. For the same one, OnLateFrame just moves the
        // marker.
        if (!_isShown || _shownTarget != UnitRef(target)) ShowTarget(*target);
    } else if (_isShown) {
        // Counts only while the weapon has no living target. With a grace of 0.4, a gap of 0.3
        // seconds leaves the marker in place, and the next target resets the count.
        _targetLostTime += static_cast<float>(Engine::Time::UnscaledDelta());
        if (_targetLostTime > _targetLostGrace) HideMarker();
    }
}

Engine::Tween& WeaponTargetMarker::ScaleTo(const Engine::Vector3& scale, float duration, Engine::Ease ease) {
    // Two tweens on the same scale would work against each other, so the previous one is stopped
    // first.
    Engine::Tweens::KillTarget(this);
    return Engine::Scale(*_marker, scale, duration).SetEase(ease).SetUnscaled().SetTarget(this);
}

void WeaponTargetMarker::ShowTarget(IUnit& target) {
    _shownTarget = &target;
    _isShown = true;
    _isHiding = false;
    _marker->GetObject().SetActive(true);
    _marker->SetLocalScale(_baseScale * _acquireScale);
    ScaleTo(_baseScale, _acquireDuration, Engine::Ease::OutBack);
}

void WeaponTargetMarker::BeginHide() {
    _isHiding = true;
    // The state is only cleared by HideMarker at the end, because the marker still needs its
    // target while it shrinks.
    ScaleTo({0, 0, 0}, _hideDuration, Engine::Ease::InBack).OnComplete({this, &WeaponTargetMarker::HideMarker});
}

// Hides at once and resets the state. Can be called repeatedly, and also without a marker, since
// OnDisable calls it in any case.
void WeaponTargetMarker::HideMarker() {
    Engine::Tweens::KillTarget(this);
    _shownTarget = nullptr;
    _isShown = _isHiding = false;
    if (_marker) _marker->GetObject().SetActive(false);
}

void ManualAimPreviewRenderer::Describe(Engine::TypeBuilder<ManualAimPreviewRenderer>& type) {
    type.Field<&ManualAimPreviewRenderer::_lineRenderer>().Needed();
}

void WeaponTargetMarker::Describe(Engine::TypeBuilder<WeaponTargetMarker>& type) {
    using Self = WeaponTargetMarker;
    type.Field<&Self::_marker>().Needed();
    type.Fields<&Self::_tintedRenderers, &Self::_closestTargetingVariable, &Self::_priorityColor, &Self::_closestColor, &Self::_offset,
                &Self::_worldEulerAngles, &Self::_targetLostGrace, &Self::_acquireScale, &Self::_acquireDuration, &Self::_showAfterToggleDuration,
                &Self::_hideDuration>();
}

}  // namespace Entities::Level
